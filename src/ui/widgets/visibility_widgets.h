#pragma once

#include "ui/widgets/game_button.h"

// Widgets by the way in which they are hidden.
namespace velmora::Game::UI {

// Hidden with `MoveVisible`.
class GameUIComponentMoveVisible : public GameUIComponent {};
class GameImageMoveVisible : public GameImage {};
class GameCheckBoxMoveVisible : public GameCheckBox {};

/// A panel that a click on the dark area behind it closes: the image "Backblackimage".
class GameUIWithBlackBack : public GameUIComponent {
 public:
  /// A button that closes it, too.
  void CloseButtonId(const std::string& id);

  virtual void onClickClose(Ref<host::Node>) { Visible(false); }
  virtual void onClickBack(Ref<host::Node>) { Visible(false); }

  void OnInit() override;
};

}  // namespace velmora::Game::UI
