// A fight in which everything happens at once. Of several acts that change the same thing one sees what the last one
// wants that still goes on, and in the end nothing is left of them.

#include <algorithm>
#include <iostream>
#include <optional>
#include <random>

#include "act_test.h"
#include "action/camera/camera_control.h"
#include "action/camera/camera_path.h"
#include "action/camera/camera_transition_area.h"
#include "action/camera/i_camera.h"
#include "action/camera/types.h"
#include "engine/audio/audio_mgr.h"
#include "host/draw/camera.h"
#include "host/draw/material.h"
#include "host/draw/renderers.h"
#include "host/media/sound.h"
#include "host/motion/animation.h"
#include "host/scene/levels.h"
#include "render/layer_def.h"
#include "render/light/environment_area.h"
#include "render/light/light_face_effect.h"
#include "render/nature_world.h"

namespace velmora {
namespace {

using Engine::Implement::EntityAct;
using host::Node;

/// One part of a skill, and what one sees of it meanwhile. What is none has its own end, or is only to go in the end.
struct Kind {
  // Begins with the quoted type name, then the further keys as they stand in the JSON. The
  // constructor cuts it at the second quote, so the name has to come first.
  std::string component;
  // An empty optional means that Look expects nothing of this kind for that value and passes on to
  // an older play. `light` is the exception, as it is added up. `speed` does not come from the
  // component: PlayAny hands it to PlayAct, which is why two kinds can have the same text and
  // differ in speed.
  std::optional<float> size, speed, light, weather, radius, fov;
  std::optional<bool> isHidden, hidesScene, isSlow;
  std::optional<std::string> look, focus;
};

// Starts with a comma, so it goes behind a component that already has its type name, and before
// the closing brace that the constructor adds.
const std::string back = R"(, "RestoreToOriginal": true)";

// Each Play keeps a pointer to an element of this list, and its index is part of the asset names.
// The list is therefore built once and stays constant.
const std::vector<Kind>& Kinds() {
  static const std::vector<Kind> kinds = {
      {.component = R"("ActActorScale", "Scale": "2|2|2")", .size = 2},
      {.component = R"("ActActorScale", "Scale": "0.5|0.5|0.5")", .size = 0.5f},
      {.component = R"("ActActorVisible")", .isHidden = true},
      {.component = R"("ActActorChangeShader")", .look = "Engine/Ice"},
      {.component = R"("ActActorChangeShader", "ShaderName": "Particles/Additive")", .look = "Particles/Additive"},
      {.component = R"("ActAnimation", "Animation1": "attack1")", .speed = 1.5f},
      {.component = R"("ActAnimation", "Animation1": "attack1")", .speed = 2},
      {.component = R"("ActHideScene")", .hidesScene = true},
      {.component = R"("ActDarkScene", "SelfActive": false, "RoleLightAdjust": -0.5, "LightFaceScale": 0.25)",
       .light = -0.5f},
      {.component = R"("ActDarkScene", "SelfActive": false, "RoleLightAdjust": -0.25)", .light = -0.25f},
      {.component = R"("ActChangeWeather", "ChangeLightBrightness": 2)", .weather = 2},
      {.component = R"("ActChangeWeather", "ChangeLightBrightness": 3, "EnableRain": true)", .weather = 3},
      {.component = R"("ActCameraControl", "SlowEnd": 9, "RevertTime": 9)", .isSlow = true},
      {.component = R"("ActCameraControl", "FocusTarget": true)" + back, .focus = "target"},
      {.component = R"("ActCameraControl", "FocusSelf": true)" + back, .focus = "self"},
      {.component = R"("ActCameraControl", "FocusMiddle": true)", .focus = "middle"},
      {.component = R"("ActCameraControl", "Radius": 16, "Fov": 50, "MoveTime": 0.2, "RestoreTime": 0.2)" + back,
       .radius = 16,
       .fov = 50},
      {.component = R"("ActCameraControl", "Radius": 5, "InstantChange": true)" + back, .radius = 5},
      {.component = R"("ActCameraControl", "Radius": 7, "InstantChange": true, "StopRestoreToOriginal": true)" + back,
       .radius = 7},
      {.component = R"("ActCameraControl", "Angle": 45, "Y": 4, "StartGetOriValue": true, "TriggerTime": 0.2)" + back},
      {.component = R"("ActCameraCurve", "Radius": 3, "InstantChange": true)" + back, .radius = 3},
      {.component = R"("ActCameraCurve", "Radius": 2, "Y": 3, "MoveTime": 0.2, "StartToRevert": 0.3)"},
      {.component = R"("ActCameraShake", "LifeTime": 0.4)"},
      {.component = R"("ActCameraAttach", "CameraAttachName": "rig.prefab")"},
      {.component = R"("ActCameraPath", "CameraPathName": "flight.prefab")"},
      {.component = R"("ActActorShake", "LifeTime": 0.4)"},
      {.component = R"("ActActorShake", "GravityMode": true, "LifeTime": 2)"},
      {.component = R"("ActSound", "SoundName": "song.ogg", "PitchFix": 1.5)"},
      {.component = R"("ActSound", "SoundName": "march.ogg", "PitchFix": 0.5, "SoundLoop": true)"},
      {.component = R"("ActDetachBinding", "AttachNode": "bones")"},
      {.component = R"("ActActorEffect", "EffectName": "flame.prefab")"},
      {.component = R"("ActActorEffect", "EffectName": "flame.prefab", "IsTargetActor": true, "MaxTime": 0.3)"},
      {.component = R"("ActSceneEffect", "EffectName": "flame.prefab", "EffectAnim": "burn", "MaxTime": 0.5)"},
      {.component = R"("ActSceneEffect", "MaxTime": 0.5)"},
      {.component = R"("ActActivePosSceneEffect")"},
      {.component = R"("ActActorAttachment", "EffectName": "arrow.prefab")"},
      {.component = R"("ActEffectToTarget", "EffectName": "arrow.prefab", "TargetAttachNode": "self", "Time": 0.3)"},
      {.component = R"("ActLinkEffectToTarget", "SenderAttachNode": "self", "TargetAttachNode": "self")"},
      {.component = R"("ActMotionShadow")"},
  };
  return kinds;
}

// Plays random acts on two actors and keeps its own list of them in the order in which they began.
// After a step, Look works out from that list what should be seen and compares it with the actors,
// the camera and the globals. Events that take the camera away from running acts clear flags in
// the list, so that those acts are no longer expected to show.
class FightTest : public ActTest {
 protected:
  FightTest() {
    DescribeCamera();
    day = Node::Create("Main")->Add<NatureWorld>();
    host::Keep(day);
    day->Init(300);
    // Whichever entry is read gives 1, the value from which Look starts to add up the light.
    day->mTime2RoleLight.assign(48, 1);
    day->mTime2LightScale.assign(48, 1);
    const Ref<Node> rig = Node::Template("rig"), flight = Node::Template("flight");
    Node::Create("t_camera", rig)->LocalPosition({0, 7, 0});
    const Ref<CameraPath> path = flight->Add<CameraPath>();
    path->points = {CPC_Point({0, 5, 0}, {1, 0, 0, 0}), CPC_Point({8, 5, 0}, {1, 0, 0, 0})};
    RootCore::ResMgr()->RegisterAsset("rig.prefab", rig);
    RootCore::ResMgr()->RegisterAsset("flight.prefab", flight);
    // Registers two assets for each kind, a short and a longer life, so that of two overlapping
    // acts either the earlier or the later may end first.
    for (size_t i = 0; i < Kinds().size(); ++i) {
      const std::string& keys = Kinds()[i].component;
      // Searching from 1 skips the opening quote. For "ActActorScale", "Scale": "2|2|2" the part
      // before the found quote gives the type Engine.Implement.ActActorScale, and the part after
      // it, from the comma on, follows as further keys.
      const size_t name = keys.find('"', 1);
      for (const char* life : {"0.4", "1.5"}) {
        SetText(Name(i, life), R"({"LiftTime": )" + std::string(life) + R"(, "ListComponent": [
            {"$type": "Engine.Implement.)" +
                                   keys.substr(1, name - 1) + R"(, Assembly")" + keys.substr(name + 1) + "}]}");
      }
    }
    // Look expects this shader name whenever no running act changes the look.
    wolf->Renderers().at(0)->SharedMaterial()->Shader(host::Shader::Find("Standard"));
    Enter("arena");
    prey = NewPrey({3, 1, 0});
    wolf->Position({0, 2, 0});
  }
  // Gives names such as "kind 3 0.4". The life has to be written exactly as in the constructor, or
  // no asset is found under the name.
  static std::string Name(size_t kind, const std::string& life) { return "kind " + std::to_string(kind) + " " + life; }
  // Replaces the level and with it the camera, while the actors and their acts go on. HeroComes
  // has to run first, because it asks the old camera whom it looks at.
  void Enter(const std::string& level) {
    host::AddLevel(level, [] {
      const Ref<Node> eye = Node::Create("Main Camera", Node::Create("terrain"));
      eye->Tag("MainCamera");
      eye->Add<host::Camera>();
      eye->Add<LightFaceEffect>();
      const Ref<CameraControl> control = eye->Add<CameraControl>();
      control->radius = control->Y = 10;
      const Ref<EnvironmentArea> glade = Node::Create("glade")->Add<EnvironmentArea>();
      glade->radius = glade->radiusCore = 99;
    });
    HeroComes();
    host::Scenes().Load(level, host::LoadMode::Single);
    Step(2);
    Scene().SetHero(wolf);
    Step(2);
    area = Node::Create("area")->Add<CameraTransitionArea>();
    // Only the radius differs from the camera's own view: 20 instead of 10, while the height stays
    // 10. EnterOrLeaveArea counts on these two values.
    area->trsRadius = {20, 0, 1};
    area->trsY = {10, 0, 1};
    radius = 10;
    // An act that has begun changed the old camera, so nothing of it is expected on the new one.
    // One that still waits will begin on the new camera and counts in full.
    for (Play& play : plays) play.isOfLevel = play.sends = !play.hasBegun;
  }
  Engine::ICamera& Camera() { return *Root::Camera(); }

