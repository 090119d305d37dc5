#pragma once

#include <vector>

#include "host/tree/component.h"
#include "scene/body/ragdoll_skeleton.h"

namespace velmora {

/// Stands on the root of a humanoid model and hands it over to physics.
class RagdollBuilder : public host::Component {
 public:
  float totalMass = 20;
  std::vector<Ref<host::Node>> parts;  // the bones that it has found

  /// False, and nothing changed, when the model lacks bones. Built already, it only takes the new mass.
  bool RagdollBuild();

  static void Describe();

 private:
  void CollectBones();

  RagdollSkeleton skeleton;
};

}  // namespace velmora
