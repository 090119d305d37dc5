/*
 * Plays skill acts that move, shake, turn or replace the camera, and checks the view while they
 * run and after they end. Play wraps one component into an act text, waits until it can be read
 * and starts it on an actor; the test then steps frame by frame and compares the camera with
 * numbers worked out from the keys. 32 steps make one second, which is how the step counts follow
 * from the times in the texts. The later tests let acts overlap with each other, with areas, with
 * levels and with a camera flight, where the view to be put back is not simply the one that an act
 * found.
 */
#include "action/camera/camera_acts.h"

#include <cmath>
#include <random>

#include "action/acts/entity_act.h"
#include "action/camera/act_camera_control.h"
#include "action/camera/camera_control_x.h"
#include "action/camera/camera_curve.h"
#include "action/camera/camera_path.h"
#include "action/camera/camera_transition_area.h"
#include "action/camera/curve_holder_new.h"
#include "action/camera/types.h"
#include "host/app/app.h"
#include "host/assets/bundle.h"
#include "host/draw/camera.h"
#include "host/draw/mesh.h"
#include "host/physics/physics.h"
#include "host/scene/levels.h"
#include "render/layer_def.h"
#include "support/scene_test.h"

namespace velmora {
namespace {

using host::Node;
using testing::ElementsAre;

/// A hero in a level, seen by a camera of radius and height 10.
class CameraActsTest : public SceneTest {
 protected:
  CameraActsTest() {
    DescribeCamera();
    Enter("first");
    hero = NewActor("wolf.prefab");
    EXPECT_TRUE(Load(*hero));
    Scene().SetHero(hero);
    Step(2);
  }
  // Both levels have a camera of the same kind, but each load makes a new one. A test can thus
  // enter the second level during an act and see whether the act still reaches for a camera.
  void Enter(const char* name) {
    host::AddLevel(name, [] {
      const Ref<Node> camera = Node::Create("Main Camera", Node::Create("terrain"));
      camera->Tag("MainCamera");
      camera->Add<host::Camera>();
      const Ref<CameraControl> control = camera->Add<CameraControl>();
      control->radius = control->Y = 10;
    });
    host::Scenes().Load(name, host::LoadMode::Single);
    Step(2);
  }
  /// An act with this one component, from the next frame on.
  void Play(const std::string& component, Ref<ActorEntity> actor = {}) {
    // A new number for each call keeps the texts apart, so an act that is played later never gets
    // the text of an earlier one.
    const std::string name = "act " + std::to_string(++acts);
    const std::string text = R"({"LiftTime": 0, "ListComponent": [)" + component + "]}";
    IProjectResource& resources = *RootCore::ResMgr();
    resources.RegisterAsset(name, host::TextAsset::Create(name, {text.begin(), text.end()}));
    bool isThere = false;
    resources.GetString(name, [&](const std::string&, const std::string&) { isThere = true; });
    // The text may arrive some frames later. Waiting here means that the steps a test counts after
    // Play are steps of the act and not of loading.
    ASSERT_TRUE(StepUntil([&] { return isThere; }));
    act = (actor ? actor : hero)->PlayAct(name);
  }
  Engine::ICamera& Camera() { return *Root::Camera(); }
  Ref<CameraControl> Control() { return Camera().GetCameraControl(); }

