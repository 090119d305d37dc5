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
  float thresholdAngleDifference = 0;  // the head stays still while the target lies no farther to the side
  float bendingMultiplier = 0.6f;      // the part of the rest that the head turns
  float maxAngleDifference = 30;       // it turns more when the target would be farther than this beside its gaze
  float maxBendingAngle = 80;          // it never turns farther than this
  float responsiveness = 5;            // the higher, the quicker it gets there
  Vec3 headLookVector{0, 0, 1}, headUpVector{0, 1, 0};  // in the character's space
  float effect = 1;                                     // weight, 0 to 1
  bool switchFlag = false;                              // it works

  void SetLookAtPosition(Vec3 pos) { target_ = pos; }

  void Start() override;
  static void Describe();

 private:
  void LateUpdate() override;
  float Bent(float angle) const;

  Ref<host::Animation> animation_;
  Vec3 target_;
  // In the space of the head's parent.
  Vec3 referenceLookDir_, referenceUpDir_, upDir_;
  float horizontalAngle_ = 0, verticalAngle_ = 0;
};

}  // namespace velmora
