/*
 * Checks the text helpers: formatting and number pictures, parsing, splitting, UTF-16 units, and
 * dates with their clock. Two ways of failing are kept apart: Format and NumberIn throw BadFormat,
 * while the Parse functions return an empty result. The expected texts fix details such as
 * rounding, signs and padding, so a change in one of them shows here first.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/clock.h"
#include "base/text/format.h"
#include "base/text/split.h"
#include "base/text/utf16.h"

namespace velmora {
namespace {

using testing::ElementsAre;

TEST(FormatTest, FillsPlaceholders) {
  EXPECT_EQ(Format("{1}-{0}{{}}", 5, "a"), "a-5{}");
  // A positive width pads on the left, a negative one on the right. 万 counts as one character, not
  // as its three UTF-8 bytes.
  EXPECT_EQ(Format("[{0,4}|{0,-4}|{1,3}]", 7, "万"), "[   7|7   |  万]");
  EXPECT_EQ(Format("{0} {1} {2} {3}", true, 2.5f, int64_t{1} << 40, Value()), "True 2.5 1099511627776 ");
  EXPECT_EQ(Format("{0:yyyy-MM-dd}", DateTime::Of(2024, 3, 7)), "2024-03-07");
  for (const char* bad : {"{1}", "{", "}", "{0", "{a}", "{-1}", "{0:E3}", "{0:C0}", "{0:0.0.0}", "{0,9999999}"}) {
    EXPECT_THROW(Format(bad, 5), BadFormat) << bad;
  }
}

TEST(FormatTest, NumberPictures) {
  // 1.005 is stored slightly below its written value, so rounding the stored number would give
  // 1.00. The pictures round the decimal digits instead, halves away from zero, and a result of
  // zero loses its minus.
  const struct {
    double number;
    const char* picture;
    const char* text;
  } cases[] = {
      {1.005, "0.00", "1.01"},
      {-1.005, "F2", "-1.01"},
      {2.5, "0", "3"},
      {0.125, "0.##", "0.13"},
      {3, "0.##", "3"},
      {0.004, "0.##MB", "0MB"},
      {-0.004, "0.00", "0.00"},
      {5, "00", "05"},
      {9.999, "0.00", "10.00"},
      {0.996, "#.##", "1"},
      {0.5, "#.##", ".5"},
      {1234567.5, "#,##0.0", "1,234,567.5"},
      {1e20, "0", "100000000000000000000"},
  };
  for (const auto& c : cases) EXPECT_EQ(NumberText(c.number, c.picture), c.text) << c.number << " as " << c.picture;
  EXPECT_EQ(Format("{0:N0} {0:N} {1:P0} {1:P1} {1:0.#%}", 1234567, 0.125), "1,234,567 1,234,567.00 13% 12.5% 12.5%");
  // Negative numbers appear in hex as 32-bit two's complement. In D3 the sign doesn't count among
  // the three digits.
  EXPECT_EQ(Format("{0:x2}{1:X4}{2:x}{3:D3}", 10, 255, -1, -7), "0a00FFffffffff-007");
  EXPECT_EQ(Format("{0:0.00}", 1.005f), "1.01") << "a float's own seven digits";
}

TEST(FormatTest, ShowsTheDigitsThatANumberHas) {
  EXPECT_EQ(ToText(Value(0.1f)), "0.1");
  // The sum is really 0.30000000000000004; fewer digits are shown than the double could give.
  EXPECT_EQ(ToText(Value(0.1 + 0.2)), "0.3");
  EXPECT_EQ(ToText(Value(1.f / 3)), "0.3333333");
  EXPECT_EQ(ToText(Value(1e10f)), "1E+10");
  EXPECT_EQ(ToText(Value(-0.f)), "0");
  // Halves go to the even neighbour here: 0.125 becomes 0.12, where the picture 0.## makes it
  // 0.13.
  EXPECT_EQ(RoundEven(2.5), 2);
  EXPECT_EQ(RoundEven(0.125, 2), 0.12);
}

TEST(FormatTest, ParsesWholeTextsOnly) {
  EXPECT_EQ(ParseInt("-2147483648"), INT32_MIN);
  EXPECT_EQ(ParseInt("+7"), 7);
  EXPECT_EQ(ParseLong("9223372036854775807"), INT64_MAX);
  EXPECT_EQ(ParseFloat("-1.5e2"), -150.f);
  // 2147483648 is one more than an int32 holds, and it fails instead of wrapping round.
  for (const char* bad : {"", " 1", "1 ", "+-1", "--1", "2147483648", "1.0", "0x1", "1a"})
    EXPECT_FALSE(ParseInt(bad)) << bad;
  for (const char* bad : {"", "inf", "nan", "1,5", "1e999", "0x1p3"}) EXPECT_FALSE(ParseFloat(bad)) << bad;
}

TEST(SplitTest, KeepsEmptyPieces) {
  EXPECT_THAT(Split("a||b|", "|"), ElementsAre("a", "", "b", ""));
  // Each character of the second argument separates by itself; it is not one long separator.
  EXPECT_THAT(Split("1,2;3", ",;"), ElementsAre("1", "2", "3"));
  EXPECT_THAT(Split("", ","), ElementsAre(""));
  EXPECT_EQ(Trim("\t a b\r\n"), "a b");
  EXPECT_EQ(Trim(" \n"), "");
  EXPECT_EQ(LowerCase("Ab万Z") + UpperCase("Ab万z"), "ab万zAB万Z");
}

TEST(SplitTest, NumbersMayHaveBlanksAroundThem) {
  EXPECT_EQ(NumberIn<float>(" 1.5 "), 1.5f);
  EXPECT_EQ(NumberIn<int32_t>("-7\r"), -7);
  for (const char* bad : {"", "1 2", "1.5", "x"}) EXPECT_THROW(NumberIn<int32_t>(bad), BadFormat) << bad;
}

TEST(Utf16Test, CountsAndCutsInUnits) {
  // The units are a, 万, two for the emoji, and b, so the emoji takes offsets 2 and 3.
  const std::string text = "a万😀b";
  EXPECT_EQ(Utf16Length(text), 5u);
  EXPECT_EQ(ToUtf8(ToUtf16(text)), text);
  EXPECT_EQ(Utf16Cut(text, 1, 3), "万😀");
  EXPECT_EQ(Utf16Cut(text, 1, 2), "万") << "half a pair is left out";
  // Offset 3 is the emoji's second half, which is dropped. A count beyond the end is cut short,
  // and a start beyond it gives an empty text.
  EXPECT_EQ(Utf16Cut(text, 3, 9), "b");
  EXPECT_EQ(Utf16Cut(text, 3, std::string::npos), "b");
  EXPECT_EQ(Utf16Cut(text, 9, 1), "");
}

TEST(Utf16Test, BrokenBytesAndHalvesBecomeReplacements) {
  EXPECT_EQ(ToUtf16("a\xff"), u"a\uFFFD");
  // Every byte that can't be read gets a replacement of its own, hence two here.
  EXPECT_EQ(ToUtf16("\xe4\xb8"), u"\uFFFD\uFFFD") << "cut off";
  EXPECT_EQ(ToUtf16("\xc0\xaf"), u"\uFFFD\uFFFD") << "a longer form than needed";
  EXPECT_EQ(ToUtf16("\xed\xa0\x80").front(), u'\uFFFD') << "half a pair";
  EXPECT_EQ(ToUtf8(std::u16string_view(u"\xD800z", 2)), "\uFFFDz");
}

TEST(DateTimeTest, TextAndParse) {
  const DateTime date = DateTime::Of(2024, 3, 7, 14, 5, 9, 123);
  EXPECT_EQ(date.Text("yyyy/MM/dd-HH:mm:ss:fff"), "2024/03/07-14:05:09:123");
  // The single h runs on twelve hours, so 14 gives 2. The percent sign lets H stand alone and
  // doesn't show up in the text.
  EXPECT_EQ(date.Text("yyyy年M月d日 h:m:s %H"), "2024年3月7日 2:5:9 14");
  EXPECT_EQ(DateTime::Of(2024, 1, 1, 0).Text("hh"), "12");
  EXPECT_EQ(DateTime::Parse("2024-03-07 14:05:09", "yyyy-MM-dd HH:mm:ss"), DateTime::Of(2024, 3, 7, 14, 5, 9));
  // In turn: a day that even a leap year lacks, one digit where MM wants two, hour 24, a trailing
  // blank, and no text at all.
  for (const char* bad :
       {"2024-02-30 00:00:00", "2024-3-07 00:00:00", "2024-03-07 24:00:00", "2024-03-07 00:00:00 ", ""}) {
    EXPECT_FALSE(DateTime::Parse(bad, "yyyy-MM-dd HH:mm:ss")) << bad;
  }
  // 2024 has a 29 February, so this is 25 hours and 30 minutes. Hours() gives what remains beyond
  // whole days, not the total.
  const TimeSpan span = DateTime::Of(2024, 3, 1) - DateTime::Of(2024, 2, 28, 22, 30);
  EXPECT_EQ(span.Days(), 1);
  EXPECT_EQ(span.Hours(), 1);
  EXPECT_EQ(span.Minutes(), 30);
}

TEST(ClockTest, AHeldClockMovesOnlyByHand) {
  Clock& clock = Clock::Main();
  // The offset is in minutes: 23:00 plus eight hours is 7:00 on 2 May.
  clock.Hold(DateTime::Of(2024, 5, 1, 23), 8 * 60);
  const double before = clock.Seconds();
  clock.Advance(1 / 32.);
  EXPECT_NEAR(clock.Seconds() - before, 1 / 32., 1e-9);
  // 1/32 of a second is 312,500 ticks of 100 nanoseconds.
  EXPECT_EQ(clock.Utc() - DateTime::Of(2024, 5, 1, 23), TimeSpan{312'500});
  EXPECT_EQ(clock.Local().Day(), 2);
}

}  // namespace
}  // namespace velmora
