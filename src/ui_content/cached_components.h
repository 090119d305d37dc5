#pragma once

#include <vector>

#include "host/tree/component.h"

namespace velmora {

namespace host {
class CanvasElement;
}

/// What a widget draws with, listed by its layout: all of it can be switched off at once without a new layout.
class CachedComponents : public host::Component {
 public:
  void SetEnable_CanvasRenders(bool enable);

  static void Describe();

  std::vector<Ref<host::CanvasElement>> canvasRenders;
};

}  // namespace velmora
