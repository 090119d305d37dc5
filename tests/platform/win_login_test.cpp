/*
 * Runs the PC login against a local web host that plays two services, one under /f and one under
 * /p. A login initialises at both, logs in at /p with name and password, then hands the account it
 * got to /f, whose answer yields the token and the user id. Serve sets the answers, Play steps the
 * world until a routine has ended, and Sent checks the signature of the last request. The later
 * tests swap single answers or addresses to see where the chain stops and what it leaves behind.
 */
#include "platform/login/win_login.h"

#include <nlohmann/json.hpp>

#include "host/assets/build.h"
#include "host/device/files.h"
#include "host/device/preferences.h"
#include "host/device/secrets.h"
#include "host/ui/controls.h"
#include "host/ui/text.h"
#include "host/web/url.h"
#include "platform/platform_test.h"
#include "ui/widgets/event_trigger_listener.h"
#include "world/web_host.h"

namespace velmora {
namespace {

using host::LogKind;
using testing::ElementsAre;
using testing::HasSubstr;

/// The publisher's services for PCs: they check the signatures.
class WinLoginTest : public PlatformTest {
 protected:
  WinLoginTest() {
    // The login component already exists, since members are made before the constructor's body
    // runs. It has to read these values when a login runs, and a later test changes them between
    // two logins.
    GameConfig::ParseConfig("PC_FUSION_HOST = " + web.Url() + "/f\nPC_PUBLISHER_HOST = " + web.Url() + R"(/p
      PC_FUSION_APP_ID = 11
      PC_FUSION_APP_KEY = fusionkey
      PC_PUBLISHER_APP_ID = 22
      PC_PUBLISHER_APP_KEY = publisherkey)");
    // The result code comes as a number here and as text in the other answers; both forms of zero
    // mean success.
    Serve("/f/sdk/app/initialize", R"({"ret": 0, "data": {"access_token": "FA"}})");
    // This one hides its data in a text, and escapes it all.
    const Json hidden{{"data", R"({"ret": "0", "data": {"access_token": "PA+"}})"}};
    web.Answer("/p/v4/app/initialize", [text = host::EscapeUrl(hidden.dump())](const auto&) { return text; });
    Serve("/p/v4/user/login", R"({"ret": "0", "data": {"uid": 5, "account": "ann", "token": "PT"}})");
    Serve("/f/sdk/user/login", R"({"ret": "0", "data": {"login_token": "LT", "union_uid": "U5"}})");
    Serve("/f/sdk/role/collect", R"({"ret": "0"})");
    // The form starts hidden: Init shows it and a successful login hides it again. The login finds
    // its fields by these names.
    login->PCLoginObj = host::Build(R"({"name": "Form", "active": false, "children": [
        {"name": "InputField-name", "components": [{"$type": "Text"}, {"$type": "InputField"}]},
        {"name": "InputField-pass", "components": [{"$type": "Text"}, {"$type": "InputField"}]},
        {"name": "Button-QueRen", "components": [{"$type": "Image"}, {"$type": "Button"}]},
        {"name": "ErrorCode", "components": [{"$type": "Text"}]}]})");
  }
  void Serve(const std::string& path, const std::string& data) {
    // The text is pasted in unchecked, so a test can also serve broken JSON: an empty text gives
    // {"data":}.
    web.Answer(path, [data](const auto&) { return "{\"data\":" + data + "}"; });
  }
  /// Until the routine has come to its end.
  void Play(Routine work) {
    bool done = false;
    login->Run(Whole(std::move(work), &done));
    EXPECT_TRUE(StepUntil([&] { return done; }));
  }
  // Takes the routine by value, so it lives in this coroutine's own frame for as long as it runs.
  // The flag is set only after the awaited work has finished.
  static Routine Whole(Routine work, bool* done) {
    co_await std::move(work);
    *done = true;
  }
  /// The parameters of the last request, its signature checked.
  Json Sent(const std::string& key) {
    const std::string body = web.Requests().back().body;
    EXPECT_TRUE(body.starts_with("mode=0&data="));
    // The prefix "mode=0&data=" is 12 characters long; what follows is one escaped JSON object.
    Json sent = Json::parse(host::UnescapeUrl(body.substr(12)));
    const std::string sign = sent["sign"];
    // GetSortedStr leaves out "sign", so the parameters can be passed as they were received,
    // signature included.
    EXPECT_EQ(sign, WinLogin::GetStrMd5(WinLogin::GetSortedStr(sent.get<WinLogin::Parameters>()) + "&" + key));
    return sent;
  }
  std::vector<std::string> Paths() const {
    std::vector<std::string> paths;
    for (const host::HttpCall& request : web.Requests()) paths.push_back(request.url);
    return paths;
  }

  WebHost web;
  const Ref<WinLogin> login = host::Node::Create("PC")->Add<WinLogin>();
};

TEST_F(WinLoginTest, LogsInAtBothChannels) {
  login->Init();
  EXPECT_TRUE(login->PCLoginObj->Active());
  // The ampersand would split the request body in two if the password were not escaped.
  login->SetForLogin("ann", "pass&word");
  Play(login->DoM());
  EXPECT_THAT(Paths(),
              ElementsAre("/f/sdk/app/initialize", "/p/v4/app/initialize", "/p/v4/user/login", "/f/sdk/user/login"));
  const Json sent = Sent("fusionkey");
  // The info parameter is JSON written as text inside the JSON. The uid arrives as the number 5
  // and is passed on as the text "5".
  EXPECT_EQ(Json::parse(sent["info"].get<std::string>()), (Json{{"account", "ann"}, {"token", "PT"}, {"uid", "5"}}));
  // Joins the login token of the last answer with the access token that /f gave at initialisation.
  EXPECT_EQ(sdk.Token(), "LT|FA");
  EXPECT_EQ(sdk.Uid(), "U5");
  EXPECT_FALSE(login->PCLoginObj->Active());

  Play(login->Do_Report("1", "r1", "Ann", "5", "0", "s1"));
  EXPECT_EQ(Sent("fusionkey")["rolename"], "Ann");
  for (const LogKind kind : {LogKind::Info, LogKind::Error}) {
    for (const std::string& line : TakeLog(kind)) {
      // The word "key" covers both application keys, as each of them contains it.
      for (const char* secret : {"pass&word", "LT", "FA", "PA+", "PT", "key"}) EXPECT_EQ(line.find(secret), line.npos);
    }
  }
}

