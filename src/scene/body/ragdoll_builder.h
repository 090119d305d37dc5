#pragma once

#include <vector>

#include "host/tree/component.h"
#include "scene/body/ragdoll_skeleton.h"

namespace velmora {

/// Stands on the root of a humanoid model and hands it over to physics.
class RagdollBuilder : public host::Component {
 public:
  float totalMass = 20;
  bool flipForward = false;            // its front is its back
  std::vector<Ref<host::Node>> parts;  // the bones that it has found

  /// False, and nothing changed, when the model lacks bones. Built already, it only takes the new mass.
  bool RagdollBuild();

  /// Removes what it has built.
  void Cleanup() const { skeleton_.Cleanup(); }
  /// Looks at its bones for where its right side, its head and its front are. Until then it stands as most models do.
  void CalculateAxes();

  struct SpringDamper {
    float positionSpring = 0, positionDamper = 0;
  };
  /// The drive of a joint that swings so often in a second.
  static SpringDamper CalculateSpringDamper(float frequency, float damping, float mass) {
    return {9 * frequency * frequency * mass, 4.5f * frequency * damping * mass};
  }

  static void Describe();

 private:
  void CollectBones();

  RagdollSkeleton skeleton_;
};

}  // namespace velmora
