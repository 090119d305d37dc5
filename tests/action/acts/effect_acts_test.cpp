// What acts put into the scene.

#include <random>

#include "act_test.h"
#include "action/camera/camera_x.h"
#include "action/effects/entity_effect_move.h"
#include "host/draw/camera.h"
#include "host/draw/material.h"
#include "host/draw/renderers.h"
#include "host/scene/levels.h"
#include "render/effect/ghost.h"
#include "render/effect/link_effect.h"
#include "render/layer_def.h"
#include "render/light/light_face_effect.h"

namespace velmora {
namespace {

using Engine::ActType;
using Engine::IEntityAct;
using host::Node;
using testing::ElementsAre;
using testing::IsEmpty;

/// In a level with ground at height 0 and a camera at (0, 0, -10).
class EffectActsTest : public ActTest {
 protected:
  EffectActsTest() {
    EXPECT_TRUE(EnterLevel("village"));
    camera = &host::Camera::Main()->Self();
    camera->Position({0, 0, -10});
  }
  /// The effects in the scene, in the order of their coming. Time stands still until they are loaded.
  std::vector<Ref<Entity>> Effects(const std::string& name = "flame.prefab") {
    Step(3, 0);
    std::vector<Ref<Entity>> found;
    for (int i = 0; i < Entities().GetEntityCount(); ++i) {
      const Ref<Entity> entity = Entities().GetEntityByIndex(i);
      if (entity->Name() == name) found.push_back(entity);
    }
    return found;
  }
  std::vector<Vec3> Places(const std::string& name = "flame.prefab") {
    std::vector<Vec3> places;
    for (const Ref<Entity>& effect : Effects(name)) places.push_back(effect->Position());
    return places;
  }
  static std::string Flame(const std::string& keys = "") {
    return R"("EffectName": "flame.prefab")" + (keys.empty() ? "" : ", " + keys);
  }

