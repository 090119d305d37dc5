#pragma once

#include <array>
#include <memory>

#include "host/math.h"
#include "host/tree/node.h"

namespace velmora {

namespace host {
class Camera;
class Canvas;
class Raycaster;
}  // namespace host
namespace Game::UI {
class GameUIComponent;
}
class HeadUIContainerPanel;
struct HeadUIInfoDetail;

/// Holds up to 100 widgets below one object, and places each where its actor is on the screen.
class HeadUIContainer {
 public:
  static constexpr int MaximumHeadUIInOneContainer = 100;
  /// Widgets that move into their containers in one frame, of all containers together: a crowd that comes at once
  /// doesn't hold up the game.
  static constexpr int MaximalInstancePerFrame = 2;
  /// Where widgets are out of sight.
  static constexpr Vec2 Parked{-2000, 2000};

  /// On `ui`, a child of the panel.
  HeadUIContainer(std::shared_ptr<Game::UI::GameUIComponent> ui, Ref<host::Canvas> canvas, HeadUIContainerPanel& panel);

  const std::shared_ptr<Game::UI::GameUIComponent>& Ui() const { return ui_; }
  int Count() const { return count_; }
  bool IsFull() const { return count_ >= MaximumHeadUIInOneContainer; }
  Vec2 PanelSize() const { return panelSize_; }
  float ScaleFactor() const { return scaleFactor_; }

  // The detail stays where it is in memory as long as it is registered. Both throw when it is not theirs to take.
  void RegisterHeadUI(HeadUIInfoDetail& detail);
  void UnRegisterHeadUI(HeadUIInfoDetail& detail);
  void Clear();

  /// The canvas has another size.
  void UpdateScaleFactor();
  bool IsPositionInScreen(Vec2 pos) const;
  /// Every frame.
  void Update();

 private:
  void MoveIn(HeadUIInfoDetail& detail) const;
  void Place(const HeadUIInfoDetail& detail, const host::Camera& camera) const;
  void CheckRaycaster();

  std::array<HeadUIInfoDetail*, MaximumHeadUIInOneContainer> managed_{};
  int count_ = 0;
  std::shared_ptr<Game::UI::GameUIComponent> ui_;
  Ref<host::Canvas> canvas_;
  HeadUIContainerPanel& panel_;
  Vec2 panelSize_{0};
  Ref<host::Raycaster> raycaster_;  // on while one of the widgets takes pointers
  float scaleFactor_ = 1;
};

}  // namespace velmora
