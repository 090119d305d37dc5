/*
 * Reads the command line, sets up the client for a game folder and runs it until it quits. Parse
 * turns the words into Options or throws; Play checks the folder, creates the app and adds a
 * component that turns an interruption into an orderly end. Errors from either reach main as
 * exceptions, which prints them and returns a failure code.
 */
#include <algorithm>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <filesystem>
#include <stdexcept>
#include <string>
#include <vector>

#include "app/common/game_config.h"
#include "app/local_folders.h"
#include "app/startup_scene.h"
#include "app/types.h"
#include "host/app/app.h"
#include "host/tree/node.h"
#include "platform/stand_ins/phone.h"
#include "platform/stand_ins/publisher_stand_in.h"
#include "scripts/types.h"

// The client as a program: plays the game that a folder holds.
namespace velmora {
namespace {

constexpr const char* usage =
    "Plays a game on the servers that it names, until it is interrupted (Ctrl+C).\n\n"
    "  --game FOLDER   what ships with the game: GameConfig.txt and the packaged bundles\n"
    "  --account NAME  who plays, \"player\" by default\n"
    "  --data FOLDER   where the client keeps its files and client.log, \"data\" in the game's folder by default\n"
    "  --help          this text\n";

struct Options {
  std::string game, account = "player", data;
  bool help = false;
};

Options Parse(const std::vector<std::string>& words) {
  Options options;
  // Looked for first, so help is given even when other options are wrong or the game is missing.
  options.help = std::find(words.begin(), words.end(), "--help") != words.end();
  if (options.help) return options;
  for (size_t i = 0; i < words.size(); ++i) {
    const std::string& word = words[i];
    std::string* const value = word == "--game"      ? &options.game
                               : word == "--account" ? &options.account
                               : word == "--data"    ? &options.data
                                                     : nullptr;
    // An option that is the last word has no value. Otherwise the value is taken by ++i below: for
    // "--game g" the loop reads word 0, stores word 1 and goes on at 2. A repeated option
    // overwrites the earlier one.
    if (!value || i + 1 == words.size()) {
      throw std::runtime_error("Unknown or incomplete option " + word + ". --help tells the options.");
    }
    *value = words[++i];
  }
  if (options.game.empty()) throw std::runtime_error("Which game? --game FOLDER");
  if (options.data.empty()) options.data = options.game + "/data";
  return options;
}

/// Ends the client in order when the program is interrupted; a second time ends it at once.
class Interruption : public host::Component {
 public:
  void Created() override {
    for (const int signal : {SIGINT, SIGTERM}) std::signal(signal, &Interruption::Come);
  }
  void Update() override {
    // Quitting is left to the update, since a signal handler may do very little by itself.
    if (came_) host::App::Current().Quit();
  }

 private:
  static void Come(int signal) {
    came_ = 1;
    // With the default action back in place, the next signal of this kind ends the process even if
    // the client hangs on its way out.
    std::signal(signal, SIG_DFL);
  }
  // Static because a signal handler gets no object, and of the type that a handler may write.
  static inline volatile std::sig_atomic_t came_ = 0;
};

void Play(const Options& options) {
  const std::string config = options.game + "/" + GameConfig::CONFIG_FILE;
  // Checked before anything is set up, so a wrong folder ends with a plain message.
  if (!std::filesystem::exists(config)) throw std::runtime_error("There is no game: " + config + " is missing");
  const host::Setup setup = LocalFolders(options.game, options.data);
  std::printf("%s plays. The log is %s/client.log\n", options.account.c_str(), options.data.c_str());
  // Output to a pipe or file is buffered, and this line would otherwise show up much later, as Run
  // comes next.
  std::fflush(stdout);

  const Phone phone;
  PublisherStandIn publisher;
  publisher.account = options.account;
  host::App app(setup);
  DescribeAll();
  DescribeScripts();
  const Ref<host::Node> watcher = host::Node::Create("Interruption");
  host::Keep(watcher);
  watcher->Add<Interruption>();
  BuildStartupScene();
  app.Run();
}

}  // namespace
}  // namespace velmora

int main(int count, char** words) {
  try {
    const velmora::Options options = velmora::Parse({words + 1, words + count});
    // The cast gives both branches the type void, which the conditional needs.
    options.help ? static_cast<void>(std::fputs(velmora::usage, stdout)) : velmora::Play(options);
    return EXIT_SUCCESS;
  } catch (const std::exception& error) {
    std::printf("%s\n", error.what());
    return EXIT_FAILURE;
  }
}
