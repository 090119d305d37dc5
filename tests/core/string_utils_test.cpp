/*
 * Fixes the exact texts that StringUtils produces for amounts, numerals, times and lists, with
 * tables that run one input through several similar functions. The functions differ in where they
 * switch to a larger unit and in whether they cut or round, so the rows sit on both sides of those
 * switches. Tests of relative times hold the main clock at a fixed moment first, because their
 * results depend on it.
 */
#include "core/string_utils.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <limits>

#include "base/bytes.h"
#include "base/clock.h"

namespace velmora {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using S = StringUtils;

TEST(StringUtilsTest, LargeNumbers) {
  // 万 is 10,000 and 亿 is 100,000,000. Texts with decimals are rounded and those without are cut:
  // 987,654,321 gives 9.88亿 but 9亿. The unit is chosen before rounding, so 99,999,999 becomes
  // 10000.00万 and not 1.00亿.
  const struct {
    int64_t number;
    const char *item, *hurt, *money, *newMoney, *moneyEx, *moneyEx1;
  } cases[] = {
      {-123, "-123", "-123", "-123", "-123", "-123", "-123"},
      {9999, "9999", "9999", "9999", "9,999", "9999", "9999"},
      {10'050, "10050", "10050", "10050", "10,050", "1.01万", "10050"},
      {99'999, "99999", "99999", "99999", "99,999", "10.00万", "99999"},
      {100'000, "10万", "100000", "100000", "100,000", "10.00万", "100000"},
      {1'000'000, "100万", "1000000", "100万", "1,000,000", "100.00万", "100.00万"},
      {99'999'999, "9999万", "9999万", "9999万", "99,999,999", "10000.00万", "10000.00万"},
      {100'500'000, "1.01亿", "1亿", "10050万", "100,500,000", "1.01亿", "1.01亿"},
      {987'654'321, "9.88亿", "9亿", "98765万", "987,654,321", "9.88亿", "9.88亿"},
      {INT64_MAX, "92233720368.55亿", "92233720368亿", "92233720368亿", "92233720368亿", "92233720368.55亿",
       "92233720368.55亿"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(S::ToItemNum(c.number), c.item);
    EXPECT_EQ(S::ToHurtNum(c.number), c.hurt);
    EXPECT_EQ(S::GetMoneyStr(c.number), c.money);
    EXPECT_EQ(S::GetNewMoneyStr(c.number), c.newMoney);
    EXPECT_EQ(S::GetMoneyNumStrEx(c.number), c.moneyEx);
    EXPECT_EQ(S::GetMoneyNumStrEx1(c.number), c.moneyEx1);
  }
  // With the flag set, the amount is grouped in thousands instead of being shortened to 765万.
  EXPECT_EQ(S::GetMoneyStr(7'654'321, true), "7,654,321");
  EXPECT_EQ(S::GetMoneyStr(-123'456, true), "-123,456");
}

TEST(StringUtilsTest, VeryLargeNumbers) {
  // The first two functions keep five digits before they change unit, so 99,999 stays plain, while
  // the third already shortens it to 9万. Just under a billion the third rounds 9.99999999亿 up to
  // 10.00亿.
  const struct {
    int64_t number;
    const char *text, *moneyBar, *second;
  } cases[] = {
      {0, "0", "0", "0"},
      {10'000, "10000", "10000", "1万"},
      {99'999, "99999", "99999", "9万"},
      {999'999'999, "99999万", "99999万", "10.00亿"},
      {1'000'000'000, "10.00亿", "10亿", "10.00亿"},
      {1'000'000'000'000, "10000.00亿", "10000亿", "1.00万亿"},
      {10'000'000'000'000, "10.00万亿", "10万亿", "10.00万亿"},
      {9'999'000'000'000'000, "9999万亿", "9999万亿", "9999万亿"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(S::BigNumChang(c.number), c.text);
    EXPECT_EQ(S::BigNumForMoneyBar(c.number), c.moneyBar);
    EXPECT_EQ(S::BigNumChang_V2(c.number), c.second);
  }
  // Negative amounts have no text here, unlike in the functions above, which print them.
  EXPECT_EQ(S::BigNumChang(-5), std::nullopt);
  EXPECT_EQ(S::BigNumForMoneyBar(-5), std::nullopt);
  EXPECT_EQ(S::BigNumChang_V2(-5), std::nullopt);
}

TEST(StringUtilsTest, ColouredCounts) {
  EXPECT_EQ(S::PercentStr(3, 5), "<color=#ff4545>3</color>/5");
  EXPECT_EQ(S::PercentStr(5, 5), "5/5");
  EXPECT_EQ(S::ToColorText("{0}", ColorDef::COLOR_BLUE_REAL), "<color=#ff00>{0}</color>");
  // The amount owned comes second in the call but first in the text, and it is shortened like an
  // item count.
  EXPECT_EQ(S::NeedNumWithTotalNumGreen(5, 100'000), "<color=#48FF1EFF>10万</color>/5");
  EXPECT_EQ(S::NeedNumWithTotalNumRed(5, 3), "<color=#48FF1EFF>3</color>/5");
  // The count shown stops at 0 when the first number is the larger one.
  EXPECT_EQ(S::subTwoNum(7, 5), "<color=#D50C0BFF>0</color>/5");
}

TEST(StringUtilsTest, Numerals) {
  // The simple form turns to digits from 100,000 on, while the spoken form goes on in groups of
  // four digits: 1,234,567 is 123 万 and 4567. A leading 一 is left out for 10 and 15 but kept in
  // 一十万, and negative numbers stay digits in both.
  const struct {
    int number;
    const char *simple, *spoken;
  } cases[] = {
      {0, "零", "零"},
      {1, "一", "一"},
      {10, "十", "十"},
      {15, "十五", "十五"},
      {20, "二十", "二十"},
      {100, "一百", "一百"},
      {105, "一百五", "一百五"},
      {305, "三百五", "三百五"},
      {1234, "一千二百三十四", "一千二百三十四"},
      {20'000, "二万", "二万"},
      {99'999, "九万九千九百九十九", "九万九千九百九十九"},
      {100'000, "100000", "一十万"},
      {123'000, "123000", "一十二万三千"},
      {1'234'567, "1234567", "一百二十三万四千五百六十七"},
      {10'000'000, "10000000", "一千万"},
      {2'000'000'001, "2000000001", "二十亿一"},
      {-5, "-5", "-5"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(S::ToChineseString(c.number), c.simple);
    EXPECT_EQ(S::ToChineseNumber(c.number), c.spoken);
  }
  // 0 and 11 have no numeral and yield a question mark each.
  EXPECT_EQ(S::ToRomeNumber(4) + S::ToRomeNumber(0) + S::ToRomeNumber(11), "Ⅳ？？");
}

TEST(StringUtilsTest, TimesAgo) {
  Clock::Main().Hold(DateTime::Of(2024, 3, 1, 1), 8 * 60);
  constexpr int64_t minute = 60'000, hour = 60 * minute, day = 24 * hour;
  // 2024 is a leap year, so two days before 1 March is 28 February.
  EXPECT_EQ(S::DateStringFromNow(2 * day), "2024-2-28");
  EXPECT_EQ(S::DateStringFromNow(5 * hour), "05 小时前");
  EXPECT_EQ(S::DateStringFromNow(5 * minute + 7000), "05:07 秒前");
  // An age reaching back before the calendar stops at its first day; a stamp that is too large
  // stops at its last minute.
  EXPECT_EQ(S::DateStringFromNow(std::numeric_limits<int64_t>::max()), "0001-1-1");
  EXPECT_EQ(S::TimeStampToDateTimeWithYear(std::numeric_limits<int64_t>::max()), "9999年12月31日 23:59");
  EXPECT_EQ(S::DateStringFromNowArena(day), "1 天前");
  EXPECT_EQ(S::DateStringFromNowArena(3 * minute), "3 分钟前");
  EXPECT_EQ(S::DateStringFromNowArena(59'999), "刚刚");
  EXPECT_EQ(S::TimeStampToDateTime(0), "1月1日 08:00");
  // The ages above are in milliseconds, but this stamp counts units of 100 nanoseconds:
  // 864,000,000,000 of them are 86,400 seconds, or one day. The hour is 8 because of the clock's
  // offset of 480 minutes.
  EXPECT_EQ(S::TimeStampToDateTimeWithYear(864'000'000'000), "1970年1月2日 08:00");
  // Minutes do not roll over into hours.
  EXPECT_EQ(S::TimeToCountDownFormat(5400), "90:00");
}

TEST(StringUtilsTest, PartsOfTexts) {
  EXPECT_EQ(S::GetTimeStrWithDelSecFromBack("10:00:00-12:30:00"), "10:00-12:30");
  EXPECT_EQ(S::GetTimeStrWithDelSecFromBack("10:00:00"), std::nullopt);
  // Each side of the dash loses everything from its last colon on; a side without a colon ends up
  // empty.
  EXPECT_EQ(S::GetTimeStrWithDelSecFromBack("1-万:30"), "-万");
  // A part of a time has at most two digits, so the match in 123:45:67:8 starts at 23 and leaves
  // the 1 and the :8 behind.
  EXPECT_EQ(S::ReplaceTimeStr("ab 1:02:03, 123:45:67:8", "T"), "ab T, 1T:8");
  EXPECT_EQ(S::ReplaceTimeStr("8:00-9:5:", "T", false), "T-T:");
  // Numbers are counted from 0, and a sign belongs to its number: +10 is number 0 and -5 is number
  // 1.
  EXPECT_EQ(S::ReplaceNum("攻+10%,防-5", 1, "X"), "攻+10%,防X");
  EXPECT_EQ(S::ReplaceNum("1.5 and 2.", 1, "X"), "1.5 and X");
  EXPECT_EQ(S::ReplaceNum("none", 0, "X"), "none");
  const Value values[] = {Value(7), Value("x")};
  // Values replace the numbers in turn; numbers beyond the last value stay.
  EXPECT_EQ(S::ReplaceNum("1/2/3", values), "7/x/3");
  EXPECT_EQ(S::ReplaceNum("", values), "ERR:字符串为空");

  // Only the first character of the padding text is repeated.
  EXPECT_EQ(S::ExpandToLength("ab", 4, "xyz"), "abxx");
  EXPECT_EQ(S::ExpandToLength("abcdef", 3), "abc");
  EXPECT_EQ(S::ExpandToLength("万", 3) + S::ExpandToLength("ab", -1), "万  ");
  // The result is neither the 7 bytes nor the 4 characters of this text.
  EXPECT_EQ(S::LengthOfUTF8("ab中é"), 5);
  EXPECT_EQ(S::StrCat("a", 1, 2.5f, true), "a12.5True");
}

TEST(StringUtilsTest, Lists) {
  EXPECT_THAT(S::GetSplitIntAry("1,2;-3", ",;"), ElementsAre(1, 2, -3));
  EXPECT_THAT(S::GetSplitFloatAry("", ","), IsEmpty());
  // An empty text is an empty list, but an empty part between separators is an error.
  EXPECT_THROW(S::GetSplitIntAry("1,,2", ","), BadFormat);
  EXPECT_THAT(S::ToVector3Array("1,2,3|4,5"), ElementsAre(Vec3(1, 2, 3), Vec3()));
  // Just the low byte of the key is applied, so 0x107 works as 7. The byte 0xFF is not valid UTF-8
  // and becomes the replacement character.
  EXPECT_EQ(S::DecryptString(Bytes{'a' ^ 7, 'b' ^ 7, 0xFF ^ 7}, 0x107), "ab\uFFFD");
}

}  // namespace
}  // namespace velmora
