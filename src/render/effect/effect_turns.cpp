#include "render/effect/effect_turns.h"

#include <cmath>
#include <utility>

#include "base/describe.h"
#include "host/app/time.h"
#include "host/draw/camera.h"

namespace velmora {

namespace {

constexpr float wholeMovement = 6;  // of the phase of those that bob

/// The main camera's object; looked up when it is lost.
const Ref<host::Node>& Found(Ref<host::Node>& camera) {
  if (camera) return camera;
  const Ref<host::Camera> main = host::Camera::Main();
  return camera = main ? &main->Self() : nullptr;
}

}  // namespace

void EffectRotateThis::SwitchedOn() {
  if (!startRotation_) startRotation_ = Self().LocalRotation();
  Self().LocalRotation(*startRotation_);
  waitedTime_ = 0;
}

void EffectRotateThis::Update() {
  const float time = host::Time().Delta();
  if (waitedTime_ < delayTime) {
    waitedTime_ += time;
  } else {
    Self().Turn(rotationSpeed * time);
  }
}

void EffectRotateThis::Describe() {
  velmora::Describe<EffectRotateThis>("EffectRotateThis")
      .Base<host::Component>()
      .Field("rotationSpeed", &EffectRotateThis::rotationSpeed)
      .Field("delayTime", &EffectRotateThis::delayTime);
}

void EffectKeepRotate::Describe() {
  velmora::Describe<EffectKeepRotate>("EffectKeepRotate")
      .Base<host::Component>()
      .Field("rotation", &EffectKeepRotate::rotation);
}

void AdjustHeadRot::Update() {
  Self().Rotation(Quat(1, 0, 0, 0));
  Self().Position(Self().Root().Position() + Vec3(0, 1.927f, 0));
}

void AdjustHeadRot::Describe() {
  velmora::Describe<AdjustHeadRot>("AdjustHeadRot").Base<host::Component>();
}

void FloatingObjAnim::Start() {
  startPosition_ = Self().Position();
  startRotation_ = Self().Rotation();
  phase_ = lastRange_ = startRange;
  lastMenu_ = menu;
}

void FloatingObjAnim::Update() {
  static constexpr std::pair<FloatingType, Vec3> axes[] = {
      {FloatingType::Rot_Y, {0, 1, 0}},    {FloatingType::Rot_X, {-1, 0, 0}},   {FloatingType::Rot_Z, {0, 0, -1}},
      {FloatingType::Piaofu_Y, {0, 1, 0}}, {FloatingType::Piaofu_X, {1, 0, 0}}, {FloatingType::Piaofu_Z, {0, 0, 1}}};
  for (const auto& [type, axis] : axes) {
    if (type == menu) Move(axis);
  }
  // Who tries out its settings sees them at once.
  if (startRange != lastRange_) {
    phase_ = std::fmod(phase_ + startRange - lastRange_, wholeMovement);
    lastRange_ = startRange;
  }
  if (menu != lastMenu_) {
    Self().Position(startPosition_);
    Self().Rotation(startRotation_);
    phase_ = startRange;
    lastMenu_ = menu;
  }
}

void FloatingObjAnim::Move(Vec3 axis) {
  host::Node& self = Self();
  if (menu <= FloatingType::Rot_Z) {
    const float angle = host::Time().Delta() * static_cast<float>(rotspped);
    return self.LocalRotation(self.LocalRotation() * AngleAxis(angle, axis));
  }
  phase_ += moveSpped / 100;
  self.Position(startPosition_ + axis * (std::cos(phase_) * distance / 10));
  if (phase_ > wholeMovement) phase_ = 0;
}

void FloatingObjAnim::Describe() {
  velmora::Describe<FloatingObjAnim>("FloatingObjAnim")
      .Base<host::Component>()
      .Field("menu", &FloatingObjAnim::menu)
      .Field("rotspped", &FloatingObjAnim::rotspped)
      .Field("startRange", &FloatingObjAnim::startRange)
      .Field("moveSpped", &FloatingObjAnim::moveSpped)
      .Field("distance", &FloatingObjAnim::distance);
}

void Billboard::Update() {
  if (framesSinceTurn_ >= updateIvl) {
    framesSinceTurn_ = 0;
    if (Found(camera_)) Self().LookAt(camera_->Position(), {0, -1, 0});
  }
  ++framesSinceTurn_;
}

void Billboard::Describe() {
  velmora::Describe<Billboard>("Billboard").Base<host::Component>().Field("updateIvl", &Billboard::updateIvl);
}

void BillBoardOnlyY::Update() {
  if (!Found(camera_)) return;
  const Vec3 eye = camera_->Position();
  Self().LookAt({eye.x, Self().Position().y, eye.z});
}

void BillBoardOnlyY::Describe() {
  velmora::Describe<BillBoardOnlyY>("BillBoardOnlyY").Base<host::Component>();
}

}  // namespace velmora
