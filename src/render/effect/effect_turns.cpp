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
  Self().LocalRotation(_startRotation);
  _passTime = 0;
}

void EffectRotateThis::Update() {
  const float time = host::Time().Delta();
  if (_passTime < delayTime) {
    _passTime += time;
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
  _startPosition = Self().Position();
  _startRotation = Self().Rotation();
  _phase = _lastRange = startRange;
  _lastMenu = menu;
}

void FloatingObjAnim::Update() {
  static constexpr std::pair<FloatingType, Vec3> axes[] = {
      {FloatingType::Rot_Y, {0, 1, 0}},    {FloatingType::Rot_X, {-1, 0, 0}},   {FloatingType::Rot_Z, {0, 0, -1}},
      {FloatingType::Piaofu_Y, {0, 1, 0}}, {FloatingType::Piaofu_X, {1, 0, 0}}, {FloatingType::Piaofu_Z, {0, 0, 1}}};
  for (const auto& [type, axis] : axes) {
    if (type == menu) Move(axis);
  }
  // Who tries out its settings sees them at once.
  if (startRange != _lastRange) {
    _phase = std::fmod(_phase + startRange - _lastRange, wholeMovement);
    _lastRange = startRange;
  }
  if (menu != _lastMenu) {
    Self().Position(_startPosition);
    Self().Rotation(_startRotation);
    _phase = startRange;
    _lastMenu = menu;
  }
}

void FloatingObjAnim::Move(Vec3 axis) {
  host::Node& self = Self();
  if (menu <= FloatingType::Rot_Z) {
    const float angle = host::Time().Delta() * static_cast<float>(rotspped);
    return self.LocalRotation(self.LocalRotation() * AngleAxis(angle, axis));
  }
  _phase += moveSpped / 100;
  self.Position(_startPosition + axis * (std::cos(_phase) * distance / 10));
  if (_phase > wholeMovement) _phase = 0;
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
  if (_frames >= updateIvl) {
    _frames = 0;
    if (Found(_camera)) Self().LookAt(_camera->Position(), {0, -1, 0});
  }
  ++_frames;
}

void Billboard::Describe() {
  velmora::Describe<Billboard>("Billboard").Base<host::Component>().Field("updateIvl", &Billboard::updateIvl);
}

void BillBoardOnlyY::Update() {
  if (!Found(_camera)) return;
  const Vec3 eye = _camera->Position();
  Self().LookAt({eye.x, Self().Position().y, eye.z});
}

void BillBoardOnlyY::Describe() {
  velmora::Describe<BillBoardOnlyY>("BillBoardOnlyY").Base<host::Component>();
}

}  // namespace velmora
