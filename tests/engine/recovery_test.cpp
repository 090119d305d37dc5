#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <filesystem>
#include <map>

#include "base/clock.h"
#include "engine/assets/i_project_resource.h"
#include "engine/root/engine_delegate_core.h"
#include "engine/root/root_core.h"
#include "engine/root/sys_conf.h"
#include "host/app/app.h"
#include "host/device/files.h"
#include "host/tree/node.h"
#include "support/temp_folder.h"
#include "world/resource_site.h"
#include "world/web_host.h"

namespace velmora {
namespace {

using namespace std::chrono_literals;

/// A start of the client up to its scripts: whether it got there before it had to tell the player that it can't.
bool PlayIn(const TempFolder& folder, int port) {
  Clock::Main().Hold(DateTime::Of(2024, 5, 1, 4), 0);
  host::App app({.persistent = folder / "kept", .packaged = folder / "packaged", .temporary = folder / "temporary"});
  EngineDelegateCore::DynamicResource = true;
  SysConf::GAME_RES_URL = "http://127.0.0.1:" + std::to_string(port);
  SysConf::GAME_RES_LEVEL = 1;
  bool told = false, arrived = false;
  EngineDelegateCore::ShowCDNAlert = [&](int) { told = true; };
  RootCore::Start(host::Node::Create("Main"), [&] {
    RootCore::ResMgr()->GetAsset(
        "Hotfix.bytes", [&](const std::string&, const Ref<host::Object>& asset) { arrived = !!asset; },
        LoadPriority::MostPrior, [&] { told = true; });
  });
  for (const auto end = std::chrono::steady_clock::now() + 10s; !arrived && !told;) {
    if (std::chrono::steady_clock::now() > end) break;
    app.Wait(1);
    app.Step(0.1f);
  }
  return arrived;
}

/// Plays in processes of their own, which can be killed at any moment. To be made before the first thread of the test.
class Players {
 public:
  explicit Players(const TempFolder& folder) {
    if (pipe(orders_) != 0 || pipe(results_) != 0) throw std::runtime_error("No pipes");
    parent_ = fork();
    if (parent_ != 0) return;
    close(orders_[1]);
    for (Order order; read(orders_[0], &order, sizeof(order)) == sizeof(order);) {
      const pid_t player = fork();
      if (player == 0) _exit(PlayIn(folder, order.port) ? EXIT_SUCCESS : EXIT_FAILURE);
      if (order.killAfter > 0) {
        usleep(static_cast<useconds_t>(order.killAfter));
        kill(player, SIGKILL);
      }
      int status = 0;
      waitpid(player, &status, 0);
      if (write(results_[1], &status, sizeof(status)) < 0) break;
    }
    _exit(EXIT_SUCCESS);
  }
  ~Players() {
    close(orders_[1]);
    waitpid(parent_, nullptr, 0);
  }

  /// `killAfter` in microseconds; 0: it may play to the end. True when it came into the game.
  bool Play(int port, int killAfter = 0) {
    const Order order{port, killAfter};
    int status = -1;
    return write(orders_[1], &order, sizeof(order)) > 0 && read(results_[0], &status, sizeof(status)) > 0 &&
           status == EXIT_SUCCESS;
  }

 private:
  struct Order {
    int port, killAfter;
  };
  int orders_[2], results_[2];
  pid_t parent_;
};

class RecoveryTest : public testing::Test {
 protected:
  RecoveryTest() : players(folder), server(folder / "site") {
    for (const auto& [name, text] : own) host::WriteFile(folder / "kept/" + name, AsBytes(text));
    Publish(1);
    Site(1).Package(folder / "packaged", {"common.bundle"});
  }

  /// Every version has its own scripts, and files that others don't have.
  static ResourceSite Site(int version) {
    ResourceSite site;
    site.Bundle("common.bundle").Text("common.txt", "common");
    site.Bundle("hotfix.bundle", {.dependencies = {"common.bundle"}}).Text("Hotfix.bytes", std::to_string(version));
    site.Bundle("town.bundle", {.level = 1}).Text("town.txt", std::string(static_cast<size_t>(version) * 3000, 't'));
    site.Bundle("far.bundle", {.level = 2}).Text("far.txt", "far");
    return site;
  }
  /// In place of what is there: old files vanish.
  void Publish(int version) {
    for (const std::string& path : host::ListFiles(folder / "site")) host::DeleteFile(path);
    Site(version).Publish(folder / "site", std::to_string(version));
  }

