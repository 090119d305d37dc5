#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/text/format.h"
#include "host/math.h"

namespace velmora {

/// The colours of `StringUtils::ToColorText`.
struct ColorDef {
  static constexpr int COLOR_RED = 0xFF4545, COLOR_RED_REAL = 0xFF0000;
  static constexpr int COLOR_GREEN_REAL = 0x31ED06, COLOR_GREEN = 0x9DFF45, COLOR_GREEN_GENERAL = 0x26FF4F;
  static constexpr int COLOR_BLUE = 0x6868FF, COLOR_BLUE_GENERAL = 0x28F7FF, COLOR_BLUE_REAL = 0x00FF00;
  static constexpr int COLOR_PURPLE = 0xD545FF, COLOR_PURPLE_GENERAL = 0xF372FF;
  static constexpr int COLOR_YELLOW = 0xBF5E00, COLOR_GRAY = 0x626262, COLOR_WHITE = 0xFFFFFF, COLOR_BLACK = 0x000000;
  static constexpr int COLOR_ORANGE = 0xFF9845, COLOR_VIPGREEN = 0x10A700, COLOR_BROWNNESS = 0x471B0E;
};

/// Texts of the screens: large numbers in units of 万 (10^4), 亿 (10^8) and 万亿 (10^12), numerals, durations, colour
/// tags; and lists of numbers from configuration cells. Positions and lengths count UTF-16 units.
struct StringUtils {
  static constexpr int64_t Num_TenThousand = 10'000, Num_HundredThousand = 100'000, Num_Million = 1'000'000;
  static constexpr int64_t Num_TenMillion = 10'000'000, Num_HundredMillion = 100'000'000, Num_Billion = 1'000'000'000;
  static constexpr int64_t Num_ThousandBillion = 1'000'000'000'000, Num_TenThousandBillion = 10'000'000'000'000;
  static constexpr int64_t Num_MaxBilion = 9'999'000'000'000'000;

  // Each screen has thresholds of its own.
  static std::string ToItemNum(int64_t num);                                // 99999, 10万, 9.88亿
  static std::string ToHurtNum(int64_t hurt);                               // 9999999, 1000万, 9亿
  static std::string GetMoneyStr(int64_t Money, bool IsShowComma = false);  // 999999, 100万, 10亿; or 1,000,000
  static std::string GetNewMoneyStr(int64_t Money);                         // 999,999,999, 10亿
  static std::string GetMoneyNumStrEx(int64_t valueCount);                  // 9999, 1.00万, 1.00亿
  static std::string GetMoneyNumStrEx1(int64_t valueCount);                 // 999999, 100.00万, 1.00亿
  static std::string GetExpNumStrEx(int64_t valueCount) { return GetMoneyNumStrEx(valueCount); }
  // None for negative numbers; 9999万亿 is the most.
  static std::optional<std::string> BigNumChang(int64_t valueCount);        // 99999, 10万, 10.00亿, 10.00万亿
  static std::optional<std::string> BigNumForMoneyBar(int64_t valueCount);  // 99999, 10万, 10亿, 10万亿
  static std::optional<std::string> BigNumChang_V2(int64_t valueCount);     // 9999, 1万, 1.00亿, 1.00万亿

  // "have/need", the first in green or red.
  static std::string PercentStr(int64_t now, int64_t need);
  static std::string NeedNumWithTotalNumGreen(int64_t needNum, int64_t totalNum);
  static std::string NeedNumWithTotalNumRed(int64_t needNum, int64_t totalNum);
  /// What is left of `maxTime`, and `maxTime`.
  static std::string subTwoNum(int64_t curTime, int64_t maxTime);

  /// 0 to 99999; others in digits.
  static std::string ToChineseString(int val);
  static std::string ToChineseNumber(int number);
  /// 1 to 10.
  static std::string ToRomeNumber(int num);
  /// 0 for Sunday, from 7 or anything else.
  static int ToDayOfWeek(int val) { return val >= 1 && val <= 6 ? val : 0; }

  static std::string toTimeString(int sec, bool showHour = true, bool showSecond = true);  // 01:02:05
  static std::string TimeToCountDownFormat(int time);                                      // 90:00 for 5400
  // How long ago, from milliseconds; after a day the date itself, or the days.
  static std::string DateStringFromNow(int64_t timePast);
  static std::string DateStringFromNowArena(int64_t timePast);
  // Local time of a moment in ticks of 100 ns since 1970.
  static std::string TimeStampToDateTime(int64_t timeStamp);
  static std::string TimeStampToDateTimeWithYear(int64_t timeStamp);
  /// "10:00:00-12:30:00" without the seconds; none when there are not two parts.
  static std::optional<std::string> GetTimeStrWithDelSecFromBack(std::string_view str, char splict = '-',
                                                                 int backLength = 3);
  /// Puts `time` in the place of every "12:30:00" in the text, or of every "12:30".
  static std::string ReplaceTimeStr(std::string_view str, std::string_view time, bool withHour = true);

  /// Replaces the number at `index` in the text, counted from 0.
  static std::string ReplaceNum(std::string_view str, int index, std::string_view value);
  /// The first number by the first value, and so on.
  static std::string ReplaceNum(std::string_view str, std::span<const Value> values);
  static std::string StrToDefaultGreen(std::string_view str, std::string_view color = "#48FF1EFF");
  static std::string StrToDefaultRed(std::string_view str, std::string_view color = "#D50C0BFF");
  static std::string ToColorText(std::string_view oriStr, int color);
  /// Exactly `len` long: cut, or filled up with the first character of `withChar`.
  static std::string ExpandToLength(std::string_view oriStr, int len, std::string_view withChar = " ");
  /// The width on the screen: 2 for each character above code 255, 1 for the others.
  static int LengthOfUTF8(std::string_view str);

  template <class... A>
  static std::string StrCat(const A&... args) {
    return (std::string() + ... + ToText(Value::From(args)));
  }
  template <class... A>
  static std::string StrFormat(std::string_view format, const A&... args) {
    return Format(format, args...);
  }

  // Empty for an empty text. A piece that is no number throws BadFormat.
  static std::vector<int> GetSplitIntAry(std::string_view str, std::string_view separator);
  static std::vector<float> GetSplitFloatAry(std::string_view str, std::string_view separator);
  static std::vector<Vec3> ToVector3Array(std::string_view str, char sperator = '|');  // "1,2,3|4,5,6"

  /// Text that was hidden by one byte.
  static std::string DecryptString(std::span<const uint8_t> temp, int decryptKey);

  // As in FileUtil.
  static void copyDirectory(const std::string& sourceDirectory, const std::string& destDirectory);
  static void copyFile(const std::string& sourceDirectory, const std::string& destDirectory);
};

}  // namespace velmora