  Ref<ActorEntity> hero;
  // The act of the latest Play. A test that needs an earlier one has to keep its own reference
  // before it plays the next.
  Ref<Engine::IEntityAct> act;
  int acts = 0;
};

TEST_F(CameraActsTest, AShakeEndsWithItsAct) {
  Play(R"({"$type": "Engine.Implement.ActCameraShake"})");
  Step();
  EXPECT_FLOAT_EQ(Control()->YOffset(), 0.2844445f);
  // No step follows, so the offset has to be gone with Stop itself and not in the next frame.
  act->Stop();
  EXPECT_EQ(Control()->YOffset(), 0);

  Play(R"({"$type": "Engine.Implement.ActCameraShake", "StrShakeType": "SimpleVerticalShake", "SelfActive": true})");
  Step(2);
  EXPECT_NE(Control()->SYOffset(), 0);
  act->Stop();
  const Ref<ActorEntity> other = NewActor("wolf.prefab");
  ASSERT_TRUE(Load(*other));
  // The same key as before, but played by somebody who is not the hero: the camera must not shake.
  Play(R"({"$type": "Engine.Implement.ActCameraShake", "SelfActive": true})", other);
  Step(2);
  EXPECT_EQ(Control()->YOffset(), 0);
}

TEST_F(CameraActsTest, AHeroWhoShakesIntoTheGroundKeepsTheCameraAway) {
  const auto ground = std::make_shared<host::Mesh>();
  // A square of 100 by 100 at height 0, made of two triangles, on the layer for surfaces one walks
  // on.
  ground->vertices = {{-50, 0, -50}, {50, 0, -50}, {-50, 0, 50}, {50, 0, 50}};
  ground->triangles = {0, 2, 1, 1, 2, 3};
  const Ref<Node> node = Node::Create("ground");
  node->Layer(LayerDef::Walk_Surface);
  node->Add<host::MeshCollider>()->Mesh(host::Held(ground));
  Control()->CurCameraBehaviourType(ECameraBehaviourType::EFollow);
  Play(R"({"$type": "Engine.Implement.ActActorShake"})");
  float lowest = 0;
  for (int i = 0; i < 40; ++i) {
    Step();
    lowest = std::min(lowest, hero->Position().y);
  }
  // Makes sure that the hero really went below the ground. Without this, the unchanged radius in
  // the next check would prove nothing.
  EXPECT_LT(lowest, -0.5f);
  EXPECT_NEAR(Camera().Radius(), 10, 1e-3f);
}

TEST_F(CameraActsTest, AViewIsChangedAndPutBack) {
  constexpr const char* view = R"({"$type": "Engine.Implement.ActCameraControl", "Radius": 12, "HeightOffset": 2,
    "RevertTime": 1, "RestoreToOriginal": true, "RestoreTime": 0.5})";
  Play(view);
  // One step to begin and 16 for the half second in which the view arrives. The radius is
  // absolute: 10 becomes 12.
  Step(1 + 16);
  EXPECT_FLOAT_EQ(Camera().Radius(), 12);
  EXPECT_EQ(Camera().Offset(), Vec3(0, 2, 0));
  Step(31);
  EXPECT_FLOAT_EQ(Camera().Radius(), 12);
  // RevertTime has run out by now, and 8 of the 16 steps of RestoreTime are done, so the radius is
  // halfway from 12 to 10. The offset does not glide, it is back already.
  Step(8);
  EXPECT_FLOAT_EQ(Camera().Radius(), 11);
  EXPECT_EQ(Camera().Offset(), Vec3());
  Step(10);
  EXPECT_FLOAT_EQ(Camera().Radius(), 10);
  // What somebody does after that is no longer its business.
  Camera().Radius(7);
  act->Stop();
  Step(20);
  EXPECT_EQ(Camera().Radius(), 7);

  Play(view);
  Step(1 + 8);
  EXPECT_GT(Camera().Radius(), 8);
  act->Stop();
  // An act that is cut short on its way puts back what it found, which is 7 here and not the 10 of
  // the level, and does so at once.
  EXPECT_EQ(Camera().Radius(), 7);
  Step(20);
  EXPECT_EQ(Camera().Radius(), 7);

  Play(view);
  Step(4);
  // The act found a radius of 7 on the old camera. Stopping it now must not carry that over to the
  // new one, which has its own 10.
  Enter("second");
  act->Stop();
  Step(20);
  EXPECT_EQ(Camera().Radius(), 10) << "another level has another camera";
}

TEST_F(CameraActsTest, TheGameRunsSlowlyForAWhile) {
  constexpr const char* slow = R"({"$type": "Engine.Implement.ActCameraControl", "RevertTime": 1, "SlowStart": 0.2,
    "SlowEnd": 0.6})";
  Play(slow);
  // SlowStart at 0.2 seconds is 6.4 steps, so after 6 steps time still runs normally and after 8
  // it is slow.
  Step(6);
  EXPECT_EQ(host::Time().Scale(), 1);
  Step(2);
  EXPECT_EQ(host::Time().Scale(), 0.2f);
  // At a scale of 0.2 five steps make one step of game time. 14 of those are 0.44 seconds, a
  // little more than the 0.4 from SlowStart to SlowEnd.
  Step(5 * 14);
  EXPECT_EQ(host::Time().Scale(), 1);
  act->Stop();
  Play(slow);
  Step(8);
  EXPECT_EQ(host::Time().Scale(), 0.2f);
  // Stopped in the middle of the slow stretch, the act has to give time back itself, as its
  // SlowEnd will not come.
  act->Stop();
  EXPECT_EQ(host::Time().Scale(), 1);
}

