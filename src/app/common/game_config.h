#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "base/ordered.h"
#include "base/type.h"
#include "host/tree/component.h"

namespace velmora {

namespace Game {

/// Regions with store rules of their own: in the last three, start-up goes on in review mode.
struct ExamineRule {
  static constexpr const char* None = "None";
  static constexpr const char* China = "China";
  static constexpr const char* TaiwanChina = "TaiwanChina";
  static constexpr const char* Korea = "Korea";
};

}  // namespace Game

/// A file beside the resource bundles, as the entry configuration names it.
struct ExtraResInfo {
  std::string Key, Name;
  int64_t Size = 0;  // bytes
};
struct ExtraResInfoArr {
  OrderedMap<std::string, ExtraResInfo> InfoArr;
};

/// The start-up configuration: what the build is, which services it asks, and the texts shown during start-up. Read
/// once from the packaged "GameConfig.txt"; the entry configuration and the scripts change some of it later. As a
/// component of the start-up scene it brings the values that the scene sets. Main thread only.
class GameConfig : public host::Component {
 public:
  static constexpr const char* CONFIG_FILE = "GameConfig.txt";
  static constexpr const char* GAME_CONF_BUNDLE_NAME = "game_conf.bundle";
  static constexpr const char* GAME_ACT_BUNDLE_NAME = "act_character.bundle";
  static constexpr const char* IsExamineFinishKey = "IsExamineFinished";
  static constexpr const char* IsExamineDelayKey = "IsExamineDelay";

  /// Applies a configuration text: lines "KEY=value", "#" begins a comment. A value that doesn't fit its key is logged
  /// and changes nothing.
  static void ParseConfig(std::string_view configTxt);

  /// Keys that no field below stands for; in upper case. Empty when absent.
  static std::string GetStr(std::string_view key);
  // Keys of the hint texts.
  static std::string GetHintKey(int hintType);
  static std::string GetHintRecTimeKey(int hintType);
  static std::string GetAlertTipsKey(int hintType);
  static std::string GetAlertTipsTimeKey(int hintType);

  /// The first entry of a key stays.
  static void AddExtraResInfo(const std::string& key, const ExtraResInfo& info) { ExtraResDict.Add(key, info); }
  /// None when absent.
  static const ExtraResInfo* GetExtraResInfo(std::string_view key) { return ExtraResDict.Find(key); }
  /// The file's name; an absent key is logged and gives the empty text.
  static std::string GetExtraResName(const std::string& key);

  // Review mode: what the build does while a store examines it. Two flags, kept in the preferences.
  static void SetExamineFinish(bool bFinish);
  static bool IsExamineFinish();
  static bool HasExamineFinishKey();
  static void SetExamineDelay(bool bDelay);
  static bool IsExamineDelay();
  static bool HasExamineDelayKey();
  /// The review period is over; so is one without a readable start.
  static bool IsExamineExpired();

  // Set by the start-up scene.
  bool IsDebug = false;
  bool EnableGM = false;
  bool ShowFps = true;
  bool IsOpenUIAppear = true;  // frames fade in when shown
  float appearSpeed = 1;       // of that fade
  void Created() override;

  static inline Ref<GameConfig> Instance;

  // Set by "GameConfig.txt".
  static inline std::string GAME_NAME = "Velmora";
  static inline std::string ExamineStartTime;  // "yyyy-MM-dd HH:mm:ss", local
  static inline int64_t ExamineDuration = 0;   // ticks of 100 ns
  static inline std::string ExamineRule;       // one of Game::ExamineRule
  static inline std::string VERSION_CODE = "1.0.0", RES_VERSION, ORI_RES_VERSION;
  static inline bool IsLocal = false;  // use the local entry addresses
  static inline std::string Zone, AREA;
  static inline int ZoneInt = -1, AreaInt = -1;
  static inline std::string Channel, Platform, VersionTag, VersionMode, Appid;
  static inline std::string SERVER_LIST_URL =
      "https://servers.velmora.example/platform/api/servListClient.php?account={0}&device={1}&platformId={2}"
      "&platform={3}";
  static inline bool CheckRes = false;
  // Entry addresses: of the normal and the review host set, and the local ones of both.
  static inline std::string URL_ENTRY, TMP_URL_ENTRY, LOCAL_URL_ENTRY, TMP_LOCAL_URL_ENTRY;
  static inline bool NeedDownloadConfirm = false;
  static inline uint8_t iOSDecryptKey = 0;
  static inline std::string ExtraResPath = "ExtraRes";  // folder of the extra resources

  // Set by the entry configuration.
  static inline bool IsCurVersionInExamine = false;  // this run is in review mode
  static inline std::shared_ptr<const Json> EntryInfoDict;
  static inline std::string GameResURL = "https://resources.velmora.example/android/";
  static inline std::string BIUrl;  // step reports
  static inline std::string HEADICON_Url = "https://icons.velmora.example/platform/api/getHead.php?";
  static inline bool loginProtocolState = false, settingProtocolState = false;

  // Kept for the scripts.
  static inline std::string serverIP, serverID, serverName;
  static inline int serverPort = 10188;
  static inline bool showFPS = true, enableGM = false, isDebug = false;
  static inline bool serverControl = false;
  static inline std::string channelID, chargeCallbackUrl, giftCallbackUrl;
  static inline bool APPSTORE_EXAMINE = false;
  static inline bool isClickFirstRechargeBtn = false, isClickRechargeBtn = false, isClickPageRechargeBtn = false;
  static inline bool isClickPagePlanBtn = false, isClickPageMonthCardBtn = false, isClickEveryRechargeBtn = false;
  static inline bool isShowOverNotice = false;
  static inline int shopItemSn = -1;
  static inline int resLevel = 10;
  static inline bool PartRes = false;

  static inline OrderedMap<std::string, std::string> StrDic;
  static inline OrderedMap<std::string, ExtraResInfo> ExtraResDict;
};

}  // namespace velmora