  Ref<Node> camera;
};

TEST_F(EffectActsTest, AnEffectHangsOnABindPointUntilItsTimeIsOver) {
  const Ref<IEntityAct> act = PlayOne("ActActorEffect", Flame(R"("BindPoint": "mouth", "MaxTime": 0.25)"));
  Step();
  ASSERT_EQ(Effects().size(), 1U);
  const Ref<Node> object = Effects()[0]->GameObject();
  EXPECT_EQ(object->Parent(), wolf->GetBindPoint("mouth"));
  Step(7);
  EXPECT_EQ(Effects().size(), 1U);
  EXPECT_EQ(Scene().EffectCount(), 1);
  Step();
  EXPECT_THAT(Effects(), IsEmpty());
  EXPECT_EQ(Scene().EffectCount(), 0);
  EXPECT_TRUE(act);
  // Its object waits for the next one.
  EXPECT_FALSE(object->Active());
  PlayOne("ActActorEffect", Flame());
  Step();
  EXPECT_EQ(Effects()[0]->GameObject(), object);
  PlayOne("ActActorEffect", Flame(R"("BindPoint": "horn")"));
  PlayOne("ActActorEffect", Flame(R"("SelfActive": true)"));
  Step();
  EXPECT_EQ(Effects().size(), 1U);
}

TEST_F(EffectActsTest, EachTargetCarriesItsOwn) {
  const Ref<ActorEntity> first = NewPrey({5, 0, 0}), second = NewPrey({0, 0, 5});
  second->SetIsBoss(true);
  wolf->EffectScaler(3);
  const Ref<IEntityAct> act = PlayOne("ActActorEffect", Flame(R"("IsTargetActor": true, "IsHitEffect": true)"));
  act->AddTarget(first);
  act->AddTarget(second);
  const Ref<IEntityAct> boss = PlayOne("ActActorEffect", Flame(R"("IsTargetActor": true, "BossEffect": true)"));
  boss->AddTarget(first);
  boss->AddTarget(second);
  Step();
  ASSERT_EQ(Effects().size(), 3U);
  const Ref<Node> onFirst = Effects()[0]->GameObject();
  EXPECT_EQ(onFirst->Parent(), first->GameObject());
  EXPECT_EQ(Effects()[1]->GameObject()->Parent(), second->GameObject());
  EXPECT_EQ(Effects()[2]->GameObject()->Parent(), second->GameObject());
  EXPECT_TRUE(Near(onFirst->Forward(), Vec3(0, 0, -1))) << "towards the wolf's face";
  EXPECT_EQ(onFirst->Scale(), Vec3(3));
  const Ref<host::ParticleSystem> particles = onFirst->Get<host::ParticleSystem>();
  EXPECT_EQ(particles->startSize, 6);

  // A target goes in the middle: its effect serves others, with its own size.
  Scene().DelEntity(first);
  EXPECT_EQ(particles->startSize, 2);
  Step();
  EXPECT_EQ(Effects().size(), 2U);
  act->Stop();
  boss->Stop();
  Step();
  EXPECT_THAT(Effects(), IsEmpty());
}

TEST_F(EffectActsTest, OthersStandInTheScene) {
  wolf->GetBindPoint("mouth")->LocalPosition({0, 1, 0});
  wolf->Rotation(Euler({0, 90, 0}));
  const std::string standing =
      R"("AttachToActor": false, "BindPoint": "mouth", "Offset": "0|0|-1", "LocalOffset": "0|0|2")";
  const Ref<IEntityAct> stays = PlayOne("ActActorEffect", Flame(standing));
  const Ref<IEntityAct> follows = PlayOne(
      "ActActorEffect", Flame(standing + R"(, "KeepPosition": true, "MbNeedUpdateScale": true, "DstScale": "3|3|3")"));
  camera->Position({0, 1, -10});
  follows->DistanceTowardsCamera(4);
  Step();
  ASSERT_EQ(Effects().size(), 2U);
  EXPECT_TRUE(Near(Places()[0], Vec3(2, 1, -1)));
  EXPECT_TRUE(Near(Places()[1], Vec3(2, 1, -5)));
  EXPECT_TRUE(Near(Effects()[0]->GameObject()->Forward(), Vec3(1, 0, 0)));
  wolf->Position({0, 5, 0});
  camera->Position({0, 6, -10});
  Step(15);
  EXPECT_TRUE(Near(Places()[0], Vec3(2, 1, -1)));
  EXPECT_TRUE(Near(Places()[1], Vec3(2, 6, -5)));
  EXPECT_EQ(Effects()[1]->Scale(), Vec3(2));
}

TEST_F(EffectActsTest, FollowersGatherAtTheLastTarget) {
  const Ref<ActorEntity> first = NewPrey({5, 0, 0}), second = NewPrey({0, 0, 5});
  const Ref<IEntityAct> act =
      PlayOne("ActActorEffect", Flame(R"("IsTargetActor": true, "AttachToActor": false, "KeepPosition": true)"));
  act->AddTarget(first);
  act->AddTarget(second);
  Step(2);
  EXPECT_THAT(Places(), ElementsAre(Vec3(0, 0, 5), Vec3(0, 0, 5)));
}

TEST_F(EffectActsTest, WithoutTargetsItStandsOnTheGround) {
  wolf->Position({0, 3, 0});
  wolf->Rotation(Euler({0, 90, 0}));
  const std::string placed = R"("IsTargetActor": true, "AttachToActor": false)";
  const std::string grows = R"(, "KeepPosition": true, "MbNeedUpdateScale": true)";  // where it has a bind point
  PlayOne("ActActorEffect", Flame(placed + grows + R"(, "Scale": 2, "NoTargetOffset": "0|1|0")"));
  PlayOne("ActRelativeEffect", Flame(R"("AttachToActor": false, "NoTargetDistance": 7)"));
  PlayOne("ActActorEffect", Flame(placed + R"(, "IsHitEffect": true)"));
  PlayOne("ActActorEffect", Flame(placed + R"(, "BossEffect": true)"));
  PlayOne("ActActorEffect", Flame(placed + R"(, "PlayWhenNoTarget": false)"));
  Step();
  ASSERT_EQ(Effects().size(), 2U);
  EXPECT_TRUE(Near(Places()[0], Vec3(5, 1, 0)));
  EXPECT_EQ(Effects()[0]->Scale(), Vec3(2));
  EXPECT_TRUE(Near(Places()[1], Vec3(7, 0, 0)));
}

TEST_F(EffectActsTest, RelativeEffectsFaceAway) {
  const Ref<ActorEntity> prey = NewPrey({5, 2, 0});
  prey->Rotation(Euler({20, 200, 0}));
  PlayOne("ActRelativeEffect", Flame(R"("IsTargetActor": false, "BossEffect": true)"))->AddTarget(prey);
  Step();
  ASSERT_EQ(Effects().size(), 1U);
  EXPECT_TRUE(Near(Effects()[0]->GameObject()->Forward(), Vec3(1, 0, 0)));
}

TEST_F(EffectActsTest, WeakDevicesPlayOtherVariants) {
  const auto assets = [&](const char* name, bool low) {
    const Ref<IEntityAct> act = PlayOne("ActSceneEffect", R"("EffectName": ")" + std::string(name) + "\"");
    act->ForceLowQuality(low);
    std::set<std::string> names;
    act.As<Engine::Implement::EntityAct>()->GetResAsset(names);
    act->Stop();
    return *names.begin();
  };
  EXPECT_EQ(assets("effects/spark.prefab", false), "effects/spark.prefab");
  EXPECT_EQ(assets("effects/spark.prefab", true), "spark_low.prefab");
  EXPECT_EQ(assets("flame.prefab", true), "flame.prefab");
  Root::QualityMgr().EffectQuality(QualityType::Low);
  EXPECT_EQ(assets("effects/spark.prefab", false), "spark_low.prefab");
  Root::QualityMgr().EffectQuality(QualityType::Height);
}

TEST_F(EffectActsTest, APauseStartsTheClockOfAnEffect) {
  for (const bool isPaused : {false, true}) {
    const Ref<IEntityAct> act = PlayOne("ActActorEffect", Flame(R"("TriggerTime": 0.5, "MaxTime": 0.25)"));
    Step(2);
    if (isPaused) wolf->PauseAct();
    wolf->RestartAct();
    Step(13);
    EXPECT_THAT(Effects(), IsEmpty());
    Step(2);
    EXPECT_EQ(Effects().empty(), isPaused) << "its time was over before it came";
    act->Stop();
    Step();
  }
}

TEST_F(EffectActsTest, NothingOfTheLastPlayCounts) {
  SetText("cast", R"({"LiftTime": 1, "ListComponent": [{"$type": "Engine.Implement.ActActorEffect",
      "EffectName": "flame.prefab", "TriggerTime": 0.25, "MaxTime": 0.5}]})");
  for (int play = 0; play < 2; ++play) {
    wolf->PlayAct("cast");
    Step(2);
    wolf->PauseAct();
    wolf->RestartAct();
    Step(10);
    EXPECT_EQ(Effects().size(), 1U);
    Step(40);
  }
  SetText("strike", R"({"LiftTime": 0.5, "ListComponent": [{"$type": "Engine.Implement.ActActorEffect",
      "EffectName": "flame.prefab", "IsTargetActor": true, "AttachToActor": false, "KeepPosition": true}]})");
  wolf->PlayAct("strike")->AddTarget(NewPrey({20, 0, 0}));
  Step(40);
  wolf->PlayAct("strike");
  Step(2);
  EXPECT_THAT(Places(), ElementsAre(Vec3(0, 0, 5))) << "there is no target now";
}

