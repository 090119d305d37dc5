#pragma once

#include "base/tracked.h"

// Switches for developers. The GM screen raises one through `Game::Events::Common::OnClientGmObject`, and whoever knows
// its class follows it.
namespace velmora::Game {

namespace UI {
class ClientGmObject : public Tracked {};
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

/// Describes them to the type registry, in the order of the GM screen.
void DescribeGmToggles();

}  // namespace velmora::Game
