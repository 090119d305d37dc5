#include <initializer_list>
#include <nlohmann/json.hpp>

#include "app/common/game_config.h"
#include "base/json.h"
#include "core/debug_log.h"
#include "host/device/preferences.h"
#include "platform/platform_sdk.h"

// The services that the publisher has in one region only.
namespace velmora {

using Game::ExamineRule;

namespace {

constexpr const char* firstPageShownKey = "OMBRA_SHOUQUANSHUOMING";
constexpr const char* currency = "TWD";

/// A member of the parameters: all are texts there.
struct Parameter {
  Parameter(std::string n, std::string text) : name(std::move(n)), value(std::move(text)) {}
  Parameter(std::string n, int64_t number) : Parameter(std::move(n), std::to_string(number)) {}
  std::string name, value;
};

void Invoke(const char* region, const std::string& method, const std::vector<Parameter>& parameters) {
  if (GameConfig::ExamineRule != region) return;
  Json record;
  for (const Parameter& parameter : parameters) record[parameter.name] = parameter.value;
  PlatformSDK::Instance().taviroInvokeMethod(method, parameters.empty() ? "" : json::Write(record));
}

void Taiwan(const std::string& method, const std::vector<Parameter>& parameters = {}) {
  Invoke(ExamineRule::TaiwanChina, method, parameters);
}
void Korea(const std::string& method, const std::vector<Parameter>& parameters = {}) {
  Invoke(ExamineRule::Korea, method, parameters);
}

}  // namespace

// --- Taiwan

void PlatformSDK::OpenCustomerService() {
  Taiwan("showCustomerServ");
}
void PlatformSDK::FiveComment(const std::string&, const std::string&) {
  Taiwan("fiveStarRate");
}
void PlatformSDK::TransAccount(int64_t userid, int level) {
  Taiwan("transAccount", {{"userid", userid}, {"level", level}});
}
void PlatformSDK::SwitchBindAccount() {
  Taiwan("showSwitchAndBindDialog");
}
void PlatformSDK::GetOfficialWebAccount() {
  Taiwan("getWebAccount");
}
void PlatformSDK::isGooglePlayBinding() {
  if (GameConfig::ExamineRule == ExamineRule::TaiwanChina) taviroInvokeMethod("isGooglePlayBinding", std::nullopt);
}
void PlatformSDK::OpenVIPView() {
  Taiwan("showVipDialog");
}

void PlatformSDK::EventFirstCreateRole(const std::string& serverid) {
  Taiwan("firstCreateRole", {{"serverid", serverid}});
}
void PlatformSDK::EventGetFinishMission(const std::string& type, const std::string& Status,
                                        const std::string& MissionID) {
  Taiwan("reportTaskStatus", {{"mission_type", type}, {"mission_status", Status}, {"mission_id", MissionID}});
}
void PlatformSDK::EventEverydaySign() {
  Taiwan("dailyCheck");
}
void PlatformSDK::EventFirstCharge() {
  OmbraPurchaseUsers();
  Taiwan("firstPay", {{"valueToSum", getStoreCoinValueToSum}, {"currency", currency}, {"amount", getStoreCoindiamond}});
}
void PlatformSDK::EventGetStoreCoin(int value, const std::string&, const std::string&, int amount) {
  Taiwan("getStoreCoin", {{"valueToSum", value}, {"type", "1"}, {"currency", currency}, {"amount", amount}});
}
void PlatformSDK::EventGetGameCoin(const std::string& type, int amount) {
  Taiwan("getGameCoin", {{"type", type}, {"amount", amount}});
}
void PlatformSDK::EventUseItem(int itemid, int amount) {
  Taiwan("useItem", {{"item_id", itemid}, {"item_amount", amount}});
}
void PlatformSDK::EventGetItem(const std::string& type, int itemID, int amount) {
  Taiwan("getItem", {{"coin_type", type}, {"item_id", itemID}, {"amount", amount}});
}
void PlatformSDK::EventGameStart(const std::string& serverID) {
  Taiwan("gameStart", {{"ServerID", serverID}});
}
void PlatformSDK::EventCreateRole(const std::string& Type, const std::string& serverID) {
  Taiwan("createrole", {{"Type", Type}, {"serverID", serverID}});
}
void PlatformSDK::EventGetLevel(const std::string& Type, int amount) {
  Taiwan("getlevel", {{"Type", Type}, {"amount", amount}});
}
void PlatformSDK::TWEventGameUserInfo(int64_t RoleID, int Level, int64_t combat, int vip, int64_t CashPoint,
                                      int64_t GamePoint) {
  Taiwan("gameUserInfo", {{"roleId", RoleID},
                          {"level", Level},
                          {"combat", combat},
                          {"vip", vip},
                          {"CashPoint", CashPoint},
                          {"GamePoint", GamePoint}});
}
void PlatformSDK::ReportPairs(const std::string& method, const std::vector<std::string>& pairs) {
  std::vector<Parameter> parameters;
  for (size_t i = 0; i + 1 < pairs.size(); i += 2) parameters.emplace_back(pairs[i], pairs[i + 1]);
  Taiwan(method, parameters);
}

// --- Korea

void PlatformSDK::OmbraCheckPhoneBind() {
  Korea("ombraCheckPhoneBind");
}
void PlatformSDK::OmbraBindPhone() {
  Korea("OmbraBindPhone");
}
void PlatformSDK::OmbraMemberCenter() {
  Korea("ombraMemberCenter");
}
void PlatformSDK::OmbraCustomerService() {
  Korea("ombraCustomerService");
}
void PlatformSDK::OmbraCafeHome(const std::string& type, const std::string& httpImageUri,
                                const std::string& fileVideoPath) {
  Korea("ombraCafeHome", {{"type", type}, {"httpImageUri", httpImageUri}, {"fileVideoPath", fileVideoPath}});
}
void PlatformSDK::OmbraAnnounceEntity() {
  Korea("ombraAnnounceEntity");
}
void PlatformSDK::OmbraFinishguide() {
  Korea("ombraFinishguide");
}
void PlatformSDK::OmbraKakaoShare(const std::string& templateId) {
  Korea("ombraKakaoShare", {{"templateId", templateId}});
}
void PlatformSDK::OmbraAdsWallEntity() {
  Korea("ombraAdsWallEntity");
}
void PlatformSDK::OmbraMessageReadState() {
  Korea("ombraMessageReadState");
}
void PlatformSDK::OmbraPurchaseUsers() {
  Korea("ombraPurchaseUsers");
}
void PlatformSDK::OmbraGetWebPageEntityWithType() {
  if (GameConfig::ExamineRule != ExamineRule::Korea) return;
  if (host::Prefs().Has(firstPageShownKey)) return OmbraAnnounceEntity();
  host::Prefs().Set(firstPageShownKey, 1);
  D::error("---getWebPageEntityWithType授权说明弹窗");
  Korea("getWebPageEntityWithType");
}

}  // namespace velmora