TEST_F(EffectActsTest, SceneEffectsStandWhereTheyAreSentTo) {
  wolf->Position({1, 4, 0});
  wolf->Rotation(Euler({0, 90, 0}));
  const std::string ahead = R"("Offset": "0|0|2", "Rot": "0|90|0")";
  PlayOne("ActSceneEffect", Flame(ahead));
  PlayOne("ActSceneEffect", Flame(ahead + R"(, "OffsetFollow": false, "RotFollow": true)"));
  const Ref<IEntityAct> sent = PlayOne("ActSceneEffect", Flame(ahead + R"(, "IsTargetPosition": true)"));
  sent->TargetPos({10, 8, 10});
  const Ref<IEntityAct> high = PlayOne("ActSceneEffect", Flame());
  high->UseStraightY(true);
  high->StraightY(7);
  Step();
  ASSERT_EQ(Effects().size(), 4U);
  EXPECT_TRUE(Near(Places()[0], Vec3(3, 0, 0)));
  EXPECT_TRUE(Near(Effects()[0]->GameObject()->Forward(), Vec3(1, 0, 0)));
  EXPECT_TRUE(Near(Places()[1], Vec3(1, 0, 2)));
  EXPECT_TRUE(Near(Effects()[1]->GameObject()->Forward(), Vec3(0, 0, -1)));
  EXPECT_TRUE(Near(Places()[2], Vec3(12, 0, 10)));
  EXPECT_TRUE(Near(Places()[3], Vec3(1, 7, 0)));
}