TEST_F(WinLoginTest, ARefusalShowsOnTheForm) {
  Play(login->Do_Report("1", "r1", "Ann", "5", "0", "s1"));
  EXPECT_THAT(Paths(), ElementsAre()) << "not before a login";

  login->Init();
  login->SetForLogin("ann", "right");
  Play(login->DoM());
  // Emptied so that a token set by one of the refused logins below would show.
  sdk.Token("");
  const auto said = [this] { return login->PCLoginObj->Find("ErrorCode")->Get<host::Text>()->text(); };
  // An answer with a message but no result code is no proper refusal, so nothing appears on the
  // form.
  Serve("/p/v4/user/login", R"({"msg": "half a sentence"})");
  login->SetForLogin("eve", "wrong");
  Play(login->DoM());
  EXPECT_EQ(said(), "");
  Serve("/p/v4/user/login", R"({"ret": 3, "msg": "wrong password"})");
  Play(login->DoM());
  EXPECT_EQ(said(), "接口" + web.Url() + "/p/v4/user/login返回失败，ret3 msgwrong password");
  // The first login makes four requests. Each refused one makes three, two initialisations and the
  // login at /p, so 4 + 3 + 3 = 10.
  EXPECT_EQ(Paths().size(), 10u) << "what the first player got opens nothing";
  EXPECT_EQ(sdk.Token(), "");
}

TEST_F(WinLoginTest, OddAnswersEndTheStep) {
  login->SetForLogin("ann", "word");
  // Each text lands inside the outer "data" object. The last is a JSON text that itself holds an
  // unfinished object, as answers may hide their data in a text.
  for (const char* odd : {"", "[]", "\"x\"", "null", "{\"ret\":0}", "{\"ret\":0,\"data\":[1]}",
                          "{\"ret\":{},\"data\":0}", "\"{\\\"ret\\\"\""}) {
    for (const char* path : {"/p/v4/user/login", "/f/sdk/user/login"}) {
      Serve(path, odd);
      Play(login->DoM());
      EXPECT_EQ(sdk.Token(), "") << odd;
    }
    Serve("/p/v4/user/login", R"({"ret": "0", "data": {"uid": 5, "account": "ann", "token": "PT"}})");
  }
  web.Break("/f/sdk/app/initialize", {.status = 500});
  Play(login->DoM());
  EXPECT_EQ(sdk.Token(), "");

  web.Break("/f/sdk/app/initialize", {});
  web.Answer("/p/v4/user/login", [this](const auto&) { return web.Url() + "/elsewhere"; });
  // Status 307 asks a client to send the same request, body included, to another address.
  web.Break("/p/v4/user/login", {.status = 307});
  Play(login->DoM());
  EXPECT_EQ(Paths().back(), "/p/v4/user/login") << "the password is sent to nobody else";

  const size_t before = Paths().size();
  for (const std::string& open : {std::string("http://login.example"), "http://127.0.0.1:1@" + web.Url().substr(7)}) {
    GameConfig::ParseConfig("PC_FUSION_HOST = " + open + "\nPC_PUBLISHER_HOST = " + open);
    Play(login->DoM());
    EXPECT_EQ(Paths().size(), before);
    EXPECT_THAT(TakeLog(LogKind::Error).back(), HasSubstr("no protected address"));
  }
}

TEST_F(WinLoginTest, TheFormRemembersWhoLogsIn) {
  login->Init();
  const auto field = [this](const char* name) { return login->PCLoginObj->Find(name)->Get<host::InputField>(); };
  field("InputField-name")->Content("ann");
  field("InputField-pass")->Content("word");
  Game::UI::EventTriggerListener::Get(login->PCLoginObj->Find("Button-QueRen")).onClick(nullptr);
  EXPECT_EQ(host::SafeStore().Load("TBPASSKEY"), "word");
  // Writes the preferences to disk first, so that a password kept there in plain text would be
  // found by the search below.
  host::Prefs().Save();
  for (const std::string& path : host::ListFiles(folder.Path(), "*", true)) {
    EXPECT_EQ(host::ReadTextFile(path)->find("word"), std::string::npos) << path;
  }
  // Emptied so that the name can only come back through Init.
  field("InputField-name")->Content("");
  login->Init();
  EXPECT_EQ(field("InputField-name")->Content(), "ann");
  EXPECT_EQ(field("InputField-pass")->Content(), "word");
}

TEST(PcSignatureTest, SortsByName) {
  // The value "1 %" stays unescaped: the signature is made over the raw values.
  EXPECT_EQ(WinLogin::GetSortedStr({{"b", "2"}, {"sign", "old"}, {"a", "1 %"}}), "a=1 %&b=2");
  EXPECT_EQ(WinLogin::GetStrMd5("abc"), "900150983cd24fb0d6963f7d28e17f72");
}

}  // namespace
}  // namespace velmora
