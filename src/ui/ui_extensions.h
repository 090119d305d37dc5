#pragma once

#include <string_view>

#include "host/tree/node.h"

namespace velmora {

namespace Game::UI {
class GameUIComponent;
}

struct UIExtensions {
  /// How layouts name their controls: `root` itself when that is its name, else a path below it. None when missing.
  static Ref<host::Node> GetGameObjectByID(Ref<host::Node> root, std::string_view id);
  /// The widget that wraps the object; none without one.
  static Game::UI::GameUIComponent* ToGameUIComponent(Ref<host::Node> go);
};

}  // namespace velmora
