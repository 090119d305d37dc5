#include "engine/cache/asset.h"
#include "engine/root/engine_delegate_core.h"
#include "engine/root/root_core.h"
#include "host/app/time.h"
#include "support/scene_test.h"

namespace velmora {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class ActorAnimationTest : public SceneTest {
 protected:
  /// A model of that name with clips of one second each.
  static Ref<host::Node> Model(const std::string& name, const std::vector<std::string>& clips) {
    const Ref<host::Node> model = host::Node::Create(name);
    const Ref<host::Animation> animation = model->Add<host::Animation>();
    for (const std::string& clip : clips) {
      const bool once = clip != "jingjie" && clip != "paobu";
      animation->Add(host::AnimationClip::Create(clip, 1, once ? Wrap::Once : Wrap::Loop), name + "_" + clip);
    }
    return model;
  }
  Ref<ActorEntity> NewMonk(const std::vector<std::string>& clips = {"jingjie", "paobu", "attack1"}) {
    const Ref<ActorEntity> actor = NewActor("m101.prefab");
    actor->GameObject(Model("m101", clips));
    Orders(*actor);
    return actor;
  }
  /// Those given since the last call.
  static std::vector<std::string> Orders(const ActorEntity& actor) {
    return std::exchange(actor.Animation()->orders, {});
  }
  static float Speed(const ActorEntity& actor, const std::string& clip) {
    return actor.Animation()->Named(clip)->speed;
  }
};

TEST_F(ActorAnimationTest, ShortNamesLeadToTheModelsOwnClips) {
  const Ref<ActorEntity> actor = NewActor("npc.prefab");
  EXPECT_EQ(actor->GetAniName("jingjie"), "npc_jingjie");
  EXPECT_EQ(actor->GetAniName("m101_paobu"), "npc_paobu");
  actor->AnimationPrefix("h1");
  EXPECT_EQ(actor->GetAniName("a_b_run"), "h1_run");
}

TEST_F(ActorAnimationTest, ItStandsAsSoonAsItIsLoaded) {
  const Ref<ActorEntity> actor = NewActor("m101.prefab");
  EXPECT_FALSE(actor->CrossFade("attack1"));
  actor->GameObject(Model("m101", {"jingjie"}));
  EXPECT_TRUE(actor->IsPlayingIdleOrStandAnim());
  EXPECT_FALSE(actor->CrossFade(""));
}

TEST_F(ActorAnimationTest, OrdersReachTheAnimationWithTheWayBackToStand) {
  const Ref<ActorEntity> actor = NewMonk();
  EXPECT_TRUE(actor->CrossFade("attack1"));
  EXPECT_THAT(Orders(*actor), ElementsAre("CrossFade m101_attack1, 0.3, 0", "PlayQueued m101_jingjie, 0, 0"));
  actor->PlayAnimation(AnimationType::Attack1);
  EXPECT_THAT(Orders(*actor), ElementsAre("CrossFade m101_attack1, 0.3, 0", "PlayQueued m101_jingjie, 0, 0"));
  actor->PlayAnimation("attack1", host::PlayMode::StopAll, false, 0.5f);
  EXPECT_THAT(Orders(*actor), ElementsAre("Play m101_attack1, 4"));
  EXPECT_EQ(actor->Animation()->Named("m101_attack1")->time, 0.5f);
  actor->PlayQueued("paobu");
  EXPECT_THAT(Orders(*actor), ElementsAre("PlayQueued m101_paobu, 0, 0"));
  actor->CrossFadeQueued("paobu", 0.2f, host::QueueMode::Now);
  EXPECT_THAT(Orders(*actor), ElementsAre("CrossFadeQueued m101_paobu, 0.2, 2, 0"));

  actor->NextAnimationNoCrossfade(true);
  actor->CrossFade("attack1", 0.3f, host::PlayMode::StopLayer, false);
  actor->CrossFade("attack1", 0.3f, host::PlayMode::StopLayer, false);
  EXPECT_THAT(Orders(*actor), ElementsAre("Play m101_attack1, 0", "CrossFade m101_attack1, 0.3, 0"));
  actor->Stop();
  EXPECT_FALSE(actor->IsAnimationPlaying());
}

TEST_F(ActorAnimationTest, SpeedsFollowTheWalkOrTheActorUpToALimit) {
  const Ref<ActorEntity> actor = NewMonk();
  const auto paceAt = [&](float speed, float made) {
    actor->MoveSpeed(speed);
    actor->DefaultMoveSpeed(made);
    actor->PlayAnimation("paobu");
    return Speed(*actor, "m101_paobu");
  };
  EXPECT_EQ(paceAt(4, 5), 0.8f);
  EXPECT_EQ(paceAt(7, 5), 1.3f);
  EXPECT_EQ(paceAt(7, 0), 1);
  actor->AnimationSpeed(2);
  actor->PlayAnimation("attack1");
  EXPECT_EQ(Speed(*actor, "m101_attack1"), 1.3f);
  actor->MoveSpeed(0);
  EXPECT_EQ(actor->MoveSpeed(), 7);
  EXPECT_THAT(TakeLog(host::LogKind::Error), testing::Contains("移动速度不能为0！"));
}

TEST_F(ActorAnimationTest, AttachmentsFollowWithTheirOwnClips) {
  const Ref<ActorEntity> actor = NewMonk(), blade = actor->AddActorAttach("m101w.prefab", "self").As<ActorEntity>(),
                         pet = actor->AddActorAttach("pet.prefab", "self").As<ActorEntity>();
  blade->IsAttachActor(true);
  blade->GameObject(Model("m101w", {"attack1", "jingjie"}));
  pet->GameObject(Model("pet", {"attack1"}));
  Orders(*blade);
  actor->PlayAnimation("attack1");
  actor->AnimationSpeed(0.5f);
  EXPECT_THAT(Orders(*blade), ElementsAre("Play m101w_attack1, 0"));
  EXPECT_THAT(Orders(*pet), ElementsAre());
  EXPECT_EQ(pet->AnimationSpeed(), 0.5f);
  actor->CrossFadeQueued("attack1", 0.3f, host::QueueMode::AfterOthers, host::PlayMode::StopLayer, true);
  EXPECT_THAT(Orders(*blade),
              ElementsAre("CrossFadeQueued m101w_attack1, 0.3, 0, 0", "PlayQueued m101w_jingjie, 0, 0"));

  actor->PauseAnimation();
  EXPECT_EQ(Speed(*blade, "m101w_attack1"), 0);
  actor->RestartAnimation();
  EXPECT_EQ(Speed(*blade, "m101w_attack1"), 0.5f);

  actor->PauseAnimation();
  host::DestroyNow(actor->GameObject());
  const Ref<host::Node> another = host::Node::Create("another");
  another->Add<host::Animation>();
  actor->GameObject(another);
  actor->RestartAnimation();  // there is nothing left of what was paused
}

TEST_F(ActorAnimationTest, AnimatedPartsOfTheModelTakePart) {
  const Ref<ActorEntity> actor = NewActor("dragon.prefab");
  actor->AutoPlaySubAnimation(true);
  ASSERT_TRUE(Load(*actor));
  const Ref<ActorEntity> wing = actor->GetAttchByName("wing").As<ActorEntity>();
  ASSERT_TRUE(wing);
  EXPECT_FALSE(actor->GetAttchByName("flag"));
  Orders(*wing);
  actor->CrossFade("attack1", 0, host::PlayMode::StopLayer, false);
  EXPECT_THAT(Orders(*wing), ElementsAre("CrossFade wing_attack1, 0, 0"));

  const Ref<host::Node> object = wing->GameObject();
  Scene().DelEntity(actor);
  EXPECT_FALSE(wing);
  EXPECT_EQ(object->Parent()->Name(), "dragon copy");
  EXPECT_EQ(object->LocalPosition(), Vec3(0, 5, 0));
}

TEST_F(ActorAnimationTest, MissingClipsAreFetchedAndTheLastOnePlays) {
  const Ref<ActorEntity> actor = NewActor("wolf.prefab");
  ASSERT_TRUE(Load(*actor));
  actor->CrossFade("howl");
  Step(10);
  EXPECT_EQ(actor->Animation()->ClipCount(), 3);

  EngineDelegateCore::UseDynamicAnimation = true;
  actor->CrossFade("howl");
  actor->CrossFade("roll");
  EXPECT_TRUE(StepUntil([&] { return actor->Animation()->ClipCount() == 5; }));
  EXPECT_FALSE(actor->Animation()->Playing("wolf_howl"));
  EXPECT_TRUE(actor->Animation()->Playing("wolf_roll"));

  const auto isGivenBack = [](const char* clip) {
    const Asset* asset = RootCore::ResMgr()->GetAssetDirect(clip);
    return !asset || asset->HasNoReference();
  };
  EXPECT_FALSE(isGivenBack("wolf_roll.anim"));
  Scene().DelEntity(actor);
  EXPECT_TRUE(isGivenBack("wolf_howl.anim") && isGivenBack("wolf_roll.anim"));
}

TEST_F(ActorAnimationTest, BlendsPlayOnPartOfTheBody) {
  const Ref<ActorEntity> actor = NewMonk();
  EXPECT_TRUE(actor->PlayBlend("attack1", 0.5f));  // there is no spine: nothing happens
  EXPECT_THAT(Orders(*actor), ElementsAre());
  EXPECT_FALSE(actor->PlayBlend("no such clip", 1));

  const Ref<host::Node> spine = host::Node::Create("Bip001 Spine", actor->GameObject()), tail = host::Node::Create("");
  host::Animation::State& state = *actor->Animation()->Named("m101_attack1");
  state.mixed = {{tail, true}};  // somebody else restricts it, too
  actor->AddBlendedAnime("attack1");
  EXPECT_FALSE(actor->CheckBlendAnim());
  EXPECT_TRUE(actor->PlayBlend("attack1", 0.5f));
  EXPECT_TRUE(actor->CheckBlendAnim());
  EXPECT_TRUE(actor->IsPlayingStandAnimation());
  EXPECT_EQ(state.layer, 2);
  EXPECT_EQ(state.weight, 0.5f);
  actor->PlayBlend("attack1", 0.5f);
  EXPECT_THAT(state.mixed, ElementsAre(std::pair(tail, true), std::pair(spine, true)));
  actor->ClearBlend("attack1");
  EXPECT_EQ(state.layer, 0);
  EXPECT_THAT(state.mixed, ElementsAre(std::pair(tail, true)));
}

TEST_F(ActorAnimationTest, ItChangesBetweenStandingAndIdling) {
  const Ref<ActorEntity> actor = NewMonk({"jingjie", "xiuxian"});
  actor->IdleAnimation("xiuxian");
  actor->ToggleIdleAnimation(false);
  EXPECT_THAT(Orders(*actor), ElementsAre());
  actor->ToggleIdleAnimation(true);
  EXPECT_TRUE(actor->IsPlayingIdleAnimation());
  EXPECT_EQ(actor->GetIdleAnimation(), "xiuxian");
  actor->InBattle(true);
  EXPECT_EQ(actor->GetIdleAnimation(), "jingjie");
}

TEST_F(ActorAnimationTest, HitsAreShownNotTooOften) {
  const Ref<ActorEntity> actor = NewMonk();
  EXPECT_TRUE(actor->CanPlayHitAnim());
  actor->SetPlayHitAnim(true);
  Step(1, 0.25f);
  EXPECT_FALSE(actor->CanPlayHitAnim());
  Step(1, 0.25f);
  EXPECT_TRUE(actor->CanPlayHitAnim());
}

}  // namespace
}  // namespace velmora