TEST_F(EffectActsTest, SceneEffectsMayOutliveTheAct) {
  const Ref<IEntityAct> act = Play(R"(
      {"$type": "Engine.Implement.ActSceneEffect", "EffectName": "flame.prefab", "MaxTime": 1, "EffectAnim": "burn"},
      {"$type": "Engine.Implement.ActSceneEffect", "EffectName": "arrow.prefab"})");
  Step();
  const Ref<host::Animation> animation = Effects()[0]->Animation();
  const float time = animation->Named("burn")->time;
  wolf->PauseAct();
  Step(5);
  EXPECT_EQ(animation->Named("burn")->time, time);
  wolf->RestartAct();
  Step(5);
  EXPECT_GT(animation->Named("burn")->time, time);
  wolf->PauseAct();
  act->Stop();
  Step();
  EXPECT_EQ(Effects().size(), 1U);
  EXPECT_THAT(Effects("arrow.prefab"), IsEmpty());
  Step(30);
  EXPECT_THAT(Effects(), IsEmpty());
}

TEST_F(EffectActsTest, SomeStandWhereTheActBegan) {
  wolf->Position({1, 4, 0});
  const Ref<IEntityAct> act =
      PlayOne("ActActivePosSceneEffect", Flame(R"("TriggerTime": 0.1, "Offset": "0|1|2", "Rot": "0|90|0")"));
  wolf->Position({20, 0, 0});
  Step(4);
  ASSERT_EQ(Effects().size(), 1U);
  EXPECT_TRUE(Near(Places()[0], Vec3(1, 1, 2)));
  EXPECT_TRUE(Near(Effects()[0]->GameObject()->Forward(), Vec3(1, 0, 0)));
  act->Stop();
  Step();
  EXPECT_EQ(Effects().size(), 1U) << "it plays out";
}

TEST_F(EffectActsTest, PropsAreCarriedOrStand) {
  const Ref<ActorEntity> prey = NewPrey({5, 0, 0});
  wolf->GetBindPoint("mouth")->LocalPosition({0, 1, 0});
  const std::string turned = R"(, "Degree": 90, "Scale": "2|2|2")";
  Ref<IEntityAct> act = Play(R"(
      {"$type": "Engine.Implement.ActActorAttachment", "EffectName": "arrow.prefab", "BindPoint": "mouth")" +
                             turned +
                             R"(},
      {"$type": "Engine.Implement.ActActorAttachment", "EffectName": "arrow.prefab", "IsTargetActor": true,
       "MaxTime": 0.25},
      {"$type": "Engine.Implement.ActActorAttachment", "EffectName": "arrow.prefab", "BindPoint": "mouth",
       "AttachToActor": false, "Offset": "0|1|0", "LocalOffset": "0|0|1"})");
  act->AddTarget(prey);
  wolf->Rotation(Euler({0, 90, 0}));
  Step();
  const auto props = Effects("arrow.prefab");
  ASSERT_EQ(props.size(), 3U);
  EXPECT_EQ(props[0]->GameObject()->Parent(), wolf->GetBindPoint("mouth"));
  EXPECT_TRUE(Near(props[0]->GameObject()->Forward(), Vec3(0, 0, -1)));
  EXPECT_EQ(props[0]->Scale(), Vec3(2));
  EXPECT_EQ(props[1]->GameObject()->Parent(), prey->GameObject());
  EXPECT_TRUE(Near(props[2]->Position(), Vec3(1, 2, 0)));
  Step(8);
  EXPECT_EQ(Effects("arrow.prefab").size(), 2U);
  act->Stop();
  Step();
  EXPECT_THAT(Effects("arrow.prefab"), IsEmpty());
}

// --- Flights

