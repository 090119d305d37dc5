#pragma once

#include <optional>

#include "host/tree/node.h"

namespace velmora {

namespace host {
class Animation;
class AnimationClip;
}  // namespace host
class CameraTransitionArea;
class FollowTarget;

/// What the camera does. While others place it, `EDrag` and `EScroll` keep the control out of their way.
enum class ECameraBehaviourType {
  EInvalid = -1,
  ENormal = 0,  // looks at its target from a fixed side
  EFollow = 1,  // swings behind its target, in front of walls
  ESmooth = 2,  // is on its way to another radius, height or angle
  EDrag = 3,
  EScroll = 4,
  EAnimation = 5,  // plays its intro clip around the target
};

/// The way of one quantity to `value`.
struct TransitionParam {
  float value = 0;
  float beginTime = 0, timeLong = 0;            // seconds
  float acceleration = 0, initialVelocity = 0;  // of a height that is thrown or falls; 0: it moves evenly

  static void Describe();
};

/// How the camera looks at its target.
struct CameraView {
  float radius = 0, y = 0, angle = 0;  // radians
  float fov = 0;                       // degrees
  Vec3 offset;
  ECameraBehaviourType mode = ECameraBehaviourType::ENormal;
};

/// A part of a view. What is none stays as it is.
struct CameraChange {
  std::optional<float> radius, y, angle, fov;
  std::optional<Vec3> offset;
};

/// The behaviour of the main camera, on its object. The camera stands `radius` away from a point near its target, on
/// the side of `angle`, and looks down on it from the height `Y`; the point trails behind the target. An angle of 0 is
/// on the +z side and grows towards +x. Without a target the camera stays where it is.
class CameraControl : public host::Component {
 public:
  // The level's data. Seconds and radians.

  float radius = 5, Y = 5, angle = 0;
  float OrthographicSize = 0;  // of a flat camera, as transitions have it
  Vec3 offSet;                 // of the camera and of the point that it looks at
  Vec3 offSetAdjust;           // added to the camera's place in each frame
  float lookatOffset = 0;      // how far ahead of its target it looks
  /// False: the point keeps up with the target.
  bool isSmooth = true;
  /// How long the point takes to catch up, while the target moves and while it stands.
  float cameraSmoothing = 0.5f, cameraSmoothStill = 1.2f;
  /// Transitions run at another speed for so long at first, and again after the second time.
  float accelerateTime = 0, accelerateScale = 1, accelerateTime2 = 30, accelerateScale2 = 1;
  /// The intro.
  Ref<host::AnimationClip> clip;
  /// What follows a transition or the intro, once; else the default.
  ECameraBehaviourType nextCameraBehaviourType = ECameraBehaviourType::EInvalid;
  ECameraBehaviourType defaultCameraBehaviourType = ECameraBehaviourType::ENormal;

  const Ref<host::Node>& LookAt() const { return lookAt_; }
  /// At once, unless it stands where the present one does.
  void SetTarget(const Ref<host::Node>& trans);
  /// Glides over.
  void ChangeTarget(const Ref<host::Node>& trans, float smoothTime = 0.5f);
  ECameraBehaviourType CurCameraBehaviourType() const { return curCameraBehaviourType_; }
  void CurCameraBehaviourType(ECameraBehaviourType value);
  /// In the coming frame the point keeps up with the target.
  bool InterruptSmooth() const { return interruptSmooth_; }
  void InterruptSmooth(bool value) { interruptSmooth_ = value; }

  // Transitions: from where the camera is now, from `begin` seconds on, within `time` seconds. One that starts while
  // others run restarts them from where they are. Angles are degrees; the second turns the long way.
  void SmoothRadius(float value, float begin, float time);
  void SmoothY(float value, float begin, float time);
  void SmoothYAcceleration(float value, float begin, float time, float acceleration, float initialVelocity);
  void SmoothAngle(float value, float begin, float time);
  void SmoothAngle2(float value, float begin, float time);
  /// Half the height that a flat camera sees. Call one of the above as well: they start the transition.
  void SmoothOrSize(float value, float begin, float time);
  /// All at once; angles are radians.
  void Transition(float srcRadius, float srcY, float srcAngle, const TransitionParam& targetRadius,
                  const TransitionParam& targetY, const TransitionParam& targetAngle);

  // For acts: see `CameraAct`.

  /// How it looks once all that is on its way has come: a transition, the field of view, the offset.
  CameraView Goal() const;
  // At once, or within so many seconds. What is on its way there goes on, and transitions that others have begun.
  void SetTo(const CameraChange& to);
  void GlideTo(const CameraChange& to, float seconds);
  /// Field of view and offset alone.
  void SetLens(const CameraChange& to);
  /// Follows its target again if it did so before: after the transition that runs, or at once.
  void Resume(ECameraBehaviourType mode);
  /// What camera curves add to `radius` and `Y` for a while. The follow camera doesn't know them.
  Vec2 Curve() const;
  float curveRadius = 0, curveY = 0;

  /// What the camera returns to when its target leaves a transition area.
  void CacheValue(float radius, float y, float angle);
  void EnterArea(const Ref<CameraTransitionArea>& area);
  /// Only the area that was entered last counts.
  void LeaveArea(const Ref<CameraTransitionArea>& area);

  /// Of the camera, in degrees. It gets to a new value step by step.
  float Fov() const;
  void Fov(float value);
  /// Plays `clip` around the target.
  void PlayAnimation();

