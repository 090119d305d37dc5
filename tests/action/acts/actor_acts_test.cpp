// What acts do with who plays them: animations, sounds, movements, looks.

#include <cmath>

#include "act_test.h"
#include "action/acts/look_acts.h"
#include "engine/root/engine_delegate_core.h"
#include "host/draw/material.h"
#include "host/draw/picture.h"
#include "host/draw/renderers.h"
#include "host/media/sound.h"
#include "scene/entity/material_effect_info.h"

namespace velmora {
namespace {

using Engine::ActType;
using Engine::IEntityAct;
using testing::ElementsAre;
using testing::IsEmpty;

class ActorActsTest : public ActTest {
 protected:
  /// The wolf's animation orders since the last call.
  std::vector<std::string> TakeOrders() { return std::exchange(wolf->Animation()->orders, {}); }
  std::vector<Ref<host::AudioSource>> Sounds() { return wolf->GameObject()->GetAll<host::AudioSource>(); }
};

TEST_F(ActorActsTest, AnimationsFollowOneAnother) {
  host::Animation::recording = true;
  struct Row {
    std::string keys;
    std::vector<std::string> orders;
  };
  const std::string stand = "PlayQueued wolf_jingjie, 0, 0";
  for (
      const auto& [keys, orders] : {
          Row{R"("Animation1": "attack1")", {"Stop", "CrossFade wolf_attack1, 0.3, 0", stand}},
          Row{R"("Animation1": "attack1", "CrossfadeTime": 0.5, "IsStopAllPlayMode": true, "DoNotReturnToStand": true)",
              {"Stop", "CrossFade wolf_attack1, 0.5, 4"}},
          Row{R"("Animation1": "attack1", "Animation2": "paobu", "Animation3": "attack1")",
              {"Stop", "CrossFade wolf_attack1, 0.3, 0", "PlayQueued wolf_paobu, 0, 0", "PlayQueued wolf_attack1, 0, 0",
               stand}},
      }) {
    TakeOrders();
    PlayOne("ActAnimation", keys);
    Step();
    EXPECT_EQ(TakeOrders(), orders) << keys;
  }
  SetText("fast", R"({"ListComponent": [{"$type": "Engine.Implement.ActAnimation", "Animation1": "attack1"}]})");
  const Ref<IEntityAct> act = wolf->PlayAct("fast", ActType::None, 1.5f, false, true, 0.1f, false);
  Step();
  EXPECT_THAT(TakeOrders(), ElementsAre("Stop", "CrossFade wolf_attack1, 0.1, 0"));
  EXPECT_EQ(wolf->AnimationSpeed(), 1.5f);
  act->Stop();
  EXPECT_EQ(wolf->AnimationSpeed(), 1);
}

TEST_F(ActorActsTest, HitsComeOneAtATime) {
  host::Animation::recording = true;
  wolf->Animation()->Add(host::AnimationClip::Create("hit", 1), "wolf_shouji");
  TakeOrders();
  PlayOne("ActAnimation", R"("Animation1": "shouji")");
  Step();
  EXPECT_THAT(TakeOrders(), ElementsAre("Stop", "CrossFade wolf_shouji, 0, 4", "PlayQueued wolf_jingjie, 0, 0"));
  PlayOne("ActAnimation", R"("Animation1": "shouji", "Animation2": "attack1")");
  Step();
  EXPECT_THAT(TakeOrders(), IsEmpty());
  Step(10);
  PlayOne("ActAnimation", R"("Animation1": "shouji", "Animation2": "shouji")");
  Step();
  EXPECT_THAT(TakeOrders(), ElementsAre("Stop", "CrossFade wolf_shouji, 0.3, 0"));
}

TEST_F(ActorActsTest, BlendsEndWithTheAct) {
  wolf->AddBlendedAnime("paobu");
  wolf->BlendPoint("bones");
  wolf->CrossFade("paobu", 0);
  const Ref<IEntityAct> act =
      PlayOne("ActAnimation", R"("Animation1": "attack1", "IsAnimationBlend": true, "BlendWeight": 0.5)");
  Step();
  const host::Animation::State& bite = *wolf->Animation()->Named("wolf_attack1");
  EXPECT_EQ(bite.weight, 0.5f);
  EXPECT_EQ(bite.layer, 2);
  act->Stop();
  EXPECT_EQ(bite.layer, 0);
  EXPECT_THAT(bite.mixed, IsEmpty());
}

TEST_F(ActorActsTest, LoopingSoundsEndWithTheAct) {
  EngineDelegateCore::MaxSoundVolume = 0.5f;
  const Ref<IEntityAct> song = PlayOne("ActSound", R"("SoundName": "song.ogg", "SoundLoop": true, "PitchFix": 2)");
  song->AudioVolumeMultiplier(0.5f);
  Step();
  ASSERT_EQ(Sounds().size(), 1U);
  EXPECT_EQ(Sounds()[0]->volume, 0.25f);
  EXPECT_EQ(Sounds()[0]->pitch, 2);
  const Ref<IEntityAct> march = PlayOne("ActSound", R"("SoundName": "march.ogg", "SpatialBlend": 1)");
  ASSERT_TRUE(StepUntil([&] { return Sounds().size() == 2 && Sounds()[1]->Playing(); }));
  EXPECT_EQ(Sounds()[1]->spatialBlend, 1);
  const Ref<host::AudioSource> loop = Sounds()[0], once = Sounds()[1];
  song->Stop();
  march->Stop();
  Step(40);
  EXPECT_FALSE(loop && loop->Playing());
  EXPECT_TRUE(once->Playing());
  PlayOne("ActSound", R"("SoundName": "march.ogg", "PlayProbability": 0)");
  PlayOne("ActSound");
  Step();
  EXPECT_FALSE(loop && loop->Playing());
}

TEST_F(ActorActsTest, OneOfSeveralSoundsIsPlayed) {
  std::set<std::string> assets, heard;
  PlayOne("ActSound", R"("SoundName": "song.ogg,march.ogg")").As<Engine::Implement::EntityAct>()->GetResAsset(assets);
  EXPECT_THAT(assets, ElementsAre("march.ogg", "song.ogg"));
  for (int i = 0; i < 20; ++i) {
    PlayOne("ActSound", R"("SoundName": "song.ogg,march.ogg")");
    Step(2);
    for (const auto& source : Sounds()) {
      if (source->clip) heard.insert(source->clip->Name());
    }
  }
  EXPECT_THAT(heard, ElementsAre("march", "song"));
}

TEST_F(ActorActsTest, ShakesEndAtTheirHeight) {
  wolf->Position({1, 2, 3});
  for (const char* keys : {R"("Force": 1024)", R"("GravityMode": true)"}) {
    const Ref<IEntityAct> act = PlayOne("ActActorShake", keys);
    Step(3);
    const float height = wolf->Position().y;
    EXPECT_NE(height, 2);
    wolf->PauseAct();
    Step(3);
    EXPECT_EQ(wolf->Position().y, height);
    wolf->RestartAct();
    Step();
    EXPECT_NE(wolf->Position().y, height);
    act->Stop();
    EXPECT_EQ(wolf->Position(), Vec3(1, 2, 3));
    wolf->Position({1, 5, 3});
    Step();
    EXPECT_EQ(wolf->Position(), Vec3(1, 5, 3)) << "who places it after the act is right";
    wolf->Position({1, 2, 3});
  }
}

TEST_F(ActorActsTest, ARiderShakesAboveHisMount) {
  const Ref<ActorEntity> mount = NewPrey({});
  const Ref<host::Node> saddle = mount->GetBindPoint("mouth");
  saddle->LocalRotation(Euler({90, 0, 0}));  // as bones have it
  mount->Scale(Vec3(4));
  const Vec3 ground(5, 0, 5), seat(0, 0.5f, -1);
  for (const char* keys : {"", R"("GravityMode": true)"}) {
    wolf->Position(ground);
    Ref<IEntityAct> act = PlayOne("ActActorShake", keys);
    Step(3);
    mount->AddActorAttach(wolf, "mouth");
    wolf->LocalPosition(seat);
    for (int i = 0; i < 10; ++i) {
      mount->Position(mount->Position() + Vec3(0, 0.5f, 0));  // uphill
      mount->Rotation(Euler({-3.f * static_cast<float>(i), 0, 0}));
      Step();
      const Vec3 away = wolf->Position() - saddle->PointToWorld(seat);
      EXPECT_LT(glm::length(Vec3(away.x, 0, away.z)), 1e-4f) << keys;
      EXPECT_LT(std::abs(away.y), 1.5f) << keys;
    }
    act->Stop();
    EXPECT_EQ(wolf->LocalPosition(), seat) << keys;

    act = PlayOne("ActActorShake", keys);
    Step(3);
    EXPECT_NE(wolf->LocalPosition(), seat) << keys;
    mount->DeAttach(wolf);
    wolf->Position(ground);
    Step(3);
    act->Stop();
    EXPECT_EQ(wolf->Position(), ground) << "he got off meanwhile, " << keys;
  }
}

TEST_F(ActorActsTest, SizesAreGivenBackWhenTheyWereChanged) {
  const std::string twice = R"("Scale": "2|2|2")";
  wolf->Scale(Vec3(3));
  Ref<IEntityAct> act = PlayOne("ActActorScale", twice);
  Step();
  EXPECT_EQ(wolf->Scale(), Vec3(2));
  act->Stop();
  EXPECT_EQ(wolf->Scale(), Vec3(3));
  act = PlayOne("ActActorScale", twice + R"(, "TriggerTime": 1)");
  Step();
  act->Stop();
  EXPECT_EQ(wolf->Scale(), Vec3(3)) << "it had not begun";

  act = PlayOne("ActActorScale", R"("MbNeedUpdateScale": true, "DstScale": "5|5|5", "ScaleDuration": 0.5)");
  Step(8);
  EXPECT_EQ(wolf->Scale(), Vec3(3));
  Step(8);
  const Ref<IEntityAct> punch = PlayOne("ActActorScale", twice);
  Step();
  act->Stop();
  EXPECT_EQ(wolf->Scale(), Vec3(2));
  punch->Stop();
  EXPECT_EQ(wolf->Scale(), Vec3(5)) << "he has grown for good";
}

TEST_F(ActorActsTest, ItTurns) {
  const auto faces = [&] { return wolf->Rotation() * Vec3(0, 0, 1); };
  PlayOne("ActTurnDegree", R"("Degree": 90)");
  Step(3);
  EXPECT_TRUE(Near(faces(), Vec3(1, 0, 0)));

  PlayOne("ActTurnToTarget");
  Step();
  EXPECT_TRUE(Near(faces(), Vec3(1, 0, 0))) << "there is nothing to turn to";
  PlayOne("ActTurnToTarget")->TargetPos({0, 9, -4});
  Step();
  EXPECT_TRUE(Near(faces(), Vec3(0, 0, -1)));

  const Ref<Entity> prey = NewEntity();
  prey->Position({-2, 3, 0});
  const Ref<IEntityAct> act = PlayOne("ActTurnToTarget", R"("Continuous": true)");
  act->AddTarget(prey);
  Step();
  EXPECT_TRUE(Near(faces(), Vec3(-1, 0, 0)));
  prey->Position({0, 3, 2});
  Step();
  EXPECT_TRUE(Near(faces(), Vec3(0, 0, 1)));
  Scene().DelEntity(prey);
  Step();
  EXPECT_TRUE(act);
}

TEST_F(ActorActsTest, ItTurnsBeforeAllElse) {
  Play(R"({"$type": "Engine.Implement.ActTurnDegree", "Degree": 90},
          {"$type": "Engine.Implement.ActTurnToTarget", "TriggerTime": 0.01})")
      ->TargetPos({0, 0, -1});
  Step();
  EXPECT_TRUE(Near(wolf->Rotation() * Vec3(0, 0, 1), Vec3(-1, 0, 0)));
}

TEST_F(ActorActsTest, TargetsAreMovedAndHeld) {
  const Ref<ActorEntity> prey = NewPrey({4, 0, 0});
  Ref<IEntityAct> act = PlayOne("ActMoveTargetToPos", R"("MoveTime": 0.5)");
  act->AddTarget(prey);
  act->TargetPos({4, 0, 8});
  Step(10);
  const Vec3 place = prey->Position();
  EXPECT_GT(place.z, 3);
  wolf->PauseAct();
  Step(10);
  EXPECT_EQ(prey->Position(), place);
  wolf->RestartAct();
  Step(10);
  EXPECT_GT(prey->Position().z, 7);
  act->Stop();
  Step(2);

  act = PlayOne("ActAttachTarget", R"("AttachNode": "mouth", "MaxTime": 0.5)");
  act->AddTarget(prey);
  wolf->Position({0, 0, 20});
  Step(2);
  EXPECT_EQ(prey->Position(), Vec3(0, 0, 20));
  act->Stop();
  wolf->Position({});
  Step(2);
  EXPECT_EQ(prey->Position(), Vec3(0, 0, 20));
  Scene().DelEntity(prey);
  PlayOne("ActAttachTarget", R"("AttachNode": "mouth")")->AddTarget(prey);
  Step();
}

TEST_F(ActorActsTest, WhatIsLetGoIsTakenBack) {
  const Ref<host::Node> bones = wolf->GetBindPoint("bones"), mouth = wolf->GetBindPoint("mouth");
  mouth->LocalPosition({0, 1, 2});
  const Ref<IEntityAct> act = PlayOne("ActDetachBinding", R"("AttachNode": "bones")");
  Step();
  wolf->Position({10, 0, 0});
  EXPECT_EQ(mouth->Position(), Vec3(0, 1, 2));
  EXPECT_EQ(bones->ChildCount(), 0U);
  act->Stop();
  EXPECT_EQ(mouth->Position(), Vec3(10, 1, 2));
  EXPECT_EQ(bones->ChildCount(), 3U);

  // A weapon is changed meanwhile, and somebody else gets its object.
  const Ref<IEntity> weapon = wolf->AddAttach("arrow.prefab", "mouth");
  ASSERT_TRUE(Load(*weapon.As<Entity>()));
  const Ref<host::Node> arrow = weapon->GameObject();
  const Ref<IEntityAct> throws = PlayOne("ActDetachBinding", R"("AttachNode": "mouth")");
  Step();
  wolf->RemoveAttach(weapon);
  Step();
  const Ref<Entity> other = NewEntity("arrow.prefab");
  ASSERT_TRUE(Load(*other));
  ASSERT_EQ(other->GameObject(), arrow);
  throws->Stop();
  EXPECT_FALSE(other->Parent());
}

TEST_F(ActorActsTest, HiddenOnesAreShownAtTheEnd) {
  const Ref<host::Renderer> skin = wolf->GameObject()->GetBelow<host::Renderer>();
  Ref<IEntityAct> act = PlayOne("ActActorVisible");
  Step();
  EXPECT_FALSE(skin->Enabled());
  act->Stop();
  EXPECT_TRUE(skin->Enabled());

  skin->Enabled(false);  // somebody else hides it
  act = PlayOne("ActActorVisible", R"("TriggerTime": 1)");
  Step();
  act->Stop();
  EXPECT_FALSE(skin->Enabled());

  const Ref<IEntity> hat = wolf->AddAttach("red hat.prefab", "self"), shoe = wolf->AddAttach("shoe.prefab", "self");
  PlayOne("ActAttachVisible", R"("AttachName": "hat")")->Stop();
  PlayOne("ActAttachVisible", R"("AttachName": "hat")");
  PlayOne("ActAttachVisible", R"("AttachName": "glove")");
  Step();
  EXPECT_FALSE(hat->Visible());
  EXPECT_TRUE(shoe->Visible());
}

TEST_F(ActorActsTest, WhoLeavesSomebodyHiddenIsSeen) {
  const auto isSeen = [](const Ref<Entity>& entity) {
    return entity->GameObject()->GetBelow<host::Renderer>()->Enabled();
  };
  const Ref<Entity> hat = wolf->AddAttach("wolf.prefab", "mouth").As<Entity>();
  const Ref<ActorEntity> rider = NewPrey({}), shy = NewPrey({});
  ASSERT_TRUE(Load(*hat));
  wolf->AddActorAttach(rider, "mouth");
  wolf->AddActorAttach(shy, "mouth");
  const Ref<IEntityAct> act = PlayOne("ActActorVisible");
  const std::string own = "act 1";
  Step();
  const Ref<IEntityAct> shyAct = shy->PlayAct(own);
  Step();
  EXPECT_FALSE(isSeen(wolf) || isSeen(hat) || isSeen(rider) || isSeen(shy));

  wolf->RemoveAttach(hat, true);
  wolf->DeAttach(rider);
  wolf->DeAttach(shy);
  EXPECT_TRUE(isSeen(hat) && isSeen(rider));
  EXPECT_FALSE(isSeen(shy)) << "he hides himself, too";
  shyAct->Stop();
  EXPECT_TRUE(isSeen(shy));

  wolf->Reload();
  ASSERT_TRUE(StepUntil([&] { return wolf->ResStatus() == ResStatus::OK; }));
  EXPECT_FALSE(isSeen(wolf)) << "nor is his next model seen";
  wolf->RenderVisible(false);
  act->Stop();
  EXPECT_FALSE(isSeen(wolf)) << "others have hidden him meanwhile";
  wolf->RenderVisible(true);
  EXPECT_TRUE(isSeen(wolf));
}

TEST_F(ActorActsTest, ASkillOfTheMountIsOverForWhoDismounts) {
  wolf->Renderers().at(0)->SharedMaterial()->Shader(host::Shader::Find("Standard"));
  const Ref<ActorEntity> rider = NewPrey({});
  rider->IsAttachActor(true);
  wolf->AddActorAttach(rider, "mouth");
  SetText("ride", R"({"ListComponent": [{"$type": "Engine.Implement.ActAnimation", "Animation1": "attack1"},
      {"$type": "Engine.Implement.ActActorChangeShader"}]})");
  wolf->PlayAct("ride", ActType::None, 2);
  Step();
  const auto look = [&] { return rider->Renderers().at(0)->SharedMaterial()->Shader()->Name(); };
  EXPECT_EQ(rider->AnimationSpeed(), 2);
  EXPECT_EQ(look(), "Engine/Ice");
  wolf->DeAttach(rider);
  EXPECT_EQ(rider->AnimationSpeed(), 1);
  EXPECT_EQ(look(), "Standard");
}

