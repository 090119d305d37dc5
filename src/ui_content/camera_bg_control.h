#pragma once

#include "host/tree/component.h"

namespace velmora {

/// On the camera behind the user interface.
class CameraBGControl : public host::Component {};

}  // namespace velmora
