#pragma once

#include "action/camera/camera_component.h"
#include "scene/entity/entity.h"

namespace velmora {

/// Keeps a shift from a followed entity to the camera, which can glide to another value. Whoever adds it switches it on
/// and moves the camera by `Shift`.
class CameraFollowTarget : public CameraComponent {
 public:
  const Ref<Entity>& Target() const { return target_; }
  /// Without one nothing glides.
  void Target(const Ref<Entity>& value) { target_ = value; }
  Vec3 Shift() const { return shift_; }
  void Shift(Vec3 value) { shift_ = value; }

  /// `angle` in radians; 0 is the +z side.
  void SetShift(float radius, float y, float angle);
  /// Without effect.
  void initPos() {}
  void SmoothTransition(float radius, float y, float angle, float time);
  // As last given to `SetShift`.
  float OrgRadius() const { return originalRadius_; }
  float OrgY() const { return originalY_; }
  float OrgAngle() const { return originalAngle_; }

  void Start() override { Enable(false); }
  void Update() override;
  void EnterScene() override;

 private:
  Ref<Entity> target_;
  Vec3 shift_{6.21f, 9.13f, -7.2f};
  float originalRadius_ = 0, originalY_ = 0, originalAngle_ = 0;
  Vec3 goalShift_;  // where a glide leads
  float glideTime_ = 0, glideDuration_ = 0;
  bool isGliding_ = false;
};

}  // namespace velmora
