#include "render/light/sun_shine.h"

#include "base/describe.h"
#include "host/app/time.h"
#include "host/draw/camera.h"
#include "host/draw/renderers.h"
#include "render/light/light_face_effect.h"

namespace velmora {

void SunShine::Start() {
  for (const Ref<host::Light>& light : host::FindAll<host::Light>()) {
    if (light->kind == host::LightKind::Directional && light->Name() == "sun") sun_ = &light->Self();
  }
  if (const Ref<host::Camera> camera = host::Camera::Main()) camera_ = &camera->Self();
  if (const Ref<host::Renderer> renderer = Self().Get<host::Renderer>()) material_ = renderer->SharedMaterial();
}

void SunShine::Update() {
  if (!sun_ || !camera_) return;
  const auto onGround = [](Vec3 v) { return Normalized({v.x, 0, v.z}); };
  const Vec3 forward = onGround(camera_->Forward()), right = onGround(camera_->Right()),
             sun = onGround(sun_->Forward());
  const float angle = Angle(forward, sun);
  const float roll = Angle(right, sun) < 90 ? 360 - angle : angle;

  host::Node& self = Self();
  self.Position(camera_->Position() + 5.f * camera_->Forward());
  self.Rotation(camera_->Rotation());
  self.Angles(self.Angles() + Vec3(0, 0, roll + 270));
  if (material_) material_->Set("_sunshineLight", -glm::dot(forward, sun) * bloomScale_);
}

void SunShine::Describe() {
  velmora::Describe<SunShine>("SunShine").Base<host::Component>().Field("bloomScale", &SunShine::bloomScale_);
}

void SunShineArea::Start() {
  lighting_ = LightFaceEffect::SingletonInst();
  sunShine_ = host::FindOne<SunShine>();
  Every(1, 0.1f, Bind<&SunShineArea::Check>(this));
}

bool SunShineArea::InArea() const {
  return target && glm::distance(target->Position(), Self().Position()) < radius;
}

void SunShineArea::Check() {
  if (!target || !lighting_ || !sunShine_) return;
  const bool wasInside = std::exchange(isInArea_, InArea());
  if (isInArea_ && !wasInside) timeLeft_ = timeLong;
  if (isInArea_) return;
  timeLeft_ = -1;
  if (wasInside) Run(FadeOut());
}

void SunShineArea::Update() {
  if (timeLeft_ <= 0 || !sunShine_) return;
  timeLeft_ -= host::Time().Delta();
  currentSunFactor_ = Lerp(sunFactor, 0, timeLeft_ / timeLong);
  sunShine_->BloomScale(currentSunFactor_);
}

Routine SunShineArea::FadeOut() {
  fadeLeft_ = 1;
  while (fadeLeft_ > 0 && sunShine_) {
    fadeLeft_ -= 0.03f;
    sunShine_->BloomScale(Lerp(0, currentSunFactor_, fadeLeft_));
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
