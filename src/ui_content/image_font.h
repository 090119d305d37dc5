#pragma once

#include "host/tree/component.h"

namespace velmora {

/// Marks an object whose pictures serve as letters: it is shared by all who show them.
class ImageFont : public host::Component {};

}  // namespace velmora
