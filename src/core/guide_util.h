#pragma once

#include <string_view>

#include "host/tree/node.h"

namespace velmora {

/// Helps the tutorial guide of the scripts to find what it points at.
struct GuideUtil {
  /// By a path of names below the UI root. A part "#0" with a number behind it stands for the child of that number:
  /// "UI-Bag.prefab/Items/#02/btnUse". None when a step finds nothing.
  static Ref<host::Node> GetUITransformByID(std::string_view id);
  /// Follows one such part; other parts that begin with "#" stay where they are.
  static Ref<host::Node> getChildByFunc(Ref<host::Node> tran, std::string_view func);
  /// Templates and pools, which lists keep among their first two children, are not counted.
  static Ref<host::Node> getChildByIndex(Ref<host::Node> tran, int index);
};

}  // namespace velmora
