#pragma once

#include <array>
#include <string>

#include "host/math.h"
#include "host/tree/node.h"

namespace velmora {

/// The bones of a humanoid model that have weight. Gives them shapes, bodies and joints, for physics to take over.
class RagdollSkeleton {
 public:
  enum Bone {
    Root,
    LeftHips,
    RightHips,
    LeftKnee,
    RightKnee,
    MiddleSpine,
    LeftArm,
    RightArm,
    LeftElbow,
    RightElbow,
    Head,
    Count
  };
  std::array<Ref<host::Node>, Count> bones;

  // Where the body's right side, its head and its front are, seen from the pelvis.
  Vec3 right{1, 0, 0}, up{0, 1, 0}, forward{0, 0, 1};
  bool flipForward = false;  // its front is its back

  /// What is wrong with the bones; empty when each has a node of its own.
  std::string CheckConsistency() const;
  /// Every bone must have a node. The bodies weigh `totalMass` together.
  void Build(float totalMass) const;
  void DistributeMass(float totalMass) const;
  /// Finds the three directions from where head and right elbow are.
  void CalculateAxes();
  /// Takes all joints, bodies and colliders off the bones and what is below them.
  void Cleanup() const;

 private:
  void BuildCapsules() const;
  void AddBreastColliders() const;
  void AddHeadCollider() const;
  void BuildJoints() const;

  Box GetBreastBounds(const host::Node& relativeTo) const;
  void AddBox(Bone bone, bool below) const;
  /// In the world: 0 right, 1 up, 2 forward.
  Vec3 WorldAxis(int axis) const;
};

/// The axis, 0 to 2, along which a place is farthest from the origin; the first of equal ones.
int LongestAxis(Vec3 place);
/// The same as a direction of length 1.
Vec3 LongestDirection(Vec3 place);

}  // namespace velmora
