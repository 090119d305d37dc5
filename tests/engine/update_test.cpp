#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>

#include "base/text/format.h"
#include "engine/assets/bundle_map.h"
#include "engine/assets/resource_mgr.h"
#include "engine/root/engine_delegate_core.h"
#include "engine/root/loading_data.h"
#include "engine/root/root_core.h"
#include "engine/root/sys_conf.h"
#include "engine/update/level_compare.h"
#include "engine/update/version_check.h"
#include "host/device/files.h"
#include "host/tree/node.h"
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
  std::string Line(const std::string& name, int level) {
    const std::string content = Content(name);
    return name + ".bundle:" + name + "_" + edition + ".bundle:" + std::to_string(content.size()) + ":" +
           Md5(AsBytes(content)) + ":" + std::to_string(level) + "\n";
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
    PublishMap(Line("base", 0) + Line("town", 1) + Line("far", 3) + Info());
    for (const std::string name : {"base", "town", "far"}) {
      host::WriteFile(folder.Path() + "/site/" + name + "_" + edition + ".bundle", AsBytes(Content(name)));
    }
  }
  void PublishMap(const std::string& text) {
    host::WriteFile(folder.Path() + "/site/bundlemap.map.server.txt", AsBytes(text));
  }
  bool Until(const std::function<bool()>& done, float seconds = 0.05f) { return StepUntil(done, seconds); }
  bool UntilEvent(const std::string& text) {
    return Until([&] { return events.find(text) != events.npos; });
  }
  /// Once more: as a new run of the program finds things.
  void Start() {
    if (!RootCore::Context()) return RootCore::Start(host::Node::Create("Main"), {});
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
  std::string events, edition = "1";
};

TEST_F(UpdateTest, FetchesTheStartLevelOnceAndNothingTheNextTime) {
  Start();
  ASSERT_TRUE(UntilEvent("finished"));
  EXPECT_TRUE(manager.HasInitialized);
  EXPECT_EQ(events, "start end finished:0 ");
  EXPECT_EQ(Stored("town_1.bundle"), "town content");
  EXPECT_EQ(Stored("far_1.bundle"), "none");
  EXPECT_EQ(Stored("version.txt"), "1.0.1");
  EXPECT_EQ(manager.GetBundleName("far.txt"), "far.bundle");

  const size_t before = Requested().size();
  Start();
  EXPECT_TRUE(Until([&] { return manager.HasInitialized; }));
  ASSERT_EQ(Requested().size(), before + 1);
  EXPECT_THAT(Requested().back(), StartsWith("/version.txt?"));
}

TEST_F(UpdateTest, AVersionMayEndWithALineBreak) {
  Publish("1.0.1\n");
  Start();
  ASSERT_TRUE(UntilEvent("finished"));
  EXPECT_THAT(Requested(), Contains("/bundlemap.map.server.txt?1.0.1%0a"));
  EXPECT_EQ(Stored("version.txt"), "1.0.1\n") << "as it came, for the next comparison";
}

TEST_F(UpdateTest, AFlippedByteAndAWrongLengthAreFetchedAgain) {
  host::WriteFile(folder.Path() + "/site/town_1.bundle", AsBytes("town contemt"));
  Start();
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
  Start();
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
  Start();
  ASSERT_TRUE(UntilEvent("finished"));
  events.clear();
  LevelCompare& levels = manager.LevelCompare();
  levels.SmoothTaskNum = 0;
  levels.CompareWithLevelSmooth(1, 8, true);
  Step(10);
  EXPECT_EQ(events, "");
  levels.SmoothTaskNum = 2;
  Step(2);
  EXPECT_EQ(events, "start ") << "nothing to fetch";
  Step();
  EXPECT_EQ(events, "start end finished:8 ");
  levels.CompareWithLevelSmooth(3, 9, false);
  EXPECT_FALSE(levels.CompareWithLevel_Confirm(1, 10, true, true, true));  // doesn't stop it
  EXPECT_TRUE(UntilEvent("finished:9"));
  EXPECT_EQ(Stored("far_1.bundle"), "far content");
}

TEST_F(UpdateTest, GivesUpAfterSomeAttempts) {
  server.Break("/version.txt", {.status = 500});
  Start();
  EXPECT_TRUE(UntilEvent("alert:-2"));
  EXPECT_EQ(Requested().size(), 6u);
  EXPECT_THAT(TakeLog(host::LogKind::Error), Contains(testing::AllOf(StartsWith("http"), HasSubstr("500"))));
  server.Break("/version.txt", {});

  const std::string good = Line("base", 0) + Line("town", 1) + Line("far", 3), name = "own.bundle:", rest = ":4:00:0\n";
  for (const std::string& bad : {
           good,                                        // it has broken off at the end of a line
           good + Info().substr(0, 60),                 // or within one
           good + name + "own.bundle:4::0\n" + Info(),  // without a digest nobody would open it
           good + name + "preferences.json" + rest + Info(),
           good + name + "../a.bundle" + rest + Info(),
       }) {
    events.clear();
    PublishMap(bad);
    Start();
    EXPECT_TRUE(UntilEvent("alert:-2")) << bad;
    EXPECT_EQ(Stored("version.txt") + Stored("bundlemap.map.server.local.txt"), "nonenone") << bad;
    EXPECT_FALSE(manager.HasInitialized);
  }
  EXPECT_THAT(Requested(), testing::Each(HasSubstr(".txt?"))) << "not a single file";
}

