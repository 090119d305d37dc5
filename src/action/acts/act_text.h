#pragma once

#include <memory>
#include <string>
#include <vector>

#include "host/math.h"

namespace velmora::Engine::Implement {

class ActComponent;

/// What the text of an act says.
struct ActText {
  std::vector<std::shared_ptr<ActComponent>> ListComponent;
  float LiftTime = 3;  // seconds; 0 or less: until it is stopped
  Vec3 TargetPos;
  float DistanceTowardsCamera = 0;
  float AudioVolumeMultiplier = 1;
  bool UseStraightY = false;
  float StraightY = 0;

  /// Throws at what is wrong, and keeps what stands before that; of the components all or none.
  void Read(const std::string& text);
  /// Texts are parsed once, until here.
  static void ForgetParsed();

  static void Describe();
};

}  // namespace velmora::Engine::Implement
