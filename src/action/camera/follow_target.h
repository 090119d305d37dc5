#pragma once

#include <limits>

#include "host/tree/node.h"

namespace velmora {

/// The follow mode of the behaviour control: the camera circles its target on a sphere. It swings behind a target that
/// walks straight on, stays in front of walls, and obeys fingers. Angles are degrees: 0 is the target's +z side, 90 its
/// +x side, and upwards is positive.
class FollowTarget : public host::Component {
 public:
  // The level's data.
  Ref<host::Node> mTarget;
  Vec3 mFocusOffset;  // from the target to the centre of the sphere
  float mMaxDistance = 15, mMinDistance = 0;
  float mMaxVertDegree = 89, mMinVertDegree = -89;
  // Per second.
  float mDistanceSpeed = 10, mVertDegreeSpeed = 30, mHoriDegreeSpeed = 30;
  float mHoriDegreeSpeedAcc = 5;  // by which a swing gets faster in a second
  bool mEnableFollow = true;      // it swings at all
  float mStartFollowTime = 1;     // after so many seconds of walking

  // For the behaviour control. `angle` is in radians, as it has it.

  /// Goes there at once.
  void DoStart(const Ref<host::Node>& target, float radius, float y, float angle, Vec3 focusOffset);
  /// Is there from the next update on.
  void ResetParam(const Ref<host::Node>& target, float radius, float y, float angle, Vec3 focusOffset);
  /// Every frame.
  void DoUpdate();
  /// Farther out when positive. While fingers move the camera it doesn't swing: 0 ends that.
  void UpdateCameraZoom(float deltaDistance);
  void UpdateCameraRot(Vec2 deltaOffset);

  // Where it is, and where it goes. Distances and heights stay within the limits.
  float CurDistance() const { return curDistance_; }
  void CurDistance(float value) { curDistance_ = HeldDistance(value); }
  float TargetDistance() const { return targetDistance_; }
  void TargetDistance(float value) { targetDistance_ = HeldDistance(value); }
  float CurVertDegree() const { return curVertDegree_; }
  void CurVertDegree(float value) { curVertDegree_ = HeldVertDegree(value); }
  float TargetVertDegree() const { return targetVertDegree_; }
  void TargetVertDegree(float value) { targetVertDegree_ = HeldVertDegree(value); }
  float CurHoriDegree() const { return curHoriDegree_; }
  void CurHoriDegree(float value) { curHoriDegree_ = ClampAngle(value); }
  float TargetHoriDegree() const { return targetHoriDegree_; }
  void TargetHoriDegree(float value) { targetHoriDegree_ = ClampAngle(value); }

  // Kept within the limits; the rig itself doesn't go there.
  float ExpectDistance() const { return expectDistance_; }
  void ExpectDistance(float value) { expectDistance_ = HeldDistance(value); }
  float ExpectVertDegree() const { return expectVertDegree_; }
  void ExpectVertDegree(float value) { expectVertDegree_ = HeldVertDegree(value); }
  // How fast it turns at present, in degrees per second.
  float mCurHoriDegreeSpeed = 0, mCurVertDegreeSpeed = 0;

  // Of the centre, and the roll in degrees.
  float YOffset() const { return yOffset_; }
  void YOffset(float value) { yOffset_ = value; }
  float ZOffset() const { return zOffset_; }
  void ZOffset(float value) { zOffset_ = value; }
  float XOffset() const { return xOffset_; }
  void XOffset(float value) { xOffset_ = value; }
  float RotateOffset() const { return rotateOffset_; }
  void RotateOffset(float value) { rotateOffset_ = value; }
  /// Known here, not applied.
  float ZoomOffset() const { return zoomOffset_; }
  void ZoomOffset(float value) { zoomOffset_ = value; }
  /// The camera stands a little above the place that it is given.
  Vec3 VirtualPosOffset() const { return {0, 0.5f, 0}; }

  /// 1 or -1: the short way round.
  static float TurnDir(float curHoriDegree, float targetHoriDegree);
  /// Into -180 to 180, for angles that are at most a turn off.
  static float ClampAngle(float angle);
  /// On the ground, 1 long.
  static Vec3 HoriDirect(Vec3 dir);
  /// Above 0 when `to` lies to the left of `from`, seen from above.
  static float VectorCross(Vec3 from, Vec3 to) { return from.x * to.z - from.z * to.x; }
  /// 1 or -1.
  static int Clockwise(Vec3 from, Vec3 to) { return VectorCross(from, to) <= 0 ? 1 : -1; }

  static void Describe();

 private:
  static constexpr float nowhere_ = std::numeric_limits<float>::max();

  /// Finds the side where the camera should be: behind a target that has walked straight on for a while, else here.
  void UpdateFollow();
  /// Looks for a wall between the target and the camera's next place.
  void UpdateCollision();
  void UpdateCamera();
  /// Without the way there.
  void PlaceAtTarget();
  /// Ends all movement: where the camera is now is where it goes.
  void Halt();

  Vec3 TrueTargetPos() const { return mTarget->Position() + mFocusOffset + Vec3(xOffset_, yOffset_, zOffset_); }
  void CameraPosition(Vec3 value) { Self().Position(value + VirtualPosOffset()); }
  static Vec3 CalculateRelativePos(float vertDegree, float horiDegree, float distance);
  Vec3 NextRelativePos(float targetVertDegree, float targetHoriDegree, float targetDistance);
  float BehindTarget() const;
  float HeldDistance(float value) const;
  float HeldVertDegree(float value) const;

  float targetDistance_ = 7, targetHoriDegree_ = 0, targetVertDegree_ = 45;
  float curDistance_ = 0, curHoriDegree_ = 0, curVertDegree_ = 0;
  float expectDistance_ = 0, expectVertDegree_ = 0;
  float collisionDistance_ = nowhere_;  // of the wall behind the camera
  float straightTime_ = 0;              // how long the target has walked straight on
  bool isHaltDue_ = true;               // it has yet to halt for the present walk
  bool isDragged_ = false;
  Vec3 lastTargetPosition_;
  Quat lastTargetRotation_;
  float yOffset_ = 0, zOffset_ = 0, xOffset_ = 0, rotateOffset_ = 0, zoomOffset_ = 0;
};

}  // namespace velmora
