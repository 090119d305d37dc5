#include "scene/actor/actor_entity.h"

#include "engine/root/engine_delegate_core.h"
#include "host/draw/renderers.h"
#include "host/media/sound.h"
#include "render/layer_def.h"
#include "scene/actor/animator_param.h"
#include "support/scene_test.h"

namespace velmora {
namespace {

using testing::ElementsAre;

class ActorEntityTest : public SceneTest {
 protected:
  Ref<ActorEntity> NewWolf() {
    const Ref<ActorEntity> actor = NewActor("wolf.prefab");
    EXPECT_TRUE(Load(*actor));
    return actor;
  }
  static Ref<host::Node> ShadowOf(const ActorEntity& actor) {
    const auto children = actor.GameObject()->Children();
    const auto found = std::find_if(children.begin(), children.end(),
                                    [](const auto& child) { return child->Layer() == LayerDef::FakeShadow; });
    return found != children.end() ? *found : nullptr;
  }
};

TEST_F(ActorEntityTest, BeginsAsTheSettingsSay) {
  EngineDelegateCore::DefaultMoveSpeed = 5;
  const Ref<ActorEntity> actor = NewActor();
  EXPECT_TRUE(actor->IsPhysicsDisabled());
  EXPECT_EQ(actor->MoveSpeed(), 5);
  EXPECT_EQ(actor->DefaultMoveSpeed(), 5);
  EXPECT_EQ(actor->GetMotionAilityFlags(), 15);
  actor->RemoveMoveFlags(SAMPLE_POLYFLAGS_WALK);
  actor->AddMoveFlags(SAMPLE_POLYFLAGS_BLOCK1);
  EXPECT_EQ(actor->GetMotionAilityFlags(), 14 + 32);
  actor->ResetMoveFlags();
  EXPECT_EQ(actor->GetMotionAilityFlags(), 15);
}

TEST_F(ActorEntityTest, FacesOthersOnTheLevel) {
  const Ref<ActorEntity> actor = NewActor(), other = NewActor();
  other->Position({5, 20, 0});
  actor->FaceTo(*other);
  EXPECT_TRUE(Near(actor->Rotation() * Vec3(0, 0, 1), Vec3(1, 0, 0)));
}

TEST_F(ActorEntityTest, IsToldOfEveryFrame) {
  const Ref<ActorEntity> actor = NewActor();
  int frames = 0;
  actor->OnUpdate([&] { ++frames; });
  Step(3);
  EXPECT_EQ(frames, 3);
}

TEST_F(ActorEntityTest, EffectsHangOnItAndEnd) {
  const Ref<ActorEntity> actor = NewWolf();
  const Ref<IEntity> spark = actor->AddEffect("spark.prefab", "mouth", 0.5f), glow = actor->AddEffect("glow", "self");
  EXPECT_EQ(Scene().EffectCount(), 2);
  ASSERT_TRUE(Load(*spark.As<Entity>()));
  EXPECT_EQ(spark->GameObject()->Parent(), actor->GetBindPoint("mouth"));
  Step(3, 0.25f);
  EXPECT_FALSE(spark);
  actor->DelEffect("spark");
  actor->DelEffect("glow");
  EXPECT_FALSE(glow);
  EXPECT_EQ(Scene().EffectCount(), 0);
}

TEST_F(ActorEntityTest, KnowsWhatCarriesIt) {
  const Ref<ActorEntity> horse = NewWolf(), rider = NewActor();
  horse->AddActorAttach(Ref<IActorEntity>(), "self");
  horse->AddActorAttach(rider, "self");
  EXPECT_EQ(rider->ActorParent(), horse);
  EXPECT_EQ(rider->Parent(), horse->GameObject());
  horse->DeAttach(rider);
  horse->DeAttach(rider);
  EXPECT_FALSE(rider->ActorParent());
  EXPECT_FALSE(rider->Parent());
  Scene().DelEntity(horse);
  EXPECT_TRUE(rider);
}

TEST_F(ActorEntityTest, AFakeShadowStaysOnTheGround) {
  const Ref<ActorEntity> actor = NewActor("wolf.prefab");
  actor->ShadowType(EShadowType::E_FakeShadow);
  ASSERT_TRUE(Load(*actor));
  EXPECT_EQ(actor->ShadowType(), EShadowType::E_None);
  EXPECT_FALSE(ShadowOf(*actor));

  actor->ShadowType(EShadowType::E_FakeShadow);
  const Ref<host::Node> shadow = ShadowOf(*actor);
  ASSERT_TRUE(shadow);
  EXPECT_EQ(shadow->LocalPosition(), Vec3(0, 0.1f, 0));
  actor->HeightAboveGround(0.5f);
  EXPECT_TRUE(Near(shadow->LocalPosition(), Vec3(0, -0.3f, 0)));
  actor->ShadowType(EShadowType::E_RealShadow);
  EXPECT_FALSE(shadow);
  EXPECT_EQ(actor->GameObject()->Layer(), LayerDef::Player);
  actor->ShadowType(EShadowType::E_None);
  EXPECT_EQ(actor->GameObject()->Layer(), 0);
  EXPECT_EQ(actor->GameObject()->Find("glow")->Layer(), LayerDef::Effect);
}

TEST_F(ActorEntityTest, SoundsStopByTheirNames) {
  const Ref<ActorEntity> actor = NewWolf();
  actor->PlayAudio("song.ogg", true);
  actor->PlayAudio("march.ogg", false);
  const auto sources = actor->GameObject()->GetAll<host::AudioSource>();
  ASSERT_EQ(sources.size(), 2U);
  ASSERT_TRUE(StepUntil([&] { return sources[0]->Playing() && sources[1]->Playing(); }));
  EXPECT_TRUE(sources[0]->loop);
  actor->StopAudio("song.ogg");
  EXPECT_FALSE(sources[0]->Playing());
  EXPECT_TRUE(sources[1]->Playing());
  actor->StopAudio("no such sound");
  ASSERT_TRUE(StepUntil([&] { return !sources[1]->Enabled(); }, 1)) << "it has ended";
  actor->PlayAudio("march.ogg", false);
  EXPECT_EQ(actor->GameObject()->GetAll<host::AudioSource>().size(), 2U) << "the next sound takes its place";
}

TEST_F(ActorEntityTest, PausesWithTheScene) {
  const Ref<ActorEntity> actor = NewWolf();
  const host::Animation::State& stand = *actor->Animation()->Named("wolf_jingjie");
  Scene().Pause();
  EXPECT_EQ(stand.speed, 0);
  Scene().Restart();
  EXPECT_EQ(stand.speed, 1);
}

TEST_F(ActorEntityTest, AnimatorsAreTunedByAnimationTypes) {
  const Ref<host::Animator> animator = host::Node::Create("golem")->Add<host::Animator>();
  AnimatorConfig::GetAnimatorParam(AnimationType::Run)->ExecuteParam(animator);
  EXPECT_EQ(animator->values["MoveTime"], Value(1.f));
  EXPECT_FALSE(AnimatorConfig::GetAnimatorParam(AnimationType::Hit));
  AnimatorParam("Armed", true, AnimatorParamType::TypeBool).ExecuteParam(animator);
  AnimatorParam("Armed", true, AnimatorParamType::TypeBool).ExecuteParam(nullptr);
  EXPECT_EQ(animator->values["Armed"], Value(true));
}

TEST_F(ActorEntityTest, MaterialsAreUsedAgainFromNothing) {
  const Ref<host::Material> first = Scene().GetMaterialFromPool(Ref<host::Shader>());
  first->Set("_Power", 3.f);
  Scene().FreeMaterial(first);
  const Ref<host::Material> second = Scene().GetMaterialFromPool(Ref<host::Shader>());
  EXPECT_EQ(second, first);
  EXPECT_FALSE(second->Has("_Power"));
  Scene().FreeMaterial(second);
  Scene().SetClearMatPoolWhenLeaveScene(true);
  Scene().leaveScene();
  EXPECT_FALSE(second);
  const Ref<host::Material> third = Scene().GetMaterialFromPool(Ref<host::Shader>());
  Scene().SetUserMaterialPool(false);
  Scene().FreeMaterial(third);
  EXPECT_FALSE(third);
}

}  // namespace
}  // namespace velmora
