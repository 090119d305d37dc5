#include "app/entry_url.h"

#include <gmock/gmock.h>

#include <nlohmann/json.hpp>

#include "app/common/game_config.h"
#include "app/init_game_config.h"
#include "app/main.h"
#include "app/startup_scene.h"
#include "app/types.h"
#include "engine/root/engine_delegate_core.h"
#include "engine/root/sys_conf.h"
#include "host/app/time.h"
#include "host/device/device.h"
#include "host/device/files.h"
#include "host/device/preferences.h"
#include "host/draw/picture.h"
#include "host/tree/node.h"
#include "support/host_test.h"
#include "support/quiet_main.h"
#include "ui_content/loading_alerts.h"
#include "ui_content/loading_ui_logic.h"
#include "world/web_host.h"

namespace velmora::Game {
namespace {

using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

class StartUp : public QuietMain {
 public:
  void VettoinitEngine() override { ++engineStarts; }
  int engineStarts = 0;
};

/// Asks a real server: "/normal" and "/review" are the two host sets. The review period is over unless a test says
/// otherwise.
class EntryUrlTest : public HostTest {
 protected:
  EntryUrlTest() {
    const Ref<host::Node> node = host::Node::Create("start");
    main = node->Add<StartUp>();
    DescribeAll();
    ShowLoadingScreen();
    entry = node->Add<EntryUrlClass>();
    Step();

    GameConfig::ExamineStartTime = "2020-01-01 00:00:00";
    GameConfig::URL_ENTRY = server.Url() + "/normal";
    GameConfig::TMP_URL_ENTRY = server.Url() + "/review";
    GameConfig::Zone = "12";
    GameConfig::AreaInt = 3;
    GameConfig::Channel = "zv";
    GameConfig::VersionTag = "t";
    GameConfig::Platform = "android";
    GameConfig::VersionMode = "m";
  }

  void ShowLoadingScreen() {
    main->loadingLogic = std::make_shared<LoadingUILogic>();
    main->loadingLogic->Init(BuildLoadingScreen());
  }
  void PeriodRuns() { GameConfig::ExamineDuration = 10'000 * 864'000'000'000; }
  void Answer(const std::string& path, const Json& answer) {
    server.Answer(path, [text = answer.dump()](const host::HttpCall&) { return text; });
  }
  bool EngineStarts() {
    return StepUntil([&] { return main->engineStarts > 0; });
  }

