#include <gtest/gtest.h>
#include <spawn.h>
#include <sys/wait.h>

#include <chrono>
#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <thread>

#include "app/local_folders.h"
#include "host/app/app.h"
#include "protocol/msg/login.h"
#include "protocol/msg/stage.h"
#include "support/temp_folder.h"
#include "world/sample_world.h"

namespace velmora {
namespace {

TEST(ClientProgramTest, PlaysTheGameOfAFolderUntilItIsInterrupted) {
  const TempFolder folder;
  SampleWorld world(folder.Path());
  std::string words[] = {CLIENT, "--game", "packaged", "--account", "ann", "--data", "mine"};
  char* arguments[std::size(words) + 1] = {};
  for (size_t i = 0; i < std::size(words); ++i) arguments[i] = words[i].data();
  posix_spawn_file_actions_t start;
  posix_spawn_file_actions_init(&start);
  posix_spawn_file_actions_addchdir_np(&start, folder.Path().c_str());
  pid_t client = 0;
  ASSERT_EQ(posix_spawn(&client, CLIENT, &start, nullptr, arguments, environ), 0);
  posix_spawn_file_actions_destroy(&start);

  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
  const auto entered = [&world] { return world.game.Last<msg::CSStageEnter>().has_value(); };
  while (!entered() && std::chrono::steady_clock::now() < end)
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
  EXPECT_TRUE(entered());
  EXPECT_EQ(world.game.Last<msg::CSLogin>().value_or(msg::CSLogin()).account, "ann");

  kill(client, SIGINT);
  int state = 0;
  ASSERT_EQ(waitpid(client, &state, 0), client);
  EXPECT_TRUE(WIFEXITED(state) && WEXITSTATUS(state) == 0) << state;
  EXPECT_GT(std::filesystem::file_size(folder / "mine/client.log"), 0u);
}

TEST(ClientProgramTest, TheDayLogHasItsFolderFromTheStart) {
  const TempFolder folder;
  // It takes the program's error output.
  EXPECT_EXIT(std::exit(!std::filesystem::is_directory(LocalFolders(folder.Path(), folder / "new").persistent)),
              testing::ExitedWithCode(0), "");
}

}  // namespace
}  // namespace velmora
