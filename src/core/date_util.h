#pragma once

#include <cstdint>
#include <string>

#include "base/clock.h"

namespace velmora {

enum class TimeStyle { CommonStyle = 0, ServerwantedStyleA = 1, ServerwantedStyleB = 2, FreeDayJiesuan = 3 };

/// Dates as milliseconds since 1970, and the many ways in which screens write how long something takes.
struct DateUtil {
  static const DateTime BaseDate;  // the start of 1970, in no zone
  static constexpr int SecPreMin = 60, MinPreHour = 60, HourPreDay = 24;

  /// Local time of a moment in UTC; its milliseconds are dropped.
  static DateTime ToDateTime(int64_t miliseconds);
  // Back without a change of zone: whole seconds, and whole milliseconds.
  static int64_t ToLong(DateTime time);
  static int64_t MToLong(DateTime time);
  /// At least 1.
  static int64_t MsecToHour(int64_t msec);
  static bool IsNextWeek(int startDay, int passDay) { return startDay + passDay - 1 > 7; }

  // Of seconds.
  /// "01:02:05" and, below an hour, "02:05"; or with units, as the style has it.
  static std::string toTime(int sec, bool showHour = true, bool showSecond = true,
                            TimeStyle style = TimeStyle::CommonStyle);
  /// "00:02:05": the hours stand there even when they are 0. Without seconds it ends with ":".
  static std::string toTimeHaveHour(int sec, bool showHour = true, bool showSecond = true,
                                    TimeStyle style = TimeStyle::CommonStyle);
  static std::string SecToStr(int sec);               // 1天2小时0分钟
  static std::string SecToExpandStr(int sec);         // 1天2小时0分钟5秒
  static std::string SecToMinutesStr(int sec);        // 1天2小时, or coloured minutes
  static std::string SecToMinutesStrV2(int sec);      // 1天2小时3分钟
  static std::string SecToMinutesStrV3(int64_t sec);  // 2天前: the largest unit alone
  static std::string SecToMinutesStrV4(int sec);      // 1天, or 2小时3分钟
  static std::string SecToMinutesStrV5(int sec);      // 1天, or 2时3分5秒
  static std::string SecToMinutesStrV6(int sec);      // 1天, or 2时3分
  static std::string ToTimeStringWithColor(int sec, int greenSec = 600, int yellowSec = 300);

  // Of milliseconds, or of a span. From a day on the short forms are empty.
  /// One unit, rounded up.
  static std::string ToUpTimeString(int64_t val, bool isChinese = false);
  /// One unit, rounded down; or a clock text.
  static std::string ToTimeString(int64_t val, bool IsShowColon = false);
  static std::string ToTimeString(TimeSpan val, bool IsShowColon = false);
};

}  // namespace velmora
