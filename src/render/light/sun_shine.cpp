#include "render/light/sun_shine.h"

#include "base/describe.h"
#include "host/app/time.h"
#include "host/draw/camera.h"
#include "host/draw/renderers.h"
#include "render/light/light_face_effect.h"

namespace velmora {

void SunShine::Start() {
  for (const Ref<host::Light>& light : host::FindAll<host::Light>()) {
    if (light->kind == host::LightKind::Directional && light->Name() == "sun") _sun = &light->Self();
  }
  if (const Ref<host::Camera> camera = host::Camera::Main()) _camera = &camera->Self();
  if (const Ref<host::Renderer> renderer = Self().Get<host::Renderer>()) _material = renderer->SharedMaterial();
}

void SunShine::Update() {
  if (!_sun || !_camera) return;
  const auto onGround = [](Vec3 v) { return Normalized({v.x, 0, v.z}); };
  const Vec3 forward = onGround(_camera->Forward()), right = onGround(_camera->Right()),
             sun = onGround(_sun->Forward());
  const float angle = Angle(forward, sun);
  const float roll = Angle(right, sun) < 90 ? 360 - angle : angle;

  host::Node& self = Self();
  self.Position(_camera->Position() + 5.f * _camera->Forward());
  self.Rotation(_camera->Rotation());
  self.Angles(self.Angles() + Vec3(0, 0, roll + 270));
  if (_material) _material->Set("_sunshineLight", -glm::dot(forward, sun) * bloomScale);
}

void SunShine::Describe() {
  velmora::Describe<SunShine>("SunShine").Base<host::Component>().Field("bloomScale", &SunShine::bloomScale);
}

void SunShineArea::Start() {
  _lighting = LightFaceEffect::SingletonInst();
  _sunShine = host::FindOne<SunShine>();
  Every(1, 0.1f, Bind<&SunShineArea::Check>(this));
}

bool SunShineArea::InArea() const {
  return target && glm::distance(target->Position(), Self().Position()) < radius;
}

void SunShineArea::Check() {
  if (!target || !_lighting || !_sunShine) return;
  const bool wasInside = std::exchange(IsInArea, InArea());
  if (IsInArea && !wasInside) curTime = timeLong;
  if (IsInArea) return;
  curTime = -1;
  if (wasInside) Run(FadeOut());
}

void SunShineArea::Update() {
  if (curTime <= 0 || !_sunShine) return;
  curTime -= host::Time().Delta();
  curSunFactor = Lerp(sunFactor, 0, curTime / timeLong);
  _sunShine->BloomScale(curSunFactor);
}

Routine SunShineArea::FadeOut() {
  fadeoutTime = 1;
  while (fadeoutTime > 0 && _sunShine) {
    fadeoutTime -= 0.03f;
    _sunShine->BloomScale(Lerp(0, curSunFactor, fadeoutTime));
    co_await Seconds{0.03f};
  }
}

void SunShineArea::Describe() {
  velmora::Describe<SunShineArea>("SunShineArea")
      .Base<host::Component>()
      .Field("radius", &SunShineArea::radius)
      .Field("timeLong", &SunShineArea::timeLong)
      .Field("sunFactor", &SunShineArea::sunFactor)
      .Field("target", &SunShineArea::target);
}

}  // namespace velmora
