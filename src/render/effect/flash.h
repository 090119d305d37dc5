#pragma once

#include "host/tree/component.h"

namespace velmora {

/// Lightning: now and then the light flickers for a moment.
class Flash : public host::Component {
 public:
  float mLight = 1;  // between the bursts

  void SwitchedOn() override { Run(Flicker()); }
  void SwitchedOff() override { StopAll(); }
  static void Describe();

 private:
  Routine Flicker();
};

}  // namespace velmora