  // Both offsets glide to a value in so many seconds.
  float OffsetSmoothTime() const { return offsetSmoothTime_; }
  void OffsetSmoothTime(float seconds) { offsetSmoothTime_ = seconds; }
  void OffsetSmoothTo(Vec3 value);
  float OffSetAdjustSmoothTime() const { return adjustSmoothTime_; }
  void OffSetAdjustSmoothTime(float seconds) { adjustSmoothTime_ = seconds; }
  void OffSetAdjustSmoothTo(Vec3 value);

  // Of the point that it looks at, and its roll in degrees. They hold for the follow camera, too.
  float YOffset() const { return yOffset_; }
  void YOffset(float value);
  float ZOffset() const { return zOffset_; }
  void ZOffset(float value);
  float XOffset() const { return xOffset_; }
  void XOffset(float value);
  float RotateOffset() const { return rotateOffset_; }
  void RotateOffset(float value);
  /// The camera turns to its point as if it stood farther out by so many times its distance.
  float ZoomOffset() const { return zoomOffset_; }
  void ZoomOffset(float value);
  // Of its own place, in the normal mode.
  float SYOffset() const { return syOffset_; }
  void SYOffset(float value) { syOffset_ = value; }
  float SZOffset() const { return szOffset_; }
  void SZOffset(float value) { szOffset_ = value; }
  float SXOffset() const { return sxOffset_; }
  void SXOffset(float value) { sxOffset_ = value; }

  // The follow camera, made on first need.
  velmora::FollowTarget& FollowTarget();
  /// Puts it elsewhere from the next frame on.
  void ResetFollowParam(float radius, float y, float angle);
  void ResetFollowParam(const Ref<host::Node>& target, float radius, float y, float angle, Vec3 focusOffset);
  void SetFollowSpeed(float speed);
  void SetFollowDistanceLimit(float min, float max);
  /// Zooming fingers, out when positive, and dragging ones; 0 when they are done.
  void UpdateCameraZoom(float deltaDistance);
  void UpdateCameraRot(Vec2 deltaOffset);

  void Created() override;
  void Start() override;
  void SwitchedOff() override;
  static void Describe();

 private:
  void Update() override;
  void ProcessBehaviour_Normal();
  void ProcessBehaviour_Follow();
  void ProcessBehaviour_Smooth();
  void ProcessBehaviour_Animation();
  void NextCameraBehaviour();

  void CalculateLookAtPos();
  /// From the point that it looks at to the camera.
  Vec3 LookAtToCamera(float zoom = 0) const;
  Quat LookTargetRotation() const;
  /// Turns the camera to its point.
  void Aim();

  bool IsFlat() const;
  /// A flat camera has yet to come to the size that it should have.
  bool Resizes() const;
  /// Nothing is on its way any more.
  bool HasArrived() const;
  void AreaTransition(const TransitionParam& toRadius, const TransitionParam& toY, const TransitionParam& toAngle);
  /// Transitions start from where everything is. When none is running, what isn't told otherwise holds still.
  /// `withSize`: the size of a flat camera, too.
  void TakeSources(bool withSize);
  void BeginSmooth(bool withSize);
  /// Where a quantity is by now that began its way at `source`.
  float Moved(const TransitionParam& way, float source, float now, float scale) const;
  float MovedHeight(float scale) const;
  /// Within one turn. Radians, but parts of a degree are dropped.
  static float NormalizeAngle(float angle);

  /// Goes towards `targetFov_` in steps of so many degrees.
  Routine ChangeFov(float step);
  void ArriveAtFov();
  /// Moves one of the two offsets to its target. `seconds` answers how long that takes.
  Routine Glide(Vec3 CameraControl::*offset, Vec3 CameraControl::*target, float (CameraControl::*seconds)());
  float OffsetSeconds();
  float AdjustSeconds();
  void GiveBackParent();

  Ref<host::Node> lookAt_;
  Ref<host::Camera> camera_;
  ECameraBehaviourType curCameraBehaviourType_ = ECameraBehaviourType::EInvalid;
  bool followBegins_ = false;  // the follow camera has yet to hear of it

  Vec3 lookAtPos_, lastTargetPos_, cameraVelocity_;
  float targetSmoothTime_ = 0;  // of a change of target; 0: none
  bool interruptSmooth_ = false;

  // Transitions, where they began, and the seconds since then.
  TransitionParam transitionRadius_, transitionY_, transitionAngle_, transitionSize_;
  float sourceRadius_ = 5, sourceY_ = 5, sourceAngle_ = 0, sourceSize_ = 0;
  float transitionTime_ = 0;
  // What comes back when the target leaves `area_`.
  float savedRadius_ = 0, savedY_ = 0, savedAngle_ = 0;
  bool wasSmooth_ = true;
  Ref<CameraTransitionArea> area_;
  float actRadius_ = 0, actY_ = 0, actAngle_ = 0;  // where acts have sent it

  float yOffset_ = 0, zOffset_ = 0, xOffset_ = 0, syOffset_ = 0, szOffset_ = 0, sxOffset_ = 0;
  float rotateOffset_ = 0, zoomOffset_ = 0;
  Vec3 offsetTarget_, adjustTarget_;
  float offsetSmoothTime_ = 0, adjustSmoothTime_ = 0;
  RoutineId offsetGlide_ = 0, adjustGlide_ = 0;
  bool isOffsetGliding_ = false;
  float targetFov_ = -1;
  int fovChanges_ = 0;  // routines on their way to it

  Ref<host::Animation> animation_;
  Ref<host::Node> oldParent_, newParent_;  // of the camera, before and during the intro
  Ref<velmora::FollowTarget> followTarget_;
};

}  // namespace velmora
