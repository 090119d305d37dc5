#pragma once

#include <string>

namespace velmora {

namespace host {
struct Setup;
}

/// The folders of a client that is started by hand. `game` holds what ships with the game and is only read. `data` gets
/// whatever the client keeps, and its log as "client.log", line by line, so that a crash loses none; the named logs of
/// the engine layer write there, too. Throws std::runtime_error when the log cannot be written.
host::Setup LocalFolders(const std::string& game, const std::string& data);

}  // namespace velmora
