/*
 * Converts between DateTime and milliseconds since 1970, and writes durations as text for screens.
 * Texts with units are joined from Part, which leaves out a unit whose count is too small, so the
 * variants differ mainly in which units they join and which zeros they keep. Clock texts come from
 * ClockText, where the caller chooses the fields, or from ColonText, which decides about the hours
 * itself.
 */
#include "core/date_util.h"

#include "base/text/format.h"

namespace velmora {

namespace {

TimeSpan Span(int64_t seconds) {
  // Ten million ticks make a second, which is why MToLong divides by ten thousand to get
  // milliseconds.
  return TimeSpan::Of(seconds, 10'000'000);
}

/// "5分钟"; nothing for a count below `least`.
std::string Part(int count, const char* unit, int least = 1) {
  // With a least of 0 a zero count is still written, as in "0分钟".
  return count < least ? "" : std::to_string(count) + unit;
}

std::string ClockText(int sec, bool showHour, bool showSecond) {
  // Hours aren't wrapped at a day: 90000 seconds give "25:00:00".
  std::string text = showHour ? Format("{0:00}:", sec / 3600) : "";
  text += Format("{0:00}:", sec / 60 % 60);
  return showSecond ? text + Format("{0:00}", sec % 60) : text;
}

/// With the hours only when there are some.
std::string ColonText(int64_t hours, int64_t minutes, int64_t seconds) {
  return (hours > 0 ? Format("{0:00}:", hours) : "") + Format("{0:00}:{1:00}", minutes, seconds);
}

}  // namespace

const DateTime DateUtil::BaseDate = DateTime::Of(1970, 1, 1);

DateTime DateUtil::ToDateTime(int64_t miliseconds) {
  return Clock::Main().ToLocal(BaseDate + Span(miliseconds / 1000));
}

int64_t DateUtil::ToLong(DateTime time) {
  // Division and multiplication cut the milliseconds off: 1999 becomes 1000.
  return MToLong(time) / 1000 * 1000;
}

int64_t DateUtil::MToLong(DateTime time) {
  return (time - BaseDate).ticks / 10'000;
}

int64_t DateUtil::MsecToHour(int64_t msec) {
  // Below an hour, 0 included, the answer is 1; above, it rounds down, so 7,199,999 is still 1.
  return msec < 3'600'000 ? 1 : msec / 3'600'000;
}

std::string DateUtil::toTime(int sec, bool showHour, bool showSecond, TimeStyle style) {
  if (style == TimeStyle::CommonStyle) return ClockText(sec, showHour && sec >= 3600, showSecond);
  if (style > TimeStyle::FreeDayJiesuan) return {};

  int hours = sec / 3600, minutes = sec / 60 % 60;
  if (style == TimeStyle::ServerwantedStyleA) {
    // This style shows no zero minutes for a started minute, and a bare hour as minutes. Without
    // seconds, 30 gives "1分钟", 3630 gives "60分钟" and 7200 gives "2小时".
    if (sec > 0 && sec < 60) minutes = 1;
    if (hours == 1 && minutes == 0) {
      hours = 0;
      minutes = 60;
    }
  }
  std::string text = showHour ? Part(hours, "小时") : "";
  // This style keeps minutes beside hours; the others drop them once there is an hour. Without
  // seconds, 3725 gives "1小时2分钟" here and "1小时" there.
  if (style == TimeStyle::FreeDayJiesuan) {
    text += Part(minutes, "分钟");
  } else if (hours == 0) {
    text += Part(minutes, "分钟", 0);
  }
  return showSecond ? text + std::to_string(sec % 60) + "秒" : text;
}

std::string DateUtil::toTimeHaveHour(int sec, bool showHour, bool showSecond, TimeStyle) {
  return ClockText(sec, showHour, showSecond);
}

std::string DateUtil::SecToStr(int sec) {
  const TimeSpan span = Span(sec);
  return Part(span.Days(), "天") + Part(span.Hours(), "小时") + std::to_string(span.Minutes()) + "分钟";
}

std::string DateUtil::SecToExpandStr(int sec) {
  return SecToStr(sec) + std::to_string(Span(sec).Seconds()) + "秒";
}

std::string DateUtil::SecToMinutesStr(int sec) {
  // Under a minute still counts as 1. From an hour on the minutes are dropped: 3725 gives "1小时".
  if (sec < 3600) return Format("<color=#D50C0BFF>{0}分钟</color>", sec < 60 ? 1 : sec / 60);
  return Part(Span(sec).Days(), "天") + Part(Span(sec).Hours(), "小时");
}

std::string DateUtil::SecToMinutesStrV2(int sec) {
  const TimeSpan span = Span(sec);
  return Part(span.Days(), "天") + Part(span.Hours(), "小时") + Part(span.Minutes(), "分钟", 0);
}

std::string DateUtil::SecToMinutesStrV3(int64_t sec) {
  if (sec < 0) return "时间差" + std::to_string(sec);
  const TimeSpan span = Span(sec);
  // A month is taken as 30 days, rounded down: 65 days give "2个月前".
  if (span.Days() >= 30) return Part(span.Days() / 30, "个月前");
  if (span.Days() > 0) return Part(span.Days(), "天前");
  if (span.Hours() > 0) return Part(span.Hours(), "小时前");
  // The floor of 1 keeps the text from being empty in the first minute.
  return Part(std::max(span.Minutes(), 1), "分钟前");
}

std::string DateUtil::SecToMinutesStrV4(int sec) {
  const TimeSpan span = Span(sec);
  if (span.Days() > 0) return Part(span.Days(), "天");
  return Part(span.Hours(), "小时") + Part(span.Minutes(), "分钟", 0);
}

std::string DateUtil::SecToMinutesStrV5(int sec) {
  const TimeSpan span = Span(sec);
  // Seconds follow below a day, even when 0: 7385 gives "2时3分5秒", while 86405 gives "1天".
  return SecToMinutesStrV6(sec) + (span.Days() > 0 ? "" : Part(span.Seconds(), "秒", 0));
}

std::string DateUtil::SecToMinutesStrV6(int sec) {
  const TimeSpan span = Span(sec);
  if (span.Days() > 0) return Part(span.Days(), "天");
  return Part(span.Hours(), "时") + Part(span.Minutes(), "分", 0);
}

std::string DateUtil::ToTimeStringWithColor(int sec, int greenSec, int yellowSec) {
  // With the defaults, 600 is green, 599 down to 300 yellow, and 299 red.
  const char* colour = sec >= greenSec ? "#48FF1EFF" : sec < yellowSec ? "#D50C0BFF" : "yellow";
  return Format("<color={0}>{1}</color>", colour, ColonText(sec / 3600, sec / 60 % 60, sec % 60));
}

std::string DateUtil::ToUpTimeString(int64_t val, bool isChinese) {
  const auto up = [val, isChinese](int64_t unit, const char* chinese, const char* letter) {
    // Adding unit - 1 before dividing rounds up: 61,000 gives "2m". The unit is chosen before
    // rounding, so 59,001 gives "60s", not "1m".
    return std::to_string((val + unit - 1) / unit) + (isChinese ? chinese : letter);
  };
  if (val <= 0 || val >= 86'400'000) return {};
  if (val < 60'000) return up(1000, "秒", "s");
  if (val < 3'600'000) return up(60'000, "分", "m");
  return up(3'600'000, "小时", "h");
}

std::string DateUtil::ToTimeString(int64_t val, bool IsShowColon) {
  // Decided before the limits below, so the clock text also works from a day on: 90,000,000 gives
  // "25:00:00".
  if (IsShowColon) return ColonText(val / 3'600'000, val / 60'000 % 60, val / 1000 % 60);
  if (val < 1000) return Format("{0:f1}s", static_cast<double>(val) / 1000);
  if (val < 60'000) return std::to_string(val / 1000) + "s";
  if (val < 3'600'000) return std::to_string(val / 60'000) + "m";
  return val < 86'400'000 ? std::to_string(val / 3'600'000) + "h" : "";
}

std::string DateUtil::ToTimeString(TimeSpan val, bool IsShowColon) {
  if (IsShowColon) return ColonText(val.Hours(), val.Minutes(), val.Seconds());
  // Ticks become milliseconds, and the overload above picks the unit.
  return ToTimeString(val.ticks / 10'000);
}

}  // namespace velmora
