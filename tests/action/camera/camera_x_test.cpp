#include "action/camera/camera_x.h"

#include <sstream>

#include "action/camera/camera_attach.h"
#include "action/camera/camera_control.h"
#include "action/camera/camera_control_x.h"
#include "action/camera/camera_curve.h"
#include "action/camera/camera_follow_target.h"
#include "action/camera/camera_shake.h"
#include "action/camera/curve_holder_new.h"
#include "action/camera/types.h"
#include "app/script/adapters/scene_adapters.h"
#include "base/describe.h"
#include "host/draw/drawing.h"
#include "host/draw/material.h"
#include "host/scene/levels.h"
#include "host/script/domain.h"
#include "render/layer_def.h"
#include "render/light/light_face_effect.h"
#include "support/quiet_main.h"
#include "support/scene_test.h"

namespace velmora {
namespace {

using host::Node;
using testing::ElementsAre;
using testing::HasSubstr;

constexpr float sixtieth = 1 / 60.f;

/// In a level whose main camera has the components that `Enter` is given.
class CameraXTest : public SceneTest {
 protected:
  template <class... T>
  void Enter() {
    const std::string name = "level " + std::to_string(++levels);
    host::AddLevel(name, [] {
      const Ref<Node> camera = Node::Create("Main Camera", Node::Create("terrain"));
      camera->Tag("MainCamera");
      camera->Add<host::Camera>();
      (camera->Add<T>(), ...);
    });
    host::Scenes().Load(name, host::LoadMode::Single);
    ASSERT_TRUE(StepUntil([&] { return host::Scenes().Active()->Name() == name; }));
  }
  CameraX& Camera() { return *Root::MCameraX(); }
  Node& Object() { return Camera().Camera()->Self(); }

