#include <gmock/gmock.h>
#include <sys/resource.h>

#include <future>

#include "engine/assets/resource_mgr.h"
#include "engine/root/engine_delegate_core.h"
#include "engine/root/root_core.h"
#include "engine/root/sys_conf.h"
#include "engine/update/level_compare.h"
#include "engine/update/version_check.h"
#include "host/assets/bundle.h"
#include "host/device/files.h"
#include "host/draw/renderers.h"
#include "host/threads.h"
#include "host/tree/node.h"
#include "support/host_test.h"
#include "world/resource_site.h"
#include "world/web_host.h"

namespace velmora {
namespace {

using testing::HasSubstr;
using testing::StartsWith;

constexpr std::string_view script = "script-assembly 1\nGame.ZorvikGame\n\x01\xff";

/// From an empty device to assets in the player's hands: packer, web server, downloads, bundles.
class ServiceTest : public HostTest {
 protected:
  ServiceTest() : server(folder.Path() + "/served") {
    ResourceSite site;
    site.Bundle("common.bundle").Add(host::AssetKind::Material, "LinkEffect.mat", "{}");
    site.Bundle("hotfix.bundle").Text("Hotfix.bytes", script);
    site.Bundle("ui.bundle", {.level = 2, .dependencies = {"common.bundle"}})
        .Template("UI-Bag.prefab", R"({"name": "Bag", "components": [{"$type": "MeshRenderer",
                                       "Materials": [{"$asset": "LinkEffect.mat"}]}]})");
    site.Bundle("far.bundle", {.level = 3}).Text("far.txt", "far");
    site.Publish(folder.Path() + "/served", "1.0.3");
    site.Package(host::Places().packaged);
    EngineDelegateCore::DynamicResource = true;
    SysConf::GAME_RES_URL = server.Url();
    SysConf::GAME_RES_LEVEL = 2;
    RootCore::Start(host::Node::Create("Main"), [this] { ++ready; });
  }

  Ref<host::Object> Get(const std::string& name) {
    Ref<host::Object> asset;
    bool came = false;
    RootCore::ResMgr()->GetAsset(name, [&](const std::string&, const Ref<host::Object>& object) {
      asset = object;
      came = true;
    });
    EXPECT_TRUE(StepUntil([&] { return came; })) << name;
    return asset;
  }
  std::vector<std::string> Stored(const std::string& pattern) {
    return host::ListFiles(host::Places().persistent, pattern);
  }
  /// As the next run of the program finds things.
  bool StartAgain() {
    ResourceMgr::Instance().HasInitialized = false;
    ResourceMgr::Instance().VersionCheck().initialize();
    return StepUntil([] { return ResourceMgr::Instance().HasInitialized; });
  }

  WebHost server;
  int ready = 0;
};

TEST_F(ServiceTest, BringsAssetsFromTheServerToThePlayer) {
  ASSERT_TRUE(StepUntil([this] { return ready > 0; }));
  Step(3);
  EXPECT_EQ(ready, 1);
  EXPECT_EQ(Stored("*.bundle").size(), 3u);
  EXPECT_TRUE(Stored("far*").empty());

  EXPECT_EQ(Get("Hotfix.bytes").As<host::TextAsset>()->Bytes(), Bytes(script.begin(), script.end()));
  const Ref<host::Object> bag = Get("UI-Bag.prefab");
  const auto renderer = bag.As<host::Node>()->Get<host::Renderer>();
  EXPECT_EQ(renderer->Shared().at(0), Get("LinkEffect.mat"));
  RootCore::ResMgr()->ReleaseAsset("UI-Bag.prefab", bag);

  const size_t before = server.Requests().size();
  ASSERT_TRUE(StartAgain());
  ASSERT_EQ(server.Requests().size(), before + 1);
  EXPECT_THAT(server.Requests().back().url, StartsWith("/version.txt?"));
}

TEST_F(ServiceTest, LoadsMayGiveWayToTheGame) {
  const auto niceness = [] {
    std::promise<int> answer;
    host::Workers::Loading().Do([&](const std::stop_token&) { answer.set_value(getpriority(PRIO_PROCESS, 0)); });
    return answer.get_future().get();
  };
  const int usual = niceness();
  RootCore::ResMgr()->SetLowAsyncLoadPriority(true);
  EXPECT_GT(niceness(), usual);
  EXPECT_TRUE(StepUntil([this] { return ready > 0; }));
  RootCore::ResMgr()->SetLowAsyncLoadPriority(false);
  EXPECT_EQ(niceness(), usual);
}

TEST_F(ServiceTest, ADamagedBundleIsFetchedAgain) {
  ASSERT_TRUE(StepUntil([this] { return ready > 0; }));
  const std::string path = Stored("hotfix*").front();
  const Bytes good = *host::ReadFile(path);
  Bytes flipped = good;
  flipped.back() ^= 1;
  host::WriteFile(path, flipped);

  EXPECT_TRUE(Get("Hotfix.bytes"));
  EXPECT_THAT(TakeLog(host::LogKind::Error), testing::Contains(HasSubstr("hotfix")));
  EXPECT_EQ(host::ReadFile(path), good);
}

}  // namespace
}  // namespace velmora