TEST_F(ActorActsTest, AnActorIsFrozenUntilTheEndOfTheAct) {
  const Ref<host::Renderer> skin = wolf->Renderers().at(0);
  const Ref<host::Material> fur = skin->SharedMaterial();
  fur->Shader(host::Shader::Find("Standard"));
  for (int play = 0; play < 2; ++play) {
    const Ref<IEntityAct> act = PlayOne("ActActorChangeShader", R"("ReplaceFloatParam": "_Cold,2.5")");
    ASSERT_TRUE(StepUntil([&] { return skin->SharedMaterial()->Shader()->Name() == "Engine/Ice"; }));
    EXPECT_EQ(skin->SharedMaterial()->Float("_Cold"), 2.5f);
    act->Stop();
    EXPECT_EQ(skin->SharedMaterial()->Shader()->Name(), "Standard");
  }
  EXPECT_FALSE(fur->Has("_Cold")) << "other wolves stay warm";

  const Ref<IEntityAct> act =
      PlayOne("ActActorChangeShader", R"("ShaderName": "Particles/Additive", "IsReplaceOriginShader": true)");
  Step(2);
  act->Stop();
  EXPECT_EQ(skin->SharedMaterial()->Shader()->Name(), "Particles/Additive") << "that is its own look now";
}