  int levels = 0;
};

// --- Levels

TEST_F(CameraXTest, ItTakesOverTheCameraOfEachLevel) {
  const Ref<Node> own = &Object();
  EXPECT_EQ(own->Name(), "default_camera");
  EXPECT_EQ(Camera().Camera()->Layers(), 0);
  std::vector<std::string> told;
  Root::Camera()->OnMainCameraReseted([&](const Ref<host::Camera>& camera) { told.push_back(camera->Name()); });

  Enter<CameraControl>();
  EXPECT_FALSE(own) << "it ends with the first level";
  EXPECT_EQ(host::Camera::Main(), Camera().Camera());
  EXPECT_TRUE(Object().Get<CameraControl>());
  for (const int hidden : {LayerDef::UI, LayerDef::Walk_Surface})
    EXPECT_FALSE(Camera().Camera()->Layers() & 1 << hidden);
  EXPECT_TRUE(Camera().Camera()->Layers() & 1 << LayerDef::Player);
  EXPECT_EQ(Camera().Radius(), 5);
  Camera().SetShift(3, 4, 1);
  EXPECT_EQ(Camera().GetCameraControl()->Y, 4);

  host::AddLevel("dark", [] { Node::Create("terrain"); });
  TakeLog(host::LogKind::Warning);
  host::Scenes().Load("dark", host::LoadMode::Single);
  Step(2);
  EXPECT_THAT(TakeLog(host::LogKind::Warning), testing::Contains("ERROR: Camera control is null"));
  EXPECT_THAT(told, ElementsAre("Main Camera", "default_camera"));
  // Without any control it takes no orders.
  Camera().SetShift(3, 4, 1);
  Camera().Fov(20);
  Camera().SmoothAngle(90, 0, 1);
  Camera().SetFog(1);
  Camera().Shake(1, 1, 1, 1);
  Step(4);
  EXPECT_EQ(Camera().Radius() + Camera().Fov() + Camera().Near() + Camera().Distance() + Camera().FogStart(), 0);
  Camera().LeaveScene();
  EXPECT_EQ(Object().Name(), "default_camera");
}

TEST_F(CameraXTest, CamerasEndWithTheNextLevel) {
  const auto addLevel = [](const char* name) {
    host::AddLevel(name, [name] {
      Node::Create("terrain");
      const Ref<Node> camera = Node::Create(std::string(name) + "s camera");
      camera->Tag("MainCamera");
      camera->Add<host::Camera>();
    });
  };
  addLevel("valley");
  addLevel("hill");
  const auto enter = [this](const char* name) {
    host::Scenes().Load(name, host::LoadMode::Single);
    Step(2);
    return Ref<Node>(&Object());
  };
  const Ref<Node> valley = enter("valley"), lamp = Node::Create("lamp", valley);
  ASSERT_EQ(valley->Name(), "valleys camera");
  // Who has something on the camera takes it along.
  Root::Camera()->OnMainCameraReseted([&](const Ref<host::Camera>& camera) { lamp->Parent(&camera->Self()); });
  const Ref<Node> hill = enter("hill");
  EXPECT_FALSE(valley);
  EXPECT_EQ(lamp->Parent(), hill);

  // Also while the game shows the level with a camera of its own. That one stays with the game.
  const Ref<host::Camera> drone = Node::Create("drone")->Add<host::Camera>();
  host::Keep(&drone->Self());
  Camera().Camera(drone);
  enter("valley");
  EXPECT_FALSE(hill);
  EXPECT_TRUE(drone);
}

TEST_F(CameraXTest, ItFollowsTheHeroFromLevelToLevel) {
  const Ref<ActorEntity> hero = NewActor("wolf.prefab");
  ASSERT_TRUE(Load(*hero));
  Scene().SetHero(hero);
  for (const float seconds : {1 / 32.f, 1 / 8.f}) {
    hero->Position({});
    Enter<CameraControl>();
    EXPECT_EQ(Camera().LookAtTarget(), hero);
    EXPECT_NEAR(glm::distance(Camera().Position(), Vec3(0, 5 * std::sqrt(0.5f), 5 * std::sqrt(0.5f))), 0, 1e-3f);
    hero->MoveStraight({100, 0, 0}, 4);
    for (float time = 0; time < 8; time += 2 * seconds) {
      Step(1, seconds * 0.5f);
      Step(1, seconds * 1.5f);
    }
    EXPECT_GT(hero->Position().x, 25);
    EXPECT_NEAR(hero->Position().x - Camera().Position().x, 2, 4 * 1.5f * seconds) << "half a second behind";
    hero->StopMove();
    Step(32 * 10);
    EXPECT_NEAR(hero->Position().x, Camera().Position().x, 1e-2f);
  }

  const Ref<Entity> other = NewEntity("wolf.prefab");
  ASSERT_TRUE(Load(*other));
  Root::Camera()->ChangeLookAt(other);
  Scene().DelEntity(other);
  Step(4);
  Root::Camera()->LookAt(hero);
  Step(32);
  EXPECT_NEAR(hero->Position().x, Camera().Position().x, 1e-2f);
}

TEST_F(CameraXTest, AnOrbitCameraWillDo) {
  Enter<CameraControlX, LightFaceEffect>();
  const Ref<Entity> wolf = NewEntity("wolf.prefab");
  ASSERT_TRUE(Load(*wolf));
  Camera().LookAt(wolf);
  Step();
  EXPECT_EQ(Camera().LookAtTarget(), wolf);
  EXPECT_EQ(Camera().GetLightFaceEffect()->LookAtTarget(), wolf->GameObject());
  EXPECT_EQ(Camera().Position(), Vec3(0, 0, -10));
  Camera().SetDistance(4, 1, Engine::ETransitionType::ELerp);
  Step(16);
  EXPECT_FLOAT_EQ(Camera().Distance(), 7);

  Enter<>();
  EXPECT_FALSE(Camera().GetGOECameraControl());
  Camera().CheckCameraControlX();
  EXPECT_TRUE(Camera().GetGOECameraControl());
}

TEST_F(CameraXTest, ItKnowsWhatIsInSight) {
  Enter<CameraControl>();
  Camera().Position({});
  Camera().Rotation({1, 0, 0, 0});
  Camera().Far(100);
  EXPECT_TRUE(Camera().IsPosVisible({0, 0, 10}));
  for (const Vec3& outside : {Vec3(0, 0, -10), Vec3(0, 0, 101), Vec3(50, 0, 10), Vec3(0, 50, 10)}) {
    EXPECT_FALSE(Camera().IsPosVisible(outside));
  }
  EXPECT_TRUE(Camera().IsPosZVisible({50, 0, 10}));
  EXPECT_TRUE(Camera().IsAABBVisible({{50, 0, 10}, {100, 1, 1}}));
  EXPECT_TRUE(Camera().IsAABBVisible({{0, 0, 10}, {500, 500, 1}})) << "its corners are beyond different sides";
  EXPECT_FALSE(Camera().IsAABBVisible({{0, 0, 110}, {500, 500, 1}}));
  EXPECT_FALSE(Camera().IsAABBVisible({{0, 0, 10}, {1, 0, 1}}));
}

// --- Shakes

TEST_F(CameraXTest, AShakeIsADampedSpringAtAnyFrameRate) {
  Enter<CameraControl, CameraControlX>();
  const Ref<CameraControl> control = Camera().GetCameraControl();
  Camera().Shake(1024, 256, 8, 1);
  for (const float offset : {0.2844445f, 0.5107359f, 0.6705360f}) {
    Step(1, sixtieth);
    EXPECT_FLOAT_EQ(control->YOffset(), offset);
    EXPECT_EQ(Camera().ShakeOffset(), Vec3(0, control->YOffset(), 0));
  }
  Camera().Shake(1024, 256, 8, 1);
  EXPECT_EQ(control->YOffset(), 0);
  Step(1, 0.01f);
  EXPECT_EQ(control->YOffset(), 0);
  Step(1, 0.01f);
  EXPECT_FLOAT_EQ(control->YOffset(), 0.2844445f);
  Step(1, 0.0301f);
  EXPECT_FLOAT_EQ(control->YOffset(), 0.6705360f);
  Step(1, 2);
  EXPECT_NE(control->YOffset(), 0);
  Step();
  EXPECT_EQ(control->YOffset(), 0);
  EXPECT_FALSE(Camera().GetComponent<CameraShake>());
}

TEST_F(CameraXTest, EachShakeMovesSomethingElse) {
  Enter<CameraControl>();
  const Ref<CameraControl> c = Camera().GetCameraControl();
  const auto offsets = [&] {
    std::string moved;
    const std::pair<float, char> all[] = {{c->XOffset(), 'x'},      {c->YOffset(), 'y'},    {c->ZOffset(), 'z'},
                                          {c->RotateOffset(), 'r'}, {c->ZoomOffset(), 'o'}, {c->SXOffset(), 'X'},
                                          {c->SYOffset(), 'Y'},     {c->SZOffset(), 'Z'}};
    for (const auto& [value, name] : all) moved += value != 0 ? std::string(1, name) : "";
    return moved;
  };
  for (const auto& [type, moved] : {std::pair{0, "y"}, {1, "xz"}, {2, "r"}, {3, "o"}, {4, "Y"}, {5, "XZ"}, {7, "y"}}) {
    Camera().Shake(60, 250, 30, 1, type);
    Step(1, 2 * sixtieth);
    EXPECT_EQ(offsets(), moved);
  }
  // One that ends in the same frame in which another begins.
  CameraShake::AddCameraShake()->OnDestroy();
  Camera().Shake(60, 250, 30, 1);
  Step(2);
  EXPECT_EQ(offsets(), "y");
}

// --- Rigs

class CameraRigTest : public CameraXTest {
 protected:
  CameraRigTest() {
    Enter<CameraControl>();
    hero = Node::Create("hero");
    hero->Position({10, 0, 0});
  }
  /// A rig that takes so long; its seat is 5 above the ground.
  static void AddRig(const std::string& name, const std::vector<float>& clips) {
    const Ref<Node> rig = Node::Template("rig");
    const Ref<Node> seat = Node::Create("t_camera", rig);
    seat->LocalPosition({0, 5, 0});
    Node::Create("t_target", rig);
    const Ref<host::Animation> animation = rig->Add<host::Animation>();
    std::vector<Ref<host::AnimationClip>> all;
    for (const float length : clips) {
      all.push_back(host::AnimationClip::Create("clip" + std::to_string(all.size()), length));
    }
    animation->Clips(all);
    RootCore::ResMgr()->RegisterAsset(name, rig);
  }
  bool IsAttached() { return Object().Parent() && Object().Parent()->Name() == "t_camera"; }