TEST_F(EffectActsTest, ArrowsFlyToEachTarget) {
  const Ref<ActorEntity> near = NewPrey({0, 0, 8}), far = NewPrey({16, 0, 0});
  wolf->GetBindPoint("mouth")->LocalPosition({0, 1, 0});
  const std::string arrow = R"("EffectName": "arrow.prefab", "SenderAttachNode": "mouth", "TargetAttachNode": "self")";
  const Ref<IEntityAct> act = PlayOne("ActEffectToTarget", arrow + R"(, "FlyBySpeed": true, "Speed": 16,
      "SendLocalOffset": "0|-1|0", "HeightRatio": 0.5, "DestructionDelay": 0.25)");
  act->AddTarget(near);
  act->AddTarget(far);
  act->AddTarget(NewActor("not loaded"));  // it and all behind it get none
  act->AddTarget(near);
  Step(8);
  EXPECT_THAT(Places("arrow.prefab"), ElementsAre(Vec3(0, 4, 4), Vec3(4, 6, 0)));
  EXPECT_GT(Effects("arrow.prefab")[0]->GameObject()->Forward().z, 0.9f);
  wolf->PauseAct();
  Step(20);
  EXPECT_EQ(Places("arrow.prefab")[0], Vec3(0, 4, 4));
  wolf->RestartAct();
  Step(8);
  EXPECT_THAT(Places("arrow.prefab"), ElementsAre(Vec3(0, 0, 8), Vec3(8, 8, 0)));
  Step(7);
  EXPECT_EQ(Effects("arrow.prefab").size(), 2U) << "it stays for a while";
  Step(2);
  EXPECT_EQ(Effects("arrow.prefab").size(), 1U);
  act->Stop();
  Step();
  EXPECT_THAT(Effects("arrow.prefab"), IsEmpty());
}

TEST_F(EffectActsTest, ArrowsFlyToAPlace) {
  const std::string arrow = R"("EffectName": "arrow.prefab", "SenderAttachNode": "self", "Time": 0.5)";
  SetText("shoot",
          R"({"LiftTime": 0, "ListComponent": [{"$type": "Engine.Implement.ActEffectToPos", )" + arrow + "}]}");
  wolf->PlayAct("shoot", ActType::None, 2)->TargetPos({0, -8, 8});
  PlayOne("ActEffectToPos", arrow + R"(, "KeepHeight": true)")->TargetPos({8, 5, 0});
  PlayOne("ActEffectToPos", R"("EffectName": "arrow.prefab", "SenderAttachNode": "horn", "FlyBySpeed": true)")
      ->TargetPos({0, 0, 8});
  Step(4);
  EXPECT_THAT(Places("arrow.prefab"), ElementsAre(Vec3(0, -4, 4), Vec3(2, 0, 0), Vec3(0, 0, 8 * 0.125f / 0.3f)));
  EXPECT_THAT(TakeLog(host::LogKind::Error), testing::Contains("wolf.prefab GetBindPoint failed horn"));
  Scene().DelEntity(wolf);
  Step();
  EXPECT_THAT(Effects("arrow.prefab"), IsEmpty());
}

TEST_F(EffectActsTest, FlightsMaySwingAside) {
  auto& flight = wolf->AddComponent<EntityEffectMove>();
  flight.EffectName = "arrow.prefab";
  flight.EndPos = {0, 0, 10};
  flight.HorizontalRatio = 0.2f;
  flight.MaxTime = 1;
  flight.StartMove();
  Step(16);
  EXPECT_THAT(Places("arrow.prefab"), ElementsAre(Vec3(2, 0, 5)));
  wolf->SetSpeed(0);  // doesn't count
  wolf->SetSpeed(2);
  Step(4);
  EXPECT_THAT(Places("arrow.prefab"), ElementsAre(Vec3(1.5f, 0, 7.5f)));
  Step(5);
  EXPECT_THAT(Effects("arrow.prefab"), IsEmpty());
  auto& still = wolf->AddComponent<EntityEffectMove>();
  still.EffectName = "arrow.prefab";
  still.StartMove();
  Step(2);
  EXPECT_THAT(Effects("arrow.prefab"), IsEmpty()) << "a flight without time ends at once";
}

TEST_F(EffectActsTest, AnArcEndsAtTheHeightWhereItBegan) {
  const auto fly = [this](Vec3 end) {
    auto& flight = wolf->AddComponent<EntityEffectMove>();
    flight.EffectName = "arrow.prefab";
    flight.EndPos = end;
    flight.HeightRatio = 0.4f;
    flight.MaxTime = 0.5f;
    flight.DestructionDelay = 1;
    flight.StartMove();
  };
  fly({0, 3, 4});
  fly({0, 5, 0});
  Step(8);
  EXPECT_THAT(Places("arrow.prefab"), ElementsAre(Vec3(0, 2, 2), Vec3()));
  Step(8);
  EXPECT_THAT(Places("arrow.prefab"), ElementsAre(Vec3(0, 0, 4), Vec3()));
}

