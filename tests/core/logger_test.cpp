/*
 * Checks which messages reach the log file, when they are flushed and how a file that has grown
 * too large is moved aside. Messages wait in memory until a flush. The fixture's frame advances
 * the main clock first and then flushes, so each test sets both the time and the batch before it
 * reads the file.
 */
#include "core/logger.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/clock.h"
#include "host/device/files.h"
#include "support/host_test.h"

namespace velmora {
namespace {

using testing::HasSubstr;
using testing::StartsWith;

class LoggerTest : public HostTest {
 protected:
  LoggerTest() { D::InitLogCallback(); }
  std::string File(const std::string& name = "log_2024_5_1.log") {
    return host::ReadTextFile(host::Places().persistent + "/" + name).value_or("none");
  }
  void Frame(double seconds = 0.01) {
    Clock::Main().Advance(seconds);
    D::CacheLogToFile();
  }
};

TEST_F(LoggerTest, KeepsErrorLinesByteForByte) {
  D::log("unseen");
  D::warn("unseen");
  D::error("boom {0}");
  D::error("{0} of {1}", 5, "x");
  D::error("{1}", 5);
  D::EnableLogInfo = false;
  D::error("unseen");
  D::except("still");
  Frame(0.5);
  // The stamps are taken when a message is logged, not at the flush half a second later.
  EXPECT_EQ(File(),
            "2024/05/01-12:00:00:000 [Error ]boom {0}\n\n2024/05/01-12:00:00:000 [Error ]5 of x\n\n"
            "2024/05/01-12:00:00:000 [Error ]{1}\n\n2024/05/01-12:00:00:000 [Error ]still\n\n");
}

TEST_F(LoggerTest, WritesInBatches) {
  D::error("first");
  Frame(0.5);
  for (int i = 0; i < 9; ++i) D::error("line");
  Frame(0.4);
  EXPECT_THAT(File(), testing::Not(HasSubstr("line")));
  // Nine lines and 0.4 seconds were not enough; a tenth line forces the write without any time
  // passing.
  D::error("tenth");
  Frame(0);
  EXPECT_THAT(File(), HasSubstr("tenth"));
}

TEST_F(LoggerTest, MovesAFullFileAsideAndNeverOverAnOlderOne) {
  const std::string full(5'242'881, 'x');
  D::error(full);
  Frame(1);
  // It is 12:00:01 now. The flush at 12:00:02 finds this name taken, so "second" still goes into
  // the full file, which moves at 12:00:03.
  host::WriteFile(host::Places().persistent + "/log_2024_5_1#12-0-2.log", AsBytes("older"));
  D::error("second");
  Frame(1);
  EXPECT_THAT(File(), HasSubstr("second"));
  D::error("third");
  Frame(1);
  EXPECT_EQ(File("log_2024_5_1#12-0-2.log"), "older");
  EXPECT_THAT(File("log_2024_5_1#12-0-3.log"), HasSubstr("second"));
  EXPECT_THAT(File(), HasSubstr("third"));
}

}  // namespace
}  // namespace velmora
