#include "host/math.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <glm/gtc/noise.hpp>
#include <glm/gtx/quaternion.hpp>
#include <limits>
#include <utility>

#include "base/type.h"

namespace velmora {

void ReadJson(const Json& text, Reader& reader, Rgba& colour) {
  const std::vector<float> n = reader.Numbers(text, 4);
  colour = n.empty() ? Rgba() : Rgba{n[0], n[1], n[2], n[3]};
}

void ReadJson(const Json& text, Reader& reader, Rgba8& colour) {
  const std::vector<float> n = reader.Numbers(text, 4);
  const auto byte = [](float number) { return static_cast<uint8_t>(std::clamp(number, 0.f, 255.f)); };
  colour = n.empty() ? Rgba8() : Rgba8{byte(n[0]), byte(n[1]), byte(n[2]), byte(n[3])};
}

void ReadJson(const Json& text, Reader& reader, Rect& rect) {
  const std::vector<float> n = reader.Numbers(text, 4);
  rect = n.empty() ? Rect() : Rect{n[0], n[1], n[2], n[3]};
}

void Box::Grow(Vec3 point) {
  const Vec3 low = glm::min(Min(), point), high = glm::max(Max(), point);
  *this = {(low + high) * 0.5f, high - low};
}

void Box::Grow(const Box& other) {
  Grow(other.Min());
  Grow(other.Max());
}

bool Box::Contains(Vec3 p) const {
  return glm::all(glm::greaterThanEqual(p, Min())) && glm::all(glm::lessThanEqual(p, Max()));
}

std::optional<float> Hit(const Ray& ray, const Box& box) {
  const Vec3 low = box.Min(), high = box.Max();
  float enter = 0, leave = std::numeric_limits<float>::infinity();
  for (int axis = 0; axis < 3; ++axis) {
    if (ray.direction[axis] == 0) {
      if (ray.origin[axis] < low[axis] || ray.origin[axis] > high[axis]) return std::nullopt;
      continue;
    }
    float near = (low[axis] - ray.origin[axis]) / ray.direction[axis];
    float far = (high[axis] - ray.origin[axis]) / ray.direction[axis];
    if (near > far) std::swap(near, far);
    enter = std::max(enter, near);
    leave = std::min(leave, far);
  }
  if (enter > leave) return std::nullopt;
  return enter;
}

std::optional<float> Hit(const Ray& ray, const Plane& plane) {
  const float approach = glm::dot(plane.normal, ray.direction);
  if (approach == 0) return std::nullopt;
  const float distance = -(glm::dot(plane.normal, ray.origin) + plane.distance) / approach;
  if (distance < 0) return std::nullopt;
  return distance;
}

Vec3 Normalized(Vec3 v) {
  const float length = glm::length(v);
  return length > 1e-5f ? v / length : Vec3();
}

float Lerp(float a, float b, float t) {
  return a + (b - a) * std::clamp(t, 0.f, 1.f);
}

Vec3 Lerp(Vec3 a, Vec3 b, float t) {
  return a + (b - a) * std::clamp(t, 0.f, 1.f);
}

Rgba Lerp(Rgba a, Rgba b, float t) {
  return {Lerp(a.r, b.r, t), Lerp(a.g, b.g, t), Lerp(a.b, b.b, t), Lerp(a.a, b.a, t)};
}

Quat Slerp(Quat a, Quat b, float t) {
  return glm::slerp(a, b, std::clamp(t, 0.f, 1.f));
}

Vec3 Slerp(Vec3 a, Vec3 b, float t) {
  const Vec3 from = Normalized(a), to = Normalized(b);
  if (from == Vec3() || to == Vec3()) return Lerp(a, b, t);
  return Slerp(Quat(1, 0, 0, 0), FromTo(from, to), t) * from * Lerp(glm::length(a), glm::length(b), t);
}

Quat MixFree(Quat a, Quat b, float t) {
  if (glm::dot(a, b) < 0) b = -b;
  return glm::normalize(a * (1 - t) + b * t);
}

float Angle(Vec3 a, Vec3 b) {
  return glm::degrees(std::atan2(glm::length(glm::cross(a, b)), glm::dot(a, b)));
}

float Angle(Quat a, Quat b) {
  const Quat turn = glm::conjugate(a) * b;
  return glm::degrees(2 * std::atan2(glm::length(Vec3(turn.x, turn.y, turn.z)), std::abs(turn.w)));
}

Quat Euler(Vec3 degrees) {
  return AngleAxis(degrees.y, {0, 1, 0}) * AngleAxis(degrees.x, {1, 0, 0}) * AngleAxis(degrees.z, {0, 0, 1});
}

Vec3 EulerAngles(Quat q) {
  const glm::mat3 m = glm::mat3_cast(q);  // m[column][row]
  const float sine = std::clamp(-m[2][1], -1.f, 1.f);
  Vec3 angles(std::asin(sine), std::atan2(m[2][0], m[2][2]), std::atan2(m[0][1], m[1][1]));
  if (std::abs(sine) > 0.9999999f) {
    // Straight up or down only the sum of the turns about y and z is known: it all goes to y.
    angles = Vec3(std::copysign(glm::half_pi<float>(), sine), std::atan2(-m[0][2], m[0][0]), 0);
  }
  angles = glm::degrees(angles);
  for (int axis = 0; axis < 3; ++axis) {
    if (angles[axis] < 0) angles[axis] += 360;
    if (angles[axis] >= 360) angles[axis] = 0;  // a tiny negative angle rounds up
  }
  return angles;
}

Quat AngleAxis(float degrees, Vec3 axis) {
  axis = Normalized(axis);
  return axis == Vec3() ? Quat(1, 0, 0, 0) : glm::angleAxis(glm::radians(degrees), axis);
}

Quat LookRotation(Vec3 forward, Vec3 up) {
  forward = Normalized(forward);
  if (forward == Vec3()) return Quat(1, 0, 0, 0);
  const Vec3 right = Normalized(glm::cross(up, forward));
  if (right == Vec3()) return FromTo({0, 0, 1}, forward);
  return glm::quat_cast(glm::mat3(right, glm::cross(forward, right), forward));
}

Quat FromTo(Vec3 a, Vec3 b) {
  a = Normalized(a);
  b = Normalized(b);
  if (a == Vec3() || b == Vec3()) return Quat(1, 0, 0, 0);
  return glm::rotation(a, b);
}

void Orthonormal(Vec3& first, Vec3& second) {
  first = Normalized(first);
  if (first == Vec3()) first = {1, 0, 0};
  second = Normalized(second - first * glm::dot(first, second));
  if (second == Vec3()) second = FromTo({1, 0, 0}, first) * Vec3(0, 1, 0);
}

Mat4 Place(Vec3 position, Quat rotation, Vec3 scale) {
  const glm::mat3 turn = glm::mat3_cast(rotation);
  return {Vec4(turn[0] * scale.x, 0), Vec4(turn[1] * scale.y, 0), Vec4(turn[2] * scale.z, 0), Vec4(position, 1)};
}

bool IsFinite(Vec3 v) {
  return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z);
}

