#include <algorithm>
#include <limits>

#include "engine/bundles_test.h"
#include "engine/cache/res_config.h"
#include "host/draw/renderers.h"
#include "host/tree/node.h"
#include "host/ui/font.h"

// What stays in the cache and what goes, and what loaded assets hand out.
namespace velmora {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

class BundleCacheTest : public BundlesTest {
 protected:
  static constexpr int megabyte = 1024 * 1024;

  /// A cached bundle with one asset, used just now.
  BundleResource& Cache(const std::string& name, int size = megabyte, Ref<host::Object> asset = {}) {
    const auto entry = std::make_shared<BundleResource>(std::make_shared<Bundle>(name, size));
    if (!asset) asset = host::Mesh::Create();
    entry->AddAsset(name, std::make_shared<Asset>(asset, name, name));
    EXPECT_TRUE(cache.CacheAssetBundle(entry));
    return *entry;
  }
  std::vector<std::string> Names() const {
    std::vector<std::string> names;
    for (const auto& [name, entry] : cache.CachedBundles()) names.push_back(name);
    return names;
  }
  void Pass(float seconds) { Step(1, seconds); }

  AssetBundleCache& cache = bundles.Cache();
};

TEST_F(BundleCacheTest, ReleasesTheLeastUsedAFewAtATime) {
  for (const char* name : {"first", "second", "third"}) {
    Cache(name);
    Pass(10);
  }
  Pass(16);
  cache.TryGC();  // looks
  EXPECT_THAT(Names(), SizeIs(3));
  cache.DoGC();
  EXPECT_THAT(Names(), ElementsAre("third"));
  EXPECT_EQ(cache.CachedSize(), megabyte);
  cache.DoGC();
  EXPECT_THAT(Names(), IsEmpty());
  EXPECT_EQ(cache.CachedSize(), 0);
}

TEST_F(BundleCacheTest, KeepsWhatIsNeeded) {
  Pass(20);
  struct {
    const char* name;
    std::function<void(BundleResource&)> prepare;
    bool goes;
  } const cases[] = {
      {"unused", [](BundleResource&) {}, true},
      {"used", [](BundleResource& entry) { entry["used"]->Reference(1); }, false},
      {"saved", [](BundleResource& entry) { entry.ReleasePriority = ReleasePriority::SaveAsset; }, false},
      {"persistent", [](BundleResource& entry) { entry.BundleInfo->BundlePersistent = true; }, false},
      {"assets persistent", [](BundleResource& entry) { entry.BundleInfo->AssetPersistent = true; }, false},
      {"scene", [](BundleResource& entry) { entry.IsSceneBundle = true; }, false},
      {"font", [](BundleResource& entry) { entry["font"]->AssetObj(host::Held(std::make_shared<host::Font>())); },
       false},
  };
  for (const auto& [name, prepare, goes] : cases) prepare(Cache(name));
  Cache("needed");
  Cache("user").AddDependency(*cache["needed"]);
  cache["user"]->ReleasePriority = ReleasePriority::SaveAsset;
  Pass(15);
  EXPECT_FALSE(cache["unused"]->CanRelease());  // not yet
  Pass(0.125f);
  cache.TryGC();
  for (int i = 0; i < 5; ++i) cache.DoGC();
  for (const auto& [name, prepare, goes] : cases) EXPECT_EQ(cache[name] == nullptr, goes) << name;
  EXPECT_TRUE(cache["needed"]);
}

TEST_F(BundleCacheTest, LooksOnlyNowAndThen) {
  Cache("a");
  Pass(9);
  cache.TryGC();  // too early: the interval begins again
  Pass(9);
  cache.TryGC();
  cache.DoGC();
  EXPECT_THAT(Names(), SizeIs(1));
  Pass(11);
  cache.TryGC();
  cache.DoGC();
  EXPECT_THAT(Names(), IsEmpty());

  // Without being asked it acts above its budget only.
  Cache("small");
  Pass(30);
  cache.DoGC();
  cache.DoGC();
  EXPECT_THAT(Names(), SizeIs(1));
  Cache("large", 17 * megabyte);
  Pass(30);
  cache.DoGC();
  cache.DoGC();
  EXPECT_THAT(Names(), IsEmpty());
}

TEST_F(BundleCacheTest, WhatWentWithALevelIsNotCountedTwice) {
  EngineDelegateCore::ReleaseBundleOnLoadLevel = true;
  cache.SceneGCFactor = 0;
  Cache("a");
  Pass(20);
  cache.TryGC();  // chooses it
  cache.DoGCOnLoadLevel();
  Cache("b", 3);
  cache.DoGC();
  EXPECT_THAT(Names(), ElementsAre("b"));
  EXPECT_EQ(cache.CachedSize(), 3);
}

TEST_F(BundleCacheTest, LeavingALevelClearsItDownToItsShare) {
  EngineDelegateCore::ReleaseBundleOnLoadLevel = true;
  cache.PreferedCacheSize = 10 * megabyte;
  Cache("scene", 5 * megabyte).IsSceneBundle = true;
  Cache("bag", 2 * megabyte)["bag"]->Reference(3);
  cache.DoGCOnLoadLevel();  // 7 of 10: below the share of 0.8
  EXPECT_THAT(Names(), ElementsAre("scene", "bag"));
  EXPECT_FALSE(cache["scene"]->IsSceneBundle);

  cache["scene"]->IsSceneBundle = true;
  Pass(1);
  Cache("new", 2 * megabyte);
  cache.DoGCOnLoadLevel();  // 9 of 10: the scene goes first, then the least used until it fits
  EXPECT_THAT(Names(), ElementsAre("new"));

  cache.SceneGCFactor = 0;
  Cache("Loading", 1, host::Picture::Create(1, 1))["Loading"]->Reference(1);
  cache["Loading"]->Assets().begin()->second->AssetObj()->Name("Loading_1");
  EngineDelegateCore::ReleaseBundleOnLoadLevel = false;
  cache.DoGCOnLoadLevel();
  EXPECT_THAT(Names(), SizeIs(2));  // bundles with assets stay by this setting
  EngineDelegateCore::ReleaseBundleOnLoadLevel = true;
  cache.DoGCOnLoadLevel();
  EXPECT_THAT(Names(), ElementsAre("Loading"));
}

TEST_F(BundleCacheTest, ALevelsBundleStaysWhileOthersNeedIt) {
  cache.SceneGCFactor = 0;
  Cache("village").IsSceneBundle = true;
  Cache("hero").AddDependency(*cache["village"]);
  cache.DoGCOnLoadLevel();
  EXPECT_THAT(Names(), ElementsAre("village", "hero"));
  EngineDelegateCore::ReleaseBundleOnLoadLevel = true;
  cache.DoGCOnLoadLevel();
  EXPECT_THAT(Names(), IsEmpty());
}

TEST_F(BundleCacheTest, ClosesFilesThatMayBeClosed) {
  Package("a.bundle", {"a.txt"});
  Package("b.bundle", {"b.txt"});
  Package("user.bundle", {"user.txt"}, {"a.bundle"});
  manager.GetBundle("a.bundle")->CanForceRelease = true;
  Get("a.txt");
  Get("b.txt");
  ASSERT_TRUE(Answered(2));
  Pass(16);
  cache.TryGC();
  EXPECT_FALSE(bundles.HasCached("a.bundle"));
  EXPECT_TRUE(bundles.HasCached("b.bundle"));
  EXPECT_TRUE(objects[0]);
  Get("a.txt");
  EXPECT_THAT(answers, SizeIs(3));

  // Others find nothing in a closed file: it is opened again for them.
  Get("user.txt");
  ASSERT_TRUE(Answered(4));
  EXPECT_TRUE(bundles.HasCached("a.bundle"));
  EXPECT_EQ(cache["a.bundle"]->ReferencedBy().size(), 1u);
}

TEST_F(BundleCacheTest, WhatALoadNeedsStaysOpen) {
  Package("common.bundle", {"fur.txt"});
  Package("slow.bundle", {"slow.txt"});
  Package("ui.bundle", {"wolf.txt"}, {"common.bundle", "slow.bundle"});
  manager.GetBundle("common.bundle")->CanForceRelease = true;
  Get("fur.txt");
  ASSERT_TRUE(Answered(1));
  manager.ReleaseAsset("fur.txt", objects[0]);
  Pass(16);
  Get("wolf.txt");
  manager.Update();  // its loader finds "common.bundle" open, and waits for the other
  for (int i = 0; i < 3; ++i) bundles.ForceGCCache();
  EXPECT_TRUE(bundles.HasCached("common.bundle"));
  ASSERT_TRUE(Answered(2));
  EXPECT_THAT(cache["common.bundle"]->ReferencedBy(), SizeIs(1));
}

TEST_F(BundleCacheTest, AskingWhetherAnAssetIsThereIsNoUse) {
  Package("a.bundle", {"a.txt", "b.txt"});
  EXPECT_FALSE(bundles.IsResCached("a.txt"));
  Get("a.txt");
  ASSERT_TRUE(Answered(1));
  Pass(16);
  EXPECT_TRUE(bundles.IsResCached("a.txt"));
  EXPECT_FALSE(bundles.IsResCached("b.txt")) << "it was not wanted so far";
  EXPECT_TRUE(cache["a.bundle"]->SurvivalTimeExpired());
}

TEST_F(BundleCacheTest, HugeBundlesCountInFull) {
  Cache("a", std::numeric_limits<int>::max());
  Cache("b", std::numeric_limits<int>::max());
  EXPECT_EQ(cache.CachedSize(), std::numeric_limits<int>::max());
  Pass(16);
  cache.DoGC();
  cache.DoGC();
  EXPECT_THAT(Names(), IsEmpty());
  EXPECT_EQ(cache.CachedSize(), 0);
}

TEST_F(BundleCacheTest, TellsWhatItHolds) {
  Cache("ui_bag", 3 * megabyte / 2).AddDependency(Cache("common", 2 * megabyte));
  const std::vector<std::string> texts = cache.DumpCacheInfo();
  ASSERT_THAT(texts, SizeIs(1));
  EXPECT_EQ(texts[0],
            "Current Cache:3.5MB\nCached Bundles: 2\nCanReleaseCount:0\n"
            "1 AssetBundle:common Size:2MB CanRelease:False AssetCount:1 HasAssetBundle:False ReferenceCount:1 "
            "SurvivalTimeExpired:False IsSceneBundle:False\n"
            "    -ui_bag  1.5MB\n"
            "2 AssetBundle:ui_bag Size:1.5MB CanRelease:False AssetCount:1 HasAssetBundle:False ReferenceCount:0 "
            "SurvivalTimeExpired:False IsSceneBundle:False\n"
            "Groups:\n Name:common Size:2MB Count:1\n Name:ui Size:1.5MB Count:1\n");
}

TEST_F(BundleCacheTest, AssetsReuseTheirInstances) {
  Asset bag(host::Node::Template("bag"), "bag");
  bool fromPool = false;
  std::vector<Ref<host::Object>> all;
  for (int i = 0; i < 31; ++i) all.push_back(bag.GetAsset(fromPool));
  for (const Ref<host::Object>& instance : all) bag.ReleaseAssetReference(instance);
  EXPECT_EQ(bag.PoolCount(), 30);
  EXPECT_FALSE(all[30]);  // no room
  EXPECT_EQ(bag.Reference(), 0);

  host::DestroyNow(all[0]);  // with its level
  EXPECT_EQ(bag.GetAsset(fromPool), all[1]);
  EXPECT_TRUE(fromPool);
  bag.ReleaseRedudantAsset(false);
  EXPECT_EQ(bag.PoolCount(), 5);
  bag.ReleaseAsset(true);
  EXPECT_FALSE(bag.AssetValid());
  EXPECT_FALSE(bag.GetAsset(fromPool));

  // Given back more often than it was handed out.
  Asset other(host::Node::Template("other"), "other");
  const Ref<host::Node> stray = host::Node::Create("stray");
  other.ReleaseAssetReference(stray);
  EXPECT_FALSE(stray);

  const Ref<host::Mesh> mesh = host::Mesh::Create();
  Asset shared(mesh, "mesh");
  EXPECT_EQ(shared.GetAsset(fromPool), mesh);
  shared.ReleaseAssetReference(mesh);
  EXPECT_TRUE(mesh);
  EXPECT_TRUE(shared.HasNoReference());
}

TEST_F(BundleCacheTest, TemplatesMayBeSharedByRule) {
  EngineDelegateCore::PrefabUnInstantiateRule = [](const Ref<host::Node>& node) { return node->Name() == "whole"; };
  const Ref<host::Node> whole = host::Node::Template("whole"), bag = host::Node::Template("bag");
  bool fromPool = false;
  EXPECT_EQ(Asset(whole, "whole").GetAsset(fromPool), whole);
  EXPECT_NE(Asset(bag, "bag").GetAsset(fromPool), bag);
}

class ResConfigTest : public BundlesTest {
 protected:
  ResConfigTest() {
    if (!Types::Named("ResConfig")) ResConfig::Describe();
  }
};

TEST_F(ResConfigTest, CountsItsLifeTimeDownOnce) {
  const Ref<ResConfig> config = host::Node::Create("effect")->Add<ResConfig>();
  int ended = 0;
  config->AutoDestory = true;
  config->LifeTime = 1;
  config->OnDestroyHandler = [&] { ++ended; };
  Step(16);
  config->Paused = true;
  Step(100);
  EXPECT_EQ(ended, 0);
  config->Paused = false;
  Step(18);
  EXPECT_EQ(ended, 1);
  Step(10);
  EXPECT_EQ(ended, 1);
  EXPECT_FALSE(config->Enabled());
}

TEST_F(ResConfigTest, FetchesTheMaterialOfItsParticles) {
  AssetCallback answer;
  ResConfig::GotAssetAction = [&](const std::string& name, const AssetCallback& callback, int) {
    EXPECT_EQ(name, "fire.prefab");
    answer = callback;
  };
  const Ref<host::Node> prefab = host::Node::Template("effect");
  prefab->Add<host::ParticleSystem>();
  prefab->Add<host::ParticleRenderer>();
  prefab->Add<ResConfig>()->ParticleMaterialName = "fire.prefab";
  const Ref<host::Node> effect = prefab->Copy(), late = prefab->Copy();
  EXPECT_FALSE(effect->Active());

  const Ref<host::Node> holder = host::Node::Create("holder");
  const Ref<host::Material> fire = host::Material::Create(host::Shader::Find("Particles/Additive"));
  holder->Add<host::MeshRenderer>()->Shared({fire});
  answer("fire.prefab", holder);  // to the later one
  EXPECT_TRUE(late->Active());
  EXPECT_THAT(late->Get<host::ParticleRenderer>()->Shared(), ElementsAre(fire));
  EXPECT_FALSE(holder);
  EXPECT_FALSE(late->Get<ResConfig>());
}

}  // namespace
}  // namespace velmora
