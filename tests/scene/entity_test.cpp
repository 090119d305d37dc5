#include "scene/entity/entity.h"

#include "engine/audio/audio_mgr.h"
#include "engine/root/engine_delegate_core.h"
#include "host/draw/renderers.h"
#include "host/physics/physics.h"
#include "render/layer_def.h"
#include "scene/entity/engine_components_cache.h"
#include "scene/entity/entity_component.h"
#include "scene/entity/entity_controller.h"
#include "scene/entity/game_object_util.h"
#include "support/scene_test.h"

namespace velmora {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class EntityTest : public SceneTest {
 protected:
  Ref<Entity> NewWolf() {
    const Ref<Entity> entity = NewEntity("wolf.prefab");
    EXPECT_TRUE(Load(*entity));
    return entity;
  }
};

TEST_F(EntityTest, WhatWasSetBeforeTheLoadHoldsAfterIt) {
  const Ref<host::Node> saddle = host::Node::Create("saddle");
  saddle->Position({100, 0, 0});
  const Ref<Entity> wolf = NewEntity("wolf.prefab");
  wolf->Parent(saddle);
  wolf->Position({1, 2, 3});
  wolf->Position({NAN, 0, INFINITY});  // nowhere: it stays
  wolf->Orientation({1, 0, 0});
  wolf->Scale({2, 2, 2});
  wolf->LocalPosition({7, 7, 7});
  wolf->Visible(false);
  wolf->RenderVisible(false);
  wolf->Layer(LayerDef::UI);
  EXPECT_EQ(wolf->Position(), Vec3(1, 2, 3));
  EXPECT_EQ(wolf->LocalPosition(), Vec3(7, 7, 7));
  EXPECT_FALSE(wolf->GetBindPoint("self"));
  int loads = 0;
  wolf->OnLoadResource([&] { ++loads; });

  ASSERT_TRUE(Load(*wolf));
  const Ref<host::Node> object = wolf->GameObject();
  EXPECT_EQ(loads, 1);
  EXPECT_EQ(object->Parent(), saddle);
  EXPECT_EQ(object->LocalPosition(), Vec3(1, 2, 3));  // its place, seen from the parent
  EXPECT_TRUE(Near(object->LocalRotation() * Vec3(0, 0, 1), Vec3(1, 0, 0)));
  EXPECT_EQ(object->Scale(), Vec3(2, 2, 2));
  EXPECT_FALSE(object->Active());
  EXPECT_FALSE(wolf->GlobalVisible());
  EXPECT_TRUE(wolf->RenderVisible());
  EXPECT_TRUE(wolf->Renderers().front()->Enabled());
  // Effects keep their layer, what hangs on them doesn't.
  EXPECT_EQ(object->Layer(), LayerDef::UI);
  EXPECT_EQ(object->Find("glow")->Layer(), LayerDef::Effect);
  EXPECT_EQ(object->Find("glow/spark")->Layer(), LayerDef::UI);
}

TEST_F(EntityTest, ItsBoundsGrowWithItFromTheGroundUp) {
  const Ref<Entity> wolf = NewWolf();
  wolf->Position({10, 0, 0});
  EXPECT_EQ(wolf->Bound(), (Box{{0, 0.5f, 0}, {2, 1, 4}}));
  wolf->Scale({2, 2, 2});
  EXPECT_EQ(wolf->BoundInScene(), (Box{{10, 1, 0}, {4, 2, 8}}));
  wolf->Bound({{0, 1, 0}, {1, 2, 1}});
  EXPECT_EQ(wolf->Bound(), (Box{{0, 2, 0}, {2, 4, 2}}));

  // Whatever the model was used for before, and whatever is wanted before it comes.
  for (const Vec3& last : {Vec3(1, 1, 1), Vec3(0, 0, 0)}) {
    const Ref<Entity> user = NewWolf();
    const Ref<host::Node> used = user->GameObject();
    user->Orientation({1, -1, 0});
    user->Scale(last);
    Scene().DelEntity(user);
    const Ref<Entity> next = NewEntity("wolf.prefab");
    next->Scale({2, 2, 2});
    ASSERT_TRUE(Load(*next));
    ASSERT_EQ(next->GameObject(), used);
    EXPECT_EQ(next->Bound(), (Box{{0, 1, 0}, {4, 2, 8}}));
    Scene().DelEntity(next);
  }

  wolf->ShowBoundLineRenderer(true);
  const Ref<host::LineRenderer> line = wolf->GameObject()->Get<host::LineRenderer>();
  ASSERT_EQ(line->points.size(), 16U);
  EXPECT_EQ(line->points.front(), Vec3(9, 0, -1));
  EXPECT_EQ(line->points[7], Vec3(11, 4, 1));
  wolf->ShowBoundLineRenderer(false);
  EXPECT_FALSE(line->Enabled());
}

TEST_F(EntityTest, DistancesAreTakenOverTheGround) {
  const Ref<Entity> a = NewEntity(), b = NewEntity();
  a->Position({3, 50, 4});
  EXPECT_EQ(a->SqrtDistanceTo(*b), 25);
  EXPECT_FALSE(a->InAcRange(25));
  EXPECT_TRUE(a->InAcRange(25.1f));
}

TEST_F(EntityTest, BindPointsAreFoundByNameInTheModel) {
  const Ref<Entity> wolf = NewWolf();
  const host::Node& object = *wolf->GameObject();
  EXPECT_EQ(wolf->GetBindPoint("self"), wolf->GameObject());
  EXPECT_EQ(wolf->GetBindPoint("mouth"), object.Find("bones/mouth"));
  EXPECT_EQ(wolf->GetBindPoint("tip"), object.Find("bones/tail/tip"));
  EXPECT_FALSE(wolf->GetBindPoint("wing"));
  host::Node::Create("wing", wolf->GameObject());
  EXPECT_TRUE(wolf->GetBindPoint("wing"));
  host::DestroyNow(wolf->GetBindPoint("wing"));
  EXPECT_FALSE(wolf->GetBindPoint("wing"));
}

TEST_F(EntityTest, ItsRenderersFollowIt) {
  const Ref<Entity> wolf = NewWolf();
  const Ref<host::Renderer> skin = wolf->Renderers().front();
  wolf->RenderVisible(false);
  EXPECT_FALSE(skin->Enabled());
  wolf->CastShadows(CastShadows::No);
  EXPECT_FALSE(skin->CastsShadows());
  wolf->CastShadows(CastShadows::Default);
  EXPECT_FALSE(skin->CastsShadows());
  EXPECT_TRUE(wolf->SetSortingOrder(3));
  EXPECT_TRUE(wolf->SetAddSortingOrder(5));
  EXPECT_TRUE(wolf->SetAddSortingOrder(5));
  EXPECT_EQ(skin->Order(), 8);

  const Ref<Entity> bare = NewEntity();
  bare->GameObject(host::Node::Create("bare"));
  EXPECT_THAT(TakeLog(host::LogKind::Error), ElementsAre("MCompCache or MCompCache.renderers is null!!"));
  EXPECT_FALSE(bare->SetSortingOrder(3));
  bare->RenderVisible(false);
  EXPECT_TRUE(bare->RenderVisible());
}

TEST_F(EntityTest, CollidersAreOffUntilTheyAreWanted) {
  const Ref<Entity> wolf = NewWolf();
  const Ref<host::Collider> collider = wolf->GameObject()->GetBelow<host::Collider>();
  EXPECT_FALSE(collider->Enabled());
  wolf->EnableCollid(true);
  EXPECT_TRUE(collider->Enabled());
  wolf->IsPhysicsDisabled(true);
  wolf->EnableCollid(false);
  EXPECT_TRUE(collider->Enabled());
  wolf->DeletePhysics();
  EXPECT_FALSE(collider);
}

TEST_F(EntityTest, AttachmentsGoWithTheirOwner) {
  const Ref<Entity> wolf = NewWolf();
  const Ref<IEntity> bone = wolf->AddAttach("bone.prefab", "mouth"), lost = wolf->AddAttach("x", "no such point");
  const Ref<Entity> rider = NewEntity("rider");
  rider->Visible(false);
  wolf->AddAttach(rider, "self");
  wolf->AddAttach(rider, "self");
  EXPECT_EQ(bone->Parent(), wolf->GetBindPoint("mouth"));
  EXPECT_FALSE(lost->Parent());
  EXPECT_TRUE(rider->Visible());
  EXPECT_EQ(wolf->GetAttchByName("one"), bone);
  EXPECT_EQ(wolf->GetAttchById(rider->ID()), rider);

  wolf->RemoveAttach(rider, true);
  EXPECT_FALSE(rider->Parent());
  EXPECT_FALSE(rider->Visible());
  wolf->RemoveAttach(lost);
  EXPECT_FALSE(lost);
  Scene().DelEntity(wolf);
  EXPECT_FALSE(bone);
  EXPECT_TRUE(rider);
}

TEST_F(EntityTest, EffectsEndByTheirOwnClock) {
  const Ref<IEntity> spark = Scene().AddEffect("spark.prefab", {1, 2, 3}, Quat(), 1, 0.5f);
  const Ref<IEntity> stays = Scene().AddEffect("fire", {}, Quat());
  EXPECT_EQ(Scene().EffectCount(), 2);
  EXPECT_EQ(spark->Position(), Vec3(1, 2, 3));
  Step(1, 10);
  EXPECT_TRUE(spark);  // its time begins with its model
  EXPECT_TRUE(Load(*spark.As<Entity>()));
  spark->Pause();
  spark->Pause();
  Step(1, 10);
  EXPECT_TRUE(spark);
  spark->Restart();
  Step(3, 0.25f);
  EXPECT_FALSE(spark);
  EXPECT_TRUE(stays);
  EXPECT_EQ(Scene().EffectCount(), 1);
  Step();
  EXPECT_EQ(Entities().GetEntityCount(), 1);
}

TEST_F(EntityTest, ParticlesPauseWithItWhenTheSettingsSaySo) {
  const Ref<Entity> fire = NewEntity();
  fire->IsEffect(true);
  const Ref<host::Node> object = host::Node::Create("fire");
  const Ref<host::ParticleSystem> flames = object->Add<host::ParticleSystem>();
  fire->GameObject(object);
  fire->Pause();
  EXPECT_TRUE(flames->Playing());
  fire->Restart();
  EngineDelegateCore::HandleParticlePause = true;
  fire->Pause();
  EXPECT_TRUE(flames->Paused());
  fire->Restart();
  EXPECT_TRUE(flames->Playing());
}

TEST_F(EntityTest, ItMayEndWhileItsModelArrives) {
  struct Ender : EntityComponent {
    void OnLoadGameObject() override { Root::Scene()->DelEntity(Entity()); }
  };
  const Ref<Entity> first = NewEntity("wolf.prefab"), second = NewEntity("wolf.prefab"), third = NewWolf();
  first->AddComponent<Ender>();
  first->OnLoadResource([] { ADD_FAILURE(); });
  second->OnLoadResource([&] { Scene().DelEntity(second); });
  third->OnResLoaded = [&] { Scene().DelEntity(third); };
  first->Load();
  second->Load();
  third->Reload();
  EXPECT_TRUE(StepUntil([&] { return !first && !second && !third; }));
}

TEST_F(EntityTest, AnotherNameGivesTheModelBack) {
  const Ref<Entity> wolf = NewWolf(), bird = NewEntity("spark.prefab");
  const Ref<host::Node> object = wolf->GameObject();
  wolf->AddAttach(bird, "mouth");
  ASSERT_TRUE(Load(*bird));
  ASSERT_TRUE(RootCore::AudioMgr()->AddSound("song.ogg", object, true));
  wolf->Name("spark.prefab");
  EXPECT_FALSE(wolf->GameObject());
  EXPECT_FALSE(object->Active());
  EXPECT_TRUE(bird->GameObject()) << "it hangs nowhere now";

  const Ref<ActorEntity> next = NewActor("wolf.prefab");
  ASSERT_TRUE(Load(*next));
  EXPECT_EQ(next->GameObject(), object);
  EXPECT_TRUE(object->GetBelow<host::Collider>()->Enabled()) << "actors leave them as they are";
  Step(2);
  EXPECT_FALSE(object->Get<host::AudioSource>()) << "nobody sings the song of another one";
}

TEST_F(EntityTest, AnEmptyOneHasAnObjectAtOnce) {
  const std::shared_ptr<Entity> place = Entity::CreateEmptyEntity();
  EXPECT_EQ(place->ResStatus(), ResStatus::OK);
  place->Position({1, 0, 0});
  EXPECT_EQ(place->GameObject()->Position(), Vec3(1, 0, 0));
  place->Destroy();
  EXPECT_THROW(place->Load(), std::logic_error);
}

TEST_F(EntityTest, ComponentsKnowTheirEntity) {
  const Ref<Entity> wolf = NewEntity();
  EntityComponent::EnableComponent<EntityComponent>(*wolf, false);
  EXPECT_EQ(wolf->GetComponentCount(), 0);
  EntityComponent::EnableComponent<EntityComponent>(*wolf, true);
  EXPECT_EQ(EntityComponent::Add<EntityComponent>(*wolf).Entity(), wolf.Get());
  EXPECT_EQ(wolf->GetComponentCount(), 1);
  Engine::Implement::ComponentObject other;
  EXPECT_FALSE(other.AddComponent<EntityComponent>().Entity());
}

TEST_F(EntityTest, AControllerMakesItsEntity) {
  Engine::EntityController controller;
  EXPECT_FALSE(controller.Owner());
  controller.CreateEntity();
  EXPECT_EQ(controller.Owner()->GameObject(), nullptr);
  EXPECT_EQ(Entities().GetEntityCount(), 1);
}

TEST_F(EntityTest, ForcedLayersReachEverything) {
  const Ref<host::Node> object = NewWolf()->GameObject();
  GameObjectUtil::SetLayer(object, 3, true);
  EXPECT_EQ(object->Find("glow")->Layer(), 3);
  GameObjectUtil::SetLayer(nullptr, 3);
}

}  // namespace
}  // namespace velmora
