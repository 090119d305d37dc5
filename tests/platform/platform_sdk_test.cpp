#include "platform/platform_sdk.h"

#include <nlohmann/json.hpp>

#include "host/android/android.h"
#include "host/device/crash_reports.h"
#include "host/device/preferences.h"
#include "platform/platform_test.h"
#include "platform/sdk_callback.h"
#include "platform/sdk_utils.h"

namespace velmora {
namespace {

using namespace Game;
using host::LogKind;
using testing::Each;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

class PlatformSdkTest : public PlatformTest {
 protected:
  PlatformSdkTest() {
    GameConfig::ParseConfig("SDK_APP_ID = 77\nSDK_APP_SECRET = verysecret\nCRASH_APP_ID = 88");
    namespace Common = Events::Common;
    Common::InitSDKFail += [this](int code, std::string text) { Tell("no start " + std::to_string(code) + text); };
    Common::LoginSuccEventHandler +=
        [this](std::string id, std::string, std::string name) { Tell("login " + id + name + " after " + sdk.Uid()); };
    Common::LoginFailureEventHandler += [this](int code, std::string) { Tell("no login " + std::to_string(code)); };
    Common::LogoutEventHandler += [this] { Tell("logout"); };
    Common::PaySuccEventHandler += [this] { Tell("paid"); };
    Common::PayFailureEventHandler += [this](int code, std::string) { Tell("not paid " + std::to_string(code)); };
    Common::QeloCompatCallbackEvent += [this](std::string text) { Tell(text); };
    Common::OnGameExit += [this] { Tell("exit"); };
    Functions::Login::GetServerConfig += [this] { Tell("servers"); };
    Functions::Net::ReturnToLogin += [this] { Tell("back"); };
  }
  void Tell(const std::string& what) { heard += what + "; "; }
  std::string Heard() {
    Step(4);
    return std::exchange(heard, {});
  }
  std::string CallNames() {
    std::string names;
    for (const auto& call : std::exchange(publisher.calls, {})) names += call.method + " ";
    return names;
  }

