#include "core/string_utils.h"

#include <algorithm>

#include "base/bytes.h"
#include "base/clock.h"
#include "base/text/split.h"
#include "base/text/utf16.h"
#include "core/date_util.h"
#include "core/file_util.h"
#include "core/math_util.h"

namespace velmora {

namespace {

/// From `from` on, numbers are written in this unit: whole ones, or with two decimals.
struct Unit {
  int64_t from, size;
  const char* name;
  bool decimals = false;
};

/// Takes the first unit that fits; the number itself when none does.
std::string InUnits(int64_t count, std::initializer_list<Unit> units) {
  const auto unit = std::ranges::find_if(units, [count](const Unit& u) { return count >= u.from; });
  if (unit == units.end()) return std::to_string(count);
  if (!unit->decimals) return std::to_string(count / unit->size) + unit->name;
  const int64_t part = unit->size / 100;
  const int64_t hundredths = count / part + (count % part >= part / 2 ? 1 : 0);
  return Format("{0}.{1:00}{2}", hundredths / 100, hundredths % 100, unit->name);
}

constexpr const char* chineseDigits[] = {"零", "一", "二", "三", "四", "五", "六", "七", "八", "九"};

size_t DigitsAhead(std::string_view text, size_t most = std::string_view::npos) {
  return std::min({text.find_first_not_of("0123456789"), text.size(), most});
}

/// The length of the number that the text begins with: "-12.5"; 0 when there is none.
size_t NumberAhead(std::string_view text) {
  const size_t sign = text.starts_with('-') ? 1 : 0;
  const size_t whole = DigitsAhead(text.substr(sign));
  if (whole == 0) return 0;
  const size_t end = sign + whole;
  return text.substr(end).starts_with('.') ? end + 1 + DigitsAhead(text.substr(end + 1)) : end;
}

/// The same for so many groups of one or two digits with ":" between them.
size_t TimeAhead(std::string_view text, int groups) {
  size_t end = 0;
  for (int group = 0; group < groups; ++group) {
    if (group > 0 && !text.substr(end++).starts_with(':')) return 0;
    const size_t digits = DigitsAhead(text.substr(end), 2);
    if (digits == 0) return 0;
    end += digits;
  }
  return end;
}

template <class N>
std::vector<N> Numbers(std::string_view str, std::string_view separator) {
  std::vector<N> numbers;
  if (str.empty()) return numbers;
  for (const std::string_view part : Split(str, separator)) numbers.push_back(NumberIn<N>(part));
  return numbers;
}

std::string TimeStampText(int64_t timeStamp, std::string_view pattern) {
  return Clock::Main().ToLocal(DateUtil::BaseDate + TimeSpan{timeStamp}).Text(pattern);
}

}  // namespace

std::string StringUtils::ToItemNum(int64_t num) {
  return InUnits(num,
                 {{Num_HundredMillion, Num_HundredMillion, "亿", true}, {Num_HundredThousand, Num_TenThousand, "万"}});
}

std::string StringUtils::ToHurtNum(int64_t hurt) {
  return InUnits(hurt, {{Num_HundredMillion, Num_HundredMillion, "亿"}, {Num_TenMillion, Num_TenThousand, "万"}});
}

std::string StringUtils::GetMoneyStr(int64_t Money, bool IsShowComma) {
  if (IsShowComma) return Format("{0:#,##0}", Money);
  return InUnits(Money, {{Num_Billion, Num_HundredMillion, "亿"}, {Num_Million, Num_TenThousand, "万"}});
}

std::string StringUtils::GetNewMoneyStr(int64_t Money) {
  if (std::to_string(Money).size() > 9) return std::to_string(Money / Num_HundredMillion) + "亿";
  return GetMoneyStr(Money, true);
}

std::string StringUtils::GetMoneyNumStrEx(int64_t valueCount) {
  return InUnits(valueCount, {{Num_HundredMillion, Num_HundredMillion, "亿", true},
                              {Num_TenThousand, Num_TenThousand, "万", true}});
}

std::string StringUtils::GetMoneyNumStrEx1(int64_t valueCount) {
  return valueCount < Num_Million ? std::to_string(valueCount) : GetMoneyNumStrEx(valueCount);
}

std::optional<std::string> StringUtils::BigNumChang(int64_t valueCount) {
  if (valueCount < 0) return std::nullopt;
  if (valueCount >= Num_MaxBilion) return "9999万亿";
  return InUnits(valueCount, {{Num_TenThousandBillion, Num_ThousandBillion, "万亿", true},
                              {Num_Billion, Num_HundredMillion, "亿", true},
                              {Num_HundredThousand, Num_TenThousand, "万"}});
}

std::optional<std::string> StringUtils::BigNumForMoneyBar(int64_t valueCount) {
  if (valueCount < Num_Billion || valueCount >= Num_MaxBilion) return BigNumChang(valueCount);
  return InUnits(valueCount, {{Num_TenThousandBillion, Num_ThousandBillion, "万亿"}, {0, Num_HundredMillion, "亿"}});
}

std::optional<std::string> StringUtils::BigNumChang_V2(int64_t valueCount) {
  if (valueCount < 0 || valueCount >= Num_MaxBilion) return BigNumChang(valueCount);
  return InUnits(valueCount, {{Num_ThousandBillion, Num_ThousandBillion, "万亿", true},
                              {Num_HundredMillion, Num_HundredMillion, "亿", true},
                              {Num_TenThousand, Num_TenThousand, "万"}});
}

std::string StringUtils::PercentStr(int64_t now, int64_t need) {
  const std::string have = std::to_string(now);
  return (now < need ? ToColorText(have, ColorDef::COLOR_RED) : have) + "/" + std::to_string(need);
}

std::string StringUtils::NeedNumWithTotalNumGreen(int64_t needNum, int64_t totalNum) {
  const std::string total = ToItemNum(totalNum);
  return (totalNum < needNum ? StrToDefaultRed(total) : StrToDefaultGreen(total)) + "/" + ToItemNum(needNum);
}

std::string StringUtils::NeedNumWithTotalNumRed(int64_t needNum, int64_t totalNum) {
  const std::string total = ToItemNum(totalNum);
  return (totalNum < needNum ? StrToDefaultGreen(total) : StrToDefaultRed(total)) + "/" + ToItemNum(needNum);
}

std::string StringUtils::subTwoNum(int64_t curTime, int64_t maxTime) {
  const std::string left = std::to_string(std::max<int64_t>(maxTime - curTime, 0));
  return (left == "0" ? StrToDefaultRed(left) : StrToDefaultGreen(left)) + "/" + std::to_string(maxTime);
}

std::string StringUtils::ToChineseString(int val) {
  if (val < 0 || val > 99'999) return std::to_string(val);
  std::string text;
  for (const auto& [unit, name] : {std::pair(10'000, "万"), {1000, "千"}, {100, "百"}}) {
    if (const int digit = val / unit % 10) text += std::string(chineseDigits[digit]) + name;
  }
  const int tens = val / 10 % 10, ones = val % 10;
  if (tens > 1) text += chineseDigits[tens];
  if (tens > 0) text += "十";
  if (ones > 0 || text.empty()) text += chineseDigits[ones];
  return text;
}

std::string StringUtils::ToChineseNumber(int number) {
  // By the digits that follow.
  static constexpr const char* units[] = {"", "十", "百", "千", "万", "十", "百", "千", "亿", "十"};
  if (number < 0) return std::to_string(number);
  int64_t first = 1;  // what the first digit counts
  size_t follow = 0;
  for (; number / first >= 10; first *= 10) ++follow;

  const int digit = static_cast<int>(number / first), rest = static_cast<int>(number % first);
  std::string text = digit == 1 && follow == 1 ? "" : chineseDigits[digit];
  text += units[follow];
  // What several digits count together is said behind the last of them.
  if (follow > 4 && follow < 8 && rest < Num_TenThousand) text += "万";
  if (follow > 8 && rest < Num_HundredMillion) text += "亿";
  return rest == 0 ? text : text + ToChineseNumber(rest);
}

std::string StringUtils::ToRomeNumber(int num) {
  static constexpr const char* numbers[] = {"Ⅰ", "Ⅱ", "Ⅲ", "Ⅳ", "Ⅴ", "Ⅵ", "Ⅶ", "Ⅷ", "Ⅸ", "Ⅹ"};
  return num >= 1 && num <= 10 ? numbers[num - 1] : "？";
}

std::string StringUtils::toTimeString(int sec, bool showHour, bool showSecond) {
  return DateUtil::toTimeHaveHour(sec, showHour, showSecond);
}

std::string StringUtils::TimeToCountDownFormat(int time) {
  return Format("{0:00}:{1:00}", time / 60, time % 60);
}

std::string StringUtils::DateStringFromNow(int64_t timePast) {
  const TimeSpan past = TimeSpan::Of(timePast, 10'000);
  if (past.Days() > 0) return Clock::Main().ToLocal(Clock::Main().Utc() + TimeSpan{-past.ticks}).Text("yyyy-M-d");
  if (past.Hours() > 0) return Format("{0:00} 小时前", past.Hours());
  return Format("{0:00}:{1:00} 秒前", past.Minutes(), past.Seconds());
}

std::string StringUtils::DateStringFromNowArena(int64_t timePast) {
  const TimeSpan past = TimeSpan::Of(timePast, 10'000);
  if (past.Days() > 0) return Format("{0} 天前", past.Days());
  if (past.Hours() > 0) return Format("{0} 小时前", past.Hours());
  return past.Minutes() > 0 ? Format("{0} 分钟前", past.Minutes()) : "刚刚";
}

std::string StringUtils::TimeStampToDateTime(int64_t timeStamp) {
  return TimeStampText(timeStamp, "M月d日 HH:mm");
}

std::string StringUtils::TimeStampToDateTimeWithYear(int64_t timeStamp) {
  return TimeStampText(timeStamp, "yyyy年M月d日 HH:mm");
}

std::optional<std::string> StringUtils::GetTimeStrWithDelSecFromBack(std::string_view str, char splict,
                                                                     int backLength) {
  const std::vector<std::string_view> parts = Split(str, {&splict, 1});
  if (parts.size() != 2) return std::nullopt;
  const auto cut = [backLength](std::string_view part) {
    return Utf16Cut(part, 0, Utf16Length(part) - std::min(Utf16Length(part), static_cast<size_t>(backLength)));
  };
  return cut(parts[0]) + splict + cut(parts[1]);
}

std::string StringUtils::ReplaceTimeStr(std::string_view str, std::string_view time, bool withHour) {
  std::string text;
  for (size_t at = 0; at < str.size();) {
    const size_t length = TimeAhead(str.substr(at), withHour ? 3 : 2);
    text += length > 0 ? time : str.substr(at, 1);
    at += std::max<size_t>(length, 1);
  }
  return text;
}

std::string StringUtils::ReplaceNum(std::string_view str, int index, std::string_view value) {
  std::string text(str);
  for (size_t at = 0; at < str.size();) {
    const size_t length = NumberAhead(str.substr(at));
    if (length > 0 && index-- == 0) return text.replace(at, length, value);
    at += std::max<size_t>(length, 1);
  }
  return text;
}

std::string StringUtils::ReplaceNum(std::string_view str, std::span<const Value> values) {
  if (str.empty()) return "ERR:字符串为空";
  std::string text(str);
  for (size_t i = 0; i < values.size(); ++i) text = ReplaceNum(text, static_cast<int>(i), ToText(values[i]));
  return text;
}

std::string StringUtils::StrToDefaultGreen(std::string_view str, std::string_view color) {
  return Format("<color={0}>{1}</color>", color, str);
}

std::string StringUtils::StrToDefaultRed(std::string_view str, std::string_view color) {
  return StrToDefaultGreen(str, color);
}

std::string StringUtils::ToColorText(std::string_view oriStr, int color) {
  return StrToDefaultGreen(oriStr, Format("#{0:x}", color));
}

std::string StringUtils::ExpandToLength(std::string_view oriStr, int len, std::string_view withChar) {
  const size_t length = Utf16Length(oriStr), wanted = static_cast<size_t>(std::max(len, 0));
  std::string text = Utf16Cut(oriStr, 0, wanted);
  const std::string filling = Utf16Cut(withChar, 0, 1);
  for (size_t i = length; i < wanted; ++i) text += filling;
  return text;
}

int StringUtils::LengthOfUTF8(std::string_view str) {
  int width = 0;
  for (const char16_t c : ToUtf16(str)) width += c > 255 ? 2 : 1;
  return width;
}

std::vector<int> StringUtils::GetSplitIntAry(std::string_view str, std::string_view separator) {
  return Numbers<int>(str, separator);
}

std::vector<float> StringUtils::GetSplitFloatAry(std::string_view str, std::string_view separator) {
  return Numbers<float>(str, separator);
}

std::vector<Vec3> StringUtils::ToVector3Array(std::string_view str, char sperator) {
  std::vector<Vec3> vectors;
  if (str.empty()) return vectors;
  for (const std::string_view part : Split(str, {&sperator, 1})) vectors.push_back(MathUtil::ToVector3(part));
  return vectors;
}

std::string StringUtils::DecryptString(std::span<const uint8_t> temp, int decryptKey) {
  std::string text(AsText(temp));
  for (char& c : text) c = static_cast<char>(c ^ decryptKey);
  return ToUtf8(ToUtf16(text));
}

void StringUtils::copyDirectory(const std::string& sourceDirectory, const std::string& destDirectory) {
  FileUtil::copyDirectory(sourceDirectory, destDirectory);
}

void StringUtils::copyFile(const std::string& sourceDirectory, const std::string& destDirectory) {
  FileUtil::copyFile(sourceDirectory, destDirectory);
}

}  // namespace velmora
