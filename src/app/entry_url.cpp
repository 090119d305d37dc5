#include "app/entry_url.h"

#include <algorithm>
#include <climits>
#include <nlohmann/json.hpp>

#include "app/common/game_config.h"
#include "app/common/game_const.h"
#include "app/main.h"
#include "app/post_data.h"
#include "base/json.h"
#include "base/text/format.h"
#include "base/text/split.h"
#include "core/debug_log.h"
#include "engine/root/engine_delegate_core.h"
#include "engine/root/sys_conf.h"
#include "host/app/log.h"
#include "host/device/device.h"
#include "host/device/files.h"
#include "host/device/preferences.h"
#include "host/draw/picture.h"
#include "host/web/url.h"
#include "ui_content/loading_ui_logic.h"

namespace velmora::Game {

namespace {

constexpr float patience = 10;  // seconds for each request

/// None unless the text holds a JSON object.
std::optional<Json> ParseObject(const std::string& text) {
  Json parsed = json::ParseOrNull(text);
  if (!parsed.is_object()) return std::nullopt;
  return parsed;
}

/// The object that stands as text in a member; none when it doesn't.
std::optional<Json> NestedObject(const Json& object, const char* key) {
  const auto member = object.find(key);
  if (member == object.end() || !member->is_string()) return std::nullopt;
  return ParseObject(member->get<std::string>());
}

/// A switch as text, whatever kind of value it is; none when absent.
std::optional<std::string> SwitchText(const Json& switches, const char* key) {
  const auto value = switches.find(key);
  if (value == switches.end()) return std::nullopt;
  return value->is_string() ? value->get<std::string>() : value->dump();
}

/// Puts the member into `field`: empty when it is no text. An absent one changes nothing.
void TakeText(const Json& object, const char* key, std::string& field) {
  const auto value = object.find(key);
  if (value == object.end()) return;
  field = value->is_string() ? value->get<std::string>() : std::string();
}

std::string ChannelKey() {
  std::string key = Format("{0}_{1}_{2}_{3}_{4}", GameConfig::Channel, GameConfig::VersionTag, GameConfig::Platform,
                           GameConfig::VersionMode, GameConfig::VERSION_CODE);
  if (host::Prefs().Has(GameConst::EXPERIENCE_FOR_NORMAL)) return key + "_enormal";
  if (host::Prefs().Has(GameConst::EXPERIENCE_FOR_TEST)) return key + "_etest";
  return key;
}

std::string ExtraResUrl(const std::string& fileName) {
  return host::JoinUrl(GameConfig::GameResURL, GameConfig::ExtraResPath + "/" + GameConfig::Channel + "/" + fileName);
}

LoadingUILogic& LoadingScreen() {
  return *Main::Inst->loadingLogic;
}

}  // namespace

void EntryUrlClass::VettoCheckExamine() {
  connectFlow.clear();
  if (!GameConfig::HasExamineFinishKey()) {
    connectFlow.push_back("不存在审核完成标记，检查延迟审核标记");
    connectTmpURL = VettoCheckExamineDelay();
  } else {
    connectFlow.push_back("存在审核完成标记");
    if (GameConfig::IsExamineFinish()) {
      connectFlow.push_back("审核完成标记为true，连接国内域名");
      connectTmpURL = false;
    } else {
      connectFlow.push_back("审核完成标记为false，检查延迟审核标记");
      connectTmpURL = VettoCheckExamineDelay();
    }
  }
  urlRequestTime = 0;
  Run(VettotryConnectEntryURL());
}

bool EntryUrlClass::VettoCheckExamineDelay() {
  if (!GameConfig::HasExamineDelayKey()) {
    connectFlow.push_back("不存在延迟审核标记，检查审核时间是否过期");
  } else {
    connectFlow.push_back("存在延迟审核标记，检查标记值");
    if (GameConfig::IsExamineDelay()) {
      connectFlow.push_back("延迟审核标记为true，连接国外域名");
      return true;
    }
    connectFlow.push_back("延迟审核标记为false，检查审核时间是否过期");
  }
  const bool expired = GameConfig::IsExamineExpired();
  connectFlow.push_back(expired ? "审核时间过期，连接国内域名" : "审核时间未过期，连接国外域名");
  return !expired;
}

Routine EntryUrlClass::VettotryConnectEntryURL() {
  std::string address;
  if (GameConfig::IsLocal) {
    address = connectTmpURL ? GameConfig::TMP_LOCAL_URL_ENTRY : GameConfig::LOCAL_URL_ENTRY;
  } else {
    address = connectTmpURL ? GameConfig::TMP_URL_ENTRY : GameConfig::URL_ENTRY;
  }

  host::WebRequest request;
  if (address.find('?') == address.npos) {
    WWWPostDataBuilder data;
    data.SetClientInfo(GameConfig::Zone, ChannelKey())
        .Add(WWWPostDataBuilder::AREA, std::to_string(GameConfig::AreaInt));
    const std::string body = data.ToString();
    connectFlow.push_back("开始连接入口地址：" + address + " post：" + body);
    D::error(std::to_string(urlRequestTime) + " tryConnectEntryURL:" + address + "  post:" + body);
    request = host::Web().Post(address, body, WWWHeaderBuilder::GetJsonHeader()).Within(patience);
  } else {
    address = Format(address, GameConfig::Zone, ChannelKey());
    connectFlow.push_back("开始连接入口地址：" + address);
    D::error(std::to_string(urlRequestTime) + " tryConnectEntryURL:" + address);
    request = host::Web().Get(address).Within(patience);
  }
  ++urlRequestTime;
  co_await request;

  if (request.Error().empty()) {
    const std::string text = host::UnescapeUrl(request.Text(), true);
    const std::string answer(Trim(text));
    D::error("关键日志！入口地址返回信息:" + answer);
    const std::optional<Json> entry = ParseObject(answer);
    if (entry && !entry->contains("error")) {
      VettoRecordEntryUrl(answer);
      VettoOnGetEntryInfoSuccess(*entry);
      co_return;
    }
  } else {
    D::error("entryUrlClass: " + request.Error());
  }
  if (urlRequestTime >= MAX_ENTRY_REQ_CNT) {
    VettoTryUseLastEntryUrl(GameConfig::GetStr("717045"));
    co_return;
  }
  co_await Seconds{0.5f};
  Run(VettotryConnectEntryURL());
}

void EntryUrlClass::VettoRecordEntryUrl(const std::string& text) {
  host::Prefs().Set(ENTRY_URL_KEY, text);
}

void EntryUrlClass::VettoTryUseLastEntryUrl(const std::string& error) {
  D::error("入口地址请求失败，尝试使用最后一次入口地址");
  const std::string last = host::Prefs().Text(ENTRY_URL_KEY);
  const std::optional<Json> entry = ParseObject(last);
  if (!entry) return LoadingScreen().ShowNetError(error);
  D::error("尝试使用最后一次地址进入游戏：" + last);
  VettoOnGetEntryInfoSuccess(*entry);
}

void EntryUrlClass::VettoOnGetEntryInfoSuccess(const Json& entry) {
  GameConfig::EntryInfoDict = std::make_shared<const Json>(entry);
  const std::optional<Json> switches = NestedObject(entry, "extConf");
  if (switches && !ApplySwitches(*switches)) return;

  const std::string& rule = GameConfig::ExamineRule;
  const bool goesOn = rule == ExamineRule::China || rule == ExamineRule::TaiwanChina || rule == ExamineRule::Korea;
  if (GameConfig::IsCurVersionInExamine && !goesOn) return;
  VettoinitByEntryInfo();
}

bool EntryUrlClass::ApplySwitches(const Json& switches) {
  VettoInitUserProtocolState(switches);
  if (const auto finished = SwitchText(switches, "ExamineFinish")) {
    if (!ApplyExamineFinish(*finished == "1")) return false;
  }
  TakeText(switches, "BI_URL", GameConfig::BIUrl);
  TakeText(switches, "HEADICON_Url", GameConfig::HEADICON_Url);
  TakeText(switches, "GAME_RES_LEVEL", EntryGAME_RES_LEVEL);

  const std::optional<std::string> log = SwitchText(switches, "GAME_LOG");
  if (log == "0" || log == "1") host::Log().On(log == "1");
  const std::optional<std::string> debug = SwitchText(switches, "DEBUG");
  if (debug == "0" || debug == "1") host::Device().consoleOpen = debug == "1";

  if (const auto jit = SwitchText(switches, "IL_JIT")) {
    D::error("entryUrlClass USE JIT:" + *jit);
    if (const auto mode = ParseInt(*jit)) {
      Main::Inst->useJIT = *mode;
    } else {
      D::error("entryUrlClass: IL_JIT is no number");
    }
  }
  if (const auto https = SwitchText(switches, "USE_HTTPS")) {
    D::error("entryUrlClass USE_HTTPS:" + *https);
    if (https == "1") EngineDelegateCore::UseWebRequestForDownLoad = true;
  }
  return true;
}

void EntryUrlClass::VettoInitUserProtocolState(const Json& switches) {
  const auto take = [&](const char* key, bool& field) {
    if (const auto value = SwitchText(switches, key)) field = value == "1";
  };
  take("loginProtocolState", GameConfig::loginProtocolState);
  take("settingProtocolState", GameConfig::settingProtocolState);
}

bool EntryUrlClass::ApplyExamineFinish(bool finished) {
  if (finished || connectTmpURL) {
    GameConfig::SetExamineFinish(finished);
  } else if (GameConfig::IsExamineExpired()) {
    GameConfig::SetExamineDelay(true);
  } else {
    GameConfig::SetExamineFinish(false);
    VettoCheckExamine();  // which takes the review hosts now
    return false;
  }
  return true;
}

void EntryUrlClass::VettoinitByEntryInfo() {
  VettoinitEngineAndSDK(*GameConfig::EntryInfoDict);
}

void EntryUrlClass::VettoinitEngineAndSDK(const Json& entry) {
  TakeText(entry, "resAddr", GameConfig::GameResURL);
  TakeText(entry, "srvAddr", GameConfig::SERVER_LIST_URL);
  if (entry.contains("resConf")) {
    if (const auto files = NestedObject(entry, "resConf")) {
      ApplyExtraResources(*files);
    } else {
      D::error("entryUrlClass: resConf is no object");
    }
  }

  SysConf::GAME_RES_URL = GameConfig::GameResURL;
  SysConf::GAME_RES_LEVEL = 2;
  if (!EntryGAME_RES_LEVEL.empty()) {
    if (const auto level = ParseInt(EntryGAME_RES_LEVEL)) {
      SysConf::GAME_RES_LEVEL = *level;
    } else {
      D::error("entryUrlClass: GAME_RES_LEVEL is no number");
    }
  }

  EngineDelegateCore::DynamicResource = true;
  EngineDelegateCore::NeedDownloadConfirm = GameConfig::NeedDownloadConfirm;
  EngineDelegateCore::iOSDecryptKey = GameConfig::iOSDecryptKey;
  EngineDelegateCore::ExtraResPath = GameConfig::ExtraResPath;
  Main::Inst->VettoinitEngine();
}

void EntryUrlClass::ApplyExtraResources(const Json& files) {
  const std::string folder = host::Places().persistent + "/" + GameConfig::ExtraResPath;
  std::vector<URL_INFO> downloads;
  for (const auto& [key, file] : files.items()) {
    ExtraResInfo info{key, {}, 0};
    if (file.is_object()) TakeText(file, "Name", info.Name);
    // The name becomes a path on this device.
    const std::optional<std::string> path = host::SafeJoin(folder, info.Name);
    if (!path) {
      D::error("entryUrlClass: an extra resource without a proper file name: {0}", key);
      continue;
    }
    if (const auto size = file.find("Size"); size != file.end() && size->is_number_integer()) {
      info.Size = size->get<int64_t>();
    }
    GameConfig::AddExtraResInfo(key, info);
    if (key == "loading") {
      LoadingScreen().StartLoadBG();
      Run(VettoLoadLoadingBg(info.Name));
    }
    if (host::FileSize(*path) >= 0 || info.Name.find('_') == info.Name.npos) continue;
    downloads.push_back(
        {info.Name, static_cast<int>(std::clamp<int64_t>(info.Size, 0, INT_MAX)), ExtraResUrl(info.Name)});
  }
  EngineDelegateCore::ExtraUpdateResList = std::move(downloads);
}

Routine EntryUrlClass::VettoLoadLoadingBg(std::string fileName) {
  const std::optional<std::string> local = host::SafeJoin(host::Places().persistent, fileName);
  if (!local) co_return;

  std::string source = "file://" + *local;
  bool fromWeb = false;
  if (host::FileSize(*local) < 0) {
    source = host::Places().packaged + "/" + GameConfig::ExtraResPath + "/" + fileName;
    wwwLoading = host::Web().Get(source);
    co_await wwwLoading;
    fromWeb = !wwwLoading.Error().empty();
    if (fromWeb) source = ExtraResUrl(fileName);
  }
  wwwLoading = host::Web().Get(source);
  co_await wwwLoading;
  const Ref<host::Picture> picture = wwwLoading.Picture();
  if (!picture) {
    D::error("entryUrlClass: there is no picture {0} {1}", source, wwwLoading.Error());
    co_return;
  }

  if (Main::Inst->loadingLogic) LoadingScreen().SetBG(picture);  // a slow one comes after the login
  if (!fromWeb) co_return;
  wwwLoading.Dispose();
  host::WriteFile(*local, picture->Jpeg());
}

}  // namespace velmora::Game