  Ref<Node> hero;
};

TEST_F(CameraRigTest, ItTakesTheCameraForTheLengthOfItsClips) {
  AddRig("ride.prefab", {1, 0.5f});
  CameraAttach* attach = CameraAttach::AddCameraAttach();
  attach->Init("ride.prefab", hero, false);
  ASSERT_TRUE(StepUntil([&] { return IsAttached(); }));
  EXPECT_EQ(Camera().Position(), Vec3(10, 5, 0));
  EXPECT_TRUE(Near(Object().Forward(), Vec3(0, -1, 0)));
  EXPECT_FALSE(Camera().GetCameraControl()->Enabled());
  Step(46);
  EXPECT_TRUE(IsAttached());
  Step(4);
  EXPECT_FALSE(IsAttached());
  EXPECT_TRUE(Camera().GetCameraControl()->Enabled());
  EXPECT_EQ(Camera().Position(), Vec3(10, 5, 0));
  EXPECT_EQ(CameraAttach::AddCameraAttach(), attach) << "it is kept for the next one";

  attach->Init("ride.prefab", hero, true);
  ASSERT_TRUE(StepUntil([&] { return IsAttached(); }));
  EXPECT_TRUE(Near(Object().Forward(), Vec3(0, 0, -1)));
  attach->Enable(false);
  EXPECT_FALSE(IsAttached());
}

TEST_F(CameraRigTest, OneThatComesTooLateLeavesTheCameraAlone) {
  CameraAttach* attach = CameraAttach::AddCameraAttach();
  attach->Init("wolf.prefab", hero, true);
  attach->OnDestroy();
  EXPECT_TRUE(Load(*NewEntity("wolf.prefab")));
  Step(4);
  EXPECT_TRUE(Camera().GetCameraControl()->Enabled());
  EXPECT_TRUE(TakeLog(host::LogKind::Error).empty());

  CameraAttach::AddCameraAttach()->Init("wolf.prefab", hero, true);
  Step(4);
  EXPECT_THAT(TakeLog(host::LogKind::Error), ElementsAre("no t_camera find"));
  EXPECT_TRUE(Camera().GetCameraControl()->Enabled());
}

// --- Curves

TEST_F(CameraXTest, AStoredFlightLeadsTheCameraFromWhereItIs) {
  const auto flight = std::make_shared<CurveHolderNew>();
  flight->mType = MotionType::once;
  flight->posx = Curve::Line({0, 0}, {1, 8});
  flight->AddKey(0.5f);
  flight->posx = Curve::Line({0, 0}, {1, 8});
  RootCore::ResMgr()->RegisterAsset("flight.asset", host::Held(flight));
  Enter<CameraControl>();
  Camera().Position({1, 1, 1});
  CameraCurve* curve = CameraCurve::AddCameraCurve();
  EXPECT_FALSE(CameraCurve::AddCameraCurve());
  curve->Play("flight", 500);
  EXPECT_FALSE(Camera().GetCameraControl()->Enabled());
  ASSERT_TRUE(StepUntil([&] { return Camera().Position() != Vec3(1, 1, 1); }));
  EXPECT_NEAR(Camera().Position().x, 1 + 4, 0.6f);
  EXPECT_NEAR(Camera().Position().x, 1 + 8 * (curve->CurveTime() - 1 / 32.f), 1e-4f);
  Step(20);
  EXPECT_TRUE(Camera().GetCameraControl()->Enabled());
  EXPECT_EQ(Camera().GetComponentCount(), 0);

  // One that is not there, or that its level takes along, doesn't keep the camera.
  CameraCurve::AddCameraCurve()->Play("nowhere");
  Step(2);
  EXPECT_TRUE(Camera().GetCameraControl()->Enabled());
  const auto setEndless = [flight] {
    const auto endless = std::make_shared<CurveHolderNew>(*flight);
    endless->mType = MotionType::loop;
    RootCore::ResMgr()->RegisterAsset("flight.asset", host::Held(endless));
  };
  setEndless();
  curve = CameraCurve::AddCameraCurve();
  curve->Play("nowhere");
  curve->Play("flight");
  Step(4);
  EXPECT_FALSE(Camera().GetCameraControl()->Enabled()) << "the second name is right";
  curve->Stop();
  EXPECT_TRUE(Camera().GetCameraControl()->Enabled());
  Step();
  setEndless();
  CameraCurve::AddCameraCurve()->Play("flight");
  Step(4);
  Enter<CameraControl>();
  Step();
  EXPECT_TRUE(Camera().GetCameraControl()->Enabled());
  EXPECT_EQ(Camera().GetComponentCount(), 0);
}

TEST_F(CameraXTest, AFollowShiftGlides) {
  auto& follow = Camera().AddComponent<CameraFollowTarget>();
  Enter<CameraControl>();
  EXPECT_NEAR(Camera().Far(), 64, 1e-4f);
  follow.Target(NewEntity());
  follow.SetShift(10, 3, 0);
  EXPECT_EQ(follow.Shift(), Vec3(0, 3, 10));
  follow.SmoothTransition(20, 3, 0, 1);
  Step(8);
  EXPECT_GT(follow.Shift().z, 15);
  EXPECT_LT(follow.Shift().z, 20);
  Step(24);
  EXPECT_EQ(follow.Shift(), Vec3(0, 3, 20));
  follow.SmoothTransition(5, 3, 0, 0);
  Step();
  EXPECT_EQ(follow.Shift(), Vec3(0, 3, 5));
}

// --- Full-screen effects

std::vector<std::string> trace;

class Grey : public host::Instance {
 public:
  bool IsOn() { return on; }
  void SetOn(bool value) { on = value; }
  Ref<host::Material> EffectMaterial() { return material; }
  void Initialize(Value) { material = host::Material::Create(host::Shader::Find("Unlit/Color")); }
  void UpdateMaterialParameter() {
    trace.push_back(ScriptType().name);
    if (whenAsked) std::exchange(whenAsked, {})();
  }
  void Update(Value) {}
  bool on = false;
  Ref<host::Material> material;
  std::function<void()> whenAsked;
};
class Sepia : public Grey {};

class PostEffectTest : public CameraXTest {
 protected:
  PostEffectTest() {
    DescribeCamera();
    const auto describe = [](auto&& effect) {
      effect.Script().template Extends<Engine::IPostEffect>();
      effect.Method("Enabled", &Grey::IsOn)
          .Method("Enabled", &Grey::SetOn)
          .Method("EffectMaterial", &Grey::EffectMaterial)
          .Method("Initialize", &Grey::Initialize)
          .Method("UpdateMaterialParameter", &Grey::UpdateMaterialParameter)
          .Method("Update", &Grey::Update);
    };
    describe(Describe<Grey>("Script.Grey"));
    describe(Describe<Sepia>("Script.Sepia"));
    std::istringstream assembly("script-assembly 1\nScript.Grey\nScript.Sepia");
    auto scripts = std::make_unique<host::Domain>(host::Jit::None);
    scripts->Load(assembly);
    scripts->Adapter(*Types::Of(typeid(Engine::IPostEffect)),
                     [] { return std::make_shared<Game::IPostEffectAdapter::Adaptor>(); });
    const Ref<Main> main = Node::Create("main")->Add<QuietMain>();
    host::Keep(&main->Self());
    main->appdomain = std::move(scripts);
    Enter<CameraControl, LightFaceEffect>();
    Step();
  }
  /// The effects that were drawn in one frame.
  std::vector<std::string> Drawn() {
    trace.clear();
    Step();
    return trace;
  }
};

TEST_F(PostEffectTest, TheScriptsHaveFullScreenEffects) {
  Engine::ICamera& camera = *Root::Camera();
  const auto grey = camera.GetPostEffect<Grey>();
  ASSERT_TRUE(grey);
  EXPECT_EQ(camera.GetPostEffect<Grey>(), grey);
  grey->on = true;
  camera.GetPostEffect<Sepia>()->on = true;
  EXPECT_THAT(Drawn(), ElementsAre("Script.Grey", "Script.Sepia"));
  grey->on = false;
  EXPECT_THAT(Drawn(), ElementsAre("Script.Sepia"));
  EXPECT_NE(camera.GetPostEffect<Grey>(), grey);
  camera.RemovePostEffect<Sepia>();
  camera.RemovePostEffect<Grey>();
  EXPECT_THAT(Drawn(), ElementsAre());

  // They may remove themselves while they are drawn.
  for (const auto& effect : {camera.GetPostEffect<Grey>(), std::shared_ptr<Grey>(camera.GetPostEffect<Sepia>())}) {
    effect->on = true;
  }
  camera.GetPostEffect<Grey>()->whenAsked = [&camera] { camera.RemovePostEffect<Grey>(); };
  Step();
  EXPECT_THAT(Drawn(), ElementsAre("Script.Sepia"));
  camera.RemovePostEffect<Sepia>();

  camera.GetPostEffect<Grey>()->on = true;
  EXPECT_THAT(Drawn(), ElementsAre("Script.Grey"));
  Enter<CameraControl, LightFaceEffect>();
  EXPECT_THAT(Drawn(), ElementsAre());
}

}  // namespace
}  // namespace velmora
