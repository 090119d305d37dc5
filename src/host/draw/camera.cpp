#include "host/draw/camera.h"

#include <algorithm>
#include <glm/gtc/matrix_transform.hpp>

#include "base/describe.h"
#include "host/device/device.h"
#include "host/draw/renderers.h"
#include "host/draw/texture.h"
#include "host/tree/node.h"

namespace velmora::host {

std::vector<Ref<Camera>>& Camera::Working() {
  static std::vector<Ref<Camera>> cameras;
  return cameras;
}

void Camera::SwitchedOn() {
  Working().push_back(this);
}

void Camera::SwitchedOff() {
  std::erase_if(Working(), [this](const Ref<Camera>& camera) { return !camera || camera == this; });
}

Ref<Camera> Camera::Main() {
  std::vector<Ref<Camera>> main;
  for (const Ref<Camera>& camera : Working()) {
    if (camera && camera->Self().Tag() == "MainCamera") main.push_back(camera);
  }
  if (main.empty()) return {};
  if (main.size() == 1) return main.front();
  const auto isMain = [&](const Ref<Camera>& c) { return std::find(main.begin(), main.end(), c) != main.end(); };
  const std::vector<Ref<Camera>> all = FindAll<Camera>();
  return *std::find_if(all.begin(), all.end(), isMain);
}

Vec2 Camera::PictureSize() const {
  if (const Ref<RenderTarget> target = Target()) return {target->Width(), target->Height()};
  return {Screen().Width(), Screen().Height()};
}

Mat4 Camera::Projection() const {
  if (settings_.projection) return *settings_.projection;
  const Vec2 size = PictureSize();
  const float aspect = size.x / size.y;
  if (!Flat()) return glm::perspectiveRH_NO(glm::radians(Fov()), aspect, Near(), Far());
  const float halfWidth = HalfHeight() * aspect;
  return glm::orthoRH_NO(-halfWidth, halfWidth, -HalfHeight(), HalfHeight(), Near(), Far());
}

Mat4 Camera::ToCamera() const {
  if (settings_.toCamera) return *settings_.toCamera;
  return glm::scale(Mat4(1), Vec3(1, 1, -1)) * glm::inverse(Place(Self().Position(), Self().Rotation(), Vec3(1)));
}

Vec3 Camera::ToView(Vec3 world) const {
  const Vec4 seen = ToCamera() * Vec4(world, 1);
  const Vec4 clip = Projection() * seen;
  return {clip.x / clip.w * 0.5f + 0.5f, clip.y / clip.w * 0.5f + 0.5f, -seen.z};
}

Vec3 Camera::ToScreen(Vec3 world) const {
  return ToView(world) * Vec3(PictureSize(), 1);
}

Ray Camera::ScreenRay(Vec2 pixel) const {
  const Vec2 clip = pixel / PictureSize() * 2.f - 1.f;
  const Mat4 fromClip = glm::inverse(Projection());
  const Mat4 toWorld = glm::inverse(ToCamera());
  const auto at = [&](float depth) {
    const Vec4 seen = fromClip * Vec4(clip, depth, 1);
    return Vec3(toWorld * (seen / seen.w));
  };
  const Vec3 origin = at(-1);
  return {origin, Normalized(at(0) - origin)};
}

bool Camera::Sees(const Renderer& renderer) const {
  if (!renderer.Running() || !renderer.Self().IsOn(Layers())) return false;
  const Box box = renderer.Bounds();
  const Mat4 toClip = Projection() * ToCamera();
  int beyond = 0b111111;  // the sides of the view beyond which all corners lie
  for (int corner = 0; corner < 8; ++corner) {
    const Vec3 away(corner & 1 ? 0.5f : -0.5f, corner & 2 ? 0.5f : -0.5f, corner & 4 ? 0.5f : -0.5f);
    const Vec4 point = toClip * Vec4(box.centre + box.size * away, 1);
    int sides = 0;
    for (int axis = 0; axis < 3; ++axis)
      sides |= (point[axis] < -point.w) << axis | (point[axis] > point.w) << (3 + axis);
    beyond &= sides;
  }
  return beyond == 0;
}

bool Camera::Sees(Vec3 centre, float radius) const {
  const Mat4 rows = glm::transpose(Projection() * ToCamera());
  for (int axis = 0; axis < 3; ++axis) {
    for (const Vec4& side : {rows[3] + rows[axis], rows[3] - rows[axis]}) {
      if (glm::dot(side, Vec4(centre, 1)) < -radius * glm::length(Vec3(side))) return false;
    }
  }
  return true;
}

void Camera::Describe() {
  velmora::Describe<Camera>("Camera")
      .Base<Component>()
      .Property<int>("Layers", &Camera::Layers, &Camera::Layers)
      .Property<ClearMode>("Clear", &Camera::Clear, &Camera::Clear)
      .Property<Rgba>("Background", &Camera::Background, &Camera::Background)
      .Property<float>("Depth", &Camera::Depth, &Camera::Depth)
      .Property<float>("Near", &Camera::Near, &Camera::Near)
      .Property<float>("Far", &Camera::Far, &Camera::Far)
      .Property<float>("Fov", &Camera::Fov, &Camera::Fov)
      .Property<bool>("Flat", &Camera::Flat, &Camera::Flat)
      .Property<float>("HalfHeight", &Camera::HalfHeight, &Camera::HalfHeight);
}

void FlareLayer::Describe() {
  velmora::Describe<FlareLayer>("FlareLayer").Base<Component>();
}

}  // namespace velmora::host