  struct Play {
    const Kind* kind;
    Ref<ActorEntity> actor;
    Ref<EntityAct> act;
    // Set by Look as soon as the local time of the act is above 0. An act that was played on a
    // paused actor may wait for long before that.
    bool hasBegun = false;
    bool isOfLevel = true;            // else it changes a camera that is gone
    // `sends` is about the radius and ends with a change of area or level. `turns` is about whom
    // the camera looks at and ends in HeroComes. An act can lose one and keep the other.
    bool sends = true, turns = true;  // the camera: until others do
  };
  // Gives 0 to count - 1, so count must not be 0. All chance in the fight comes from here, so one
  // more or one fewer call changes everything that follows for the same seed.
  size_t Below(size_t count) { return random() % count; }
  // True once in `oneOf` calls on average. The story names the member `actor`, which therefore has
  // to be chosen before.
  bool Happens(const std::string& what, size_t oneOf) {
    const bool happens = Below(oneOf) == 0;
    if (happens) story += (actor == wolf ? "the wolf " : "the prey ") + what + "\n";
    return happens;
  }
  void PlayAny(const Ref<ActorEntity>& actor) {
    const size_t kind = Below(Kinds().size());
    story += (actor == wolf   ? "the wolf: "
              : actor == prey ? "the prey: "
                              : "somebody: ") +
             Kinds()[kind].component + "\n";
    const float speed = Kinds()[kind].speed.value_or(1);
    const auto act = actor->PlayAct(Name(kind, Below(2) == 0 ? "0.4" : "1.5"), Engine::ActType::None, speed);
    // The target is the prey even if the prey itself plays the act. Look relies on this when it
    // expects a camera with the focus "target" on the prey.
    act->AddTarget(prey);
    plays.push_back({&Kinds()[kind], actor, act.As<EntityAct>()});
  }
  // The acts of somebody who is deleted in the middle of them must let go of what all share:
  // camera, weather, light and time. Look checks just that for him, since it looks at scale, speed
  // and skin of the wolf and the prey alone.
  void SomebodyDies() {
    const Ref<ActorEntity> other = NewPrey({0, 0, 3});
    for (int i = 0; i < 3; ++i) PlayAny(other);
    Step(2);
    Look();
    Scene().DelEntity(other);
  }
  // Lets one actor go on at a time, with a Look between them. Acts that waited on the wolf are
  // thus seen to begin before those that waited on the prey, and the list gets them in that order.
  void Resume() {
    for (const Ref<ActorEntity>& actor : {wolf, prey}) {
      actor->RestartAct();
      Step();
      Look();
    }
  }
  /// The camera looks at him from then on.
  void HeroComes() {
    // If the camera already looks at the hero, his coming changes nothing and running acts keep
    // their turn. Otherwise it turns away from what they wanted, and only those that have not
    // begun may still turn it. A missing control counts as not looking at him.
    const bool isSeen = Camera().GetCameraControl() && Camera().GetCameraControl()->LookAt() == wolf->GameObject();
    for (Play& play : plays) play.turns &= isSeen || !play.hasBegun;
  }
  // HeroComes compares the camera's node with that of the wolf, so it is asked before Reload,
  // while both still belong to the same model.
  void GetAnotherModel(const Ref<ActorEntity>& actor) {
    Resume();
    if (actor == wolf) HeroComes();
    actor->Reload();
    EXPECT_TRUE(StepUntil([&] { return actor->ResStatus() == ResStatus::OK; }));
    Step(3);  // it is seen for a moment as it came
    Look();
  }
  void EnterAnotherLevel(int number) {
    Resume();
    const auto watchesPlace = [](const Play& play) { return play.kind->focus == "middle"; };
    // Ends because these acts run out and Look then drops them. That needs the Resume above: a
    // paused act would not come to its end.
    while (std::any_of(plays.begin(), plays.end(), watchesPlace)) {  // which goes with the level
      Step();
      Look();
    }
    Enter("arena " + std::to_string(number));
  }
  void EnterOrLeaveArea() {
    Resume();
    const Ref<CameraControl> control = Camera().GetCameraControl();
    // The radius swaps between 10 and 20, as 30 - 10 = 20 and 30 - 20 = 10. The old value tells
    // the direction: from 10 he enters, from 20 he leaves.
    if (std::exchange(radius, 30 - radius) == 10) {
      control->EnterArea(area);
    } else {
      control->LeaveArea(area);
    }
    for (Play& play : plays) play.sends &= !play.hasBegun;
    // While the camera passes over to the other view its goal is not yet the new radius, so the
    // next Look has to wait for the normal behaviour.
    EXPECT_TRUE(StepUntil([&] { return control->CurCameraBehaviourType() == ECameraBehaviourType::ENormal; }));
  }
  /// The last play that goes on and changes that, of those for which `counts` holds.
  template <class V>
  const Play* Last(std::optional<V> Kind::*what, const std::function<bool(const Play&)>& counts) const {
    // Searches from the back, so the result depends on the order that Look keeps. The pointer is
    // good until the list changes.
    const auto last = std::find_if(plays.rbegin(), plays.rend(), [&](const Play& play) {
      return play.hasBegun && (play.kind->*what) && counts(play);
    });
    return last != plays.rend() ? &*last : nullptr;
  }
  // If a scale of 2 begins and then one of 0.5, this gives 0.5 while both run, 2 again if the
  // second ends first, and `otherwise` when both are over.
  template <class V>
  V Wanted(std::optional<V> Kind::*what, V otherwise, const std::function<bool(const Play&)>& counts) const {
    const Play* last = Last(what, counts);
    return last ? *(last->kind->*what) : otherwise;
  }
  void Look();