TEST_F(EffectActsTest, SomeComeFromAround) {
  const Ref<ActorEntity> prey = NewPrey({1, 2, 3});
  const Ref<IEntityAct> act = PlayOne("ActEffectRandomDirToTarget",
                                      R"("EffectName": "arrow.prefab", "TargetAttachNode": "self", "Time": 0.25)");
  act->AddTarget(prey);
  Step(4);
  ASSERT_EQ(Effects("arrow.prefab").size(), 1U);
  EXPECT_NEAR(glm::distance(Places("arrow.prefab")[0], Vec3(1, 2, 3)), 2.5f, 1e-4f);
  EXPECT_EQ(Places("arrow.prefab")[0].y, 2);
  Step(4);
  EXPECT_TRUE(Near(Places("arrow.prefab")[0], Vec3(1, 2, 3)));
  Scene().DelEntity(prey);
  Step();
  EXPECT_THAT(Effects("arrow.prefab"), IsEmpty());
}

TEST_F(EffectActsTest, ThrownThingsFallFasterAndFaster) {
  wolf->Bound({{0, 1, 0}, {1, 2, 1}});
  const Ref<IEntityAct> act =
      PlayOne("ActParaCurve", R"("EffectName": "arrow.prefab", "Pos": "8|-6|0", "TriggerTime": 0.25)");
  act->UseStraightY(true);
  Step(8);
  EXPECT_THAT(Places("arrow.prefab"), ElementsAre(Vec3(0, 2, 0)));
  Step(16);
  EXPECT_THAT(Places("arrow.prefab"), ElementsAre(Vec3(4, 0, 0)));
  Step(16);
  EXPECT_THAT(Effects("arrow.prefab"), IsEmpty());
  EXPECT_TRUE(act->UseStraightY());
}

// --- With materials

TEST_F(EffectActsTest, RibbonsAndImagesBeginWithTheirMaterial) {
  const Ref<ActorEntity> prey = NewPrey({5, 0, 0});
  const Ref<IEntityAct> act = Play(R"(
      {"$type": "Engine.Implement.ActLinkEffectToTarget", "EffectName": "fur.mat", "SenderAttachNode": "mouth",
       "TargetAttachNode": "self", "width": 3, "TilingY": 2},
      {"$type": "Engine.Implement.ActMotionShadow", "EffectName": "fur.mat", "TimeLong": 0.5, "TimeInterval": 0.1})");
  act->AddTarget(prey);
  Step();
  const Ref<LinkEffect> link = wolf->GameObject()->Get<LinkEffect>();
  ASSERT_TRUE(link);
  EXPECT_EQ(link->startGo, wolf->GetBindPoint("mouth"));
  EXPECT_EQ(link->endGo, prey->GameObject());
  EXPECT_EQ(link->width, 3);
  EXPECT_EQ(link->m_fTilingY, 2);
  ASSERT_TRUE(StepUntil([&] { return link->material && host::FindNode("yingzi"); }));
  const Ref<Ghost> ghost = wolf->GameObject()->Get<Ghost>();
  EXPECT_EQ(ghost->mRenders.size(), 1U);
  act->Stop();
  EXPECT_FALSE(link);
  EXPECT_FALSE(ghost);
  Step();
  EXPECT_FALSE(host::FindNode("yingzi"));

  PlayOne("ActMotionShadow", R"("EffectName": "nobody has it", "MaxTime": 0.1)");
  Step(2);
  EXPECT_TRUE(wolf->GameObject()->Get<Ghost>());
  Step(3);
  EXPECT_FALSE(wolf->GameObject()->Get<Ghost>());
}

// --- The whole scene

