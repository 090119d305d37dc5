#include <filesystem>
#include <map>

#include "app/types.h"
#include "base/text/format.h"
#include "engine/assets/bundle_entry.h"
#include "engine/assets/bundle_map.h"
#include "engine/bundles_test.h"
#include "engine/root/engine_log.h"
#include "engine/root/sys_conf.h"
#include "engine/update/level_compare.h"
#include "engine/update/loading_progress.h"
#include "host/draw/renderers.h"
#include "host/draw/sprite.h"
#include "host/tree/node.h"
#include "world/web_host.h"

// The way of a request from the call to the answer.
namespace velmora {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;
using testing::StartsWith;

using AssetRequestsTest = BundlesTest;

TEST_F(AssetRequestsTest, AreAnsweredInTheFifthUpdate) {
  Package("ui.bundle", {"a.txt"});
  Get("a.txt");
  Update(2);
  app.Wait(10000);  // for the file
  Update(2);
  EXPECT_THAT(answers, IsEmpty());
  Update();
  EXPECT_THAT(answers, ElementsAre("a.txt"));

  Get("a.txt");  // at once from now on
  EXPECT_THAT(answers, SizeIs(2));
  EXPECT_EQ(objects[0], objects[1]);
  EXPECT_EQ(bundles.GetAssetDirect("a.txt")->Reference(), 2);
}

TEST_F(AssetRequestsTest, ShareOneLoadAndKeepTheirOrder) {
  Package("ui.bundle", {"a.txt", "b.txt", "c.txt"});
  for (const char* name : {"a.txt", "b.txt", "a.txt"}) Get(name);
  ASSERT_TRUE(Answered(2));
  Get("c.txt");  // it was not wanted, and so it was not loaded
  ASSERT_TRUE(Answered(4));
  EXPECT_THAT(answers, ElementsAre("a.txt", "a.txt", "b.txt", "c.txt"));
  EXPECT_THAT(TakeLog(host::LogKind::Error), IsEmpty());
}

TEST_F(AssetRequestsTest, ForUnknownAssetsFail) {
  int failures = 0;
  bundles.GetAsset("no.txt", Note(), LoadPriority::Default, [&] { ++failures; });
  bundles.GetAsset("", Note());
  EXPECT_EQ(failures, 1);
  EXPECT_EQ(bundles.PreloadBundle("no.bundle",
                                  [&](const std::string&, Ref<host::Bundle> file) {
                                    EXPECT_FALSE(file);
                                    ++failures;
                                  }),
            ResourceState::Failed);
  EXPECT_EQ(failures, 2);
  EXPECT_THAT(TakeLog(host::LogKind::Error),
              ElementsAre("can not find asset: no.txt", "PreloadBundle no.bundle failed,Cannot find asset "));
  EXPECT_THAT(answers, IsEmpty());
}

TEST_F(AssetRequestsTest, GetAFewNewInstancesPerFrame) {
  Package("ui.bundle", {"bag.prefab"});
  for (int i = 0; i < 3; ++i) Get("bag.prefab");
  ASSERT_TRUE(Answered(1));
  EXPECT_THAT(answers, SizeIs(1));
  Update();
  EXPECT_THAT(answers, SizeIs(2));
  Update();
  EXPECT_THAT(answers, SizeIs(3));
  EXPECT_NE(objects[0], objects[1]);

  // One comes back, three are wanted: nobody is forgotten.
  manager.ReleaseAsset("bag.prefab", objects[0]);
  EXPECT_FALSE(objects[0].As<host::Node>()->Active());
  for (int i = 0; i < 3; ++i) Get("bag.prefab");
  EXPECT_THAT(answers, SizeIs(4));
  EXPECT_EQ(objects[3], objects[0]);
  EXPECT_TRUE(objects[3].As<host::Node>()->Active());
  ASSERT_TRUE(Answered(6));
}

TEST_F(AssetRequestsTest, PassACrowdWhenTheyAreUrgent) {
  const std::pair<const char*, LoadPriority> kinds[] = {
      {"hero.prefab", LoadPriority::Low}, {"tree.prefab", LoadPriority::Default}, {"bag.prefab", LoadPriority::Prior}};
  for (const auto& [name, priority] : kinds) {
    Package(name + std::string(".bundle"), {name});
    Get(name, priority);
  }
  ASSERT_TRUE(Answered(3));
  Update(3);  // now nobody is left in the queue
  answers.clear();
  for (const char* name : {"hero.prefab", "hero.prefab", "hero.prefab", "tree.prefab", "bag.prefab"}) Get(name);
  Update(5);
  EXPECT_THAT(answers, ElementsAre("hero.prefab", "bag.prefab", "hero.prefab", "hero.prefab", "tree.prefab"));
}

TEST_F(AssetRequestsTest, BringTheBundlesThatTheirsNeeds) {
  Package("common.bundle", {"common.txt"});
  Package("ui.bundle", {"a.txt"}, {"common.bundle"});
  Get("a.txt");
  ASSERT_TRUE(Answered(1));
  EXPECT_TRUE(bundles.HasCached("common.bundle"));
  EXPECT_THAT(bundles.Cache()["common.bundle"]->ReferencedBy(), SizeIs(1));

  // Wanted for its own sake while it comes as a dependency.
  Package("more.bundle", {"more.txt"});
  Package("other.bundle", {"b.txt"}, {"more.bundle"});
  Get("b.txt");
  Update(2);
  Get("more.txt");
  ASSERT_TRUE(Answered(3));
  EXPECT_THAT(answers, Contains("more.txt"));
  EXPECT_THAT(TakeLog(host::LogKind::Error), IsEmpty());
}

TEST_F(AssetRequestsTest, MayNeedABundleByTheNameOfAnAsset) {
  Package("common.bundle", {"common.txt"});
  Package("ui.bundle", {"a.txt"}, {"common.txt", "a.txt", "nobody.txt"});
  Get("a.txt");
  ASSERT_TRUE(Answered(1));
  EXPECT_THAT(bundles.Cache()["common.bundle"]->ReferencedBy(), SizeIs(1));
  EXPECT_FALSE(bundles.Cache()["ui.bundle"]->HasReference());
  EXPECT_TRUE(UpdateUntil([&] { return manager.LoaderMgr().IsFree(); }));
}

TEST_F(AssetRequestsTest, SurviveBundlesThatNeedEachOther) {
  Package("a.bundle", {"a.txt"}, {"b.bundle", "a.bundle"});
  Package("b.bundle", {"b.txt"}, {"c.bundle"});
  Package("c.bundle", {"c.txt"}, {"a.bundle"});
  Get("a.txt");
  Get("c.txt");
  EXPECT_TRUE(Answered(2));
  EXPECT_TRUE(UpdateUntil([&] { return manager.LoaderMgr().IsFree(); }));
}

TEST_F(AssetRequestsTest, FindWhatOtherBundlesOfACircleHave) {
  DescribeAll();
  const auto package = [this](const std::string& name, const std::string& other) {
    Package(name + ".bundle", {name + ".prefab", name + ".mat"}, {other + ".bundle"});
    host::ContainerWriter file;
    file.Add(host::AssetKind::Material, name + ".mat", std::string("{}"));
    file.Add(host::AssetKind::Template, name + ".prefab",
             R"({"components": [{"$type": "MeshRenderer", "Materials": [{"$asset": ")" + other + R"(.mat"}]}]})");
    host::WriteFile(host::Places().packaged + "/" + name + ".bundle", file.Take());
  };
  package("a", "b");
  package("b", "a");
  bundles.PreloadBundle("b.bundle", [this](const std::string& name, auto&&) { answers.push_back(name); });
  Get("a.prefab");
  Get("b.prefab");
  ASSERT_TRUE(Answered(3));
  const auto isDressed = [](const Ref<host::Object>& object) {
    return object.As<host::Node>()->Get<host::Renderer>()->SharedMaterial() != nullptr;
  };
  EXPECT_TRUE(std::ranges::all_of(objects, isDressed));

  bundles.GetAssetDirect("b.prefab")->Reference(0);  // nobody uses it any more
  Step(1, 16);
  for (int i = 0; i < 3; ++i) bundles.Cache().ForceGC();
  Get("a.prefab");
  ASSERT_TRUE(Answered(4));
  EXPECT_TRUE(isDressed(objects.back())) << "in what the other bundle has";
}

TEST_F(AssetRequestsTest, GoOnWithoutADependencyThatCannotBeHad) {
  Package("broken.bundle", {"broken.txt"});
  Package("ui.bundle", {"a.txt"}, {"broken.bundle"});
  host::WriteFile(host::Places().packaged + "/broken.bundle", AsBytes("VLB1"));
  Get("a.txt");
  ASSERT_TRUE(Answered(1));
  EXPECT_FALSE(bundles.IsBundleCached("broken.bundle"));

  // The next request fetches it again.
  Package("broken.bundle", {"broken.txt"});
  Get("broken.txt");
  ASSERT_TRUE(Answered(2));
}

TEST_F(AssetRequestsTest, WaitForAFailedBundleUntilItIsAskedForAgain) {
  Package("ui.bundle", {"a.txt"});
  const std::string path = host::Places().packaged + "/ui.bundle";
  const Bytes good = *host::ReadFile(path);
  host::DeleteFile(path);
  Get("a.txt");
  int answered = 0;
  bundles.PreloadBundle("ui.bundle", [&](const std::string&, Ref<host::Bundle> file) { answered += file ? 10 : 1; });
  ASSERT_TRUE(UpdateUntil([&] { return answered > 0; }));
  EXPECT_EQ(answered, 1);
  EXPECT_THAT(TakeLog(host::LogKind::Error), Contains("AssetBundle ui.bundle is null"));

  host::WriteFile(path, good);
  Get("a.txt");
  EXPECT_TRUE(Answered(2));
}

TEST_F(AssetRequestsTest, ForWhatTheBundleLacksGetNone) {
  Package("ui.bundle", {"a.txt"});
  manager.RegisterBundleIdx("ghost.txt", "ui.bundle", 0);
  Get("ghost.txt");
  Get("a.txt");
  ASSERT_TRUE(Answered(2));
  Get("ghost.txt");
  ASSERT_TRUE(Answered(3));
  EXPECT_THAT(answers, ElementsAre("a.txt", "ghost.txt missing", "ghost.txt missing"));
}

/// A bundle with a downloaded copy whose content has changed since, and the server that has the good one.
class DamagedBundleTest : public BundlesTest {
 protected:
  DamagedBundleTest() {
    EngineDelegateCore::DynamicResource = true;
    SysConf::GAME_RES_URL = server.Url();
    Package("shop.bundle", {"b.txt"});
    good = *host::ReadFile(packaged);
    damaged = good;
    damaged.back() ^= 1;
    server.Answer("/shop_1.bundle", [this](const host::HttpCall&) { return std::string(AsText(good)); });
    manager.BundleRename().Read(Line("shop_1.bundle", good), false);
    host::WriteFile(downloaded, damaged);
  }
  static std::string Line(const std::string& finalName, const Bytes& content) {
    return "shop.bundle:" + finalName + ":" + std::to_string(content.size()) + ":" + Md5(content) + ":0\n";
  }
  bool Idle() {
    return UpdateUntil([&] { return manager.LoaderMgr().IsFree(); });
  }

