#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/download/downloader_mgr.h"
#include "engine/index/bundle_map.h"
#include "engine/root/engine_delegate_core.h"
#include "engine/root/loading_data.h"
#include "engine/root/sys_conf.h"
#include "engine/service/resource_mgr.h"
#include "engine/update/level_compare.h"
#include "engine/update/version_check.h"
#include "host/device/files.h"
#include "support/host_test.h"
#include "world/web_host.h"

namespace velmora {
namespace {

using Settings = EngineDelegateCore;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

/// A resource server with three bundles: levels 0, 1 and 3; the package holds the first.
class UpdateTest : public HostTest {
 protected:
  UpdateTest() : server(folder.Path() + "/site") {
    Settings::DynamicResource = true;
    SysConf::GAME_RES_URL = server.Url();
    SysConf::GAME_RES_LEVEL = 1;
    host::WriteFile(host::Places().packaged + "/bundlemap.map.txt", AsBytes(Line("base", 0) + Info()));
    Publish("1.0.1");
    Settings::StartOrEndDownload = [this](bool started) { events += started ? "start " : "end "; };
    Settings::FinishLoadingData = [this](LoadingData& data) {
      events += "finished:" + std::to_string(data.DownLoadId) + (data.Failed ? "failed " : " ");
    };
    Settings::ShowCDNAlert = [this](int code) { events += "alert:" + std::to_string(code) + " "; };
  }

  static std::string Content(const std::string& name) { return name + " content"; }
  static std::string Line(const std::string& name, int level) {
    const std::string content = Content(name);
    return name + ".bundle:" + name + "_1.bundle:" + std::to_string(content.size()) + ":" + Md5(AsBytes(content)) +
           ":" + std::to_string(level) + "\n";
  }
  static std::string Info() {
    std::vector<BundleInfo> infos;
    for (const auto& [name, level] : {std::pair("base", 0), {"town", 1}, {"far", 3}}) {
      infos.push_back({std::string(name) + ".bundle",
                       static_cast<int>(Content(name).size()),
                       {std::string(name) + ".txt"},
                       false,
                       {},
                       level});
    }
    return BundleMap().ToString(infos);
  }
  void Publish(const std::string& version) {
    host::WriteFile(folder.Path() + "/site/version.txt", AsBytes(version));
    host::WriteFile(folder.Path() + "/site/bundlemap.map.server.txt",
                    AsBytes(Line("base", 0) + Line("town", 1) + Line("far", 3) + Info()));
    for (const std::string name : {"town", "far"}) {
      host::WriteFile(folder.Path() + "/site/" + name + "_1.bundle", AsBytes(Content(name)));
    }
  }
  bool Until(const std::function<bool()>& done, float seconds = 0.05f) {
    return StepUntil(
        [&] {
          manager.Update();
          return done();
        },
        seconds);
  }
  bool UntilEvent(const std::string& text) {
    return Until([&] { return events.find(text) != events.npos; });
  }
  /// As a new run of the program finds things.
  void Restart() {
    manager.HasInitialized = false;
    manager.VersionCheck().initialize();
  }
  std::vector<std::string> Requested() {
    std::vector<std::string> paths;
    for (const auto& request : server.Requests()) paths.push_back(request.url);
    return paths;
  }
  std::string Stored(const std::string& name) {
    return host::ReadTextFile(host::Places().persistent + "/" + name).value_or("none");
  }

