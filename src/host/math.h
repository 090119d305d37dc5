#pragma once

#include <cstdint>
#include <glm/gtc/quaternion.hpp>
#include <glm/mat4x4.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>
#include <nlohmann/json_fwd.hpp>
#include <optional>

// Scene arithmetic: y up, z forward, x right. A positive turn about y takes +z to +x; angles are degrees.
// `==` on vectors is exact.
namespace velmora {

class Reader;

using Vec2 = glm::vec2;
using Vec3 = glm::vec3;
using Vec4 = glm::vec4;
using Quat = glm::quat;
using Mat4 = glm::mat4;

struct Rgba {
  float r = 0, g = 0, b = 0, a = 1;
  bool operator==(const Rgba&) const = default;
};
struct Rgba8 {
  uint8_t r = 0, g = 0, b = 0, a = 255;
  bool operator==(const Rgba8&) const = default;
};

struct Rect {
  float x = 0, y = 0, width = 0, height = 0;
  /// The left and lower edges belong to it, the others don't.
  bool Contains(Vec2 p) const { return p.x >= x && p.y >= y && p.x < x + width && p.y < y + height; }
  bool operator==(const Rect&) const = default;
};

struct Box {
  Vec3 centre, size;
  Vec3 Min() const { return centre - size * 0.5f; }
  Vec3 Max() const { return centre + size * 0.5f; }
  void Grow(Vec3 point);
  void Grow(const Box& other);
  bool Contains(Vec3 p) const;
  bool operator==(const Box&) const = default;
};

struct Ray {
  Vec3 origin, direction;
};
/// All points p with dot(normal, p) + distance = 0.
struct Plane {
  Vec3 normal;
  float distance = 0;
};

// Stored as [r, g, b, a] and as [x, y, width, height].
void ReadJson(const nlohmann::ordered_json& text, Reader& reader, Rgba& colour);
void ReadJson(const nlohmann::ordered_json& text, Reader& reader, Rgba8& colour);
void ReadJson(const nlohmann::ordered_json& text, Reader& reader, Rect& rect);

/// How far ahead, in lengths of the direction; 0 from inside a box. None when it misses.
std::optional<float> Hit(const Ray& ray, const Box& box);
std::optional<float> Hit(const Ray& ray, const Plane& plane);

/// Zero stays zero.
Vec3 Normalized(Vec3 v);

// Between a and b; t is held to 0..1.
float Lerp(float a, float b, float t);
Vec3 Lerp(Vec3 a, Vec3 b, float t);
Rgba Lerp(Rgba a, Rgba b, float t);
Quat Slerp(Quat a, Quat b, float t);
Vec3 Slerp(Vec3 a, Vec3 b, float t);
/// Linear and normalised, the short way round; t may leave 0..1.
Quat MixFree(Quat a, Quat b, float t);

float Angle(Vec3 a, Vec3 b);
float Angle(Quat a, Quat b);

/// Turns about z, then x, then y.
Quat Euler(Vec3 degrees);
/// The angles that `Euler` makes `q` from, each in [0, 360).
Vec3 EulerAngles(Quat q);
Quat AngleAxis(float degrees, Vec3 axis);
/// Turns +z to `forward` and +y as near to `up` as can be. A zero `forward` gives no turn.
Quat LookRotation(Vec3 forward, Vec3 up = {0, 1, 0});
/// The shortest turn that takes the direction of `a` to that of `b`.
Quat FromTo(Vec3 a, Vec3 b);
/// Makes `first` a unit vector and `second` one at a right angle to it, in the plane of both.
void Orthonormal(Vec3& first, Vec3& second);
Mat4 Place(Vec3 position, Quat rotation, Vec3 scale);

/// False for a place that is infinite, or no number.
bool IsFinite(Vec3 v);

// Equal but for rounding.
bool Near(float a, float b);
bool Near(Vec3 a, Vec3 b);
bool Near(Quat a, Quat b);

/// Moves `now` towards `goal` like a critically damped spring that gets there in about `smoothTime`; `speed` is kept
/// between the calls. Steps of any length lie on the same curve. With a smooth time of 0 it is there at once.
float Damp(float now, float goal, float& speed, float smoothTime, float step);
Vec3 Damp(Vec3 now, Vec3 goal, Vec3& speed, float smoothTime, float step);

/// Smooth noise in 0..1, the same for the same place; 0.5 on whole numbers.
float Noise(float x, float y);

}  // namespace velmora