  Ref<NatureWorld> day;
  Ref<CameraTransitionArea> area;
  Ref<ActorEntity> prey, actor;
  float radius = 10;  // where the camera is without acts
  std::vector<Play> plays;
  std::string story;
  std::mt19937 random{static_cast<unsigned>(GTEST_FLAG_GET(random_seed))};
};

void FightTest::Look() {
  std::erase_if(plays, [](const Play& play) { return !play.act || play.act->LifeOver(); });
  // Uses the flags of the previous Look, before they are renewed below. Say A waits on a paused
  // actor and B, played later, begins at once: the list A, B becomes B, A, and when A begins at
  // last it is the newest and wins. So Look has to be called before further acts begin, or their
  // order is lost.
  std::stable_partition(plays.begin(), plays.end(), [](const Play& play) { return play.hasBegun; });
  for (Play& play : plays) play.hasBegun = play.act->LocalTime() > 0;

  for (const Ref<ActorEntity>& actor : {wolf, prey}) {
    const auto isHis = [&](const Play& play) { return play.actor == actor; };
    EXPECT_EQ(actor->Scale().x, Wanted(&Kind::size, 1.f, isHis));
    EXPECT_EQ(actor->AnimationSpeed(), Wanted(&Kind::speed, 1.f, isHis));
    const Ref<host::Renderer> skin = actor->Renderers().at(0);
    EXPECT_EQ(skin->Enabled(), !Wanted(&Kind::isHidden, false, isHis));
    EXPECT_EQ(skin->SharedMaterial()->Shader()->Name(), Wanted(&Kind::look, std::string("Standard"), isHis));
  }

  const auto any = [](const Play&) { return true; };
  EXPECT_EQ(host::ShaderGlobals().Float("light"), Wanted(&Kind::weather, 0.f, any));
  EXPECT_EQ(host::Time().Scale(), Wanted(&Kind::isSlow, false, any) ? 0.2f : 1);

  const auto isOfLevel = [](const Play& play) { return play.isOfLevel; };
  EXPECT_EQ(Camera().HideScene(), Wanted(&Kind::hidesScene, false, isOfLevel));
  float light = 1;
  // Light is the one value that adds up: with both dark scenes running it is 1 - 0.5 - 0.25 =
  // 0.25. Adding and taking back in changing order may leave rounding errors, hence the comparison
  // as floats.
  for (const Play& play : plays) light += play.hasBegun && play.isOfLevel ? play.kind->light.value_or(0) : 0;
  EXPECT_FLOAT_EQ(host::ShaderGlobals().Float("_RoleLightAdjust"), light);

  // The goal is compared and not the place of the camera, which may still be on its way there.
  const CameraView view = Camera().GetCameraControl()->Goal();
  EXPECT_NEAR(view.fov, Wanted(&Kind::fov, 60.f, isOfLevel), 0.21f) << "it changes in steps";
  EXPECT_NEAR(view.radius, Wanted(&Kind::radius, radius, [](const Play& play) { return play.sends; }), 0.001f);
  const Play* focus = Last(&Kind::focus, [](const Play& play) { return play.turns; });
  const Ref<Node> place = Camera().GetCameraControl()->LookAt();
  if (focus && *focus->kind->focus == "middle") {
    EXPECT_EQ(place->Name(), "CameraFocus");
  } else {
    // Without a focus the camera belongs to the hero. "self" is whoever played the act, who may
    // also be the somebody who is about to be deleted.
    const Ref<ActorEntity> watched = !focus ? wolf : *focus->kind->focus == "self" ? focus->actor : prey;
    EXPECT_EQ(Camera().LookAtTarget(), watched);
    EXPECT_EQ(place, watched->GameObject());
  }
}