TEST_F(EffectActsTest, TheSceneIsHiddenDarkAndRainyForAWhile) {
  host::AddLevel("hall", [] {
    const Ref<Node> eye = Node::Create("Main Camera", Node::Create("terrain"));
    eye->Tag("MainCamera");
    eye->Add<host::Camera>();
    eye->Add<LightFaceEffect>();
  });
  host::Scenes().Load("hall", host::LoadMode::Single);
  Step(2);
  const Ref<LightFaceEffect> light = Root::Camera()->GetLightFaceEffect();
  ASSERT_TRUE(light);
  Scene().SetHero(wolf);
  const auto showsScene = [] { return (host::Camera::Main()->Layers() & 1 << LayerDef::SceneObj) != 0; };
  const auto roleLight = [] { return host::ShaderGlobals().Float("_RoleLightAdjust"); };
  light->roleLightAdjust = 0.5f;
  const Ref<IEntityAct> act = Play(R"(
      {"$type": "Engine.Implement.ActHideScene", "MaxTime": 0.25},
      {"$type": "Engine.Implement.ActDarkScene", "ChangeTime": 0.5, "RoleLightAdjust": -0.25},
      {"$type": "Engine.Implement.ActChangeWeather", "ChangeTime": 0.5, "ChangeLightBrightness": 2})");
  Step(7);
  EXPECT_FALSE(showsScene());
  const Ref<host::Camera> eye = host::Camera::Main();
  eye->Layers(eye->Layers() | 1 << LayerDef::UIMODEL);  // others go on with what they see
  Step();
  EXPECT_TRUE(showsScene());
  EXPECT_THAT(TakeEvents(), ElementsAre("ActHideScene 1", "ActDarkScene 1", "ActHideScene 0 ends"));
  EXPECT_EQ(roleLight(), 0.375f);
  EXPECT_EQ(host::ShaderGlobals().Float("light"), 1);
  Step(20);
  EXPECT_EQ(roleLight(), 0.25f);
  act->Stop();
  EXPECT_THAT(TakeEvents(), ElementsAre("ActHideScene 0 ends", "ActDarkScene 0 ends"));
  EXPECT_EQ(host::ShaderGlobals().Float("light"), 0);

  Step();
  EXPECT_EQ(roleLight(), 0.5f);
  TakeEvents();

  wolf = NewPrey({});
  PlayOne("ActDarkScene", R"("RoleLightAdjust": -0.25)");
  PlayOne("ActHideScene", R"("TriggerTime": 1)")->Stop();
  Step(2);
  EXPECT_THAT(TakeEvents(), ElementsAre("ActHideScene 0 ends", "ActHideScene 0 ends", "ActHideScene 0 ends"));
  EXPECT_EQ(roleLight(), 0.5f);
}

TEST_F(EffectActsTest, EverythingMayEndInTheMiddle) {
  std::string all;
  for (const Type* type : Types::All()) {
    const bool isAct = type->make && type->Is(*Types::Of(typeid(Engine::Implement::ActComponent)));
    if (isAct) all += (all.empty() ? "" : ",") + (R"({"$type": ")" + type->name + R"(, Assembly"})");
  }
  SetText("all", R"({"LiftTime": 0, "ListComponent": [)" + all + "]}");
  const Ref<ActorEntity> prey = NewPrey({3, 0, 0}), other = NewPrey({0, 0, 3});
  const auto play = [&](const Ref<ActorEntity>& actor) {
    const Ref<IEntityAct> act = actor->PlayAct("all");
    act->AddTarget(prey);
    act->AddTarget(wolf);
    return act;
  };
  play(wolf);
  Step(5);
  wolf->Pause();
  Step();
  wolf->Restart();
  Step();
  Scene().DelEntity(prey);
  Step(2);
  const Ref<IEntityAct> act = play(other);
  Step(2);
  Scene().DelEntity(wolf);
  Step(2);
  EXPECT_TRUE(act);
  Scene().leaveScene();
  Step(2);
  // So does the game.
}

