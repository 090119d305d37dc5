#pragma once

#include <string>

#include "host/math.h"
#include "ui/widgets/game_ui_component.h"

namespace velmora {

class CachedComponents;

namespace Game::UI {

/// What hangs over an actor's head: a name, a bar, a mark. Scripts derive their own from it. `HeadUIContainerPanel`
/// puts it where the actor is on the screen.
class HeadUIComponent : public GameUIComponent {
 public:
  /// From its actor's place on the screen, in units of the layout.
  Vec2 Offset() const { return offset_; }
  void Offset(Vec2 value);
  /// From the point that it hangs on, in the world.
  virtual Vec3 BasePosition() const { return basePosition_; }
  virtual void BasePosition(Vec3 value);
  /// Off, before it is attached: it stays at the place in the world where it was attached, whoever walks away.
  bool NeedFollow = true;
  bool NeedRayCaster = false;  // it takes pointers; known before it is attached
  bool ForceRefresh = false;   // it is placed in the next frame, however little its actor has moved

  // Marks, for those that have them.
  virtual void SynBufState(bool, bool, const std::string&, const std::string&) {}
  virtual void SynGuardState(bool, const std::string&) {}
  virtual bool GetShowHp() { return showHpValue; }
  virtual void SetShowHpValue(bool showHp) { showHpValue = showHp; }
  bool showHpValue = false;

  /// Whether it is drawn at all. The layout says what that takes, by a `CachedComponents`.
  void SetEnableRenders(bool enable);

 private:
  Vec2 offset_{0};
  Vec3 basePosition_{0};
  Ref<CachedComponents> cachedComponents_;
};

}  // namespace Game::UI
}  // namespace velmora
