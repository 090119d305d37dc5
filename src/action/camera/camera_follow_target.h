#pragma once

#include "action/camera/camera_component.h"
#include "scene/entity/entity.h"

namespace velmora {

/// Keeps a shift from a followed entity to the camera, which can glide to another value. Whoever adds it switches it on
/// and moves the camera by `Shift`.
class CameraFollowTarget : public CameraComponent {
 public:
  const Ref<Entity>& Target() const { return target; }
  /// Without one nothing glides.
  void Target(const Ref<Entity>& value) { target = value; }
  Vec3 Shift() const { return mShift; }
  void Shift(Vec3 value) { mShift = value; }

  /// `angle` in radians; 0 is the +z side.
  void SetShift(float radius, float y, float angle);
  /// Without effect.
  void initPos() {}
  void SmoothTransition(float radius, float y, float angle, float time);
  // As last given to `SetShift`.
  float OrgRadius() const { return mOrgRadius; }
  float OrgY() const { return mOrgY; }
  float OrgAngle() const { return mOrgAngle; }

  void Start() override { Enable(false); }
  void Update() override;
  void EnterScene() override;

 private:
  Ref<Entity> target;
  Vec3 mShift{6.21f, 9.13f, -7.2f};
  float mOrgRadius = 0, mOrgY = 0, mOrgAngle = 0;
  Vec3 mTrsShift;  // where a glide leads
  float mCurTrsTime = 0, mTrsTimeLength = 0;
  bool mBeginTrs = false;
};

}  // namespace velmora
