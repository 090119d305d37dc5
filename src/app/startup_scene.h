#pragma once

#include "base/tracked.h"

namespace velmora {

class Main;

/// Puts the objects into place that the program starts with. The first frame then brings the client up.
Ref<Main> BuildStartupScene();

}  // namespace velmora
