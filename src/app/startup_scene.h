#pragma once

#include "base/tracked.h"

namespace velmora {

class Main;
namespace host {
class Node;
}

// Screens that come with the program: the start-up's loading screen, when nothing else is there yet, and the one for
// names and bars over actors.
Ref<host::Node> BuildLoadingScreen(const Ref<host::Node>& parent = {});
Ref<host::Node> BuildHeadUIPanel(const Ref<host::Node>& parent = {});

/// Puts the objects into place that the program starts with. The first frame then brings the client up.
Ref<Main> BuildStartupScene();

}  // namespace velmora
