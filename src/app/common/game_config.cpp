#include "app/common/game_config.h"

#include <algorithm>

#include "base/clock.h"
#include "base/text/format.h"
#include "base/text/split.h"
#include "core/debug_log.h"
#include "host/device/preferences.h"

namespace velmora {

namespace {

constexpr std::string_view dateForm = "yyyy-MM-dd HH:mm:ss";
constexpr int64_t ticksPerDay = 864'000'000'000, mostDays = 3'000'000;

// Each takes a value into its field, or answers false and leaves it alone.
bool Take(std::string& field, std::string_view value) {
  field = value;
  return true;
}
bool Take(bool& field, std::string_view value) {
  const std::string word = UpperCase(value);
  if (word != "TRUE" && word != "FALSE") return false;
  field = word == "TRUE";
  return true;
}
bool Take(uint8_t& field, std::string_view value) {
  const std::optional<int32_t> number = ParseInt(value);
  if (!number || *number < 0 || *number > 255) return false;
  field = static_cast<uint8_t>(*number);
  return true;
}
template <auto* Field>
bool TakeInto(std::string_view value) {
  return Take(*Field, value);
}
template <std::string* Text, int* Number>
bool TakeBoth(std::string_view value) {
  *Text = value;
  *Number = ParseInt(value).value_or(0);
  return true;
}
bool TakeDuration(std::string_view value) {
  const std::optional<int64_t> days = ParseLong(value);
  if (!days || *days < -mostDays || *days > mostDays) return false;
  GameConfig::ExamineDuration = *days * ticksPerDay;
  return true;
}

using C = GameConfig;
constexpr std::pair<std::string_view, bool (*)(std::string_view value)> typedKeys[] = {
    {"GAME_NAME", TakeInto<&C::GAME_NAME>},
    {"EXAMINE_START_TIME", TakeInto<&C::ExamineStartTime>},
    {"EXAMINE_DURATION", TakeDuration},
    {"EXAMINE_RULE", TakeInto<&C::ExamineRule>},
    {"VERSION_CODE", TakeInto<&C::VERSION_CODE>},
    {"RES_VERSION", TakeInto<&C::RES_VERSION>},
    {"ORI_RES_VERSION", TakeInto<&C::ORI_RES_VERSION>},
    {"IS_LOCAL", TakeInto<&C::IsLocal>},
    {"ZONE", TakeBoth<&C::Zone, &C::ZoneInt>},
    {"AREA", TakeBoth<&C::AREA, &C::AreaInt>},
    {"CHANNEL", TakeInto<&C::Channel>},
    {"PLATFORM", TakeInto<&C::Platform>},
    {"VERSION_TAG", TakeInto<&C::VersionTag>},
    {"VERSION_MODE", TakeInto<&C::VersionMode>},
    {"SERVER_LIST_URL", TakeInto<&C::SERVER_LIST_URL>},
    {"CHECKRES", TakeInto<&C::CheckRes>},
    {"URL_ENTRY", TakeInto<&C::URL_ENTRY>},
    {"TMP_URL_ENTRY", TakeInto<&C::TMP_URL_ENTRY>},
    {"LOCAL_URL_ENTRY", TakeInto<&C::LOCAL_URL_ENTRY>},
    {"TMP_LOCAL_URL_ENTRY", TakeInto<&C::TMP_LOCAL_URL_ENTRY>},
    {"NEED_DOWNLOAD_CONFIRM", TakeInto<&C::NeedDownloadConfirm>},
    {"IOS_DECRYPT_KEY", TakeInto<&C::iOSDecryptKey>},
    {"APPID", TakeInto<&C::Appid>},
    {"EXTRA_RES_PATH", TakeInto<&C::ExtraResPath>},
};

void ParseLine(std::string_view line) {
  line = line.substr(0, line.find('#'));
  const size_t equals = line.find('=');
  if (equals == line.npos) return;
  const std::string key = UpperCase(Trim(line.substr(0, equals)));
  const std::string_view value = Trim(line.substr(equals + 1));

  const auto typed = std::ranges::find(typedKeys, key, [](const auto& row) { return row.first; });
  if (typed == std::end(typedKeys)) {
    GameConfig::StrDic[key] = value;
  } else if (!typed->second(value)) {
    D::error("GameConfig: the value of {0} cannot be read: {1}", key, std::string(value));
  }
}

void SetFlag(const char* key, bool on) {
  host::Prefs().Set(key, on ? 1 : 0);
}

}  // namespace

void GameConfig::Created() {
  Instance = this;
  isDebug = IsDebug;
  showFPS = ShowFps;
  enableGM = EnableGM;
}

void GameConfig::ParseConfig(std::string_view configTxt) {
  for (const std::string_view line : Split(configTxt, "\n")) ParseLine(line);
}

std::string GameConfig::GetStr(std::string_view key) {
  const std::string* text = StrDic.Find(key);
  return text ? *text : std::string();
}

std::string GameConfig::GetHintKey(int hintType) {
  return "GAME_HINT_" + std::to_string(hintType);
}
std::string GameConfig::GetHintRecTimeKey(int hintType) {
  return "GAME_HINT_REC_TIME_" + std::to_string(hintType);
}
std::string GameConfig::GetAlertTipsKey(int hintType) {
  return "ALERT_TIPS_" + std::to_string(hintType);
}
std::string GameConfig::GetAlertTipsTimeKey(int hintType) {
  return "ALERT_TIPS_TIME_" + std::to_string(hintType);
}

std::string GameConfig::GetExtraResName(const std::string& key) {
  if (const ExtraResInfo* info = GetExtraResInfo(key)) return info->Name;
  D::error("GameConfig:GetExtraResName. key not found! {0}", key);
  return {};
}

void GameConfig::SetExamineFinish(bool bFinish) {
  IsCurVersionInExamine = !bFinish;
  SetFlag(IsExamineFinishKey, bFinish);
}
bool GameConfig::IsExamineFinish() {
  return host::Prefs().Int(IsExamineFinishKey) == 1;
}
bool GameConfig::HasExamineFinishKey() {
  return host::Prefs().Has(IsExamineFinishKey);
}

void GameConfig::SetExamineDelay(bool bDelay) {
  if (bDelay) IsCurVersionInExamine = true;
  SetFlag(IsExamineDelayKey, bDelay);
}
bool GameConfig::IsExamineDelay() {
  return host::Prefs().Int(IsExamineDelayKey) == 1;
}
bool GameConfig::HasExamineDelayKey() {
  return host::Prefs().Has(IsExamineDelayKey);
}

bool GameConfig::IsExamineExpired() {
  const std::optional<DateTime> start = DateTime::Parse(ExamineStartTime, dateForm);
  if (!start) {
    D::error("GameConfig: EXAMINE_START_TIME is no date: {0}", ExamineStartTime);
    return true;
  }
  return *start + TimeSpan{ExamineDuration} < Clock::Main().Local();
}

}  // namespace velmora