// Another fight: --gtest_random_seed=7
TEST_F(FightTest, NothingIsLeftOfIt) {
  // The camera needs time to settle, because its place is compared with this one in the end.
  Step(300);
  const int entities = Entities().GetEntityCount(), layers = Camera().Camera()->Layers();
  const Vec3 place = Camera().Position();
  // Stops at the first failure, so that the story ends with what led to it.
  for (int round = 0; round < 400 && !HasFailure(); ++round) {
    actor = Below(2) == 0 ? wolf : prey;
    if (Below(3) != 0) PlayAny(actor);
    if (Happens("is stunned", 10)) actor->StopAct();
    if (Happens("stands still", 8)) actor->PauseAct();
    // An actor is chosen in half of the rounds and then goes on in one of four, so by this line
    // alone a pause lasts about eight rounds. That is long enough for several acts to pile up on
    // him.
    if (Happens("goes on", 4)) actor->RestartAct();
    Step();
    Look();
    // The larger events come after Look, because they decide by `hasBegun` which acts are
    // affected, and that has to be up to date.
    if (Happens("kills somebody", 40)) SomebodyDies();
    if (Happens("gets another model", 40)) GetAnotherModel(actor);
    if (Happens("comes into another area", 60)) EnterOrLeaveArea();
    if (Happens("leads into another level", 100)) EnterAnotherLevel(round);
  }
  Resume();
  if (radius != 10) EnterOrLeaveArea();
  // At 32 steps a second this is 20 seconds, far more than the longest life of 1.5 seconds, so the
  // fading and the way back of the camera are over too.
  Step(32 * 20);
  Look();
  EXPECT_TRUE(plays.empty());
  EXPECT_EQ(Entities().GetEntityCount(), entities);
  EXPECT_EQ(Camera().Camera()->Layers(), layers);
  EXPECT_TRUE(host::FindNode("terrain/Main Camera"));
  EXPECT_NEAR(glm::distance(Camera().Position(), place), 0, 0.01f);
  EXPECT_EQ(wolf->Position(), Vec3(0, 2, 0));
  EXPECT_EQ(prey->Position(), Vec3(3, 1, 0));

  // Acts have hidden, animated and ended flames and played the song at a pitch of 1.5. Whoever
  // asks for them next must get them as if nothing had happened.
  const Ref<Entity> flame = NewEntity("flame.prefab");
  EXPECT_TRUE(Load(*flame));
  EXPECT_TRUE(flame->GameObject()->GetBelow<host::Renderer>()->Enabled() && flame->Animation()->Enabled());
  EXPECT_EQ(RootCore::AudioMgr()->AddSound("song.ogg", wolf->GameObject())->pitch, 1);
  if (HasFailure()) std::cout << story << std::endl;
}

}  // namespace
}  // namespace velmora
