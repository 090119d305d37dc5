#pragma once

#include "app/main.h"

namespace velmora {

/// The start-up component without a start-up: for whatever only needs it to be there.
class QuietMain : public Main {
 public:
  void Start() override { Inst = this; }
  void Update() override {}
};

}  // namespace velmora