  WebHost server;
  Ref<StartUp> main;
  Ref<EntryUrlClass> entry;
};

TEST_F(EntryUrlTest, TheStartUpBeginsWithThePackagedFile) {
  Answer("/packaged", {{"resAddr", "http://res/"}});
  const std::string text = "EXAMINE_RULE=Korea\nURL_ENTRY=" + server.Url() + "/packaged";
  host::WriteFile(host::Places().packaged + "/GameConfig.txt", AsBytes(text));
  main->Run(InitGameConfig::startInit());
  ASSERT_TRUE(EngineStarts());
  EXPECT_EQ(GameConfig::ExamineRule, "Korea");
  EXPECT_EQ(GameConfig::GameResURL, "http://res/");
}

TEST_F(EntryUrlTest, ChoosesTheHostsByFlagsAndPeriod) {
  struct Case {
    int finished, delayed;  // -1: not stored
    bool over, review;
    size_t steps;
  };
  for (const Case& c : {Case{1, -1, false, false, 2}, Case{0, 1, true, true, 4}, Case{0, 0, true, false, 5},
                        Case{-1, -1, false, true, 3}, Case{-1, 1, true, true, 3}}) {
    host::Prefs().Remove("IsExamineFinished");
    host::Prefs().Remove("IsExamineDelay");
    if (c.finished >= 0) host::Prefs().Set("IsExamineFinished", c.finished);
    if (c.delayed >= 0) host::Prefs().Set("IsExamineDelay", c.delayed);
    GameConfig::ExamineDuration = 0;
    if (!c.over) PeriodRuns();
    entry->VettoCheckExamine();
    EXPECT_EQ(entry->connectTmpURL, c.review) << c.finished << c.delayed << c.over;
    EXPECT_EQ(entry->connectFlow.size(), c.steps + 1) << "the decisions, then the request";
  }
  EXPECT_THAT(entry->connectFlow, ElementsAre("不存在审核完成标记，检查延迟审核标记", "存在延迟审核标记，检查标记值",
                                              "延迟审核标记为true，连接国外域名",
                                              HasSubstr("开始连接入口地址：" + server.Url() + "/review post：")));
  entry->StopAll();
}

TEST_F(EntryUrlTest, PostsOrGetsByTheAddress) {
  Answer("/normal", {{"resAddr", ""}});
  host::Prefs().Set("experience.normal", 1);
  host::Prefs().Set("experience.test", 1);
  entry->VettoCheckExamine();
  ASSERT_TRUE(EngineStarts());
  GameConfig::IsLocal = true;
  GameConfig::LOCAL_URL_ENTRY = server.Url() + "/normal?zone={0}&channel={1}";
  host::Prefs().Remove("experience.normal");
  entry->VettoCheckExamine();
  ASSERT_TRUE(StepUntil([&] { return main->engineStarts == 2; }));

  const std::vector<host::HttpCall> requests = server.Requests();
  ASSERT_EQ(requests.size(), 2u);
  EXPECT_EQ(requests[0].method, "POST");
  EXPECT_EQ(requests[0].body, R"({"platformId":"12","channel":"zv_t_android_m_1.0.0_enormal","area":"3"})");
  EXPECT_EQ(requests[1].method, "GET");
  EXPECT_EQ(requests[1].url, "/normal?zone=12&channel=zv_t_android_m_1.0.0_etest");
}

TEST_F(EntryUrlTest, AppliesAddressesAndSwitches) {
  const Json switches = {{"loginProtocolState", "1"},
                         {"settingProtocolState", 1},
                         {"BI_URL", "http://bi?"},
                         {"HEADICON_Url", 5},
                         {"GAME_RES_LEVEL", "7"},
                         {"DEBUG", "1"},
                         {"IL_JIT", "2"},
                         {"USE_HTTPS", "1"}};
  Answer("/normal", {{"extConf", switches.dump()}, {"resAddr", "http://res/"}, {"srvAddr", "http://list"}});
  entry->VettoCheckExamine();
  ASSERT_TRUE(EngineStarts());
  EXPECT_TRUE(GameConfig::loginProtocolState);
  EXPECT_TRUE(GameConfig::settingProtocolState);
  EXPECT_EQ(GameConfig::BIUrl, "http://bi?");
  EXPECT_EQ(GameConfig::HEADICON_Url, "") << "no text";
  EXPECT_TRUE(host::Device().consoleOpen);
  EXPECT_EQ(main->useJIT, 2);
  EXPECT_TRUE(EngineDelegateCore::UseWebRequestForDownLoad);
  EXPECT_EQ(SysConf::GAME_RES_URL, "http://res/");
  EXPECT_EQ(SysConf::GAME_RES_LEVEL, 7);
  EXPECT_EQ(GameConfig::SERVER_LIST_URL, "http://list");
  EXPECT_TRUE(EngineDelegateCore::DynamicResource);
}

TEST_F(EntryUrlTest, AfterFiveFailuresTheLastGoodAnswerServes) {
  Answer("/normal", {{"error", 1}});
  GameConfig::ParseConfig("717045=No network");
  entry->VettoCheckExamine();
  const std::shared_ptr<NetErrorAlert> alert = main->loadingLogic->netErrorAlert;
  const auto shown = [&] { return alert->Visible(); };
  ASSERT_TRUE(StepUntil(shown));
  EXPECT_EQ(alert->lbContent->Text(), "No network");
  EXPECT_EQ(server.Requests().size(), 5u);

  Tap({960 - 150, 540 - 100});  // the button for another try
  ASSERT_TRUE(StepUntil(shown));
  EXPECT_EQ(server.Requests().size(), 6u) << "a single one for each retry";

  Answer("/normal", {{"srvAddr", "100%25+sure"}});
  entry->VettoRetryConnectEntryURL();
  ASSERT_TRUE(EngineStarts());
  GameConfig::SERVER_LIST_URL.clear();
  Answer("/normal", "no object");
  entry->VettoRetryConnectEntryURL();
  ASSERT_TRUE(StepUntil([&] { return main->engineStarts == 2; }));
  EXPECT_EQ(GameConfig::SERVER_LIST_URL, "100% sure") << "unescaped once, not twice";
}

TEST_F(EntryUrlTest, WhoeverRunsASilentOrBrokenServiceReadsWhy) {
  host::Prefs().Set("ENTRY_URL_KEY", R"({"srvAddr": "http://last"})");
  const std::pair<Fault, const char*> faults[] = {{{.silent = true}, "in time"}, {{.status = 404}, "404"}};
  for (const auto& [fault, reason] : faults) {
    server.Break("/normal", fault);
    const float since = host::Time().Real();
    entry->VettoCheckExamine();
    ASSERT_TRUE(StepUntil([&] { return std::exchange(main->engineStarts, 0) > 0; }, 1 / 4.f));
    EXPECT_LT(host::Time().Real() - since, 60) << "then the last answer serves";
    EXPECT_THAT(TakeLog(host::LogKind::Error), Contains(HasSubstr(reason)));
  }
  EXPECT_EQ(GameConfig::SERVER_LIST_URL, "http://last");
}

TEST_F(EntryUrlTest, ABuildUnderReviewMovesToTheReviewHosts) {
  PeriodRuns();
  host::Prefs().Set("IsExamineFinished", 1);
  const std::string underReview = R"({"ExamineFinish": "0", "BI_URL": "early"})";
  Answer("/normal", {{"extConf", underReview}, {"resAddr", "http://normal/"}});
  Answer("/review", {{"resAddr", "http://review/"}});
  GameConfig::ExamineRule = ExamineRule::Korea;
  entry->VettoCheckExamine();
  ASSERT_TRUE(EngineStarts());
  EXPECT_EQ(GameConfig::GameResURL, "http://review/");
  EXPECT_EQ(GameConfig::BIUrl, "") << "nothing else of the first answer counts";
  EXPECT_EQ(host::Prefs().Int("IsExamineFinished", -1), 0);

  GameConfig::ExamineRule = ExamineRule::None;
  entry->VettoCheckExamine();
  ASSERT_TRUE(StepUntil([&] { return server.Requests().size() == 3; }));
  Step(10);
  EXPECT_EQ(main->engineStarts, 1) << "the start-up ends here in other regions";
}

TEST_F(EntryUrlTest, ExtraResourcesStayInTheirFolder) {
  GameConfig::ExtraResPath = "Extra";
  host::WriteFile(host::Places().persistent + "/Extra/have_1.png", {});
  const Json files = {
      {"a", {{"Name", "new_1.png"}, {"Size", 5}}}, {"b", {{"Name", "have_1.png"}}}, {"c", {{"Name", "plain.png"}}},
      {"d", {{"Name", "../out_1.png"}}},           {"e", {{"Name", "/etc/out_1"}}}, {"f", "text"}};
  Answer("/normal", {{"resConf", files.dump()}, {"resAddr", "http://res/"}});
  entry->VettoCheckExamine();
  ASSERT_TRUE(EngineStarts());
  ASSERT_EQ(EngineDelegateCore::ExtraUpdateResList.size(), 1u);
  const URL_INFO& download = EngineDelegateCore::ExtraUpdateResList[0];
  EXPECT_EQ(download.URL, "http://res/Extra/zv/new_1.png");
  EXPECT_EQ(download.Size, 5);
  EXPECT_EQ(GameConfig::ExtraResDict.Size(), 3u);
  EXPECT_EQ(GameConfig::GetExtraResName("c"), "plain.png");
}

TEST_F(EntryUrlTest, TheLoadingPictureComesFromTheServerOnce) {
  const Bytes picture = host::Picture::Create(8, 4)->Png();
  server.Answer("/ExtraRes/zv/bg.jpg", [&](const host::HttpCall&) { return std::string(AsText(picture)); });
  const std::string resConf = R"({"loading": {"Name": "bg.jpg"}})";
  Answer("/normal", {{"resConf", resConf}, {"resAddr", server.Url() + "/"}});
  for (int run = 0; run < 2; ++run) {
    ShowLoadingScreen();
    entry->VettoCheckExamine();
    ASSERT_TRUE(StepUntil([&] { return bool(main->loadingLogic->imgBg->Texture()); }));
    EXPECT_EQ(main->loadingLogic->imgBg->Texture()->Width(), 8);
    EXPECT_TRUE(main->loadingLogic->IsLoadingBGLoaded);
    EXPECT_EQ(server.Requests().size(), 2u + run) << "the second start has its own copy";
  }
  EXPECT_TRUE(EngineDelegateCore::ExtraUpdateResList.empty());

  const std::string copy = host::Places().persistent + "/bg.jpg";
  host::DeleteFile(copy);
  main->engineStarts = 0;
  entry->VettoCheckExamine();
  ASSERT_TRUE(EngineStarts());
  main->ClearLoading();
  EXPECT_TRUE(StepUntil([&] { return host::FileSize(copy) > 0; })) << "a slow one is for the next start";
}

}  // namespace
}  // namespace velmora::Game
