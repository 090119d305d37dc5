#pragma once

namespace velmora::Game {

// Values that native code and scripts share: they bind as they are.

struct GameConst {
  static inline float MODEL_BASE_SIZE_IN_UI = 200;
  // Keys of the player preferences.
  static constexpr const char* LOGIN_USER = "login.user";
  static constexpr const char* LOGIN_ROLE = "login.role";
  static constexpr const char* LOGIN_PASSWORD = "login.pswd";  // kept in protected form only
  static constexpr const char* LANGUAGE_CHOOSE = "LanguageChoose";
  static constexpr const char* EXPERIENCE_FOR_NORMAL = "experience.normal";
  static constexpr const char* EXPERIENCE_FOR_TEST = "experience.test";
};

struct ChannelConst {
  static constexpr const char* Test = "test";
};
struct ZoneConst {
  static constexpr int Test = 1;
};

struct LanguageType {
  enum { CHINESE = 0, ENGLISH = 1, KOREA = 2, TotalNum = 3 };
};

/// Log categories of the scripts.
struct LogType {
  static constexpr const char* CONFIG = "Config";
  static constexpr const char* GUI = "Gui";
};

/// The numbers of the player's settings.
struct SettingType {
  enum {
    start = 10,
    ebai = 10,
    elan = 11,
    ezi = 12,
    echeng = 13,
    jinbi = 14,
    qita = 15,
    autoCancelAb = 20,
    autoSell = 30,
    autoEat = 40,
    autoTeam = 50,
    autoReborn = 60,
    union_ = 80,
    stranger = 81,
    friend_ = 82,
    autoLockScreen = 83,
  };
};

/// Chat channels, one bit each.
struct ChatChannelConst {
  enum {
    CHANNEL_SYSTEM = 1,
    CHANNEL_WORLD = 2,
    CHANNEL_UNION = 4,
    CHANNEL_TEAM = 8,
    CHANNEL_PRIVATE = 16,
    CHANNEL_HORN = 32,
    CHANNEL_HINTERROR = 64,
    CHANNEL_HINT = 128,
    CHANNEL_GMTALK = 256,
    CHANNEL_SCROLLINGINFO = 512,
    CHANNEL_CURSCENE = 1024,
    CHANNEL_SYSTEM_PUBLIC = 2048,
    CHANNEL_TROOP = 4096,
    CHANNEL_CROSSREALM = 8192,
  };
};

}  // namespace velmora::Game
