#include "core/game_client_log.h"

#include "host/device/files.h"
#include "support/host_test.h"

namespace velmora {
namespace {

using GameClientLogTest = HostTest;

TEST_F(GameClientLogTest, AppendsErrorsAndExceptionsOnce) {
  const auto file = [] { return host::ReadTextFile(host::Places().persistent + "/error.log"); };
  GameClientLog& log = GameClientLog::Instance();
  log.Init();
  log.Init();
  host::Log().Write(host::LogKind::Warning, "unseen");
  EXPECT_EQ(file(), std::nullopt);
  host::Log().Write(host::LogKind::Error, "boom", "here");
  host::Log().Write(host::LogKind::Exception, "bang");
  EXPECT_EQ(file(), "2024/5/1 12:00:00 [Error]boom\nhere\n2024/5/1 12:00:00 [Exception]bang\n\n");
  log.emptyLogFile();
  EXPECT_EQ(file(), "");
  TakeLog(host::LogKind::Exception);
}

}  // namespace
}  // namespace velmora
