#pragma once

#include <string>
#include <string_view>

#include "host/tree/node.h"

namespace velmora {

/// The user interface inside a running App: an engine root that serves layouts, and a root with a camera for the
/// screens.
class Screens {
 public:
  Screens();

  /// From now on screens of that name have this layout, a stored node tree. It is there at once.
  static void AddLayout(const std::string& name, std::string_view tree = "{}");

  Ref<host::Node> root;
};

}  // namespace velmora