TEST_F(ActorActsTest, OfTwoLooksWithOneNameTheSecondIsSeenToo) {
  const Ref<ActorEntity> sword = NewPrey({});
  sword->IsAttachActor(true);
  wolf->AddActorAttach(sword, "mouth");
  const auto expect = [&](const std::string& shader, float cold, const std::string& when) {
    for (const Ref<ActorEntity>& actor : {wolf, sword}) {
      const Ref<host::Material> skin = actor->Renderers().at(0)->SharedMaterial();
      EXPECT_EQ(skin->Shader()->Name(), shader) << when;
      EXPECT_EQ(skin->Float("_Cold"), cold) << when;
    }
  };
  wolf->Renderers().at(0)->SharedMaterial()->Shader(host::Shader::Find("Standard"));
  PlayOne("ActActorChangeShader");
  Step(2);
  struct Row {
    std::string keys, shader;
    float cold;
  };
  for (const auto& [keys, shader, cold] : {Row{R"("ReplaceFloatParam": "_Cold,2")", "Engine/Ice", 2},
                                           Row{R"("ShaderName": "Particles/Additive")", "Particles/Additive", 0}}) {
    const Ref<IEntityAct> second = PlayOne("ActActorChangeShader", keys);
    Step(2);
    expect(shader, cold, keys);
    second->Stop();
    expect("Engine/Ice", 0, "after " + keys);
  }
  PlayOne("ActActorChangeShader", R"("ShaderName": "Particles/Additive", "IsReplaceOriginShader": true)");
  Step(2);
  EXPECT_EQ(sword->CurShaderName(), "GOE") << "the ice is over, on the sword, too";
}