// A fight: acts overlap, are cut short and paused, and their events are answered with further acts.
TEST_F(EffectActsTest, AfterAnyMixOfActsEverybodyIsAsBefore) {
  host::AddLevel("arena", [] {
    const Ref<Node> eye = Node::Create("Main Camera", Node::Create("terrain"));
    eye->Tag("MainCamera");
    eye->Add<host::Camera>();
    eye->Add<LightFaceEffect>();
  });
  host::Scenes().Load("arena", host::LoadMode::Single);
  Step(2);
  Scene().SetHero(wolf);
  const Ref<ActorEntity> prey = NewPrey({3, 1, 0});
  wolf->Position({0, 2, 0});
  const auto lights = [] {
    return Vec2(host::ShaderGlobals().Float("_LightFaceScale"), host::ShaderGlobals().Float("_RoleLightAdjust"));
  };
  const Vec2 light = lights();
  const int layers = host::Camera::Main()->Layers();

  const std::string tellsEnd = R"(, {"$type": "Engine.Implement.ActEvent", "TriggerTime": 0.3, "DestoryRun": true}]})";
  const std::vector<std::string> kinds = {
      R"("ActActorShake", "LifeTime": 0.4)",
      R"("ActActorShake", "GravityMode": true, "LifeTime": 2)",
      R"("ActActorScale", "Scale": "2|2|2")",
      R"("ActActorScale", "Scale": "0.5|0.5|0.5", "TriggerTime": 0.1)",
      R"("ActActorVisible")",
      R"("ActHideScene", "MaxTime": 0.3)",
      R"("ActDarkScene", "RoleLightAdjust": -0.5, "LightFaceScale": 0.25, "ChangeTime": 0.2)",
      R"("ActChangeWeather", "ChangeLightBrightness": 2, "ChangeTime": 0.2)",
      R"("ActActorChangeShader")",
      R"("ActActorEffect", "EffectName": "flame.prefab", "IsTargetActor": true)",
      R"("ActSceneEffect", "EffectName": "nobody has it", "MaxTime": 0.5)",
      R"("ActActorAttachment", "EffectName": "arrow.prefab", "BindPoint": "self")",
      R"("ActEffectToTarget", "EffectName": "arrow.prefab", "TargetAttachNode": "self", "Time": 0.3)",
  };
  for (size_t i = 0; i < kinds.size(); ++i) {
    const size_t name = kinds[i].find('"', 1);
    SetText("kind " + std::to_string(i), R"({"LiftTime": 0.7, "ListComponent": [{"$type": "Engine.Implement.)" +
                                             kinds[i].substr(1, name - 1) + R"(, Assembly")" +
                                             kinds[i].substr(name + 1) + "}" + tellsEnd);
  }
  std::mt19937 random(3);
  const auto below = [&random](size_t count) { return random() % count; };
  int played = 0;
  const auto play = [&](ActorEntity& actor) {
    if (++played > 400) return;
    const Ref<IEntityAct> act =
        actor.PlayAct("kind " + std::to_string(below(kinds.size())), ActType::None, 1, below(3) == 0);
    if (act) act->AddTarget(below(2) == 0 ? wolf : prey);
  };
  Engine::EngineDelegate::OnActEvent = [&](const Ref<IEntity>& entity, const std::string&, const std::string&, bool) {
    if (below(3) == 0) play(*entity.As<ActorEntity>());
  };
  Step();
  const int entities = Entities().GetEntityCount();
  for (int i = 0; i < 150; ++i) {
    const Ref<ActorEntity> actor = below(2) == 0 ? wolf : prey;
    play(*actor);
    Step(static_cast<int>(below(5)));
    if (below(8) == 0) actor->PauseAct();
    if (below(3) == 0) actor->RestartAct();
    if (below(10) == 0) actor->StopAct();
    if (below(15) == 0) {  // somebody else dies in the middle of it
      const Ref<ActorEntity> other = NewPrey({});
      for (int n = 0; n < 3; ++n) play(*other);
      Step(2);
      Scene().DelEntity(other);
    }
  }
  EXPECT_GT(played, 200);
  played = 400;
  for (const Ref<ActorEntity>& actor : {wolf, prey}) actor->RestartAct();
  Step(32 * 5);

  EXPECT_NEAR(wolf->Position().y, 2, 1e-4f);
  EXPECT_NEAR(prey->Position().y, 1, 1e-4f);
  for (const Ref<ActorEntity>& actor : {wolf, prey}) {
    EXPECT_EQ(actor->Scale(), Vec3(1));
    EXPECT_TRUE(actor->IsOriginalShader());
    for (const auto& renderer : actor->GetEngineComponentsInChildren<host::Renderer>(true)) {
      EXPECT_TRUE(renderer->Enabled());
    }
  }
  EXPECT_EQ(lights(), light);
  EXPECT_EQ(host::ShaderGlobals().Float("light"), 0);
  EXPECT_EQ(host::Camera::Main()->Layers(), layers);
  EXPECT_EQ(Entities().GetEntityCount(), entities);
}

}  // namespace
}  // namespace velmora