TEST_F(CameraActsTest, AnglesMayBeSeenFromTheEntity) {
  hero->Rotation(Euler({0, 90, 0}));  // on the screen of a camera that looks along -z it faces left
  struct Row {
    const char* text;
    float degrees;
  };
  // Plain, the 30 degrees are taken as they are. Relative to a hero turned by 90 they count
  // backwards: 90 - 30 = 60.
  for (const auto& [text, degrees] : {Row{"", 30}, Row{R"(, "AngleIsRelative": true)", 60}}) {
    // Both rows start from the same angle, so that the second does not build on what the first
    // left.
    Camera().Angle(0);
    Step();
    Play(R"({"$type": "Engine.Implement.ActCameraControl", "InstantChange": true, "Angle": 30)" + std::string(text) +
         "}");
    Step();
    EXPECT_NEAR(Camera().Angle() * 57.29578f, degrees, 1e-3f) << text;
    act->Stop();
  }
  hero->Rotation(Euler({0, 270, 0}));
  // With the hero turned by 270 the relative angle counts forwards, 270 + 30 = 300. OnlyInverse
  // makes it count backwards here as well, 270 - 30 = 240.
  for (const auto& [text, degrees] : {Row{"", 300}, Row{R"(, "OnlyInverse": true)", 240}}) {
    Camera().Angle(0);
    Step();
    Play(
        R"({"$type": "Engine.Implement.ActCameraControl", "InstantChange": true, "Angle": 30, "AngleIsRelative": true)" +
        std::string(text) + "}");
    Step();
    EXPECT_NEAR(Camera().Angle() * 57.29578f, degrees, 1e-3f) << text;
    act->Stop();
  }
}

TEST_F(CameraActsTest, TheCameraLooksHalfwayToTheTarget) {
  const Ref<Entity> wolf = NewEntity("wolf.prefab");
  ASSERT_TRUE(Load(*wolf));
  wolf->Position({10, 0, 0});
  Play(R"({"$type": "Engine.Implement.ActCameraControl", "FocusMiddle": true})");
  // The act begins with the next frame, so a target added right after Play is there in time.
  act->AddTarget(wolf);
  Step(100);
  // The hero stands at 0 and the target at 10, so the middle is 5. The camera glides there, which
  // is why it gets 100 steps and a tolerance.
  EXPECT_NEAR(Camera().Position().x, 5, 0.1f);
  EXPECT_EQ(hero->Position(), Vec3()) << "nobody is moved";
  act->Stop();
  Step(200);
  EXPECT_NEAR(Camera().Position().x, 0, 0.1f);

  Play(R"({"$type": "Engine.Implement.ActCameraControl", "FocusTarget": true, "RestoreToOriginal": true})");
  act->AddTarget(wolf);
  Step(2);
  EXPECT_EQ(Camera().LookAtTarget(), wolf);
  act->Stop();
  // Here whom the camera looks at is compared, not where it is, and that changes back with Stop,
  // without a step.
  EXPECT_EQ(Camera().LookAtTarget(), hero);
}

TEST_F(CameraActsTest, ItMovesOutAndBackInTwoWindows) {
  // Without InstantChange the numbers are added to the view: the radius goes from 10 to 12 and the
  // height from 10 to 6. After 8 of 16 steps both are halfway, at 11 and 8.
  Play(R"({"$type": "Engine.Implement.ActCameraCurve", "Radius": 2, "Y": -4, "StartToRevert": 1})");
  Step(8);
  EXPECT_FLOAT_EQ(Camera().Radius(), 11);
  EXPECT_FLOAT_EQ(Camera().Y(), 8);
  Step(20);
  EXPECT_FLOAT_EQ(Camera().Radius(), 12);
  // The way back starts at second 1, which is step 32. With the 28 steps so far, 4 lead up to it
  // and 8 more are half of the way back.
  Step(4 + 8);
  EXPECT_FLOAT_EQ(Camera().Radius(), 11);
  Step(8);
  EXPECT_EQ(Camera().Radius(), 10);
  EXPECT_EQ(Camera().Y(), 10);
  act->Stop();

  // With InstantChange the radius is the value itself: 2, not 10 + 2. It stays until the act is
  // stopped.
  Play(
      R"({"$type": "Engine.Implement.ActCameraCurve", "Radius": 2, "InstantChange": true, "RestoreToOriginal": true})");
  Step(50);
  EXPECT_EQ(Camera().Radius(), 2);
  act->Stop();
  EXPECT_EQ(Camera().Radius(), 10);
}