/// Notes which looks it is given.
class Actor : public ActorEntity {
 public:
  using ActorEntity::ActorEntity;
  void ReplaceShader(const MaterialEffectInfo& info) override {
    looks.push_back(info);
    ActorEntity::ReplaceShader(info);
  }
  void OriginalShader() override {
    looks.clear();
    ActorEntity::OriginalShader();
  }
  std::vector<MaterialEffectInfo> looks;
};

TEST_F(ActorActsTest, OtherShadersWaitForTheirPictures) {
  const auto actor = std::make_shared<Actor>("wolf.prefab");
  Scene().AddEntity(actor);
  wolf = actor.get();
  ASSERT_TRUE(Load(*actor));
  RootCore::ResMgr()->RegisterAsset("ice.png", host::Picture::Create(2, 2));
  const Ref<IEntityAct> act = PlayOne("ActActorChangeShader", R"("ShaderName": "Ice",
      "ReplaceTextures": "_Noise,ice.png,_Mask,nobody has it.png",
      "ReplaceColorParam": "_Colour,255|0|0|51,_Other,1|2|3,_Third,1|1|1|1",
      "ReplaceVectorParam": "_Wind,1|0|-0.5|1,_Odd", "ReplaceFloatParam": "_Power,2.5")");
  ASSERT_TRUE(StepUntil([&] { return !actor->looks.empty(); }));
  const MaterialEffectInfo& look = actor->looks.front();
  EXPECT_EQ(look.name, "冰冻");
  EXPECT_EQ(look.shaderName, "Ice");
  EXPECT_TRUE(look.materialTextureParamDic->at("_Noise"));
  EXPECT_FALSE(look.materialTextureParamDic->at("_Mask"));
  ASSERT_EQ(look.materialColorParamDic->size(), 1U);
  EXPECT_EQ(look.materialColorParamDic->at("_Colour").a, 0.2f);
  EXPECT_EQ(look.materialVectorParamDic->at("_Wind"), Vec4(1, 0, -0.5f, 1));
  EXPECT_EQ(look.materialFloatParamDic->at("_Power"), 2.5f);
  EXPECT_THAT(TakeLog(host::LogKind::Exception), ElementsAre(testing::HasSubstr("Not four numbers: 1|2|3")));
  act->Stop();
  EXPECT_THAT(actor->looks, IsEmpty());
}

}  // namespace
}  // namespace velmora
