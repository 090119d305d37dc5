#pragma once

#include "ui/widgets/game_text.h"

namespace velmora::Game::UI {

/// A text that serves as the item of a list.
class GameTileItem : public GameTextComponent {
 public:
  Ref<host::Node> Transform() const { return gameObject; }
};

}  // namespace velmora::Game::UI
