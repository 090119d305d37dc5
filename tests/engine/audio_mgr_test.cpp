#include "engine/audio/audio_mgr.h"

#include "engine/cache/asset.h"
#include "engine/root/engine_delegate_core.h"
#include "support/scene_test.h"

namespace velmora {
namespace {

/// Sounds of four seconds, in frames of 1/32 s.
class AudioMgrTest : public SceneTest {
 protected:
  /// One that loops, and plays at full volume already.
  Ref<host::AudioSource> Loop(const std::string& name, AudioType type = AudioType::AUDIO_TYPE_EFFECT) {
    const Ref<host::AudioSource> source = audio.AddSound(name, place, true, true, type, true);
    EXPECT_TRUE(StepUntil([&] { return source->Playing(); }));
    return source;
  }
  IAudioMgr& audio = *Root::AudioMgr();
  const Ref<host::Node> place = host::Node::Create("place");
};

TEST_F(AudioMgrTest, SoundsFadeFromAndToTheirOwnVolume) {
  const Ref<host::AudioSource> music = audio.AddSound("song.ogg", place, true, true, AudioType::AUDIO_TYPE_BGM);
  EXPECT_EQ(music->volume, 0);
  ASSERT_TRUE(StepUntil([&] { return music->Playing(); }));
  Step(16);
  EXPECT_NEAR(music->volume, 0.4f, 0.05f);
  Step(20);
  EXPECT_EQ(music->volume, 0.8f);

  const Ref<host::AudioSource> brook = Loop("march.ogg");
  brook->volume = 0.2f;
  audio.RemoveSound(brook);
  Step();
  EXPECT_NEAR(brook->volume, 0.19f, 0.01f) << "quiet ones don't get louder first";
  Step(16);
  EXPECT_NEAR(brook->volume, 0.1f, 0.01f);
  Step(20);
  EXPECT_FALSE(brook->clip);
  EXPECT_EQ(music->volume, 0.8f);
}

TEST_F(AudioMgrTest, WhoIsGoneBeforeTheClipComesKeepsNone) {
  const Ref<host::Node> passing = host::Node::Create("passing");
  audio.AddSound("song.ogg", passing);
  host::DestroyNow(passing);
  Loop("song.ogg");
  EXPECT_EQ(RootCore::ResMgr()->GetAssetDirect("song.ogg")->Reference(), 1);
}

TEST_F(AudioMgrTest, ASilenceEndsWithTheSoundsAsTheyWere) {
  const Ref<host::AudioSource> music = Loop("song.ogg", AudioType::AUDIO_TYPE_BGM), brook = Loop("march.ogg");
  brook->volume = 0.2f;
  for (const int frames : {4, 40}) {  // the first one is over before the sounds have gone
    audio.StopAudio(true);
    Step(frames);
    EXPECT_EQ(brook->Playing(), frames == 4);
    audio.PlayAudio();
    Step(40);
    EXPECT_TRUE(music->Playing() && brook->Playing());
    EXPECT_EQ(music->volume, 0.8f);
    EXPECT_EQ(brook->volume, 0.2f);
  }
  for (const bool fade : {true, false}) {
    const Ref<host::AudioSource> going = Loop("march.ogg");
    audio.RemoveSound(going);
    audio.StopAudio(fade);
    Step(2);
    audio.PlayAudio();
    Step(40);
    EXPECT_FALSE(going->clip) << "what was going is gone";
  }

  audio.StopAudio(false);
  const Ref<host::AudioSource> late = audio.AddSound("song.ogg", place, true);
  ASSERT_TRUE(StepUntil([&] { return static_cast<bool>(late->clip); }));
  EXPECT_FALSE(late->Playing() || music->Playing());
  audio.PlayAudio();
  EXPECT_TRUE(late->Playing() && music->Playing());
}

TEST_F(AudioMgrTest, MusicTakesTheNewVolume) {
  EngineDelegateCore::MaxBGMVolume = 0;
  const Ref<host::AudioSource> music = Loop("song.ogg", AudioType::AUDIO_TYPE_BGM);
  EXPECT_TRUE(music->mute);
  EngineDelegateCore::MaxBGMVolume = 0.5f;
  audio.SetBGMusicVolume();
  EXPECT_FALSE(music->mute);
  EXPECT_EQ(music->volume, 0.5f);
}

TEST_F(AudioMgrTest, SoundsThatAreOverLeaveTheirPlaceToOthers) {
  const Ref<host::AudioSource> first = audio.AddSound("song.ogg", place), lost = audio.AddSound("nobody has it", place);
  EXPECT_FALSE(first == lost);
  ASSERT_TRUE(StepUntil([&] { return first->Playing(); }));
  Step(32 * 2);
  EXPECT_TRUE(first->clip);
  EXPECT_FALSE(lost->Enabled()) << "its clip has not come within a second";
  Step(32 * 2 + 4);
  EXPECT_FALSE(first->clip);
  EXPECT_EQ(audio.AddSound("march.ogg", place), first);
  EXPECT_EQ(audio.AddSound("march.ogg", place), lost);
  EXPECT_FALSE(audio.AddSound("march.ogg", nullptr));
}

}  // namespace
}  // namespace velmora