  const std::string packaged = host::Places().packaged + "/shop.bundle";
  const std::string downloaded = host::Places().persistent + "/shop_1.bundle";
  Bytes good, damaged;
  WebHost server;
};

TEST_F(DamagedBundleTest, StaysUntilAnotherTakesItsPlace) {
  server.Break("/shop_1.bundle", {.status = 503});
  Get("b.txt");
  ASSERT_TRUE(Idle());
  EXPECT_EQ(host::ReadFile(downloaded), damaged);

  server.Break("/shop_1.bundle", {.silent = true});
  Get("b.txt");
  ASSERT_TRUE(UpdateUntil([&] { return server.Requests().size() == 2; }));
  Update(2);
  Step(1, 40);
  manager.Update();
  EXPECT_TRUE(manager.LoaderMgr().IsFree()) << "nobody waits for a server that says nothing";
  EXPECT_EQ(host::ReadFile(downloaded), damaged);

  server.Break("/shop_1.bundle", {});
  Get("b.txt");
  ASSERT_TRUE(Answered(3));
  EXPECT_EQ(host::ReadFile(downloaded), good);
}

TEST_F(DamagedBundleTest, EachCopyIsWhatTheMapOfItsPlaceSays) {
  // The server has another edition under the packaged name.
  manager.LevelCompare().ReadPackaged(Line("shop.bundle", good));
  manager.BundleRename().Read(Line("shop.bundle", damaged), false);
  Get("b.txt");
  ASSERT_TRUE(Answered(1));

  // A left-over that the map gives no digest for doesn't count.
  Package("ui.bundle", {"a.txt"});
  host::WriteFile(host::Places().persistent + "/ui.bundle", AsBytes("left over"));
  Get("a.txt");
  ASSERT_TRUE(Answered(2));

  manager.OnLeaveScene();
  Package("bag.bundle", {"c.txt"});
  manager.LevelCompare().ReadPackaged("bag.bundle:bag.bundle:1:" + Md5(good) + ":0\n");
  Get("c.txt");
  ASSERT_TRUE(Idle());
  EXPECT_THAT(answers, SizeIs(2)) << "a damaged package is not opened";
}

TEST_F(AssetRequestsTest, StartOverWhenNothingMoves) {
  std::string logged;
  Log::OnLogMsg = [&](const std::string& line) { logged += line; };
  Package("ui.bundle", {"a.txt"});
  Get("a.txt");
  manager.Update();
  manager.Update();
  const auto fetch = bundles.GetDownloadResource("ui.bundle");
  ASSERT_TRUE(fetch->Loader().IsLoading());
  fetch->Loader().IsPaused = false;
  for (int i = 0; i < 31; ++i) {
    // No arrival is taken between these: the file seems to hang.
    host::Time().Begin(1);
    manager.Update();
  }
  EXPECT_THAT(logged, testing::HasSubstr("dead link: ui.bundle"));
  EXPECT_TRUE(Answered(1));
}

// The map comes from outside: many ways between bundles and long chains cost what their number says. Were it more,
// these would take minutes.
TEST_F(AssetRequestsTest, MayNeedTheSameInManyWays) {
  const auto name = [](int layer, int side) { return Format("{0}_{1}.bundle", layer, side); };
  constexpr int layers = 30;
  for (int layer = 0; layer < layers; ++layer) {
    for (const int side : {0, 1}) {
      std::vector<std::string> next;
      if (layer + 1 < layers) next = {name(layer + 1, 0), name(layer + 1, 1)};
      Package(name(layer, side), {Format("{0}_{1}.txt", layer, side)}, next);
    }
  }
  Get("0_0.txt");
  EXPECT_TRUE(Answered(1));
}

TEST_F(AssetRequestsTest, MayNeedALongChain) {
  constexpr int links = 20'000;
  const auto link = [](int number) { return std::to_string(number) + ".bundle"; };
  Package(link(0), {"first.txt"});
  for (int i = 1; i < links; ++i) {
    std::filesystem::create_hard_link(host::Places().packaged + "/" + link(0), host::Places().packaged + "/" + link(i));
    manager.RegisterBundleIdx(std::to_string(i), link(i), 1);
    manager.GetBundle(link(i - 1))->DependsOn().Add(link(i));
  }
  // One half is asked for from its end, the other one is found from its beginning.
  for (int i = links; --i > links / 2;) bundles.PreloadBundle(link(i), {}, LoadPriority::Default, true);
  Get("first.txt");
  for (int frame = 0; answers.empty(); ++frame) {
    if (frame % 64 == 0) app.Wait(1);  // files are read meanwhile
    Update();
  }
  EXPECT_TRUE(bundles.IsBundleCached(link(links - 1)));

  float shown = -1;
  manager.LoadingProgress().AddBundle("0.bundle");
  manager.LoadingProgress().Follow([&](float progress) { shown = progress; }, {});
  for (int looks = 0; looks < links; looks += 1000) manager.LoadingProgress().Update();
  EXPECT_EQ(shown, 1);

  EngineDelegateCore::ReleaseBundleOnLoadLevel = true;
  bundles.Cache().SceneGCFactor = 0;
  manager.OnLeaveScene();
  EXPECT_FALSE(bundles.IsBundleCached(link(links - 1)));
}

TEST_F(AssetRequestsTest, AreServedByPriority) {
  std::vector<std::string> names;
  manager.LoaderMgr().MaxLoader(1);
  for (const char* name : {"a", "b", "c"}) {
    Package(name + std::string(".bundle"), {name + std::string(".txt")});
    Get(name + std::string(".txt"), LoadPriority::Low);
  }
  Get("c.txt", LoadPriority::MostPrior);
  Get("c.txt", LoadPriority::Low);
  ASSERT_TRUE(Answered(5));
  EXPECT_THAT(answers, ElementsAre("c.txt", "c.txt", "c.txt", "a.txt", "b.txt"));
}

TEST_F(AssetRequestsTest, AnswerOthersWhenOneFailsOrChangesEverything) {
  Package("ui.bundle", {"a.txt", "b.txt", "c.txt"});
  bundles.GetAsset("a.txt", [](const std::string&, const Ref<host::Object>&) { throw std::runtime_error("mine"); });
  bundles.GetAsset("a.txt", [this](const std::string& name, const Ref<host::Object>& asset) {
    manager.ReleaseAsset(name, asset);
    Get("c.txt");
    Get("a.txt");
  });
  const AssetCallback withdrawn = Note();
  bundles.GetAsset("b.txt", withdrawn);
  bundles.GetAsset("b.txt", Note());
  manager.ReleaseAssetCallback("b.txt", withdrawn);
  ASSERT_TRUE(Answered(3));
  EXPECT_THAT(answers, testing::UnorderedElementsAre("a.txt", "b.txt", "c.txt"));
  EXPECT_THAT(TakeLog(host::LogKind::Exception), ElementsAre(testing::HasSubstr("mine")));
}

TEST_F(AssetRequestsTest, GetWhatIsRegisteredWhenTheyAreServed) {
  const Ref<host::Node> first = host::Node::Template("first"), second = host::Node::Template("second");
  bundles.SetAsset("bag.prefab", first);
  EXPECT_TRUE(bundles.IsResCached("bag.prefab"));
  Get("bag.prefab");
  bundles.SetAsset("bag.prefab", second);
  Update();
  ASSERT_THAT(answers, ElementsAre("bag.prefab"));
  EXPECT_THAT(objects[0]->Name(), StartsWith("second"));

  Get("bag.prefab");
  host::DestroyNow(second);
  EXPECT_FALSE(bundles.IsResCached("bag.prefab"));
  Update();
  EXPECT_THAT(answers, ElementsAre("bag.prefab", "bag.prefab missing"));
}

TEST_F(AssetRequestsTest, KeepTheirAssetWhileTheyWait) {
  Package("ui.bundle", {"bag.prefab"});
  Get("bag.prefab");
  ASSERT_TRUE(Answered(1));
  for (int i = 0; i < 3; ++i) Get("bag.prefab");
  manager.ReleaseAsset("bag.prefab", objects[0]);
  manager.RemoveAsset("bag.prefab", true);
  ASSERT_TRUE(Answered(4));
  EXPECT_THAT(answers, testing::Each("bag.prefab"));
}

// Assets and bundles are asked for, given back, called off and removed at random, many times in one frame.
TEST_F(AssetRequestsTest, StayTrueInAnyOrder) {
  Package("common.bundle", {"common.txt", "box.prefab"});
  Package("ui.bundle", {"a.txt", "bag.prefab"}, {"common.bundle"});
  Package("last.bundle", {"last.txt"}, {"ui.bundle"});
  const std::vector<std::string> assets{"common.txt", "box.prefab", "a.txt", "bag.prefab", "last.txt"};
  const std::vector<std::string> files{"common.bundle", "ui.bundle", "last.bundle"};
  manager.GetBundle("common.bundle")->CanForceRelease = manager.GetBundle("last.bundle")->CanForceRelease = true;
  bundles.Cache().MinimalGCInterval = 0;
  bundles.Cache().SceneGCFactor = 0;
  EngineDelegateCore::ReleaseBundleOnLoadLevel = true;

  host::Dice dice(36);
  const auto roll = [&dice](size_t sides) { return static_cast<size_t>(dice.Below(0, static_cast<int>(sides))); };
  std::map<int, std::pair<std::string, AssetCallback>> pending;
  std::vector<std::pair<std::string, Ref<host::Object>>> held;
  int preloads = 0, asked = 0;
  const auto ask = [&](const std::string& name) {
    const AssetCallback answer = [&, id = ++asked](const std::string& name, const Ref<host::Object>& asset) {
      EXPECT_TRUE(asset) << name;
      held.emplace_back(name, asset);
      EXPECT_EQ(pending.erase(id), 1u);
    };
    pending[asked] = {name, answer};
    bundles.GetAsset(name, answer);
  };
  for (int frame = 0; frame < 400; ++frame) {
    for (size_t i = roll(12); i > 0; --i) {
      const std::string& name = assets[roll(assets.size())];
      const size_t action = roll(13);
      if (action < 5) {
        ask(name);
      } else if (action < 9 && !held.empty()) {
        const auto at = held.begin() + static_cast<ptrdiff_t>(roll(held.size()));
        const auto [given, object] = *at;
        held.erase(at);
        manager.ReleaseAsset(given, object);
      } else if (action == 9) {
        manager.RemoveAsset(name, roll(2) == 0);
      } else if (action == 10) {
        ++preloads;
        bundles.PreloadBundle(files[roll(files.size())], [&](const std::string&, Ref<host::Bundle>) { --preloads; });
      } else if (action == 11) {
        bundles.ForceGCCache();
      } else if (!pending.empty()) {
        const auto [asset, answer] = pending.begin()->second;
        pending.erase(pending.begin());
        manager.ReleaseAssetCallback(asset, answer);
      }
    }
    if (roll(50) == 0) {  // nobody is answered after that
      manager.OnLeaveScene();
      pending.clear();
      preloads = 0;
    }
    Step(1, roll(10) == 0 ? 16 : 0.05f);
    manager.Update();
  }
  EXPECT_TRUE(UpdateUntil([&] { return pending.empty() && preloads == 0; })) << pending.size() << " " << preloads;
  for (const auto& [name, object] : held) manager.ReleaseAsset(name, object);
  for (const std::string& name : assets) {
    const Asset* asset = bundles.GetAssetDirect(name);
    EXPECT_TRUE(!asset || asset->HasNoReference()) << name;
  }
  EXPECT_THAT(TakeLog(host::LogKind::Error), testing::Each(StartsWith("GetAssetInCache asset is null")));
}

TEST_F(AssetRequestsTest, MayLeaveTheSceneAndAskAnewWhileTheyAreAnswered) {
  EngineDelegateCore::ReleaseBundleOnLoadLevel = true;
  bundles.Cache().SceneGCFactor = 0;  // nothing stays
  Package("ui.bundle", {"a.txt", "b.txt"});
  Package("one.bundle", {"one.txt"}, {"other.bundle"});
  Package("other.bundle", {"other.txt"}, {"one.bundle"});
  int left = 0;
  const auto leave = [&](const std::string&, const Ref<host::Object>&) {
    ++left;
    manager.OnLeaveScene();
    for (const char* name : {"a.txt", "b.txt"}) Get(name);
    for (const char* name : {"ui.bundle", "one.bundle", "other.bundle"}) bundles.PreloadBundle(name, Note());
  };
  const std::vector<std::string> all{"a.txt", "b.txt", "ui.bundle", "one.bundle", "other.bundle"};
  bundles.GetAsset("a.txt", leave);
  ASSERT_TRUE(Answered(all.size()));
  EXPECT_THAT(answers, testing::UnorderedElementsAreArray(all));

  manager.OnLeaveScene();
  answers.clear();
  for (const char* name : {"one.bundle", "other.bundle"}) {
    for (int i = 0; i < 2; ++i) bundles.PreloadBundle(name, leave);
  }
  ASSERT_TRUE(Answered(all.size()));
  EXPECT_THAT(answers, testing::UnorderedElementsAreArray(all));
  EXPECT_EQ(left, 2) << "nobody else is answered after that";
}

// Whatever stage a request has reached when the scene is left, the next one for the same things is answered.
TEST_F(AssetRequestsTest, LeaveTheSceneInEveryStage) {
  EngineDelegateCore::ReleaseBundleOnLoadLevel = true;
  bundles.Cache().SceneGCFactor = 0;  // nothing stays
  Package("common.bundle", {"common.txt", "icon"});
  Package("ui.bundle", {"a.txt", "bag.prefab"}, {"common.bundle"});
  Package("last.bundle", {"last.txt"}, {"ui.bundle"});
  const auto ask = [&] {
    for (const char* name : {"bag.prefab", "a.txt", "last.txt", "common.txt", "bag.prefab"}) Get(name);
  };
  for (int stage = 0; stage < 32; ++stage) {
    ask();
    for (int i = 0; i < stage / 2; ++i) {
      app.Wait(2);  // files need time
      Update();
    }
    if (stage % 2 == 1) {  // what has arrived meanwhile was not noticed yet
      app.Wait(10);
      Step();
    }
    manager.OnLeaveScene();
    answers.clear();
    bool preloaded = false;
    bundles.PreloadBundle("last.bundle", [&](const std::string&, Ref<host::Bundle> file) { preloaded = !!file; });
    ask();
    ASSERT_TRUE(UpdateUntil([&] { return preloaded && answers.size() >= 5; })) << stage << " " << answers.size();
    EXPECT_THAT(answers, testing::Each(testing::Not(testing::EndsWith("missing")))) << stage;
    ASSERT_TRUE(UpdateUntil([&] { return manager.LoaderMgr().IsFree(); })) << stage;
    manager.OnLeaveScene();
  }
  EXPECT_THAT(TakeLog(host::LogKind::Error), testing::Each(testing::Not(testing::HasSubstr("open already"))));
}

}  // namespace
}  // namespace velmora
