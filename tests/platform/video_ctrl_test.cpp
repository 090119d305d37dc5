/*
 * Drives the video controller through preparing, playing, looping, pausing and removal, with Step
 * moving the world on. The fixture builds a stage whose "control" node carries the controller and
 * refers to the "screen" node, and the controller's two handlers append to heard. PlayVideo only
 * begins the work: IsPlaying and the started event follow after further steps. Besides the events,
 * the tests count players and render textures to see that none outlives its film.
 */
#include "platform/video_ctrl.h"

#include <gmock/gmock.h>

#include "host/assets/build.h"
#include "host/device/device.h"
#include "host/device/files.h"
#include "host/draw/texture.h"
#include "host/media/video.h"
#include "host/tree/node.h"
#include "host/tree/world.h"
#include "platform/types.h"
#include "support/host_test.h"

namespace velmora {
namespace {

using host::VideoPlayer;
using testing::ElementsAre;
using testing::IsEmpty;

class VideoCtrlTest : public HostTest {
 protected:
  VideoCtrlTest() {
    DescribePlatform();
    // An empty file is enough, as the tests depend on whether it exists and not on its content.
    host::WriteFile(host::Places().packaged + "/opening.mp4", {});
    SetStage();
  }
  // Separate from the constructor so that a test can build a new stage after destroying the old
  // one; the handlers must be attached again because the controller is a new object.
  void SetStage() {
    stage = host::Build(R"({"name": "film", "children": [{"name": "screen"}, {"name": "control", "components": [
      {"$type": "VideoCtrl", "_camera": {"$node": "screen"}}]}]})");
    film = VideoCtrl::Singleton();
    film->_OnStartedHandler = [this] { heard.emplace_back("started"); };
    film->_OnEndHandler = [this] { heard.emplace_back("end"); };
    Step();
  }
  // Leaves the list empty, so the next check sees only what was heard since.
  std::vector<std::string> Take() { return std::exchange(heard, {}); }
  static Ref<VideoPlayer> Player() { return host::FindOne<VideoPlayer>(); }
  // Counts the live assets that bear the name of the controller's render texture; more than one
  // means that an earlier film left its own behind.
  static int Textures() {
    int count = 0;
    for (const auto& [id, asset] : host::TheWorld().assets) count += asset->Name() == "666";
    return count;
  }

  Ref<host::Node> stage;
  // Turns false once the controller is destroyed, which the tests use to see whether it is still
  // there.
  Ref<VideoCtrl> film;
  std::vector<std::string> heard;
};

TEST_F(VideoCtrlTest, PlaysIntoATextureAndTellsStartAndEnds) {
  ASSERT_TRUE(film->PlayVideo("opening.mp4"));
  EXPECT_FALSE(film->IsPlaying());
  const Ref<host::RenderTarget> texture = film->GetRenderTexture();
  EXPECT_EQ(texture->Name(), "666");
  EXPECT_EQ(Vec3(texture->Width(), texture->Height(), texture->DepthBits()), Vec3(1560, 720, 16));
  EXPECT_EQ(Player()->target, texture);
  EXPECT_FALSE(Player()->source);
  Step(2);
  EXPECT_TRUE(film->IsPrepare() && film->IsPlaying());
  EXPECT_THAT(Take(), ElementsAre("started"));
  // Each step of 10 passes the end of the film once, and by default it loops, so three steps give
  // three ends.
  Step(3, 10);
  EXPECT_THAT(Take(), ElementsAre("end", "end", "end"));

  // The next one takes the place of the first.
  ASSERT_TRUE(film->PlayVideo("opening.mp4", false, false, 1, false, 100, 50));
  Step(2);
  EXPECT_EQ(Player()->Self().GetAll<VideoPlayer>().size(), 1u);
  EXPECT_TRUE(Player()->source);
  EXPECT_EQ(Textures(), 1);
  Step(2, 10);
  EXPECT_THAT(Take(), ElementsAre("started", "end"));
  EXPECT_FALSE(film->IsPlaying());
  app.Pause(true);
  app.Pause(false);
  EXPECT_FALSE(film->IsPlaying()) << "it is over";
}

TEST_F(VideoCtrlTest, GoesWithItsFirstEndWhenAsked) {
  // The second argument removes the controller at the first end, although the film would otherwise
  // loop: four steps, one "end".
  ASSERT_TRUE(film->PlayVideo("opening.mp4", true));
  Step(4, 10);
  EXPECT_THAT(Take(), ElementsAre("started", "end"));
  EXPECT_FALSE(film || VideoCtrl::Singleton() || Player());
  EXPECT_EQ(Textures(), 0);
  // No controller is left here, and the call must cope with that.
  VideoCtrl::Release();
}

