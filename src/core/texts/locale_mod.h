#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "app/common/base_module.h"
#include "base/text/format.h"
#include "host/math.h"

namespace velmora {

/// Texts for the player: from the string table by id, numbers by the number-format table, templates filled from any
/// configuration table, and a few texts of the chat and score screens. Main thread only. The client has one language:
/// `LANGUAGE_CHOOSE`, the dictionary tables and `LocaleResource` are there for the scripts.
class LocaleMod : public Game::BaseModule {
 public:
  /// The text of row `id` with the values filled in; empty, with a line in the log, when there is no such row.
  template <class... A>
  static std::string GetStringFromTable(int id, const A&... values) {
    std::string text = TextOf(id);
    if constexpr (sizeof...(A) > 0) text = Format(text, values...);
    return text;
  }
  /// The number as row `formatID` of the number formats shows it; plain when there is no such row.
  static std::string NumberFormat(float num, int formatID);

  /// Fills `fmt` from table cells. `data` names them in order: "{Str,strContent,5}", or "${Param,value,x}7$" for a
  /// number that is shown by number format 7. What doesn't exist gives an empty text.
  static std::string FormatWithTable(std::string_view fmt, std::string_view data);
  struct FormatInfo {
    std::string TableName, ColumnName;
    int ID = 0;
    bool NeedNumberFormat = false;
    int NumberFormatID = 0;
  };
  static std::vector<FormatInfo> ParseFormatInfo(std::string_view data);
  static constexpr size_t MAX_FORMAT_COUNT = 32;  // items; the rest is left out

  /// An int as it is, a float with "%"; none for anything else.
  static std::optional<std::string> FormatAttr(const Value& obj);
  /// In MB, with up to two decimals.
  static std::string BytesChange(int64_t bytes);
  /// "#rrggbb" or "#rrggbbaa".
  static Rgba GetColor(std::string_view str);

  // Chat channels by the order of their tabs.
  static int ChatChannelToIdx(int channel);  // -1 for one without a tab
  static int ChatIdxToChannel(int idx);
  static std::optional<std::string> GetChannerlName(int index);

  static int GetTeamLv(int level);
  /// One inline symbol for each character of the number: `mark` and the character.
  static std::string GetArtWord(std::string_view mark, int64_t num);
  static std::string getCombat(int64_t combat) { return GetArtWord(":ZL", combat); }
  static std::string GetWhiteNum(int64_t num) { return GetArtWord(":w", num); }
  static std::optional<std::string> GetPKStateString(int param);
  /// Names of the pictures that show a score, from the parameter "rated_assets".
  static std::vector<std::string> GetScoreImages(int scoreLv);
  static std::string FormatZoneTime(int64_t) { return "bbbbbbb"; }  // nothing more yet: zones have no times
  /// Both weekdays counted.
  static int GetDiffDayPerWeek(int week1, int week2);

 private:
  static std::string TextOf(int id);
};

}  // namespace velmora
