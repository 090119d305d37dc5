#pragma once

#include <functional>
#include <map>
#include <string>

#include "platform/stand_ins/phone.h"
#include "platform/stand_ins/publisher_stand_in.h"
#include "world/game_server.h"
#include "world/web_host.h"

namespace velmora {

/// Everything that the client talks to: on the loopback the entry service with the server list, the resource server and
/// a game server; and the phone with the publisher's SDK.
class SampleWorld {
 public:
  /// Packs the project's sample content into `folder`: "served" is what the resource server has, "packaged" what ships
  /// with the program. `switches` are added to those of the entry service's answer. `change` may change the content
  /// before it is packed: it gets a folder with a copy of the bundles.
  explicit SampleWorld(const std::string& folder, const std::map<std::string, std::string>& switches = {},
                       const std::function<void(const std::string& bundles)>& change = {});

  WebHost web;
  GameServer game;
  Phone phone;
  PublisherStandIn publisher;
};

}  // namespace velmora
