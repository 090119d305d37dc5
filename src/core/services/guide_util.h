#pragma once

#include <map>
#include <string_view>
#include <vector>

#include "host/tree/node.h"

namespace velmora {

namespace host {
class Button;
class Graphic;
}  // namespace host
namespace Game::UI {
class GameUIComponent;
}

/// Helps the tutorial guide of the scripts to find what it points at, and to have the player touch nothing else.
struct GuideUtil {
  /// By a path of names below the UI root. A part "#0" with a number behind it stands for the child of that number:
  /// "UI-Bag/Items/#02/btnUse". None when a step finds nothing.
  static Ref<host::Node> GetUITransformByID(std::string_view id);
  /// Follows one such part; other parts that begin with "#" stay where they are.
  static Ref<host::Node> getChildByFunc(Ref<host::Node> tran, std::string_view func);
  /// Templates and pools, which lists keep among their first two children, are not counted.
  static Ref<host::Node> getChildByIndex(Ref<host::Node> tran, int index);

  /// Everything that is active below the UI root stops taking pointers, except the object `gameObject` and what its
  /// widget `curui` is touched by. Answers the number of the call.
  static int InvalidRaycastTarget(const Ref<host::Node>& gameObject = {},
                                  const Game::UI::GameUIComponent* curui = nullptr);
  /// Takes back what the call of that number has changed. Others do nothing.
  static void ValidateCollider(int id);

 private:
  struct SwitchedOff {
    std::vector<Ref<host::Graphic>> graphics;
    std::vector<Ref<host::Button>> buttons;
  };
  static inline std::map<int, SwitchedOff> switchedOff_;
  static inline int callCount_ = 0;
};

}  // namespace velmora