TEST_F(CameraActsTest, APathFliesWhileTheOrbitCameraRests) {
  const Ref<Node> flight = Node::Template("flight");
  const Ref<CameraPath> path = flight->Add<CameraPath>();
  path->points = {CPC_Point({0, 5, 0}, {1, 0, 0, 0}), CPC_Point({8, 5, 0}, {1, 0, 0, 0})};
  path->playOnAwakeTime = 1;
  RootCore::ResMgr()->RegisterAsset("flight.prefab", flight);
  Camera().CheckCameraControlX();
  Play(R"({"$type": "Engine.Implement.ActCameraPath, Assembly", "CameraPathName": "flight.prefab"})");
  // The prefab is loaded first, so the flight begins when its path turns up in the scene and not
  // with Play.
  ASSERT_TRUE(StepUntil([&] { return static_cast<bool>(host::FindOne<CameraPath>()); }));
  EXPECT_FALSE(Camera().GetGOECameraControl()->Enabled());
  // 20 steps are 0.625 of the one second that the path takes from x = 0 to x = 8. An even flight
  // would be near 5, and 3 leaves room for a late start.
  Step(20);
  EXPECT_GT(Camera().Position().x, 3);
  hero->PauseAct();
  // One step lets the pause take hold before the place is noted that must not change any more.
  Step();
  const float halt = Camera().Position().x;
  Step(5);
  EXPECT_EQ(Camera().Position().x, halt);
  hero->RestartAct();
  Step(2);
  EXPECT_GT(Camera().Position().x, halt);
  act->Stop();
  Step();
  EXPECT_TRUE(Camera().GetGOECameraControl()->Enabled());
  EXPECT_FALSE(host::FindOne<CameraPath>());
}

TEST_F(CameraActsTest, ARigTakesTheCameraUntilThePause) {
  const Ref<Node> rig = Node::Template("rig");
  Node::Create("t_camera", rig)->LocalPosition({0, 7, 0});
  RootCore::ResMgr()->RegisterAsset("rig.prefab", rig);
  hero->Position({3, 0, 0});
  Play(R"({"$type": "Engine.Implement.ActCameraAttach, Assembly", "CameraAttachName": "rig.prefab"})");
  // The node t_camera is 7 above the rig, and the hero is at x = 3, so the camera has arrived once
  // it is at (3, 7, 0).
  ASSERT_TRUE(StepUntil([&] { return Camera().Position() == Vec3(3, 7, 0); }));
  // A pause ends the attachment for good: going on afterwards does not bring the rig back, and the
  // usual control has the camera again.
  hero->PauseAct();
  hero->RestartAct();
  EXPECT_TRUE(Control()->Enabled());
  EXPECT_FALSE(host::FindNode("rig copy"));
}

TEST_F(CameraActsTest, AFlightIsSeenWhateverSkillsDoWithTheCamera) {
  hero->Rotation(Euler({0, 90, 0}));
  const Vec3 place = Camera().Position();
  for (const std::string type : {"ActCameraAttach", "ActCameraPath"}) {
    const Ref<Node> own = Node::Template("own");  // the skill's: a rig and a path in one
    Node::Create("t_camera", own)->LocalPosition({0, 7, 0});
    own->Add<CameraPath>()->points = {CPC_Point({0, 5, 0}, {1, 0, 0, 0}), CPC_Point({8, 5, 0}, {1, 0, 0, 0})};
    // Both keys hold the same place in world coordinates, so the camera has to be at (1, 2, 3)
    // whenever one looks, however far the flight has come.
    const auto flight = std::make_shared<CurveHolderNew>();  // without an end
    flight->isLocal = false;
    flight->AddKey(0, {1, 2, 3});
    flight->AddKey(1, {1, 2, 3});
    RootCore::ResMgr()->RegisterAsset(type, own);
    RootCore::ResMgr()->RegisterAsset("flight.asset", host::Held(flight));
    const std::string skill = R"({"$type": "Engine.Implement.)" + type + R"(, Assembly", ")" +
                              (type == "ActCameraPath" ? "CameraPathName" : "CameraAttachName") + R"(": ")" + type +
                              R"("})";
    Play(skill);
    // Waits until the skill really holds the camera. Otherwise the flight would have nothing to
    // prevail against.
    ASSERT_TRUE(StepUntil([&] { return glm::distance(Camera().Position(), place) > 3; }));
    CameraCurve* curve = CameraCurve::AddCameraCurve();
    curve->Play("flight");
    Step(2);
    // The first round changes nothing and checks the flight over the skill that already runs. Then
    // the same skill is played once more, and last that second act is stopped. None of this may
    // move the camera off the flight.
    for (const std::string when : {"it begins meanwhile", "another skill begins", "that ends"}) {
      if (when == "another skill begins") Play(skill);
      if (when == "that ends") act->Stop();
      Step(4);
      EXPECT_LT(glm::distance(Camera().Position(), {1, 2, 3}), 1e-5f) << type << ": " << when;
      EXPECT_TRUE(Near(Camera().Camera()->Self().Forward(), Vec3(0, 0, 1))) << type << ": " << when;
    }
    curve->Stop();
    Step(4);
    EXPECT_LT(glm::distance(Camera().Position(), place), 0.01f) << type;
    hero->StopAct();
  }
}