TEST_F(UpdateTest, ADamagedPackageIsNotTheServersFault) {
  host::WriteFile(host::Places().packaged + "/bundlemap.map.txt", AsBytes("base.bundle:ba"));
  Settings::CDNError = [this](const std::string& failure) { events += failure; };
  Start();
  EXPECT_TRUE(UntilEvent("alert"));
  EXPECT_EQ(events, "alert:-1 ");
  EXPECT_EQ(Requested().size(), 2u) << "version and map, once";
}

TEST_F(UpdateTest, ADamagedSavedMapIsReplaced) {
  Start();
  ASSERT_TRUE(UntilEvent("finished"));
  const std::string saved = Stored("bundlemap.map.server.local.txt");
  for (const std::string& damaged : {saved.substr(0, saved.find('&')), std::string()}) {
    host::WriteFile(host::Places().persistent + "/bundlemap.map.server.local.txt", AsBytes(damaged));
    Start();
    EXPECT_TRUE(Until([&] { return manager.HasInitialized; }));
    EXPECT_EQ(Stored("bundlemap.map.server.local.txt"), saved);
  }
}

TEST_F(UpdateTest, AFileThatNeverComesEndsTheStart) {
  server.Break("/town_1.bundle", {.status = 404});
  Start();
  EXPECT_TRUE(UntilEvent("alert:-3"));
  EXPECT_EQ(events, "start end finished:0failed start end finished:0failed alert:-3 ") << "one more try with a new map";
  EXPECT_FALSE(manager.HasInitialized);
  EXPECT_EQ(Stored("town_1.bundle") + Stored("version.txt"), "nonenone");
}

TEST_F(UpdateTest, AServerInTheMiddleOfAnUpdateIsAskedAgain) {
  for (const char* name : {"town_1", "far_1"}) host::DeleteFile(folder.Path() + "/site/" + name + ".bundle");
  Start();
  ASSERT_TRUE(UntilEvent("failed"));
  edition = "2";
  Publish("1.0.1");
  EXPECT_TRUE(Until([&] { return manager.HasInitialized; }));
  EXPECT_EQ(Stored("town_2.bundle"), "town content");
  EXPECT_EQ(Stored("version.txt"), "1.0.1");
  EXPECT_EQ(events.find("alert"), events.npos);
}

TEST_F(UpdateTest, TheClientRunsWithoutItsExtraFiles) {
  host::WriteFile(folder.Path() + "/site/extra/a.jpg", AsBytes("picture"));
  SysConf::GAME_RES_URL += "/";
  for (const bool webRequest : {false, true}) {
    Settings::UseWebRequestForDownLoad = webRequest;
    Settings::ExtraUpdateResList = {{"a.jpg", webRequest ? 0 : 5, server.Url() + "/extra/a.jpg"},  // it was smaller
                                    {"b.jpg", 7, server.Url() + "/extra/b.jpg"}};
    Start();
    EXPECT_TRUE(UntilEvent("finished:0 ")) << events;
    EXPECT_TRUE(manager.HasInitialized);
    EXPECT_EQ(Stored("ExtraRes/a.jpg"), "picture");
    EXPECT_TRUE(host::DeleteFile(host::Places().persistent + "/ExtraRes/a.jpg"));
    events.clear();
    EXPECT_EQ(std::ranges::count(Requested(), "/extra/b.jpg"), webRequest ? 3 : 1)
        << "the start waits for no other try";
    host::WriteFile(folder.Path() + "/site/extra/b.jpg", AsBytes("another"));
    EXPECT_TRUE(Until([&] { return Stored("ExtraRes/b.jpg") == "another"; }));
    for (const std::string& site : {host::Places().persistent + "/ExtraRes", folder.Path() + "/site/extra"}) {
      EXPECT_TRUE(host::DeleteFile(site + "/b.jpg"));
    }
  }
  EXPECT_THAT(Requested(), testing::Each(testing::Not(HasSubstr("//"))));
}

TEST_F(UpdateTest, WithoutDownloadsNothingIsMissing) {
  Settings::DynamicResource = false;
  Start();
  ASSERT_TRUE(Until([&] { return manager.HasInitialized; }));
  EXPECT_FALSE(manager.LevelCompare().OnlyCompareWithLevel(3, true));
  manager.LevelCompare().CompareWithLevelSmooth(3, 4, true);
  manager.VersionCheck().LoadBundleMap({});
  EXPECT_TRUE(UntilEvent("finished:4 "));
  EXPECT_THAT(Requested(), IsEmpty());
}

/// More kilobytes in a level than a number of 32 bits holds.
TEST_F(UpdateTest, SizesHaveRoom) {
  std::string map;
  for (int i = 0; i < 1200; ++i) map += Format("{0}.bundle:{0}.bundle:2147483647:aa:1\n", i);
  PublishMap(map + Info());
  Settings::ShowCDNConfirm = [this](int, int size, auto, const Value&) { events += std::to_string(size); };
  Settings::NeedDownloadConfirm = true;
  Start();
  EXPECT_TRUE(UntilEvent("2147483647"));
  EXPECT_THAT(manager.LevelCompare().GlobalLevelLocalSize(), ElementsAre(0, INT_MAX, 0, 0));
}

}  // namespace
}  // namespace velmora
