#pragma once

#include <optional>

#include "render/effect/effect_transform_animation.h"

// Small components that turn or place the object that they are on.
namespace velmora {

class EffectRotateThis : public EffectBaseBehaviour {
 public:
  Vec3 rotationSpeed;  // degrees a second, about its own axes
  float delayTime = 0;

  void SwitchedOn() override;
  static void Describe();

 private:
  void Update() override;

  std::optional<Quat> startRotation_;  // as it was first switched on
  float waitedTime_ = 0;
};

/// Never turns with its parent.
class EffectKeepRotate : public EffectBaseBehaviour {
 public:
  Vec3 rotation;  // in the world

  void Created() override { rotation_ = Euler(rotation); }
  void SwitchedOn() override { Self().Rotation(rotation_); }
  static void Describe();

 private:
  void LateUpdate() override { Self().Rotation(rotation_); }

  Quat rotation_;
};

/// Stays upright over the head of the actor that it belongs to.
class AdjustHeadRot : public host::Component {
 public:
  static void Describe();

 private:
  void Update() override;
};

enum class FloatingType { Rot_Y, Rot_X, Rot_Z, Piaofu_Y, Piaofu_X, Piaofu_Z };

/// Spins, or bobs up and down along one axis of the world.
class FloatingObjAnim : public host::Component {
 public:
  FloatingType menu = FloatingType::Rot_Y;
  int rotspped = 5;      // degrees a second
  float startRange = 0;  // where in the movement up and down it starts: 0 to 6, which is nearly a whole turn
  float moveSpped = 3;   // how far that goes on in a frame, in hundredths
  float distance = 8;    // how far it moves to either side, in tenths

  void Start() override;
  static void Describe();

 private:
  void Update() override;
  void Move(Vec3 axis);

  Vec3 startPosition_;
  Quat startRotation_;
  float phase_ = 0, lastRange_ = 0;
  FloatingType lastMenu_ = FloatingType::Rot_Y;
};

/// Turns to the main camera every so many frames.
class Billboard : public host::Component {
 public:
  int updateIvl = 1;

  static void Describe();

 private:
  void Update() override;

  Ref<host::Node> camera_;
  int framesSinceTurn_ = 0;
};

/// Turns to the main camera, but stays upright.
class BillBoardOnlyY : public host::Component {
 public:
  static void Describe();

 private:
  void Update() override;

  Ref<host::Node> camera_;
};

}  // namespace velmora
