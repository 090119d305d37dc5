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
  float CurDistance() const { return mCurDistance; }
  void CurDistance(float value) { mCurDistance = HeldDistance(value); }
  float TargetDistance() const { return mTargetDistance; }
  void TargetDistance(float value) { mTargetDistance = HeldDistance(value); }
  float CurVertDegree() const { return mCurVertDegree; }
  void CurVertDegree(float value) { mCurVertDegree = HeldVertDegree(value); }
  float TargetVertDegree() const { return mTargetVertDegree; }
  void TargetVertDegree(float value) { mTargetVertDegree = HeldVertDegree(value); }
  float CurHoriDegree() const { return mCurHoriDegree; }
  void CurHoriDegree(float value) { mCurHoriDegree = ClampAngle(value); }
  float TargetHoriDegree() const { return mTargetHoriDegree; }
  void TargetHoriDegree(float value) { mTargetHoriDegree = ClampAngle(value); }

  // Kept within the limits; the rig itself doesn't go there.
  float ExpectDistance() const { return mExpectDistance; }
  void ExpectDistance(float value) { mExpectDistance = HeldDistance(value); }
  float ExpectVertDegree() const { return mExpectVertDegree; }
  void ExpectVertDegree(float value) { mExpectVertDegree = HeldVertDegree(value); }
  // How fast it turns at present, in degrees per second.
  float mCurHoriDegreeSpeed = 0, mCurVertDegreeSpeed = 0;

  // Of the centre, and the roll in degrees.
  float YOffset() const { return yOffset; }
  void YOffset(float value) { yOffset = value; }
  float ZOffset() const { return zOffset; }
  void ZOffset(float value) { zOffset = value; }
  float XOffset() const { return xOffset; }
  void XOffset(float value) { xOffset = value; }
  float RotateOffset() const { return rotateOffset; }
  void RotateOffset(float value) { rotateOffset = value; }
  /// Known here, not applied.
  float ZoomOffset() const { return zoomOffset; }
  void ZoomOffset(float value) { zoomOffset = value; }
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
  static constexpr float nowhere = std::numeric_limits<float>::max();

  /// Finds the side where the camera should be: behind a target that has walked straight on for a while, else here.
  void UpdateFollow();
  /// Looks for a wall between the target and the camera's next place.
  void UpdateCollision();
  void UpdateCamera();
  /// Without the way there.
  void PlaceAtTarget();
  /// Ends all movement: where the camera is now is where it goes.
  void Halt();

  Vec3 TrueTargetPos() const { return mTarget->Position() + mFocusOffset + Vec3(xOffset, yOffset, zOffset); }
  void CameraPosition(Vec3 value) { Self().Position(value + VirtualPosOffset()); }
  static Vec3 CalculateRelativePos(float vertDegree, float horiDegree, float distance);
  Vec3 NextRelativePos(float targetVertDegree, float targetHoriDegree, float targetDistance);
  float BehindTarget() const;
  float HeldDistance(float value) const;
  float HeldVertDegree(float value) const;

  float mTargetDistance = 7, mTargetHoriDegree = 0, mTargetVertDegree = 45;
  float mCurDistance = 0, mCurHoriDegree = 0, mCurVertDegree = 0;
  float mExpectDistance = 0, mExpectVertDegree = 0;
  float mCollisionDistance = nowhere;  // of the wall behind the camera
  float mStartFollowTimeCount = 0;     // how long the target has walked straight on
  bool stayOnce = true;                // it has yet to halt for the present walk
  bool mDraging = false;
  Vec3 mLastTargetPosition;
  Quat mLastTargetRotation;
  float yOffset = 0, zOffset = 0, xOffset = 0, rotateOffset = 0, zoomOffset = 0;
};

}  // namespace velmora