  WebHost server;
  ResourceMgr& manager = ResourceMgr::Instance();
  std::string events;
};

TEST_F(UpdateTest, FetchesTheStartLevelOnceAndNothingTheNextTime) {
  manager.Start();
  ASSERT_TRUE(UntilEvent("finished"));
  EXPECT_TRUE(manager.HasInitialized);
  EXPECT_EQ(events, "start end finished:0 ");
  EXPECT_EQ(Stored("town_1.bundle"), "town content");
  EXPECT_EQ(Stored("far_1.bundle"), "none");
  EXPECT_EQ(Stored("version.txt"), "1.0.1");
  EXPECT_EQ(manager.GetBundleName("far.txt"), "far.bundle");

  const size_t before = Requested().size();
  Restart();
  EXPECT_TRUE(Until([&] { return manager.HasInitialized; }));
  ASSERT_EQ(Requested().size(), before + 1);
  EXPECT_THAT(Requested().back(), StartsWith("/version.txt?"));
}

TEST_F(UpdateTest, AVersionMayEndWithALineBreak) {
  Publish("1.0.1\n");
  manager.Start();
  ASSERT_TRUE(UntilEvent("finished"));
  EXPECT_THAT(Requested(), Contains("/bundlemap.map.server.txt?1.0.1%0a"));
  EXPECT_EQ(Stored("version.txt"), "1.0.1\n") << "as it came, for the next comparison";
}

TEST_F(UpdateTest, AFlippedByteAndAWrongLengthAreFetchedAgain) {
  host::WriteFile(folder.Path() + "/site/town_1.bundle", AsBytes("town contemt"));
  manager.Start();
  Until([&] { return Requested().size() >= 4; });
  EXPECT_EQ(Stored("town_1.bundle"), "none") << "not what the map promises";
  Publish("1.0.1");
  EXPECT_TRUE(UntilEvent("finished"));
  EXPECT_EQ(Stored("town_1.bundle"), "town content");

  host::WriteFile(host::Places().persistent + "/town_1.bundle", AsBytes("town"));
  EXPECT_TRUE(manager.LevelCompare().OnlyCompareWithLevel(1, true));
  EXPECT_EQ(Stored("town_1.bundle"), "town") << "only looked at";
  EXPECT_TRUE(manager.LevelCompare().CompareWithLevel(1, 7, true, true, true));
  EXPECT_TRUE(UntilEvent("finished:7"));
  EXPECT_EQ(Stored("town_1.bundle"), "town content");
}

TEST_F(UpdateTest, ComparesByLevel) {
  manager.Start();
  ASSERT_TRUE(UntilEvent("finished"));
  LevelCompare& levels = manager.LevelCompare();
  EXPECT_FALSE(levels.OnlyCompareWithLevel(2, true));
  EXPECT_FALSE(levels.OnlyCompareWithLevel(1, false));
  EXPECT_TRUE(levels.OnlyCompareWithLevel(3, false));
  EXPECT_FALSE(levels.CompareWithLevel(2, 1, true, true, true));

  events.clear();
  std::string asked;
  Settings::ShowCDNConfirm = [&](int count, int size, auto act, const Value& data) {
    asked = std::to_string(count) + " " + std::to_string(size);
    act(data);
  };
  EXPECT_TRUE(levels.CompareWithLevel_Confirm(3, 5, true, true, true));
  EXPECT_EQ(asked, "1 11");
  EXPECT_TRUE(UntilEvent("finished:5"));
  EXPECT_EQ(levels.GlobalLocalSize(), levels.GlobalTotalSize());
}

TEST_F(UpdateTest, ABackgroundComparisonTakesItsTime) {
  manager.Start();
  ASSERT_TRUE(UntilEvent("finished"));
  events.clear();
  LevelCompare& levels = manager.LevelCompare();
  levels.SmoothTaskNum = 0;
  levels.CompareWithLevelSmooth(1, 8, true);
  for (int i = 0; i < 10; ++i) manager.Update();
  EXPECT_EQ(events, "");
  levels.SmoothTaskNum = 2;
  manager.Update();
  manager.Update();
  EXPECT_EQ(events, "start ") << "nothing to fetch";
  manager.Update();
  EXPECT_EQ(events, "start end finished:8 ");
  levels.CompareWithLevelSmooth(3, 9, false);
  EXPECT_FALSE(levels.CompareWithLevel_Confirm(1, 10, true, true, true));  // doesn't stop it
  EXPECT_TRUE(UntilEvent("finished:9"));
  EXPECT_EQ(Stored("far_1.bundle"), "far content");
}

TEST_F(UpdateTest, GivesUpAfterSomeAttempts) {
  server.Break("/version.txt", {.status = 500});
  manager.Start();
  EXPECT_TRUE(UntilEvent("alert:-2"));
  EXPECT_EQ(Requested().size(), 6u);

  events.clear();
  server.Break("/version.txt", {});
  server.Break("/bundlemap.map.server.txt", {.cutAfter = 90, .noLength = true});
  Restart();
  EXPECT_TRUE(UntilEvent("alert:-2"));
  EXPECT_EQ(Stored("version.txt"), "none") << "a damaged map is never saved";
  EXPECT_FALSE(manager.HasInitialized);
}

TEST_F(UpdateTest, AFileThatNeverComesEndsTheBatchAsFailed) {
  server.Break("/town_1.bundle", {.status = 404});
  manager.Start();
  EXPECT_TRUE(UntilEvent("alert:-3"));
  EXPECT_EQ(events, "start end finished:0failed alert:-3 ");
  EXPECT_FALSE(manager.HasInitialized);
  EXPECT_EQ(Stored("town_1.bundle"), "none");
  EXPECT_EQ(Stored("version.txt"), "none") << "the saved map may be the old one of a server that has changed";
}

TEST_F(UpdateTest, NamesThatLeaveTheFolderAreRefused) {
  host::WriteFile(folder.Path() + "/site/bundlemap.map.server.txt", AsBytes("a:../../a:1:x:0\n" + Info()));
  manager.Start();
  EXPECT_TRUE(UntilEvent("alert:-2"));
  EXPECT_THAT(Requested(), testing::Not(Contains(HasSubstr(".."))));
}

}  // namespace
}  // namespace velmora
