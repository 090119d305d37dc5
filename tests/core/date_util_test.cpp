#include "core/date_util.h"

#include <gtest/gtest.h>

namespace velmora {
namespace {

using Dates = DateUtil;

TEST(DateUtilTest, Conversions) {
  Clock::Main().Hold(DateTime::Of(2024, 5, 1), 8 * 60);
  EXPECT_EQ(Dates::ToDateTime(1999), DateTime::Of(1970, 1, 1, 8, 0, 1));
  EXPECT_EQ(Dates::ToLong(Dates::ToDateTime(0)), 8 * 3'600'000) << "no zone is taken back";
  const DateTime time = DateTime::Of(1970, 1, 1, 0, 0, 2, 345);
  EXPECT_EQ(Dates::ToLong(time), 2000);
  EXPECT_EQ(Dates::MToLong(time), 2345);
  EXPECT_EQ(Dates::MsecToHour(5), 1);
  EXPECT_EQ(Dates::MsecToHour(7'300'000), 2);
  EXPECT_TRUE(Dates::IsNextWeek(5, 4));
  EXPECT_FALSE(Dates::IsNextWeek(5, 3));
}

TEST(DateUtilTest, ClockTexts) {
  const struct {
    int sec;
    bool hour, second;
    const char *text, *withHour;
  } cases[] = {
      {59, true, true, "00:59", "00:00:59"},           {3725, true, true, "01:02:05", "01:02:05"},
      {3725, false, true, "02:05", "02:05"},           {3725, true, false, "01:02:", "01:02:"},
      {360'000, true, true, "100:00:00", "100:00:00"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Dates::toTime(c.sec, c.hour, c.second), c.text);
    EXPECT_EQ(Dates::toTimeHaveHour(c.sec, c.hour, c.second), c.withHour);
  }
  EXPECT_EQ(Dates::ToTimeStringWithColor(600), "<color=#48FF1EFF>10:00</color>");
  EXPECT_EQ(Dates::ToTimeStringWithColor(400), "<color=yellow>06:40</color>");
  EXPECT_EQ(Dates::ToTimeStringWithColor(3725, 9999, 5000), "<color=#D50C0BFF>01:02:05</color>");
}

TEST(DateUtilTest, Styles) {
  using enum TimeStyle;
  const struct {
    int sec;
    bool second;
    const char *a, *b, *free;
  } cases[] = {
      {0, true, "0分钟0秒", "0分钟0秒", "0秒"},  {30, true, "1分钟30秒", "0分钟30秒", "30秒"},
      {3600, false, "60分钟", "1小时", "1小时"}, {5400, false, "1小时", "1小时", "1小时30分钟"},
      {7200, false, "2小时", "2小时", "2小时"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Dates::toTime(c.sec, true, c.second, ServerwantedStyleA), c.a) << c.sec;
    EXPECT_EQ(Dates::toTime(c.sec, true, c.second, ServerwantedStyleB), c.b) << c.sec;
    EXPECT_EQ(Dates::toTime(c.sec, true, c.second, FreeDayJiesuan), c.free) << c.sec;
  }
  EXPECT_EQ(Dates::toTime(5, true, true, static_cast<TimeStyle>(9)), "");
}

TEST(DateUtilTest, SpansInUnits) {
  const struct {
    int sec;
    const char *str, *expand, *minutes, *v2, *v3, *v4, *v5, *v6;
  } cases[] = {
      {30, "0分钟", "0分钟30秒", "<color=#D50C0BFF>1分钟</color>", "0分钟", "1分钟前", "0分钟", "0分30秒", "0分"},
      {7265, "2小时1分钟", "2小时1分钟5秒", "2小时", "2小时1分钟", "2小时前", "2小时1分钟", "2时1分5秒", "2时1分"},
      {93'600, "1天2小时0分钟", "1天2小时0分钟0秒", "1天2小时", "1天2小时0分钟", "1天前", "1天", "1天", "1天"},
      {2'592'000, "30天0分钟", "30天0分钟0秒", "30天", "30天0分钟", "1个月前", "30天", "30天", "30天"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Dates::SecToStr(c.sec), c.str);
    EXPECT_EQ(Dates::SecToExpandStr(c.sec), c.expand);
    EXPECT_EQ(Dates::SecToMinutesStr(c.sec), c.minutes);
    EXPECT_EQ(Dates::SecToMinutesStrV2(c.sec), c.v2);
    EXPECT_EQ(Dates::SecToMinutesStrV3(c.sec), c.v3);
    EXPECT_EQ(Dates::SecToMinutesStrV4(c.sec), c.v4);
    EXPECT_EQ(Dates::SecToMinutesStrV5(c.sec), c.v5);
    EXPECT_EQ(Dates::SecToMinutesStrV6(c.sec), c.v6);
  }
  EXPECT_EQ(Dates::SecToMinutesStrV3(-90), "时间差-90");
}

TEST(DateUtilTest, ShortForms) {
  const struct {
    int64_t msec;
    const char *up, *chinese, *down, *colons;
  } cases[] = {
      {0, "", "", "0.0s", "00:00"},
      {250, "1s", "1秒", "0.3s", "00:00"},
      {1001, "2s", "2秒", "1s", "00:01"},
      {59'999, "60s", "60秒", "59s", "00:59"},
      {61'000, "2m", "2分", "1m", "01:01"},
      {5'400'000, "2h", "2小时", "1h", "01:30:00"},
      {86'399'999, "24h", "24小时", "23h", "23:59:59"},
      {90'000'000, "", "", "", "25:00:00"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Dates::ToUpTimeString(c.msec), c.up) << c.msec;
    EXPECT_EQ(Dates::ToUpTimeString(c.msec, true), c.chinese) << c.msec;
    EXPECT_EQ(Dates::ToTimeString(c.msec), c.down) << c.msec;
    EXPECT_EQ(Dates::ToTimeString(c.msec, true), c.colons) << c.msec;
    EXPECT_EQ(Dates::ToTimeString(TimeSpan{c.msec * 10'000}), c.down) << c.msec;
  }
  EXPECT_EQ(Dates::ToTimeString(TimeSpan::OfSeconds(25 * 3600), true), "01:00:00") << "a span shows no days";
}

}  // namespace
}  // namespace velmora