  std::string heard;
};

TEST_F(PlatformSdkTest, StartsLogsInPaysAndLogsOut) {
  sdk.ReportEvent("OnLoginClick");
  EXPECT_FALSE(sdk.IsUseSDK());
  sdk.Init();
  EXPECT_EQ(Json::parse(publisher.Last("init")), (Json{{"appId", "77"}, {"appSecret", "verysecret"}}));
  EXPECT_EQ(Heard(), "login playerplayer after ; servers; ");
  EXPECT_EQ(CallNames(), "init getPushToken login ");
  EXPECT_TRUE(Functions::SDK::IsUseSDK.SafeInvoke());
  EXPECT_EQ(sdk.Uid(), "player");
  EXPECT_EQ(sdk.Token(), "of player");
  EXPECT_EQ(sdk.PushToken, "push");
  EXPECT_EQ(host::Prefs().Text("login.user"), "player");
  EXPECT_EQ(host::Crashes().AppId(), "88");

  sdk.Init();
  sdk.Login();
  EXPECT_EQ(CallNames(), "") << "all is done already";

  sdk.PurchaseInfo("o1", "60 \"gems\"", 6'000'000'000'999, "p", "s1", "Ann", "12", "ext", 60, "cb", "f");
  const Json order = Json::parse(publisher.Last("pay"));
  EXPECT_EQ(order["amount"], 6'000'000'000'999);
  EXPECT_EQ(order["good_name"], "60 \"gems\"");
  EXPECT_EQ(order.size(), 9u);
  publisher.refuses = true;
  sdk.PurchaseInfo("o2", "", 999, "", "", "", "", "", 0, "", "");
  EXPECT_EQ(Heard(), "paid; not paid 7; ");
  EXPECT_EQ(sdk.getStoreCoinValueToSum, 0);

  sdk.SetRoleData("2", "r", "Ann", "13", "s1", "East", "5", "1", "0");
  const Json role = Json::parse(publisher.Last("setRoleData"));
  EXPECT_EQ(role["type"], "2");
  EXPECT_EQ(role["sword"], "");
  EXPECT_EQ(role.size(), 11u);

  sdk.Logout();
  EXPECT_EQ(sdk.Token(), "");
  EXPECT_EQ(Heard(), "logout; back; ");
  EXPECT_TRUE(sdk.Logouting);
  sdk.ReportEvent("OnLoginClick");
  EXPECT_EQ(Heard(), "no login 7; ");

  for (const LogKind kind : {LogKind::Info, LogKind::Error}) {
    EXPECT_THAT(TakeLog(kind), Each(Not(testing::AnyOf(HasSubstr("verysecret"), HasSubstr("of player"))))) << "secrets";
  }
}

TEST_F(PlatformSdkTest, AFailedStartMayBeRepeated) {
  publisher.refuses = true;
  sdk.Init();
  EXPECT_EQ(Heard(), "no start 7refused; ");
  publisher.refuses = false;
  host::FindOne<TaviroSdkCallback>()->initSucc += [this] { Tell("script"); };
  sdk.Init();
  EXPECT_EQ(Heard(), "script; login playerplayer after ; servers; ") << "everybody is told once";
  EXPECT_EQ(Functions::SDK::IsUseSDK.Act().Count(), 1u);
}

TEST_F(PlatformSdkTest, ListenersThatFailStopNobody) {
  const auto fails = [](auto...) { throw std::runtime_error("on purpose"); };
  Events::Common::LoginSuccEventHandler += fails;
  Events::Common::LogoutEventHandler += fails;
  Events::Common::InitSDKFail += fails;
  sdk.Init();
  EXPECT_EQ(Heard(), "login playerplayer after ; servers; ");
  sdk.Logout();
  EXPECT_EQ(Heard(), "logout; back; ");
  PublisherStandIn::Tell(R"({"action_code": 1, "result_code": 1})");
  EXPECT_EQ(Heard(), "no start 0; ");
  EXPECT_FALSE(sdk.SdkInited) << "the next login starts it again";
  EXPECT_EQ(TakeLog(LogKind::Exception).size(), 3u);
}

TEST_F(PlatformSdkTest, ReportsThatFailStopNobody) {
  GameConfig::ExamineRule = "TaiwanChina";
  for (const char* method : {"getPushToken", "taviroInvokeMethod", "setRoleData"}) {
    host::Bridge().Play(PlatformSDK::bridgeClass, method,
                        [](auto) -> Value { throw host::AndroidFailure("on purpose"); });
  }
  sdk.TWReportEvent("startDownload");
  sdk.isGooglePlayBinding();
  sdk.Init();
  EXPECT_EQ(Heard(), "login playerplayer after ; servers; ");
  sdk.SetRoleData("2", "r", "Ann", "13", "s1", "East", "5", "1", "0");
  const std::vector<std::string> log = TakeLog(LogKind::Error);
  EXPECT_EQ(std::ranges::count_if(log, [](const auto& line) { return line.find("on purpose") != line.npos; }), 4);
}

TEST_F(PlatformSdkTest, WithoutTheSdkNobodyTalksToIt) {
  GameConfig::ParseConfig("SUPERLOGIN = 1");
  sdk.Init();
  sdk.Login();
  sdk.SwitchAccount();
  sdk.PurchaseInfo("o1", "", 1000, "", "", "", "", "", 0, "", "");
  sdk.SetRoleData("1", "", "", "", "", "", "", "", "");
  EXPECT_EQ(CallNames(), "");
  EXPECT_FALSE(Functions::SDK::IsUseSDK.SafeInvoke());
}

TEST_F(PlatformSdkTest, TakesWhateverTheSdkSays) {
  sdk.Init();
  Heard();
  struct Case {
    const char* message;
    const char* heard;
  };
  for (const Case& c : {
           Case{R"({"action_code": 3, "result_code": 1})", ""},
           {R"({"action_code": 5, "exit_type": 1})", "exit; "},
           {R"({"action_code": 5, "exit_type": 3})", ""},
           {R"({"action_code": 7, "campat_callback_key": "{\"a\":1}", "more": []})", "{\"a\":1}; "},
           {R"({"action_code": 2, "result_code": -3})", "no login 0; "},
           {R"({"action_code": 2, "result_code": 1, "error_code": "E5", "error_msg": 17})", "no login 0; "},
           {R"({"action_code": 4, "result_code": 1, "error_code": 4294967295})", "not paid 0; "},
           {R"({"action_code": 0})", ""},
           {R"({"action_code": 12, "result_code": 1})", ""},
           {R"({"action_code": 16, "uuid": "u"})", ""},
           {R"({"action_code": 99999})", ""},
           {R"({"action_code": 8, "uuid": null})", ""},
       }) {
    PublisherStandIn::Tell(c.message);
    EXPECT_EQ(Heard(), c.heard) << c.message;
  }
  EXPECT_THAT(TakeLog(LogKind::Exception), IsEmpty());

  const std::string deep(100'000, '[');
  for (const std::string& damaged :
       {std::string(), std::string("[]"), std::string("{\"action_code\":2,\"token\":\"hidden"), deep,
        std::string(R"({"action_code": "2"})"), std::string(R"({"action_code": 4, "result_code": 1e99})"),
        std::string(R"({"action_code": 2, "union_id": ["hidden"]})"),
        std::string("{\"action_code\":2,\"token\":\"\xff\"}")}) {
    PublisherStandIn::Tell(damaged);
    EXPECT_EQ(Heard(), "");
    EXPECT_THAT(TakeLog(LogKind::Exception), testing::ElementsAre(Not(HasSubstr("hidden"))));
  }
  EXPECT_EQ(sdk.Token(), "of player");
  EXPECT_EQ(host::Crashes().Count(), 8);
}

TEST_F(PlatformSdkTest, RegionalCallsStayInTheirRegion) {
  GameConfig::ExamineRule = "China";
  sdk.EventEverydaySign();
  sdk.OmbraBindPhone();
  sdk.TWReportEvent("x", "a", "b");
  EXPECT_EQ(CallNames(), "");

  GameConfig::ExamineRule = "TaiwanChina";
  sdk.PurchaseInfo("", "", 6000, "", "", "", "", "", 60, "", "");
  const auto last = [this] { return publisher.calls.back().texts[0] + publisher.calls.back().texts[1]; };
  sdk.EventFirstCharge();
  EXPECT_EQ(last(), R"(firstPay{"valueToSum":"6","currency":"TWD","amount":"60"})");
  sdk.EventGetStoreCoin(5, "9", "USD", 7);
  EXPECT_EQ(last(), R"(getStoreCoin{"valueToSum":"5","type":"1","currency":"TWD","amount":"7"})");
  sdk.TransAccount(1'234'567'890'123, 5);
  EXPECT_EQ(last(), R"(transAccount{"userid":"1234567890123","level":"5"})");
  sdk.TWReportEvent("quest", "name", "the \"old\"\nbridge", "result", "1");
  EXPECT_EQ(last(), R"(quest{"name":"the \"old\"\nbridge","result":"1"})");
  sdk.OpenVIPView();
  EXPECT_EQ(last(), "showVipDialog");
  sdk.isGooglePlayBinding();
  EXPECT_EQ(last(), "isGooglePlayBindingnone");
  CallNames();

  GameConfig::ExamineRule = "Korea";
  sdk.EventEverydaySign();
  sdk.Init();
  Step(4);
  EXPECT_EQ(last(), "getWebPageEntityWithType") << "the first page in place of the login";
  sdk.OmbraGetWebPageEntityWithType();
  EXPECT_EQ(last(), "ombraAnnounceEntity") << "once for an installation";
  EXPECT_EQ(CallNames(), "init getPushToken taviroInvokeMethod taviroInvokeMethod ");
}

TEST_F(PlatformSdkTest, ThePublisherMayEndTheProgram) {
  class Ending : public host::Component {
   public:
    bool* told = nullptr;
    void AppQuit() override { *told = true; }
  };
  bool ended = false;
  host::Node::Create("Ending")->Add<Ending>()->told = &ended;
  sdk.Init();
  Step(4);
  sdk.EndGame();
  Step(2);
  EXPECT_TRUE(ended);
}

TEST_F(PlatformSdkTest, KnowsTheNotch) {
  phone.hasNotch = true;
  phone.notch = "true_80_30_2340_1080_left_maker";
  EXPECT_TRUE(sdk.IsNotchScreen());
  phone.hasNotch = false;
  EXPECT_TRUE(sdk.IsNotchScreen()) << "asked once";
  sdk.SplitNotchScreenData();
  EXPECT_TRUE(sdk.isNotchEnable);
  EXPECT_EQ(sdk.getNotchWidth, 80);
  EXPECT_EQ(sdk.realScreenHeight, 1080);
  EXPECT_EQ(sdk.getNotchPosition + sdk.getManufacturer, "leftmaker");
  for (const char* odd : {"", "true", "true_1_2_3_4_5", "True_80_x_2340_1080_a_b", "true_99999999999_1_1_1_a_b"}) {
    sdk.NotchScreenData = odd;
    sdk.SplitNotchScreenData();
    EXPECT_EQ(sdk.getNotchWidth, 80) << odd;
  }
  sdk.NotchScreenData = "True_1_2_3_4_a_b";
  sdk.SplitNotchScreenData();
  EXPECT_FALSE(sdk.isNotchEnable);
}

TEST_F(PlatformSdkTest, AskedForItsNotchAPcAnswersOnce) {
  int asked = 0;
  host::Bridge().Play("com.quillfen.zorvik.ProxyActivity", "GetNotchScreenData", [&asked](auto) -> Value {
    ++asked;
    throw host::AndroidFailure("on purpose");
  });
  phone.hasNotch = true;
  EXPECT_TRUE(sdk.IsNotchScreen()) << "the other question is still answered";
  EXPECT_TRUE(sdk.IsNotchScreen());
  EXPECT_EQ(asked, 1);
}

TEST(SdkUtilsTest, WritesNumbersInBase32) {
  const std::pair<int64_t, const char*> cases[] = {{0, "0"}, {31, "V"}, {32, "01"}, {100, "43"}, {1024, "001"}};
  for (const auto& [number, text] : cases) EXPECT_EQ(SDKUtils::Convert10To32(number), text);
  EXPECT_EQ(SDKUtils::GetUtf8String("a\xff"), "a\xEF\xBF\xBD");
}

}  // namespace
}  // namespace velmora
