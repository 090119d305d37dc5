/*
 * Checks in which order a scene updates, takes in and lets go of its entities. A Doer on each
 * added entity writes its updates and its end into a shared trace, and may run one action in the
 * midst of a pass to add, delete or destroy others. Pass clears the trace, runs one step and
 * returns what was written. Further tests cover lookup, models, the end of the scene and the
 * search for neighbours.
 */
#include "scene/entity/entity_component.h"
#include "support/scene_test.h"

namespace velmora {
namespace {

using testing::ElementsAre;

/// Notes its updates, and does something in the first one.
class Doer : public EntityComponent {
 public:
  std::string name;
  Delegate<void()> first;
  // Shared, because a derived fixture loses its own members before its bases end, and entities
  // that are still alive then write here in OnDestroy.
  std::shared_ptr<std::vector<std::string>> trace;

  void Update() override {
    trace->push_back(name);
    // The action is taken out before it runs, so it runs once even if it throws. Later updates
    // call an empty Delegate, which has to do nothing.
    std::exchange(first, {})();
  }
  void OnDestroy() override { trace->push_back(name + " destroyed"); }
};

class SceneEntityContainerTest : public SceneTest {
 protected:
  Ref<Entity> Add(const std::string& name, Delegate<void()> first = {}) {
    const Ref<Entity> entity = NewEntity();
    Doer& doer = entity->AddComponent<Doer>();
    doer.name = name;
    doer.first = std::move(first);
    doer.trace = trace;
    return entity;
  }
  std::vector<std::string> Pass() {
    trace->clear();
    Step();
    return *trace;
  }
  // The scene's end is noted, too.
  std::shared_ptr<std::vector<std::string>> trace = std::make_shared<std::vector<std::string>>();
};

TEST_F(SceneEntityContainerTest, WhatComesInAPassIsUpdatedFromTheNextOneOn) {
  Add("a", [this] { Add("c"); });
  Add("b");
  EXPECT_THAT(Pass(), ElementsAre("a", "b"));
  EXPECT_EQ(Entities().GetEntityCount(), 3);
  EXPECT_THAT(Pass(), ElementsAre("a", "b", "c"));
}

TEST_F(SceneEntityContainerTest, WhatGoesInAPassLastsUntilItsEnd) {
  Ref<Entity> a, b;
  a = Add("a", [&] {
    // DelEntity waits for the end of the pass: b still gets its update, a double request ends it
    // once, and an entity that came in the same pass ends without ever being updated.
    Scene().DelEntity(a);
    Scene().DelEntity(b);
    Scene().DelEntity(b);
    Scene().DelEntity(Add("never listed"));
    EXPECT_TRUE(a);
  });
  b = Add("b");
  EXPECT_THAT(Pass(), ElementsAre("a", "b", "a destroyed", "b destroyed", "never listed destroyed"));
  EXPECT_FALSE(a);
  EXPECT_EQ(Entities().GetEntityCount(), 0);
  EXPECT_THAT(Pass(), ElementsAre());
}

TEST_F(SceneEntityContainerTest, OneThatEndsByItselfIsDropped) {
  Ref<Entity> a, b;
  // Unlike DelEntity, Destroy works at once: b is gone before its turn, and the count drops to 1
  // by the end of the pass.
  a = Add("a", [&] { b->Destroy(); });
  b = Add("b");
  Add("c", [&] { a->Destroy(); });
  EXPECT_THAT(Pass(), ElementsAre("a", "b destroyed", "c", "a destroyed"));
  EXPECT_EQ(Entities().GetEntityCount(), 1);
}

TEST_F(SceneEntityContainerTest, AnErrorEndsOneUpdateOnly) {
  Add("a", [] { throw std::runtime_error("broken"); });
  // The pass has to go on after the error and still take in c at its end.
  Add("b", [this] { Add("c"); });
  EXPECT_THAT(Pass(), ElementsAre("a", "b"));
  EXPECT_THAT(TakeLog(host::LogKind::Exception), ElementsAre(testing::HasSubstr("broken")));
  EXPECT_THAT(Pass(), ElementsAre("a", "b", "c"));
}

TEST_F(SceneEntityContainerTest, EntitiesAreFoundAndRemovedByIdAndPlace) {
  const Ref<Entity> a = Add("a"), b = Add("b"), c = Add("c");
  EXPECT_EQ(a->ID(), "Entity_1");
  EXPECT_EQ(Scene().GetEntityByID("Entity_2"), b);
  EXPECT_FALSE(Scene().GetEntityByID("Entity_4"));
  EXPECT_EQ(Entities().GetEntityByIndex(2), c.Get());
  for (const int outside : {-1, 3}) {
    EXPECT_FALSE(Entities().GetEntityByIndex(outside));
    Entities().DelEntity(outside);
  }
  Scene().DelEntity("Entity_2");
  Scene().DelEntity("Entity_2");
  Entities().DelEntity(0);
  Scene().DelEntity(Ref<IEntity>());
  EXPECT_THAT(Pass(), ElementsAre("c"));

  const auto own = std::make_shared<Entity>();
  const Ref<Entity> seen = own.get();
  Scene().DelEntity(seen);  // it never was in the scene
  // The shared pointer still holds the object, yet the Ref is empty: it follows the entity's end,
  // not its memory.
  EXPECT_FALSE(seen);
}

TEST_F(SceneEntityContainerTest, NobodyLeavesAModelBehind) {
  const Ref<Entity> listed = NewEntity("wolf.prefab");
  auto own = std::make_shared<Entity>("wolf.prefab");
  ASSERT_TRUE(Load(*listed) && Load(*own));
  const Ref<host::Node> models[] = {listed->GameObject(), own->GameObject()};
  Add("a", [&] {
    Scene().DelEntity(Ref<IEntity>(own.get()));  // it never was in the scene
    // Frees the entity right after its deletion was asked for, so the rest of the pass has to do
    // without it.
    own.reset();
  });
  Step();
  Entities().Clear();
  // Clear doesn't put the model away by itself; the next step does.
  EXPECT_TRUE(models[0]->Active());
  Step();
  for (const Ref<host::Node>& model : models) EXPECT_FALSE(model->Active());
}

TEST_F(SceneEntityContainerTest, TheSceneEndsWithAllInIt) {
  const Ref<Entity> a = Add("a");
  host::DestroyNow(Root::Context());
  EXPECT_FALSE(a);
  EXPECT_FALSE(Root::Scene());
  EXPECT_THAT(*trace, ElementsAre("a destroyed"));
}

TEST_F(SceneEntityContainerTest, NeighboursAreFoundInTheirOrder) {
  const Vec3 places[] = {{0, 0, 0}, {3, 0, 0}, {-1, 9, 1}, {40, 0, 0}, {1e7f, 0, 0}, {0.5f, 0, 0}};
  for (const Vec3& place : places) Add("one")->Position(place);
  Entities().GetEntityByIndex(3)->CollisionRadius(45);  // a giant
  Entities().GetEntityByIndex(5)->CollisionRadius(0);
  // Results are indices in rising order. The third entity is found although it is 9 units up, so
  // height doesn't count. The giant is 40 away but reaches 45, while the one with radius 0 isn't
  // found even within 100.
  EXPECT_THAT(Entities().Near({0, 0, 0}, 0.3f), ElementsAre(0, 2, 3));
  EXPECT_THAT(Entities().Near({3, 0, 0}, 3), ElementsAre(0, 1, 2, 3));
  EXPECT_THAT(Entities().Near({0, 0, 0}, 100), ElementsAre(0, 1, 2, 3));
  EXPECT_THAT(Entities().Near({1e7f, 0, 0}, 0.3f), ElementsAre(4));
}

}  // namespace
}  // namespace velmora
