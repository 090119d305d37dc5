#pragma once

#include "host/routine.h"

namespace velmora {

struct InitGameConfig {
  /// Reads the packaged configuration and hands over to the entry configuration. For the start-up component.
  static Routine startInit();
};

}  // namespace velmora
