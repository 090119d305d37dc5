#include "host/scene/levels.h"

#include <gmock/gmock.h>

#include "host/draw/camera.h"
#include "host/draw/renderers.h"
#include "host/physics/physics.h"
#include "host/tree/node.h"
#include "host/tree/world.h"
#include "support/host_test.h"
#include "support/level_builder.h"

namespace velmora::host {
namespace {

using testing::ElementsAre;

class LevelsTest : public HostTest {
 protected:
  LevelsTest() {
    for (const char* name : {"cave", "town"}) {
      AddLevel(name, [name] { Node::Create("terrain", Node::Create(name)); });
    }
  }
  std::vector<std::string> Names() const {
    std::vector<std::string> names;
    for (int i = 0; i < Scenes().Count(); ++i) names.push_back(Scenes().At(i)->Name());
    return names;
  }
};

TEST_F(LevelsTest, ASingleLoadReplacesAllButKeptNodes) {
  const Ref<Node> left = Node::Create("left"), kept = Node::Create("kept"), child = Node::Create("child", kept);
  Keep(child);  // only roots can be kept
  Keep(kept);
  Scenes().Load("town", LoadMode::Additive);
  LevelLoad load = Scenes().Load("cave", LoadMode::Single);
  EXPECT_FALSE(load.Done());
  Step(1, 2);
  EXPECT_TRUE(load.Done());
  EXPECT_THAT(Names(), ElementsAre("cave"));
  EXPECT_FALSE(left);
  EXPECT_EQ(FindNode("kept/child"), child);
  EXPECT_FALSE(Scenes().Load("nowhere", LoadMode::Single));

  child->Parent(nullptr);  // a child that leaves stays where its root was
  kept->Parent(FindNode("cave"));
  Scenes().Load("town", LoadMode::Single);
  Step();
  EXPECT_FALSE(kept);
  EXPECT_TRUE(child);
}

TEST_F(LevelsTest, ASingleLoadFreesWhatOnlyTheOldLevelUsed) {
  const Ref<MeshRenderer> wall = Node::Create("wall")->Add<MeshRenderer>();
  wall->Shared({Material::Create(Shader::Find("Unlit/Color"))});
  const uint64_t own = wall->OwnMaterial()->Id();
  const Ref<Material> used = Material::Create(Shader::Find("Unlit/Color"));
  const auto there = [own] { return TheWorld().assets.contains(own); };
  Scenes().Load("town", LoadMode::Additive);
  Step();
  EXPECT_TRUE(there());
  Scenes().Load("cave", LoadMode::Single);
  Step();
  EXPECT_FALSE(there());
  EXPECT_TRUE(used);
}

TEST_F(LevelsTest, ALastHookMayUnloadTheNextLevel) {
  struct Spoiler : Component {
    void SwitchedOff() override { Scenes().UnloadNow("cave"); }
  };
  Node::Create("spoiler")->Add<Spoiler>();
  const LevelLoad load = Scenes().Load("cave", LoadMode::Single);
  Step(2);
  EXPECT_TRUE(load.Done());
  EXPECT_THAT(Names(), testing::IsEmpty());
}

TEST_F(LevelsTest, AnAdditiveLoadWaitsUntilItMayStartAndChangesNothingElse) {
  const Ref<Level> first = Scenes().Active();
  const Ref<Node> terrain = Node::Create("terrain");
  float prepared = 0;
  Scenes().Others = [&](const std::string& name) -> std::optional<LevelPlan> {
    if (name != "far") return std::nullopt;
    return LevelPlan{[] { Node::Create("terrain"); }, [&] { return prepared; }};
  };
  LevelLoad load = Scenes().Load("far", LoadMode::Additive);
  load.MayStart(false);
  Step();
  EXPECT_EQ(load.Progress(), 0);
  prepared = 1;
  Step();
  EXPECT_EQ(load.Progress(), 0.9f);
  EXPECT_FALSE(load.Done());
  load.MayStart(true);
  Step();
  EXPECT_EQ(load.Progress(), 1);
  EXPECT_EQ(Scenes().Active(), first);
  EXPECT_EQ(FindNode("terrain"), terrain);
  EXPECT_EQ(&Scenes().Named("far")->Roots()[0]->InLevel(), Scenes().Named("far").Get());

  Destroy(first);
  EXPECT_FALSE(first || terrain);
  Step();
  EXPECT_THAT(Names(), ElementsAre("far"));
}

TEST_F(LevelsTest, WhatStartsInALevelMeetsNothingOfTheLastOne) {
  struct Switch : Component {
    void Created() override { found = FindAll<Switch>().size(); }
    void SwitchedOn() override { ShaderGlobals().Keyword("_SWITCH_ON", true); }
    void Removed() override { ShaderGlobals().Keyword("_SWITCH_ON", false); }
    size_t found = 0;
  };
  AddLevel("harbour", [] { Node::Create("light")->Add<Switch>(); });
  AddLevel("cellar", [] {});
  for (int i = 0; i < 2; ++i) {
    LevelLoad load = Scenes().Load("harbour", LoadMode::Single);
    load.MayStart(false);
    Step(3);  // it's prepared beside the other
    load.MayStart(true);
    Scenes().Load("cellar", LoadMode::Additive).MayStart(false);
    Step();
    EXPECT_EQ(FindOne<Switch>()->found, 1u);
    EXPECT_TRUE(ShaderGlobals().Keyword("_SWITCH_ON"));
    Step(2);
    EXPECT_THAT(Names(), ElementsAre("harbour"));
  }
}

struct Seeker : Component {
  void Created() override { found = FindNode("far/away"); }
  Ref<Node> found;
};

TEST_F(LevelsTest, TheFirstHooksFindTheWholeLevel) {
  AddLevel("wide", [] {
    Node::Create("near")->Add<Seeker>();
    Node::Create("away", Node::Create("far"));
  });
  Scenes().Load("wide", LoadMode::Single);
  Step();
  EXPECT_TRUE(FindOne<Seeker>()->found);
}

TEST_F(LevelsTest, BuiltLevelsHaveACameraAndGroundToStandOn) {
  LevelBuilder("field").Ground({-10, 0, 20, 30}, 4).Add("terrain/ground", R"({"name": "tree"})").Install();
  Scenes().Load("field", LoadMode::Single);
  Step();
  EXPECT_EQ(Camera::Main()->Name(), "Main Camera");
  EXPECT_EQ(FindNode("terrain/ground/tree")->Position(), Vec3(0, 3.5f, 15));
  RayHit hit;
  ASSERT_EQ(CastRay({{9, 100, 29}, {0, -1, 0}}, 1000, 1 << 24, {&hit, 1}), 1u);
  EXPECT_EQ(hit.point, Vec3(9, 4, 29));
  EXPECT_EQ(CastRay({{11, 100, 29}, {0, -1, 0}}, 1000, 1 << 24, {&hit, 1}), 0u);
}

TEST_F(LevelsTest, UnloadsByNameAtOnce) {
  EXPECT_FALSE(Scenes().UnloadNow("cave"));
  Scenes().Load("cave", LoadMode::Single);
  Step();
  const Ref<Node> cave = FindNode("cave");
  EXPECT_TRUE(Scenes().UnloadNow("cave"));
  EXPECT_FALSE(cave);
  EXPECT_TRUE(Node::Create("homeless"));  // there is always a level for new nodes
}

TEST_F(LevelsTest, ABuildThatFailsLeavesWhatStands) {
  AddLevel("ruin", [] {
    Node::Create("wall");
    throw std::runtime_error("no roof");
  });
  Scenes().Load("ruin", LoadMode::Single);
  Step();
  EXPECT_TRUE(FindNode("wall"));
  EXPECT_THAT(TakeLog(LogKind::Exception), ElementsAre("runtime_error: no roof"));
}

}  // namespace
}  // namespace velmora::host
