#include "engine/levels/pool_manager.h"

#include <gtest/gtest.h>

#include "config/conf.h"
#include "core/hub.h"
#include "host/assets/bundle.h"
#include "host/device/files.h"
#include "support/host_test.h"
#include "world/config_pack.h"

namespace velmora {
namespace {

class PoolManagerTest : public HostTest {
 protected:
  void SwitchScene() { Game::Events::Scene::OnSwitchScene.SafeInvoke(1); }

  PoolManager& pools = PoolManager::Instance();
  const Ref<host::Node> list = host::Node::Create("list");
};

TEST_F(PoolManagerTest, TheFirstReturnBecomesTheTemplate) {
  EXPECT_FALSE(pools.Spawn("item", list));
  const Ref<host::Node> first = host::Node::Create("Item");
  pools.UnSpawn("item", first);
  EXPECT_EQ(first->Name(), "Template");
  EXPECT_FALSE(first->ActiveInTree());

  const Ref<host::Node> a = pools.Spawn("item", list), b = pools.Spawn("item", list);
  EXPECT_NE(a, first);
  EXPECT_EQ(a->Parent(), list);
  a->LocalPosition({1, 2, 3});
  pools.UnSpawn("item", a);
  pools.UnSpawn("item", b);
  EXPECT_FALSE(b->ActiveInTree());
  EXPECT_EQ(pools.Spawn("item", list), a) << "the oldest return first";
  EXPECT_EQ(a->LocalPosition(), Vec3());
  host::Destroy(b);
  Step();
  EXPECT_TRUE(pools.Spawn("item", list)) << "one that was destroyed meanwhile is passed over";
  pools.UnSpawn("item", {});
  EXPECT_EQ(TakeLog(host::LogKind::Error).back(), "obj === null");
}

TEST_F(PoolManagerTest, APoolGoesWithTheSceneWhenItsLifeIsOver) {
  pools.UnSpawn("item", host::Node::Create("Item"));
  pools.UnSpawn("item", pools.Spawn("item", list));
  Step(299, 1);
  SwitchScene();
  EXPECT_TRUE(pools.Spawn("item", list));
  Step(2, 1);
  SwitchScene();
  EXPECT_FALSE(pools.Spawn("item", list));
}

TEST_F(PoolManagerTest, TheTablesSetTheLimits) {
  host::WriteFile(folder / "tables/ConfResPool.json", AsBytes(R"([{"sn": "item", "maxCount": 2, "lifeSeconds": 0}])"));
  SQLiteLoad::OnLoadFile("ConfData.bytes", host::TextAsset::Create("ConfData", PackConfig(folder / "tables")));
  pools.RegisterPool("item", host::Node::Create("Item"), 2, 30, 300);
  const Ref<host::Node> one = pools.Spawn("item", list), two = pools.Spawn("item", list),
                        three = pools.Spawn("item", list);
  for (const auto& item : {one, two, three}) pools.UnSpawn("item", item);
  Step();
  EXPECT_TRUE(one && two);
  EXPECT_FALSE(three);
  Step(400, 1);
  SwitchScene();
  EXPECT_EQ(pools.Spawn("item", list), one);
}

}  // namespace
}  // namespace velmora