// --- Several at a time

// Whatever overlaps, is cut short, paused or stopped: in the end the camera is where it was, in both of its ways to
// look at the hero.
TEST_F(CameraActsTest, AnyMixOfActsLeavesTheCameraAsItWas) {
  // Left open after a comma: each view below adds its own keys and the closing brace.
  constexpr const char* control = R"({"$type": "Engine.Implement.ActCameraControl", "RestoreToOriginal": true, )";
  constexpr const char* curve = R"({"$type": "Engine.Implement.ActCameraCurve", "RestoreToOriginal": true, )";
  const std::vector<std::string> views = {
      std::string(control) + R"("Radius": 5, "Fov": 50, "MoveTime": 0.2, "RevertTime": 0.1, "RestoreTime": 0.5})",
      std::string(control) + R"("SlowStart": 0.1, "SlowEnd": 0.3, "RevertTime": 0.3})",
      std::string(control) + R"("Y": 4, "Angle": 90, "HeightOffset": 1, "RevertTime": 1, "RestoreTime": 0.2})",
      std::string(control) + R"("Radius": 14, "InstantChange": true, "FocusTarget": true})",
      std::string(control) + R"("Y": 6, "InstantChange": true, "StopRestoreToOriginal": true, "RestoreTime": 0.3})",
      std::string(control) + R"("Angle": 45, "StartGetOriValue": true, "TriggerTime": 0.2, "FocusMiddle": true})",
      std::string(curve) + R"("Radius": 2, "Y": 3, "StartToRevert": 0.6})",
      std::string(curve) + R"("Radius": 3, "InstantChange": true})",
      R"({"$type": "Engine.Implement.ActCameraShake", "LifeTime": 0.4})",
  };
  const Ref<ActorEntity> wolf = NewActor("wolf.prefab");
  ASSERT_TRUE(Load(*wolf));
  wolf->Position({6, 0, 2});

  // A fixed seed, so a failing mix can be played again exactly.
  std::mt19937 random(7);
  const auto below = [&random](size_t count) { return random() % count; };
  for (const ECameraBehaviourType mode : {ECameraBehaviourType::ENormal, ECameraBehaviourType::EFollow}) {
    Control()->CurCameraBehaviourType(mode);
    // The camera has to come to rest in this mode first, because the view and the place noted next
    // are what the end is measured against.
    Step(100);
    const CameraView before = Control()->Goal();
    const Vec3 place = Camera().Position();
    std::vector<Ref<Engine::IEntityAct>> running;
    for (int i = 0; i < 150; ++i) {
      const std::string& view = views[below(views.size())];
      Play(view);
      act->AddTarget(wolf);
      running.push_back(act);
      // 0 to 11 steps. With 0 an act can be paused or stopped before its first frame, when it has
      // changed nothing yet.
      Step(static_cast<int>(below(12)));
      if (below(4) == 0) hero->PauseAct();
      if (below(2) == 0) hero->RestartAct();
      // In a third of the rounds nothing is stopped, so about 50 of the 150 acts remain in the
      // list for the end. Many of them may be over by then, hence the checks for an empty
      // reference.
      if (below(3) == 0) continue;
      const size_t over = below(running.size());
      if (running[over]) running[over]->Stop();
      running.erase(running.begin() + static_cast<std::ptrdiff_t>(over));
    }
    for (const Ref<Engine::IEntityAct>& one : running) {
      if (one) one->Stop();
    }
    Step(300);
    const CameraView after = Control()->Goal();
    EXPECT_NEAR(after.radius, before.radius, 0.01f);
    EXPECT_NEAR(after.y, before.y, 0.01f);
    // Angles that differ by a full turn are the same view, so whole turns are taken out before
    // comparing.
    EXPECT_NEAR(std::remainder(after.angle - before.angle, 6.2831853f), 0, 0.02f);
    EXPECT_NEAR(after.fov, before.fov, 0.21f) << "it changes in steps";
    EXPECT_EQ(after.offset, before.offset);
    EXPECT_EQ(after.mode, mode);
    EXPECT_EQ(Camera().LookAtTarget(), hero);
    EXPECT_NEAR(glm::distance(Camera().Position(), place), 0, 0.1f);
    EXPECT_EQ(host::Time().Scale(), 1);
  }
}

