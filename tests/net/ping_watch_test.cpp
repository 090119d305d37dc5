#include "net/ping_watch.h"

#include <gtest/gtest.h>

#include "base/clock.h"

namespace velmora::MsgUtils {
namespace {

using Due = PingWatch::Due;

class PingWatchTest : public testing::Test {
 protected:
  PingWatchTest() { Clock::Main().Hold(DateTime::Of(2024, 5, 1), 0); }
  Due After(int milliseconds) {
    Clock::Main().Advance(milliseconds / 1000.);
    return pings.Next();
  }

  PingWatch pings;
};

TEST_F(PingWatchTest, PingsEveryFiveSecondsAndWaitsAMinuteForAnAnswer) {
  EXPECT_EQ(After(0), Due::Nothing) << "off";
  pings.CanPing(true);
  EXPECT_EQ(After(0), Due::Ping);
  EXPECT_EQ(After(4'999), Due::Nothing);
  EXPECT_EQ(After(1), Due::Ping);
  EXPECT_EQ(After(54'999), Due::Ping);
  EXPECT_EQ(After(1), Due::TooLate);

  pings.CanPing(true);
  EXPECT_EQ(After(0), Due::Ping) << "it begins anew";
  Clock::Main().Advance(59);
  pings.Answered();
  EXPECT_EQ(After(59'999), Due::Ping);

  Clock::Main().Hold(DateTime::Of(2024, 4, 30), 0);
  EXPECT_EQ(After(0), Due::Nothing) << "the device's clock was set back";
  EXPECT_EQ(pings.Next(true), Due::Nothing);
  EXPECT_EQ(After(59'999), Due::Ping) << "we didn't listen before";
  EXPECT_EQ(After(1), Due::TooLate);
}

TEST_F(PingWatchTest, MeasuresAnswersAndTheirAbsence) {
  pings.CanPing(true);
  After(0);
  Clock::Main().Advance(0.08);
  pings.Answered();
  After(0);
  EXPECT_EQ(pings.PingResponeTime(), 80);

  After(4'920);
  After(1'000);
  EXPECT_EQ(pings.PingResponeTime(), 80) << "one open ping tells nothing yet";
  After(4'000);
  After(5'000);
  After(1'200);
  EXPECT_EQ(pings.PingResponeTime(), 11'200);
  pings.Answered();
  After(0);
  EXPECT_EQ(pings.PingResponeTime(), 11'200) << "two are still open";
}

}  // namespace
}  // namespace velmora::MsgUtils
