#pragma once

#include "base/tracked.h"

namespace velmora {

class Main;
namespace host {
class Node;
}

/// The object of the start-up's loading screen. It comes with the program: nothing else is there yet.
Ref<host::Node> BuildLoadingScreen(const Ref<host::Node>& parent = {});

/// Puts the objects into place that the program starts with. The first frame then brings the client up.
Ref<Main> BuildStartupScene();

}  // namespace velmora
