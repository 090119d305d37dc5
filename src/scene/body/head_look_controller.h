#pragma once

#include "host/math.h"
#include "host/tree/component.h"
#include "host/tree/node.h"

namespace velmora {

namespace host {
class Animation;
}

/// Turns the head of an animated character towards a place, over its animation. Angles are degrees.
class HeadLookController : public host::Component {
 public:
  Ref<host::Node> headTransform;
  float thresholdAngleDifference = 0;  // so far beside it may the target lie unseen
  float bendingMultiplier = 0.6f;      // the head's share of the rest
  float maxAngleDifference = 30;       // what the head may leave to the eyes
  float maxBendingAngle = 80;
  float responsiveness = 5;
  Vec3 headLookVector{0, 0, 1}, headUpVector{0, 1, 0};  // in the character's space
  float effect = 1;                                     // weight, 0 to 1
  bool switchFlag = false;                              // it works

  void SetLookAtPosition(Vec3 pos) { mTarget = pos; }

  void Start() override;
  static void Describe();

 private:
  void LateUpdate() override;
  float Bent(float angle) const;

  Ref<host::Animation> mAnimation;
  Vec3 mTarget;
  // In the space of the head's parent.
  Vec3 referenceLookDir, referenceUpDir, dirUp;
  float angleH = 0, angleV = 0;
};

}  // namespace velmora
