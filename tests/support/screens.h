#pragma once

#include <string>
#include <string_view>

#include "base/bytes.h"
#include "host/assets/container.h"
#include "host/tree/node.h"

namespace velmora {

/// The user interface inside a running App: an engine root that serves layouts, unless one runs already, a root with a
/// camera for the screens, and the share of the main loop that drives them.
class Screens {
 public:
  Screens();

  /// From now on screens of that name have this layout, a stored node tree. The first one is there in the next frame.
  static void AddLayout(const std::string& name, std::string_view tree = "{}");

  /// Puts an asset into a bundle of its own: it takes a few frames to arrive.
  static void Package(const std::string& asset, host::AssetKind kind, const Bytes& content);

  Ref<host::Node> root;
};

}  // namespace velmora