  void Mend() {
    for (const std::string& path : broken) server.Break(path, {});
    broken.clear();
  }
  void Break(const std::string& file, const Fault& fault) {
    server.Break("/" + file, fault);
    broken.push_back("/" + file);
  }

  /// The next start with a sound server gets in, and the client's other files are as they were.
  void ExpectRecovery(const std::string& what) {
    Mend();
    ASSERT_TRUE(players.Play(port)) << what;
    std::map<std::string, std::string> others;
    for (const std::string& path : host::ListFiles(folder / "kept", "*", true)) {
      const std::string name = std::filesystem::relative(path, folder / "kept");
      const bool update = name.ends_with(".bundle") || name.ends_with(".bundle_tmpfile") || name == "version.txt" ||
                          name == "bundlemap.map.server.local.txt" || name == "depressmark.txt";
      if (!update) others[name] = *host::ReadTextFile(path);
    }
    EXPECT_EQ(others, own) << what;
  }

  const std::map<std::string, std::string> own = {{"preferences.json", R"({"name": "Ann"})"},
                                                  {"ConfData.db", "tables"},
                                                  {"logs/today.txt", "a line"},
                                                  {"version.txt.old", "0"}};
  TempFolder folder;
  Players players;  // before all threads
  WebHost server;
  const int port = std::stoi(server.Url().substr(server.Url().rfind(':') + 1));
  std::vector<std::string> broken;
};

TEST_F(RecoveryTest, AMapMayBreakOffAnywhere) {
  const std::string map = *host::ReadTextFile(folder / "site/bundlemap.map.server.txt");
  for (size_t end = map.find('\n'); end != map.npos; end = map.find('\n', end + 1)) {
    host::WriteFile(folder / "site/version.txt", AsBytes(std::to_string(end)));
    Break("bundlemap.map.server.txt", {.cutAfter = static_cast<int64_t>(end) + 1, .noLength = true});
    EXPECT_EQ(players.Play(port), end + 1 == map.size()) << end;
    ExpectRecovery(map.substr(0, end));
  }
}

TEST_F(RecoveryTest, WhateverHappensTheNextStartGetsIn) {
  host::Dice dice(23);
  for (int round = 0; round < 12; ++round) {
    const int version = dice.Below(1, 4);
    Publish(version);
    std::string story = "round " + std::to_string(round) + " version " + std::to_string(version);
    const std::vector<std::string> files = host::ListFiles(folder / "site");
    for (int faults = dice.Below(0, 4); faults > 0; --faults) {
      const std::string& path = files[static_cast<size_t>(dice.Below(0, static_cast<int>(files.size())))];
      const std::string name = path.substr(path.rfind('/') + 1);
      const auto size = static_cast<int>(host::FileSize(path));
      const int kind = dice.Below(0, 7);
      story += ", " + name + " " + std::to_string(kind);
      switch (kind) {
        case 0:
          Break(name, {.status = 404});
          break;
        case 1:
          Break(name, {.status = 503});
          break;
        case 2:
          Break(name, {.cutAfter = dice.Below(0, size), .noLength = true});
          break;
        case 3:
          Break(name, {.cutAfter = dice.Below(0, size)});
          break;
        case 4:
          Break(name, {.delay = dice.Below(1, 50)});
          break;
        case 5:  // too long, with the right beginning
          host::AppendFile(path, "more");
          break;
        default:  // from another version
          Site(version % 3 + 1).Publish(folder / "other", "other");
          if (host::FileSize(folder / "other/" + name) >= 0) host::CopyFile(folder / "other/" + name, path);
          break;
      }
    }
    const int killAfter = dice.Below(0, 3) > 0 ? dice.Below(1'000, 250'000) : 400'000;
    players.Play(port, killAfter);
    if (dice.Below(0, 3) == 0) {  // the power went, too: of some files only the length was written
      for (const std::string& path : host::ListFiles(folder / "kept", "*.bundle")) {
        if (dice.Below(0, 2) == 0) host::WriteFile(path, Bytes(static_cast<size_t>(host::FileSize(path))));
      }
      story += ", power cut";
    }
    if (dice.Below(0, 2) == 0)
      Publish(dice.Below(1, 4));
    else
      Publish(version);
    ExpectRecovery(story + " killed after " + std::to_string(killAfter));
    if (HasFatalFailure()) return;
  }
}

}  // namespace
}  // namespace velmora