TEST_F(VideoCtrlTest, AFilmThatTheEndBeganIsKept) {
  // The handler starts a film from inside the end event. That must call off the removal which the
  // finished film had asked for; each new film does the same at its end, so the controller
  // survives all four steps.
  film->_OnEndHandler = [this] { film->PlayVideo("opening.mp4", true, false, 0, false); };
  ASSERT_TRUE(film->PlayVideo("opening.mp4", true));
  Step(4, 10);
  EXPECT_TRUE(film && Player());
}

TEST_F(VideoCtrlTest, AFilmThatCannotBeOpenedLeavesNothing) {
  // True says only that the attempt has begun. The texture already exists by then and has to go
  // again when opening fails.
  ASSERT_TRUE(film->PlayVideo("missing.mp4"));
  EXPECT_EQ(Textures(), 1);
  Step(3);
  EXPECT_THAT(Take(), IsEmpty());
  EXPECT_FALSE(film->IsPlaying() || film->IsPrepare() || film->GetRenderTexture() || Player());
  EXPECT_EQ(Textures(), 0);
}

TEST_F(VideoCtrlTest, NothingIsLeftWhenAnObjectGoesInTheMiddle) {
  for (const char* object : {"screen", "control"}) {
    ASSERT_TRUE(film->PlayVideo("opening.mp4"));
    Step(2);
    Take();
    host::Destroy(stage->Find(object));
    Step(2, 10);
    EXPECT_THAT(Take(), IsEmpty()) << object;
    EXPECT_FALSE(Player()) << object;
    EXPECT_EQ(Textures(), 0) << object;
    if (film) {
      // Without its screen the controller lives on but refuses to play. When "control" itself was
      // destroyed, film is false and this is skipped.
      EXPECT_FALSE(film->PlayVideo("opening.mp4"));
    }
    // Takes effect at once, so that the new stage's controller doesn't meet the old one and log an
    // error about a second instance.
    host::DestroyNow(stage);
    SetStage();
  }
}

TEST_F(VideoCtrlTest, PausesWithTheApplicationOncePlaying) {
  ASSERT_TRUE(film->PlayVideo("opening.mp4"));
  // A pause that comes before the film is ready must not make it count as playing on return.
  app.Pause(true);
  app.Pause(false);
  EXPECT_FALSE(film->IsPlaying());
  Step(2);
  app.Pause(true);
  EXPECT_FALSE(film->IsPlaying());
  app.Pause(false);
  EXPECT_TRUE(film->IsPlaying());
  // A pause asked for by the game outlasts the application's own pause and return; only Play ends
  // it.
  film->Pause();
  app.Pause(true);
  app.Pause(false);
  EXPECT_FALSE(film->IsPlaying()) << "the player of the game has paused it";
  film->Play();
  EXPECT_TRUE(film->IsPlaying());
  film->Stop();
  EXPECT_FALSE(film->IsPlaying() || film->IsPrepare());
}

TEST_F(VideoCtrlTest, DownloadedFilesComeFirst) {
  const host::Folders& places = host::Places();
  EXPECT_EQ(VideoCtrl::GetUrl("opening.mp4"), places.packaged + "/opening.mp4");
  // The same name now exists in both folders, and the persistent one wins.
  host::WriteFile(places.persistent + "/opening.mp4", {});
  EXPECT_EQ(VideoCtrl::GetUrl("opening.mp4"), places.persistent + "/opening.mp4");
  EXPECT_EQ(VideoCtrl::ToVideoURL("a.mp4"), places.packaged + "/a.mp4");
  host::Device().system = host::System::WindowsPlayer;
  EXPECT_EQ(VideoCtrl::ToVideoURL("a.mp4"), "file://" + places.packaged + "/a.mp4");
}

TEST_F(VideoCtrlTest, ASecondControllerTakesOver) {
  const Ref<VideoCtrl> other = host::Node::Create("other")->Add<VideoCtrl>();
  EXPECT_THAT(TakeLog(host::LogKind::Error),
              ElementsAre(testing::HasSubstr("VideoCtrl Error: _singleton != null， 存在多个实例！")));
  // The first controller goes after the second has taken its place, so its removal must not clear
  // the singleton.
  host::Destroy(film);
  Step();
  EXPECT_EQ(VideoCtrl::Singleton(), other);
}

}  // namespace
}  // namespace velmora