TEST_F(CameraActsTest, AnAreaThatIsEnteredDuringAnActKeepsItsView) {
  const Ref<CameraTransitionArea> area = Node::Create("area")->Add<CameraTransitionArea>();
  area->trsRadius = {20, 0, 1};
  area->trsY = {10, 0, 1};
  for (const char* type : {"ActCameraCurve", "ActCameraControl"}) {
    // Both rounds have to begin with the plain view of the level, whatever the one before left.
    Control()->CacheValue(10, 10, 0);
    Play(R"({"$type": "Engine.Implement.)" + std::string(type) + R"(", "Radius": 2, "RestoreToOriginal": true})");
    Step(20);
    Control()->EnterArea(area);
    Step(16);
    act->Stop();
    Step(60);
    // The act began at a radius of 10, but the area has set 20 since. Stopping it must lead to the
    // view of the area, and only leaving the area leads back to 10.
    EXPECT_EQ(Camera().Radius(), 20) << type;
    Control()->LeaveArea(area);
    Step(60);
    EXPECT_EQ(Camera().Radius(), 10) << type;
  }
}

TEST_F(CameraActsTest, AFollowingCameraGoesOnFollowingAfterAnyAct) {
  Control()->CurCameraBehaviourType(ECameraBehaviourType::EFollow);
  // Three ways to end: without putting back, putting back, and an instant change with
  // StopRestoreToOriginal. None of them may leave the camera in the other behaviour.
  for (const char* keys : {R"("Radius": 12)", R"("Radius": 12, "RestoreToOriginal": true)",
                           R"("Radius": 12, "InstantChange": true, "StopRestoreToOriginal": true)"}) {
    Play(R"({"$type": "Engine.Implement.ActCameraControl", )" + std::string(keys) + "}");
    Step(20);
    act->Stop();
    Step(20);
    EXPECT_EQ(Control()->CurCameraBehaviourType(), ECameraBehaviourType::EFollow) << keys;
  }
}

TEST_F(CameraActsTest, AFollowingCameraHasItsPlaceBackWhateverEndsFirst) {
  Control()->CurCameraBehaviourType(ECameraBehaviourType::EFollow);
  Step(100);
  const Vec3 place = Camera().Position();
  Play(R"({"$type": "Engine.Implement.ActCameraControl", "Y": 6, "InstantChange": true, "StopRestoreToOriginal": true,
      "RestoreToOriginal": true})");
  // Play replaces `act`, and this is the one that has to end first.
  const Ref<Engine::IEntityAct> holds = act;
  Play(R"({"$type": "Engine.Implement.ActCameraCurve", "Radius": 3, "InstantChange": true,
      "RestoreToOriginal": true})");
  Step(5);
  // The second act began while the height was 6. When it ends after the first, it must not bring
  // that 6 back as if it had been the original view.
  holds->Stop();
  Step(50);
  act->Stop();
  Step(100);
  EXPECT_TRUE(Near(Camera().Position(), place));
}

TEST_F(CameraActsTest, WhoStillLoadsIsLookedAtOnceHeIsThere) {
  const Ref<ActorEntity> late = NewActor("wolf.prefab");
  late->Position({30, 0, 0});
  Camera().ChangeLookAt(late, 0.1f);
  hero->Position({5, 0, 0});
  Step(100);
  // The hero moved to 5 after the request, and the camera went along with him. It neither waits
  // where it was nor goes to the 30 of somebody who has no model yet.
  EXPECT_NEAR(Camera().Position().x, 5, 0.2f) << "until then the one before counts";
  ASSERT_TRUE(Load(*late));
  Step(100);
  EXPECT_NEAR(Camera().Position().x, 30, 0.1f);
}

}  // namespace
}  // namespace velmora
