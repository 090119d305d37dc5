#include "app/local_folders.h"

#include <cstdio>
#include <filesystem>
#include <stdexcept>

#include "engine/root/engine_log.h"
#include "host/app/app.h"

namespace velmora {

host::Setup LocalFolders(const std::string& game, const std::string& data) {
  std::filesystem::create_directories(data + "/persistent");  // the day log may be its first file
  const std::string log = data + "/client.log";
  if (!std::freopen(log.c_str(), "w", stderr)) throw std::runtime_error("No log can be written to " + log);
  std::setvbuf(stderr, nullptr, _IOLBF, 0);
  // Without its time and level: what comes again reads the same.
  Log::OnLogMsg = [](const std::string& line) { host::LogWarning(line.substr(line.find(":\n") + 2)); };

  host::Setup setup;
  setup.persistent = data + "/persistent";
  setup.temporary = data + "/temporary";
  setup.packaged = setup.data = game;
  return setup;
}

}  // namespace velmora
