#pragma once

#include "action/camera/i_camera.h"
#include "host/tree/node.h"

namespace velmora {

/// How the orbit camera stands to its target.
enum class ECameraControlType {
  Auto = 0,             // on its orbit
  OnlyFocusTarget = 1,  // it stays and turns
};

/// A plain orbit camera, on the camera's object: it looks at its target from two angles and a distance. It works after
/// everything else has moved. Angles are degrees.
class CameraControlX : public host::Component {
 public:
  // The level's data.
  Ref<host::Node> mTarget;
  float mHoriAngle = 0, mVertAngle = 0;
  float mDistance = 10;
  float mFov = 0;  // known here, not applied
  Vec3 mTargetOffset, mShakeOffset;
  float mFollowTime = 0;  // how long it takes to catch up with its target
  FrozenAxes mFroenAxes = FrozenAxes::NONE;
  ECameraControlType m_manualCameraType = ECameraControlType::Auto;

  Vec3 TargetOffset() const { return mTargetOffset; }  // for scripts
  void SetTarget(const Ref<host::Node>& target, bool smooth = false);
  // A time of 0: at once.
  void SetHoriAngle(float dstHoriAngle, float timeLong = 0,
                    Engine::ETransitionType type = Engine::ETransitionType::ELerp);
  void SetVertAngle(float dstVertAngle, float timeLong = 0,
                    Engine::ETransitionType type = Engine::ETransitionType::ELerp);
  void SetDistance(float dstDistance, float timeLong = 0,
                   Engine::ETransitionType type = Engine::ETransitionType::ELerp);
  void SetFov(float dstFov, float timeLong = 0, Engine::ETransitionType type = Engine::ETransitionType::ELerp);
  void FrozenCamera(FrozenAxes axe) { mFroenAxes = axe; }
  /// Brings the camera from the present place to another within so many seconds, then goes on from there.
  void SetRevert(Vec3 originalPos, Quat originalQua, float originalFOV, Quat currentQua, float currentFOV,
                 float revertTime);

  /// Wider screens come closer, narrower ones go back: they show the same breadth. Happens by itself.
  void ApplyCameraDistanceOffset();

  void Start() override;
  void SwitchedOff() override { isReverting_ = false; }
  static void Describe();

 private:
  /// One value on its way to another.
  struct TransitionParam {
    float srcValue = 0, dstValue = 0;
    float beginTime = 0, timeLong = 0;
    float smoothSpeed = 0;
    Engine::ETransitionType transitionType = Engine::ETransitionType::ESoon;

    void Begin(float& value, float dst, float time, Engine::ETransitionType type);
    void Run(float& value);
  };

  void LateUpdate() override;
  bool Revert();
  void Place();
  Vec3 TargetPoint() const { return mTarget->Position() + mTargetOffset + mShakeOffset; }

  TransitionParam transitionHoriAngle_, transitionVertAngle_, transitionDistance_, transitionFov_;
  Vec3 lookAtPos_, followVelocity_;
  float distanceOffset_ = 0, screenRatio_ = 0;

  Vec3 originalPos_;
  Quat originalRotation_, currentRotation_;
  float originalFov_ = 0, currentFov_ = 0;
  float revertDuration_ = 0, revertTimeLeft_ = 0;
  bool isReverting_ = false;
};

}  // namespace velmora
