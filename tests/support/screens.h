#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "host/tree/node.h"

namespace velmora {

class CountdownMod;

/// The user interface inside a running App: an engine root that serves layouts, a root with a camera for the screens,
/// and the share of the main loop that drives them.
class Screens {
 public:
  Screens();

  /// From now on screens of that name have this layout, a stored node tree. The first one is there in the next frame.
  static void AddLayout(const std::string& name, std::string_view tree = "{}");

  Ref<host::Node> root;

 private:
  std::shared_ptr<CountdownMod> countdowns_;
};

}  // namespace velmora
