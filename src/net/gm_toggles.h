#pragma once

#include <string>

#include "base/tracked.h"

// Switches for developers. The GM screen raises one through `Game::Events::Common::OnClientGmObject`, and whoever knows
// its class follows it.
namespace velmora::Game {

namespace UI {
class ClientGmObject : public Tracked {};

/// A note on a switch or a request of the GM screen, or on one of its members: what the screen calls it.
struct ClientGmDisplayNameAttribute {
  std::string Name;
};
}  // namespace UI

struct SetShowMSGLog : UI::ClientGmObject {
  bool ShouldShow = false;
};
struct SetEnableLog : UI::ClientGmObject {
  bool Enable = false;
};
struct SetEnableLogToFile : UI::ClientGmObject {
  bool Enable = false;
};
struct PlayerNumSetByServer : UI::ClientGmObject {
  bool Enable = false;
};
struct SetShowHeadUIParam : UI::ClientGmObject {
  bool ShouldShow = false;
};
struct SetShowNPCSN : UI::ClientGmObject {
  bool ShouldShow = false;
};

/// Describes them to the type registry, and behind them the GM requests of the protocol: in the order of the GM screen.
void DescribeGmCommands();

}  // namespace velmora::Game
