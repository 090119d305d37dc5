#pragma once

#include "action/camera/camera_control.h"

namespace velmora {

/// A circle on the ground that changes how the camera looks at the hero: by its behaviour control, while the hero is
/// inside, or from a crossing in one direction on.
class CameraTransitionArea : public host::Component {
 public:
  enum class ETransitionType { Circle = 0, CircleDirt = 1 };
  /// Right is where the area's own x axis points.
  enum class ETransitionDir { Right2Left = 0, Left2Right = 1 };

  /// All areas react.
  static inline bool GlobalEnable = true;
  /// Gives the camera what the nearest area that the hero has passed would have given it.
  static void ResetCameraParam(Vec3 heroPos, float smoothTime = 1);

  // The level's data. Seconds and radians.
  ETransitionType etype = ETransitionType::Circle;
  ETransitionDir edir = ETransitionDir::Right2Left;
  float radius = 0;
  float trsRadiusValue = 0, trsRadiusBegineTime = 0, trsRadiusTimeLong = 0;
  float trsYValue = 0, trsYBegineTime = 0, trsYTimeLong = 0;
  float trsAngleValue = 0, trsAngleBegineTime = 0, trsAngleTimeLong = 0;
  /// The same for the camera; the height's may bring an acceleration.
  TransitionParam trsRadius, trsY, trsAngle;
  // What the behaviour control takes over.
  bool smooth = true;
  float accelerateTime = 0, accelerateScale = 1, accelerateTime2 = 30, accelerateScale2 = 1;
  /// The hero. Without it nothing happens.
  Ref<host::Node> target;

  /// In space, not over the ground.
  bool IsInArea(Vec3 pos) const { return glm::distance(pos, Self().Position()) < radius; }
  static float DistanceIgnoreY(Vec3 a, Vec3 b) { return glm::distance(Vec2(a.x, a.z), Vec2(b.x, b.z)); }

  void Created() override;
  static void Describe();

 private:
  void Update() override;
  /// Whether `way` leads in the area's direction.
  bool Fits(Vec3 way) const;

  static inline Ref<CameraControl> cameraControl_;

  bool isInArea_ = false;
  Vec3 lastTargetPos_;
};

}  // namespace velmora