bool Near(float a, float b) {
  return std::abs(b - a) <
         std::max(1e-6f * std::max(std::abs(a), std::abs(b)), 8 * std::numeric_limits<float>::denorm_min());
}

bool Near(Vec3 a, Vec3 b) {
  return glm::distance(a, b) < 1e-5f;
}

bool Near(Quat a, Quat b) {
  return std::abs(glm::dot(a, b)) > 0.999999f;
}

float Damp(float now, float goal, float& speed, float smoothTime, float step) {
  if (smoothTime <= 0) {
    speed = 0;
    return goal;
  }
  const float frequency = 2 / smoothTime;
  const float away = now - goal;
  const float push = speed + frequency * away;
  const float decay = std::exp(-frequency * step);
  speed = (speed - frequency * push * step) * decay;
  return goal + (away + push * step) * decay;
}

Vec3 Damp(Vec3 now, Vec3 goal, Vec3& speed, float smoothTime, float step) {
  for (int axis = 0; axis < 3; ++axis) now[axis] = Damp(now[axis], goal[axis], speed[axis], smoothTime, step);
  return now;
}

float Noise(float x, float y) {
  return std::clamp(0.5f + 0.5f * glm::perlin(Vec2(x, y)), 0.f, 1.f);
}

}  // namespace velmora
