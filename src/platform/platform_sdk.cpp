#include "platform/platform_sdk.h"

#include <nlohmann/json.hpp>

#include "app/common/game_config.h"
#include "app/common/game_const.h"
#include "base/json.h"
#include "base/text/format.h"
#include "base/text/split.h"
#include "core/debug_log.h"
#include "core/hub.h"
#include "host/android/android.h"
#include "host/app/app.h"
#include "host/app/log.h"
#include "host/device/crash_reports.h"
#include "host/device/preferences.h"
#include "host/tree/node.h"
#include "platform/sdk_callback.h"
#include "platform/zorvik_sdk_agent.h"

namespace velmora {

using namespace Game;

namespace {

constexpr const char* developerLoginKey = "quillfensuperlogin";
constexpr float dimmed = 0.3f, asTheSystemHasIt = -1;

/// A call of the SDK's own class. Throws what fails there.
Value Plugin(const std::string& method, const ValueList& arguments = {}) {
  return host::Bridge().CallStatic(PlatformSDK::bridgeClass, method, arguments);
}
/// A call that the client doesn't depend on: a failure is logged.
void Report(const std::string& method, const ValueList& arguments = {}) {
  try {
    Plugin(method, arguments);
  } catch (const std::exception& failure) {
    D::error("The publisher's SDK doesn't take {0}: {1}", method, std::string(failure.what()));
  }
}

std::string AppInfo() {
  return json::Write(
      {{"appId", GameConfig::GetStr("SDK_APP_ID")}, {"appSecret", GameConfig::GetStr("SDK_APP_SECRET")}});
}

}  // namespace

PlatformSDK& PlatformSDK::Instance() {
  static PlatformSDK sdk;
  return sdk;
}

// --- The account

bool PlatformSDK::IsForDevelopers() {
  return host::Prefs().Has(developerLoginKey) || !GameConfig::GetStr("SUPERLOGIN").empty();
}

void PlatformSDK::Init() {
  if (SdkInited) return;
  D::bilog(100);
  token_.clear();
  userId_.clear();
  Uname.clear();
  if (IsForDevelopers()) usesSDK_ = false;
  if (!listener_) {
    listener_ = host::Node::Create(TaviroSdkCallback::nodeName)->Add<TaviroSdkCallback>();
    host::Keep(&listener_->Self());
    if (usesSDK_) Listen();
  }
  const auto answer = Bind<&PlatformSDK::IsUseSDK>(this);
  Functions::SDK::IsUseSDK -= answer;  // from an earlier try
  Functions::SDK::IsUseSDK += answer;
  if (!usesSDK_) return;
  Plugin("init", {AppInfo()});  // throws at a PC, where there is none
  host::Crashes().Begin(GameConfig::GetStr("CRASH_APP_ID"));
}

void PlatformSDK::Listen() {
  listener_->initSucc = Bind<&PlatformSDK::initSucc>(this);
  listener_->initFailure = Bind<&PlatformSDK::initFailure>(this);
  listener_->loginSucc = Bind<&PlatformSDK::loginSucc>(this);
  listener_->loginFailure = Bind<&PlatformSDK::loginFailure>(this);
  listener_->logoutSucc = Bind<&PlatformSDK::onLogoutSucc>(this);
  listener_->paySucc = Bind<&PlatformSDK::paySucc>(this);
  listener_->payFailure = Bind<&PlatformSDK::payFailure>(this);
  listener_->gameExit = Bind<&PlatformSDK::onGameExit>(this);
  listener_->channelExit = Bind<&PlatformSDK::onChannelExit>(this);
  listener_->pushToken = Bind<&PlatformSDK::onGetPushToken>(this);
  listener_->compatCallback = Bind<&PlatformSDK::compatCallbackEvent>(this);
  listener_->backButton = Bind<&PlatformSDK::backButtonEvent>(this);
}

void PlatformSDK::initSucc() {
  D::log("initSucc");
  SdkInited = true;
  Report("getPushToken");
  // In Korea the scripts start the login, after the pages that the player has to read.
  GameConfig::ExamineRule == ExamineRule::Korea ? OmbraGetWebPageEntityWithType() : Login();
}

void PlatformSDK::initFailure(int errorCode, std::string errorMsg) {
  host::Safely(Events::Common::InitSDKFail, errorCode, errorMsg);
  D::log("initFailure initagain, errorCode = {0}, errorMsg = {1}", errorCode, errorMsg);
  SdkInited = false;
}

void PlatformSDK::Uid(std::string id) {
  userId_ = std::move(id);
  if (!userId_.empty()) host::Prefs().Set(GameConst::LOGIN_USER, userId_);
}

void PlatformSDK::Login() {
  D::bilog(400);
  D::log("Login");
  if (!usesSDK_) return D::log("Login isUseSDK is false login failure");
  Canlogin = true;
  if (!token_.empty()) return D::log("Login has Token login end");
  D::log("Login Token is null start login");
  Plugin("login");
}

void PlatformSDK::loginSucc(std::string id, std::string loginToken, std::string uname) {
  host::Safely(Events::Common::LoginSuccEventHandler, id, loginToken, uname);
  D::bilog(500);
  Uid(std::move(id));
  token_ = std::move(loginToken);
  Uname = std::move(uname);
  userId_.empty() ? Login() : Functions::Login::GetServerConfig.SafeInvoke();
}

void PlatformSDK::loginFailure(int errorCode, std::string errorMsg) {
  Events::Common::LoginFailureEventHandler.SafeInvoke(errorCode, errorMsg);
  D::log("loginFailure, errorCode = {0}, errorMsg = {1}", errorCode, errorMsg);
}

void PlatformSDK::Logout() {
  if (!usesSDK_) return;
  Logouting = true;
  token_.clear();
  Plugin("logout");
}

void PlatformSDK::SwitchAccount() {
  if (usesSDK_) Plugin("logout");
}

void PlatformSDK::onLogoutSucc() {
  host::Safely(Events::Common::LogoutEventHandler);
  D::log("onLogoutSucc");
  Logouting = true;
  token_.clear();
  Functions::UI::HideUI("UI-Reconnect.prefab");
  Functions::Net::ReturnToLogin.SafeInvoke();
}

void PlatformSDK::SdkInit() {
  D::error("---  public void SdkInit()");
  if (SdkInited) Plugin("init", {AppInfo()});
}

void PlatformSDK::ReportEvent(const std::string& eventStr) {
  if (eventStr != "OnLoginClick" || !Functions::SDK::IsUseSDK.SafeInvoke() || !token_.empty()) return;
  Login();
  D::error(" 点击进入游戏，未登录成功，现在再次调用login方法");
}

void PlatformSDK::EndOrRestartGame() {
  Plugin("exit");
}

void PlatformSDK::onGameExit() {
  if (usesSDK_) Events::Common::OnGameExit.SafeInvoke();
}

void PlatformSDK::onChannelExit() {
  host::App::Current().Quit();
}

void PlatformSDK::onGetPushToken(std::string pushToken) {
  PushToken = std::move(pushToken);
  D::log("A push token has arrived");
}

void PlatformSDK::compatCallbackEvent(std::string jsonParams) {
  Events::Common::QeloCompatCallbackEvent.SafeInvoke(std::move(jsonParams));
}

void PlatformSDK::backButtonEvent() {
  D::log("backButtonEvent");
}

// --- Payments and reports

void PlatformSDK::PurchaseInfo(const std::string& orderId, const std::string& goodName, int64_t amount,
                               const std::string& /*productId*/, const std::string& serverId,
                               const std::string& roleName, const std::string& roleLevel, const std::string& extension,
                               int diamond, const std::string& pcallback, const std::string& flag) {
  if (!usesSDK_) return;
  getStoreCoindiamond = diamond;
  getStoreCoinValueToSum = static_cast<int32_t>(amount) / 1000;
  D::error("FLAG:{0}", flag);
  Plugin("pay", {json::Write({{"order_id", orderId},
                              {"good_name", goodName},
                              {"amount", amount},
                              {"server_id", serverId},
                              {"role_name", roleName},
                              {"role_level", roleLevel},
                              {"extension", extension},
                              {"p_callback", pcallback},
                              {"flag", flag}})});
}

void PlatformSDK::paySucc() {
  Events::Common::PaySuccEventHandler.SafeInvoke();
}

void PlatformSDK::payFailure(int errorCode, std::string errorMsg) {
  Events::Common::PayFailureEventHandler.SafeInvoke(errorCode, errorMsg);
  D::log("payFailure, errorCode = {0}, errorMsg = {1}", errorCode, errorMsg);
}

void PlatformSDK::SetRoleData(const std::string& type, const std::string& role_id, const std::string& role_name,
                              const std::string& role_level, const std::string& server_id,
                              const std::string& server_name, const std::string& balance, const std::string& vip,
                              const std::string& role_create_time) {
  if (!usesSDK_) return;
  Report("setRoleData", {json::Write({{"balance", balance},
                                      {"role_level", role_level},
                                      {"role_id", role_id},
                                      {"role_name", role_name},
                                      {"server_id", server_id},
                                      {"server_name", server_name},
                                      {"type", type},
                                      {"vip", vip},
                                      {"role_create_time", role_create_time},
                                      {"sword", ""},
                                      {"channel", ""}})});
}

void PlatformSDK::taviroInvokeMethod(const std::string& methodName, const std::optional<std::string>& jsonParams) {
  Report("taviroInvokeMethod", {methodName, Value::From(jsonParams)});
}

bool PlatformSDK::IsSimulator() {
  return Plugin("isEmulator").To<bool>();
}

std::string PlatformSDK::Idfa() {
  return Plugin("getUuid").To<std::string>();
}

// --- The device

float PlatformSDK::GetBatteryLevel() {
  return ZorvikSdkAgent::Instance->GetBatteryInfo();
}

void PlatformSDK::CopyToClipboard(const std::string& input) {
  ZorvikSdkAgent::Instance->CopyToClipboard(input);
}

void PlatformSDK::SetSystemBrightness(bool isDark) {
  SetPhoneBrightness(isDark ? dimmed : asTheSystemHasIt);
  if (!isDark) return;
  Functions::UI::ShowUI("UI-ScreenLock.prefab");
  Functions::Common::SetLockScreen.SafeInvoke(true);
}

void PlatformSDK::SetPhoneBrightness(float value) {
  ZorvikSdkAgent::Instance->SetScreenBrightness(value);
}

void PlatformSDK::OnUploadLocalPicture(int buttonId) {
  ZorvikSdkAgent::Instance->OnReadPicture(buttonId);
}

void PlatformSDK::OnReadHeadIcon(int type) {
  ZorvikSdkAgent::Instance->SetHeadIcon(type);
}

void PlatformSDK::GotoSystemSetting() {
  ZorvikSdkAgent::Instance->GotoSystemSetting();
}

void PlatformSDK::InitSdk() {
  ZorvikSdkAgent::Instance->RavkPermissionShow();
}

bool PlatformSDK::IsNotchScreen() {
  if (isNotchKnown_) return hasNotch_;
  try {
    GetNotchScreenData();
  } catch (const std::exception& failure) {
    D::log("The phone tells nothing about its notch: {0}", std::string(failure.what()));
  }
  hasNotch_ = ZorvikSdkAgent::Instance->IsNotchScreen_Android();
  D::log("_IsNotchScreen = {0}", hasNotch_);
  isNotchKnown_ = true;
  return hasNotch_;
}

std::string PlatformSDK::GetNotchScreenData() {
  NotchScreenData = ZorvikSdkAgent::Instance->GetNotchScreenData();
  D::error("_NotchScreenData = {0}", NotchScreenData);
  return NotchScreenData;
}

void PlatformSDK::SplitNotchScreenData() {
  const std::vector<std::string_view> fields = Split(NotchScreenData, "_");
  if (fields.size() < 7) return;
  const auto width = ParseInt(fields[1]), height = ParseInt(fields[2]);
  const auto realWidth = ParseInt(fields[3]), realHeight = ParseInt(fields[4]);
  if (!width || !height || !realWidth || !realHeight) return;
  getNotchWidth = *width;
  getNotchHeight = *height;
  realScreenWidth = *realWidth;
  realScreenHeight = *realHeight;
  isNotchEnable = fields[0] == "true";
  getNotchPosition = fields[5];
  getManufacturer = fields[6];
}

std::string PlatformSDK::GetDeviceName() {
  std::string name = ZorvikSdkAgent::Instance->GetDeviceName();
  D::log("GetDeviceName = {0}", name);
  return name;
}

}  // namespace velmora
