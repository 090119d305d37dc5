#pragma once

#include "host/tree/component.h"

namespace velmora {

/// The lighting of the world through the day; on the start-up component's object.
class NatureWorld : public host::Component {
 public:
  /// Starts the day, `scale` times as fast as the real one.
  void Init(float scale) { timeScale = scale; }

  float timeScale = 1;
};

}  // namespace velmora
