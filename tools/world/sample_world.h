#pragma once

#include <string>

#include "world/game_server.h"
#include "world/web_host.h"

namespace velmora {

/// Everything that the client talks to, on the loopback: the entry service with the server list, the resource server,
/// and a game server.
class SampleWorld {
 public:
  /// Packs what is in `source` ("GameConfig.txt" and "bundles") into `folder`: "served" is what the resource server
  /// has, "packaged" what ships with the program.
  SampleWorld(const std::string& source, const std::string& folder);

  WebHost web;
  GameServer game;
};

}  // namespace velmora
