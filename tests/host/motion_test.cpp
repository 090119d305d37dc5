#include <gmock/gmock.h>

#include "host/device/files.h"
#include "host/media/video.h"
#include "host/motion/animation.h"
#include "host/tree/node.h"
#include "support/host_test.h"

namespace velmora::host {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class AnimationTest : public HostTest {
 protected:
  AnimationTest() {
    animation->Add(AnimationClip::Create("run", 1, Wrap::Loop), "run");
    animation->Add(AnimationClip::Create("hit", 0.5f), "hit");
    animation->Add(AnimationClip::Create("wave", 0.25f), "wave");
    Step();
  }
  std::vector<std::string> Playing() const {
    std::vector<std::string> playing;
    for (const std::string& name : animation->Names()) {
      if (animation->Playing(name)) playing.push_back(name);
    }
    return playing;
  }

  Ref<Node> node = Node::Create("hero");
  Ref<Animation> animation = node->Add<Animation>();
};

TEST_F(AnimationTest, PlaysInLayersAndEndsByTheClock) {
  EXPECT_FALSE(animation->Play("fly"));
  EXPECT_FALSE(animation->Play());
  EXPECT_TRUE(animation->Play("run"));
  animation->Named("wave")->layer = 2;
  animation->Named("wave")->weight = 0.3f;
  animation->Play("wave");
  EXPECT_EQ(animation->Named("wave")->weight, 0.3f);
  EXPECT_THAT(Playing(), ElementsAre("run", "wave"));
  Step(1, 0.125f);
  animation->Named("hit")->time = 0.25f;
  animation->Play("hit");
  EXPECT_THAT(Playing(), ElementsAre("hit", "wave"));
  EXPECT_EQ(animation->Named("run")->time, 0);
  Step(1, 0.125f);
  EXPECT_THAT(Playing(), ElementsAre("hit"));
  animation->Named("hit")->speed = 0;
  Step(5, 1);
  EXPECT_THAT(Playing(), ElementsAre("hit"));
  animation->Play("run", PlayMode::StopAll);
  Step(5, 0.75f);
  EXPECT_EQ(animation->Named("run")->time, 0.75f);
  animation->Stop();
  EXPECT_FALSE(animation->Playing());
}

TEST_F(AnimationTest, QueuedOnesFollowInTheSameFrame) {
  animation->Play("hit");
  animation->PlayQueued("wave");
  animation->CrossFadeQueued("run");
  animation->PlayQueued("fly");
  Step(2, 0.25f);
  EXPECT_THAT(Playing(), ElementsAre("wave"));
  Step(1, 0.25f);
  EXPECT_THAT(Playing(), ElementsAre("run"));

  animation->Play("hit");
  animation->PlayQueued("run");
  animation->Play("wave");  // what was to follow the other is forgotten
  Step(4, 0.25f);
  EXPECT_THAT(Playing(), IsEmpty());
  animation->PlayQueued("hit", QueueMode::Now);
  EXPECT_THAT(Playing(), ElementsAre("hit"));
}

TEST_F(AnimationTest, CrossFadesLetTheOthersEndAfterwards) {
  animation->Play("run");
  animation->CrossFade("hit", 0.25f);
  EXPECT_THAT(Playing(), ElementsAre("run", "hit"));
  Step(1, 0.125f);
  EXPECT_EQ(animation->Named("run")->weight, 0.5f);
  EXPECT_EQ(animation->Named("hit")->weight, 0.5f);
  Step(1, 0.125f);
  EXPECT_THAT(Playing(), ElementsAre("hit"));
  EXPECT_EQ(animation->Named("hit")->weight, 1);
}

TEST_F(AnimationTest, PausesDisabledAndStartsAnewWithItsNode) {
  animation->Default(AnimationClip::Create("stand", 4));
  animation->Enabled(false);
  animation->Enabled(true);
  EXPECT_THAT(Playing(), ElementsAre("stand"));
  Step(1, 1);
  animation->Enabled(false);
  Step(1, 1);
  animation->Enabled(true);
  EXPECT_EQ(animation->Named("stand")->time, 1);
  node->Active(false);
  EXPECT_THAT(Playing(), IsEmpty());
  node->Active(true);
  EXPECT_EQ(animation->Named("stand")->time, 0);
  EXPECT_THAT(Playing(), ElementsAre("stand"));

  animation->orders.clear();
  animation->CrossFade("run", 0.3f, PlayMode::StopAll);
  animation->Stop();
  EXPECT_THAT(animation->orders, ElementsAre("CrossFade run, 0.3, 4", "Stop"));
}

class VideoTest : public HostTest {
 protected:
  VideoTest() {
    video->playAtStart = false;
    video->length = 0.5f;
    video->url = "file://" + (folder / "film.mp4");
    video->Ready = [this](VideoPlayer&) { events.emplace_back("ready"); };
    video->Started = [this](VideoPlayer&) { events.emplace_back("started"); };
    video->EndReached = [this](VideoPlayer&) { events.emplace_back("end"); };
    video->Failed = [this](VideoPlayer&, const std::string&) { events.emplace_back("failed"); };
    Step();
  }
  std::vector<std::string> Take() { return std::exchange(events, {}); }

  Ref<VideoPlayer> video = [] {
    const Ref<Node> node = Node::Create("screen");
    node->Active(false);
    const Ref<VideoPlayer> player = node->Add<VideoPlayer>();
    player->playAtStart = false;
    node->Active(true);
    return player;
  }();
  std::vector<std::string> events;
};

TEST_F(VideoTest, PreparesPlaysAndTellsEveryEnd) {
  WriteFile(folder / "film.mp4", {});
  video->loop = true;
  video->Prepare();
  Step();
  EXPECT_TRUE(video->Prepared() && !video->Playing());
  video->Play();
  Step(1, 0.25f);
  EXPECT_THAT(Take(), ElementsAre("ready", "started"));
  Step(4, 0.25f);
  EXPECT_THAT(Take(), ElementsAre("end", "end"));
  video->Pause();
  Step(4, 0.25f);
  video->loop = false;
  video->Play();
  Step(4, 0.25f);
  EXPECT_THAT(Take(), ElementsAre("end"));
  EXPECT_FALSE(video->Playing());

  video->EndReached = [](VideoPlayer& player) { DestroyNow(&player); };
  video->Play();
  Step(4, 0.25f);
  EXPECT_FALSE(video);
}

TEST_F(VideoTest, AMissingFileFails) {
  video->Play();
  Step(2);
  EXPECT_THAT(Take(), ElementsAre("failed"));
  EXPECT_FALSE(video->Playing());
}

}  // namespace
}  // namespace velmora::host
