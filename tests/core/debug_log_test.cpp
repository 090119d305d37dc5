#include "core/debug_log.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <thread>

#include "app/common/game_config.h"
#include "app/main.h"
#include "base/clock.h"
#include "host/device/device.h"
#include "host/device/files.h"
#include "host/tree/node.h"
#include "support/host_test.h"
#include "support/quiet_main.h"
#include "world/web_host.h"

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
  EXPECT_EQ(File(),
            "2024/05/01-12:00:00:000 [Error ]boom {0}\n\n2024/05/01-12:00:00:000 [Error ]5 of x\n\n"
            "2024/05/01-12:00:00:000 [Error ]{1}\n\n2024/05/01-12:00:00:000 [Error ]still\n\n");
  const auto bytes = host::ReadFile(host::Places().persistent + "/log_2024_5_1.log").value();
  EXPECT_EQ(Bytes(bytes.begin(), bytes.begin() + 3), (Bytes{0xEF, 0xBB, 0xBF}));
}

TEST_F(LoggerTest, WritesInBatches) {
  D::error("first");
  Frame(0.5);
  for (int i = 0; i < 9; ++i) D::error("line");
  Frame(0.4);
  EXPECT_THAT(File(), testing::Not(HasSubstr("line")));
  D::error("tenth");
  Frame(0);
  EXPECT_THAT(File(), HasSubstr("tenth"));
}

TEST_F(LoggerTest, AFolderThatCannotBeWrittenCostsNoMemoryWithoutLimit) {
  const std::string inItsPlace = host::Places().persistent + "/log_2024_5_1.log";
  std::filesystem::create_directory(inItsPlace);
  const std::string line(1000, 'x');
  int failed = 0;
  for (int i = 0; i < 3000; ++i) {
    D::error("line {0} {1}", i, line);
    try {
      Frame(1 / 64.);
    } catch (const std::exception&) {
      ++failed;
    }
  }
  EXPECT_LT(failed, 3000 / 32 + 2) << "two attempts a second are enough";
  std::filesystem::remove(inItsPlace);
  Frame(1);
  EXPECT_THAT(File(), HasSubstr("line 2999"));
  EXPECT_LT(File().size(), 1'100'000U);
}

TEST_F(LoggerTest, MovesAFullFileAsideAndNeverOverAnOlderOne) {
  const std::string full(5'242'881, 'x');
  D::error(full);
  Frame(1);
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

TEST_F(LoggerTest, ReportsAStepOnce) {
  WebHost service;
  service.Answer("/r", [](const host::HttpCall&) { return ""; });
  GameConfig::BIUrl = service.Url() + "/r?";
  GameConfig::Channel = "zv";
  host::Device().id = "a b";
  host::Device().model = "Pad 7 Pro";
  Main::Inst = host::Node::Create("Main")->Add<QuietMain>();
  D::bilog(200);
  D::bilog(200);
  D::bilog(400);
  ASSERT_TRUE(StepUntil([&service] { return service.Requests().size() == 2; }));
  std::set<std::string> asked;
  for (const host::HttpCall& call : service.Requests()) asked.insert(call.url);
  EXPECT_EQ(*asked.begin(),
            "/r?step=200&deviceId=ab&deviceType=Pad7Pro&clientChannel=zv&clientVersion=1.0.0&account=&serverId=");
}

TEST(LoggerEndTest, TheLastLinesOfAllThreadsReachTheFile) {
  const TempFolder folder;
  const auto run = [&folder] {
    {
      host::App app({.persistent = folder.Path()});
      D::InitLogCallback();
      std::thread([] { D::error("from a worker"); }).join();
      D::error("last words");
    }
    std::exit(0);
  };
  EXPECT_EXIT(run(), testing::ExitedWithCode(0), "");
  const std::vector<std::string> logs = host::ListFiles(folder.Path(), "log_*.log");
  ASSERT_EQ(logs.size(), 1u);
  EXPECT_THAT(host::ReadTextFile(logs[0]).value(), testing::AllOf(HasSubstr("last words"), HasSubstr("from a worker")));
}

}  // namespace
}  // namespace velmora
