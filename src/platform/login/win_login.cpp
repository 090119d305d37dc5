#include "platform/login/win_login.h"

#include <nlohmann/json.hpp>

#include "app/common/game_config.h"
#include "base/bytes.h"
#include "base/clock.h"
#include "base/describe.h"
#include "base/json.h"
#include "core/debug_log.h"
#include "core/sys_util.h"
#include "host/web/url.h"
#include "host/web/web.h"
#include "platform/login/pc_login_ui_logic.h"
#include "platform/platform_sdk.h"

namespace velmora {

namespace {

using Parameters = WinLogin::Parameters;

// The channels, by the first words of their settings.
constexpr const char* fusion = "PC_FUSION";
constexpr const char* publisher = "PC_PUBLISHER";
constexpr float patience = 10;  // seconds for each request

/// In the form 8-4-4-4-12.
std::string NewGuid() {
  std::string guid = SysUtil::CreateGUID();
  for (const size_t place : {20, 16, 12, 8}) guid.insert(place, "-");
  return guid;
}

std::string ToText(const Parameters& parameters) {
  return json::Write(parameters);
}

std::string TextOf(const Json& record, const char* name) {
  const auto found = record.find(name);
  if (found == record.end() || found->is_null()) return {};
  return found->is_string() ? found->get<std::string>() : found->dump();
}

std::string Given(const std::optional<Parameters>& payload, const char* name) {
  if (!payload) return {};
  const auto found = payload->find(name);
  return found == payload->end() ? std::string() : found->second;
}

/// The "data" of a reply, which may be a text with JSON in it. Null for anything else.
Json DataOf(const std::string& reply) {
  const Json whole = json::ParseOrNull(host::UnescapeUrl(reply));
  if (!whole.is_object() || !whole.contains("data")) return nullptr;
  Json data = whole["data"];
  if (data.is_string()) data = json::ParseOrNull(data.get_ref<const std::string&>());
  return data.is_object() ? data : nullptr;
}

/// Passwords travel encrypted, but for the way to a server on this machine. The host stands behind an "@".
bool IsProtected(const std::string& address) {
  return address.starts_with("https://") ||
         (address.starts_with("http://127.0.0.1:") && address.find('@') == address.npos);
}

}  // namespace

void WinLogin::Init() {
  pcLoginLogic_ = std::make_shared<PCLoginUILogic>();
  pcLoginLogic_->Init(PCLoginObj);
  PCLoginObj->Active(true);
  pcLoginLogic_->OnShow({});
}

void WinLogin::Finish() {
  if (PCLoginObj) PCLoginObj->Active(false);
}

void WinLogin::SetForLogin(const std::string& name, const std::string& password) {
  InitDataDic();
  userName_ = name;
  password_ = password;
}

void WinLogin::InitDataDic() {
  const std::string guid = NewGuid();
  initParameters_ = {{"time", GetTimeStamp()}, {"sdkver", "1.09"},  {"ver", "test"},       {"packagever", "1"},
                     {"device", "1"},          {"udid", guid},      {"uuid", guid},        {"version", "1.0"},
                     {"sysname", "win"},       {"network", "wifi"}, {"screen", "800*600"}, {"model", "win"}};
  for (const char* unknown : {"idfa", "idfv", "imei", "imsi", "mac", "serial", "systeminfo", "other"}) {
    initParameters_[unknown] = "";
  }
}

// --- The login

Routine WinLogin::DoM() {
  if (initParameters_.empty()) {
    SetForLogin(GameConfig::GetStr("PC_TEST_ACCOUNT"), GameConfig::GetStr("PC_TEST_PASSWORD"));
  }
  Payload initialized, account, login;
  co_await Do_Init(fusion, "/sdk/app/initialize", &fusionInit_);
  co_await Do_Init(publisher, "/v4/app/initialize", &initialized);

  D::log("开始登陆流程");
  Parameters toPublisher{
      {"access_token", Given(initialized, "access_token")}, {"uname", userName_}, {"upass", password_}};
  co_await Do_Login(publisher, "/v4/user/login", toPublisher, &account);
  if (Given(account, "token").empty()) co_return;

  const Parameters info{
      {"uid", Given(account, "uid")}, {"account", Given(account, "account")}, {"token", Given(account, "token")}};
  const std::string accessToken = Given(fusionInit_, "access_token");
  Parameters toFusion{{"access_token", accessToken}, {"version", "1.0"},          {"ver", "test"},
                      {"network", "wifi"},           {"login_channel", "tavero"}, {"info", ToText(info)}};
  co_await Do_Login(fusion, "/sdk/user/login", toFusion, &login);
  if (Given(login, "login_token").empty() || Given(login, "union_uid").empty()) co_return;

  D::log("------------------------登陆流程完成！！！！！--------------");
  PlatformSDK::Instance().Token(Given(login, "login_token") + "|" + accessToken);
  PlatformSDK::Instance().Uid(Given(login, "union_uid"));
  D::log("The login state is set");
  Finish();
}

Routine WinLogin::Do_Init(std::string channel, std::string path, Payload* payload) {
  Parameters parameters = initParameters_;
  parameters["appid"] = GameConfig::GetStr(channel + "_APP_ID");
  std::string failure;
  co_await Ask(channel, path, parameters, payload, &failure);
}

Routine WinLogin::Do_Login(std::string channel, std::string path, Parameters parameters, Payload* payload) {
  if (parameters["access_token"].empty()) co_return;  // the channel is not initialised
  parameters["time"] = GetTimeStamp();
  std::string failure;
  co_await Ask(channel, path, parameters, payload, &failure);
  if (!failure.empty() && pcLoginLogic_) pcLoginLogic_->SetErrorCode(failure);
}

Routine WinLogin::Do_Report(std::string type, std::string roleid, std::string rolename, std::string level,
                            std::string sex, std::string server_id) {
  Parameters parameters{{"time", GetTimeStamp()}, {"access_token", Given(fusionInit_, "access_token")},
                        {"channel", ""},          {"type", type},
                        {"roleid", roleid},       {"rolename", rolename},
                        {"level", level},         {"sex", sex},
                        {"server_id", server_id}};
  if (parameters["access_token"].empty()) co_return;
  for (const char* name : {"balance", "partyname", "sword", "mount", "vip"}) parameters[name] = GetTimeStamp();
  Payload payload;
  std::string failure;
  co_await Ask(fusion, "/sdk/role/collect", parameters, &payload, &failure);
  if (payload) D::log("角色上报成功");
}

Routine WinLogin::Ask(std::string channel, std::string path, Parameters parameters, Payload* payload,
                      std::string* failure) {
  payload->reset();
  const std::string address = GameConfig::GetStr(channel + "_HOST") + path;
  if (!IsProtected(address)) {
    D::error("{0} is no protected address", address);
    co_return;
  }
  parameters["sign"] = GetStrMd5(GetSortedStr(parameters) + "&" + GameConfig::GetStr(channel + "_APP_KEY"));
  const std::vector<std::pair<std::string, std::string>> form{{"mode", "0"}, {"data", ToText(parameters)}};
  const host::WebRequest reply = co_await host::Web().PostForm(address, form).Within(patience);
  if (!reply.Error().empty()) {
    D::error("{0}: {1}", address, reply.Error());
    co_return;
  }
  const Json data = DataOf(reply.Text());
  if (data.is_null()) co_return;
  const std::string ret = TextOf(data, "ret");
  if (ret.empty()) co_return;
  if (ret != "0") {
    *failure = Format("接口{0}返回失败，ret{1} msg{2}", address, ret, TextOf(data, "msg"));
    D::error(*failure);
    co_return;
  }
  payload->emplace();
  const auto members = data.find("data");
  if (members == data.end() || !members->is_object()) co_return;
  for (const auto& [name, value] : members->items()) (*payload)->emplace(name, TextOf(*members, name.c_str()));
}

// --- Signatures

std::string WinLogin::GetSortedStr(Parameters dic) {
  dic.erase("sign");
  std::string text;
  for (const auto& [name, value] : dic) text += (text.empty() ? "" : "&") + name + "=" + value;
  return text;
}

std::string WinLogin::GetStrMd5(const std::string& text) {
  return Md5(AsBytes(text));
}

std::string WinLogin::GetTimeStamp() {
  const TimeSpan since = Clock::Main().Local() - DateTime::Of(1970, 1, 1);
  return std::to_string(since.ticks / 10'000);
}

void WinLogin::Describe() {
  velmora::Describe<WinLogin>("WinLogin").Field("PCLoginObj", &WinLogin::PCLoginObj);
}

}  // namespace velmora
