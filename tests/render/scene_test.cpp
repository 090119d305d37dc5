/*
 * Checks two separate things: where shaders are looked up, and how a SceneAnimal behaves over
 * time. The shader test works on state that ShaderFind keeps between calls, and ends with
 * RestartGame, after which the bundle's shader is no longer found. The animal tests share a
 * fixture that leaves the animal inactive, so a test can still change its settings before Begin
 * wakes it and runs frames. What the animal did is mostly read from the orders its Animation
 * recorded.
 */
#include "action/camera/camera_control.h"
#include "render/camera/scene_animal.h"
#include "render/render_test.h"
#include "render/shader_find.h"

namespace velmora {
namespace {

using host::Node;

class SceneryTest : public HostTest {};

TEST_F(SceneryTest, ShadersComeFromTheProgramThenFromTheBundle) {
  host::ContainerWriter file;
  // Two shaders share a name, and the first one added has to win, as the queue of 2500 shows
  // below. The third repeats a name the program has itself, so its queue of 1 must not turn up.
  file.Add(host::AssetKind::Shader, "water.shader", R"({"Name": "Engine/Water", "Queue": 2500})");
  file.Add(host::AssetKind::Shader, "deep.shader", R"({"Name": "Engine/Water", "Queue": 2600})");
  file.Add(host::AssetKind::Shader, "color.shader", R"({"Name": "Unlit/Color", "Queue": 1})");
  const Ref<host::Bundle> bundle = host::Bundle::FromBytes(file.Take());
  ShaderFind::assets({});
  EXPECT_FALSE(ShaderFind::Find("Engine/Water"));
  ShaderFind::assets(bundle);
  EXPECT_EQ(ShaderFind::assets(), bundle);
  EXPECT_THAT(TakeLog(host::LogKind::Error), testing::ElementsAre("Engine/Water"));
  EXPECT_EQ(ShaderFind::Find("Engine/Water")->Queue(), 2500);
  EXPECT_EQ(ShaderFind::Find("Unlit/Color")->Queue(), 2000);
  host::DestroyNow(ShaderFind::Find("Engine/Water"));  // as it goes with its bundle
  EXPECT_FALSE(ShaderFind::Find("Engine/Water"));
  ShaderFind::assets(bundle);
  EXPECT_TRUE(ShaderFind::Find("Engine/Water")) << "the bundle was opened again";
  ShaderFind::RestartGame();
  EXPECT_FALSE(ShaderFind::Find("Engine/Water"));
}

class AnimalTest : public RenderTest {
 protected:
  AnimalTest() {
    const Ref<Node> model = Node::Template("deer");
    const Ref<host::Animation> animation = model->Add<host::Animation>();
    animation->playAtStart = false;
    const auto clip = [&](const char* name, float length) {
      auto made = std::make_shared<host::AnimationClip>();
      made->Name(name);
      made->length = length;
      return host::Held(made);
    };
    const Ref<Node> node = Node::Create("animal"), point = Node::Create("point");
    node->Active(false);
    point->Position({20, 0, 0});
    animal = node->Add<SceneAnimal>();
    animal->Model = model;
    animal->StandAnimation = clip("stand", 1);
    animal->RunAnimation = clip("run", 1);
    animal->ScareAnimation = clip("scare", 2);
    animal->StandbyAnimations = {clip("graze", 1)};
    animal->WayPoints = {point};
    animal->WalkSpeed = 4;
    // With both rates at 0 the animal just stands; tests raise one to 99 to bring on what they
    // check.
    animal->StandByRate = animal->WalkRate = 0;
  }
  // Takes the orders out, so a call returns only those since the last one. The Animation below the
  // animal comes from the model, so Begin has to run first.
  std::vector<std::string> Orders() { return std::exchange(animal->Self().GetBelow<host::Animation>()->orders, {}); }
  void Begin(int frames = 1) {
    animal->Self().Active(true);
    Step(frames);
  }

  Ref<SceneAnimal> animal;
};

TEST_F(AnimalTest, ItGrazesAndWalksBetweenItsPoints) {
  Begin(40);
  EXPECT_THAT(Orders(), testing::ElementsAre(testing::StartsWith("PlayQueued stand")));
  animal->StandByRate = 99;
  Step(33);
  EXPECT_THAT(Orders(), testing::ElementsAre(testing::StartsWith("CrossFade graze"),
                                             testing::StartsWith("CrossFadeQueued stand")));

  animal->StandByRate = 0;
  animal->WalkRate = 99;
  float farthest = 0;
  for (int i = 0; i < 32 * 60; ++i) {
    Step();
    const Vec3 place = animal->Self().Position();
    EXPECT_TRUE(place.x >= 0 && place.x <= 20 && place.z == 0) << place.x << " " << place.z;
    farthest = std::max(farthest, place.x);
  }
  // Staying within 0 to 20 would also hold for an animal that never moves; this shows that it came
  // close to its point at 20.
  EXPECT_GT(farthest, 19);
  EXPECT_THAT(Orders(), testing::Contains(testing::StartsWith("CrossFade run")));
}

TEST_F(AnimalTest, WithoutAModelItOnlyComplains) {
  animal->Model = nullptr;
  animal->WayPoints = {nullptr};
  animal->WalkRate = 99;
  Begin(80);
  // 80 frames give one error, not one a frame, and the null way point adds none.
  EXPECT_EQ(TakeLog(host::LogKind::Error).size(), 1u);
}

TEST_F(AnimalTest, ItIsNotItsOwnModel) {
  animal->Model = &animal->Self();
  Begin(2);
  EXPECT_TRUE(animal->Self().Children().empty());
  EXPECT_EQ(TakeLog(host::LogKind::Error).size(), 1u);
}

TEST_F(AnimalTest, ItStartlesForItsTime) {
  const Ref<Node> hero = Node::Create("hero");
  AddMainCamera()->Self().Add<CameraControl>()->SetTarget(hero);
  Begin();
  Orders();
  hero->Position({10, 0, 0});
  Step();
  EXPECT_TRUE(Orders().empty());
  hero->Position({11, 0, 0});
  Step(2);
  EXPECT_THAT(Orders(),
              testing::ElementsAre(testing::StartsWith("CrossFade scare"), testing::StartsWith("PlayQueued stand")));
  hero->Position({0, 0, 0});
  animal->WalkRate = 99;
  // WalkRate is at 99 by now, yet 60 frames bring no order while the startle lasts; 40 more are
  // enough for the run to begin.
  Step(60);
  EXPECT_TRUE(Orders().empty());
  Step(40);
  EXPECT_THAT(Orders(), testing::Contains(testing::StartsWith("CrossFade run")));
}

}  // namespace
}  // namespace velmora
