#include "core/math_util.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>

#include "base/text/format.h"
#include "base/text/split.h"
#include "base/text/utf16.h"
#include "core/sys_util.h"
#include "host/device/device.h"
#include "host/tree/node.h"

namespace velmora {

namespace {

template <class Move>
Box Moved(const Box& bound, Move move) {
  const std::array<Vec3, 8> corners = MathUtil::Corners(bound);
  Box moved{move(corners[0]), {}};
  for (const Vec3& corner : corners) moved.Grow(move(corner));
  return moved;
}

bool IsNothing(std::string_view text) {
  return text.empty() || text == " ";
}

}  // namespace

Vec3 MathUtil::ToVector3(std::string_view str, char separator) {
  const std::vector<std::string_view> parts = Split(str, {&separator, 1});
  if (parts.size() < 3) return {};
  return {NumberIn<float>(parts[0]), NumberIn<float>(parts[1]), NumberIn<float>(parts[2])};
}

std::string MathUtil::Vector3ToString(Vec3 vec) {
  return Format("{0},{1},{2}", vec.x, vec.y, vec.z);
}

Quat MathUtil::ToQuaternion(std::string_view str) {
  const std::vector<std::string_view> parts = Split(str, ",");
  SysUtil::Assert(parts.size() == 4, "bad format str \"" + std::string(str) + "\" to quaternion");
  if (parts.size() < 4) return {1, 0, 0, 0};
  const auto number = [&](size_t part) { return NumberIn<float>(parts[part]); };
  return {number(3), number(0), number(1), number(2)};
}

std::string MathUtil::QuatToString(Quat quat) {
  return Format("{0},{1},{2},{3}", quat.x, quat.y, quat.z, quat.w);
}

Rgba MathUtil::StringToColor(std::string_view value) {
  const std::string_view inside = value.size() > 2 ? value.substr(1, value.size() - 2) : "";
  const std::vector<std::string_view> parts = Split(inside, ",");
  if (parts.size() < 4) throw BadFormat("No colour: " + std::string(value));
  const auto number = [&](size_t part) { return NumberIn<float>(parts[part]); };
  return {number(0), number(1), number(2), number(3)};
}

std::string MathUtil::ColorToString(Rgba col) {
  return Format("({0},{1},{2},{3})", col.r, col.g, col.b, col.a);
}

int MathUtil::HexChar2Int(char16_t c) {
  if (c >= '0' && c <= '9') return c - '0';
  if (c >= 'a' && c <= 'f') return c - 'a' + 10;
  if (c >= 'A' && c <= 'F') return c - 'A' + 10;
  return 0;
}

Vec3 MathUtil::MousePosToGUIPos(Vec3 pos) {
  return {pos.x, static_cast<float>(host::Screen().Height()) - pos.y, pos.z};
}

Vec2 MathUtil::ScreenPosToGUI(Vec2 pos) {
  return MousePosToGUIPos({pos, 0});
}

Box MathUtil::DimensionToBound(Vec3 dim, int type) {
  if (type == BOT_BOTTOM_CENTER) return {{0, dim.y / 2, 0}, dim};
  if (type == BOT_LEFT_BOTTOM) return {dim / 2.f, dim};
  return {{}, dim};
}

std::array<Vec3, 8> MathUtil::Corners(const Box& bound) {
  const Vec3 low = bound.Min(), high = bound.Max();
  std::array<Vec3, 8> corners;
  for (size_t i = 0; i < corners.size(); ++i) {
    corners[i] = {i & 1 ? high.x : low.x, i & 2 ? high.y : low.y, i & 4 ? high.z : low.z};
  }
  return corners;
}

bool MathUtil::RaycastBound(const Ray& ray, const Box& bound, float& distance) {
  const std::optional<float> hit = Hit(ray, bound);
  distance = hit.value_or(0);
  return hit.has_value();
}

bool MathUtil::BoundIntersect(const Box& bound0, const Box& bound1) {
  return glm::all(glm::lessThanEqual(bound0.Min(), bound1.Max())) &&
         glm::all(glm::greaterThanEqual(bound0.Max(), bound1.Min()));
}

bool MathUtil::BoundIntersect(const Box& bound0, const Box& bound1, Box& intersectBounds) {
  const Vec3 low = glm::max(bound0.Min(), bound1.Min()), high = glm::min(bound0.Max(), bound1.Max());
  if (!glm::all(glm::greaterThan(high, low))) return false;
  intersectBounds = {(low + high) * 0.5f, high - low};
  return true;
}

bool MathUtil::Bound0ContainsBound1(const Box& bound0, const Box& bound1) {
  return bound0.Contains(bound1.Min()) && bound0.Contains(bound1.Max());
}

Box MathUtil::TransformBounds(Ref<host::Node> tm, const Box& bd) {
  return tm ? Moved(bd, [&](Vec3 corner) { return tm->PointToWorld(corner); }) : bd;
}

Box MathUtil::InverseTransformBounds(Ref<host::Node> tm, const Box& bd) {
  return tm ? Moved(bd, [&](Vec3 corner) { return tm->PointToLocal(corner); }) : bd;
}

Box MathUtil::TransformBounds(const Mat4& tm, const Box& bd) {
  return Moved(bd, [&](Vec3 corner) { return Vec3(tm * Vec4(corner, 1)); });
}

bool MathUtil::IsBoundsInvalide(const Box& bd) {
  return FloatEqual(bd.size.x, 0) || FloatEqual(bd.size.y, 0) || FloatEqual(bd.size.z, 0);
}

std::string MathUtil::LimitStringByByte(std::string_view src, int MaxBytes) {
  if (IsNothing(src)) return {};
  std::string text;
  int count = 0;
  do {
    const char32_t c = TakeCharacter(src);
    const bool ideograph = c >= 0x4E00 && c <= 0x9FA5, pair = c > 0xFFFF;
    count += ideograph || pair ? 2 : 1;
    AppendUtf8(text, c);
  } while (!src.empty() && count < MaxBytes);
  return text;
}

std::string MathUtil::LimitNumberString(std::string_view src, int MinNum, int MaxNum) {
  if (IsNothing(src)) return {};
  const std::string_view digits = src.substr(0, src.find_first_not_of("0123456789"));
  if (digits.empty()) throw BadFormat("No number: " + std::string(src));
  const int64_t number = ParseLong(digits).value_or(INT64_MAX);  // more digits than any number has
  if (number < MinNum) return std::to_string(MinNum);
  if (number > MaxNum) return std::to_string(MaxNum);
  return std::string(digits);
}

bool MathUtil::CrossPoint(Vec2 p0, Vec2 p1, Vec2 q0, Vec2 q1, Vec2& c) {
  c = {};
  const Vec2 p = p1 - p0, q = q1 - q0, between = q0 - p0;
  // Holds for a segment without length, too.
  if (FloatEqual(p.x * q.y, p.y * q.x)) return false;
  const float scale = p.x * q.y - p.y * q.x;
  const float t = (between.x * q.y - between.y * q.x) / scale, u = (between.x * p.y - between.y * p.x) / scale;
  const auto onSegment = [](float part) { return part > -FloatEpsilon && part < 1 + FloatEpsilon; };
  if (!onSegment(t) || !onSegment(u)) return false;
  c = p0 + p * t;
  return true;
}

bool MathUtil::GetNearestCrossPoint(Vec2 p0, Vec2 p1, Vec2 r0, Vec2 r1, Vec2 r2, Vec2 r3, Vec2& pos) {
  bool found = false;
  for (const auto& [from, to] : {std::pair(r0, r1), std::pair(r1, r2), std::pair(r2, r3), std::pair(r3, r0)}) {
    Vec2 hit;
    if (!CrossPoint(p0, p1, from, to, hit)) continue;
    if (!found || glm::distance(p0, hit) < glm::distance(p0, pos)) pos = hit;
    found = true;
  }
  return found;
}

bool MathUtil::GetNearestCrossPoint(Vec2 src, Vec2 dst, Vec2 min, Vec2 max, Vec2& cross) {
  return GetNearestCrossPoint(src, dst, min, {max.x, min.y}, max, {min.x, max.y}, cross);
}

void MathUtil::CalMaskTex(host::Picture& tex, Rgba colMask, Rgba colNoMask, float angle) {
  // The quarters in the order in which the sweep covers them, each with the direction in which it begins. Rows count
  // from the top here.
  static constexpr Vec3 begins[] = {{0, -1, 0}, {1, 0, 0}, {0, 1, 0}, {-1, 0, 0}};
  const int width = tex.Width(), height = tex.Height(), middleX = width / 2, middleY = height / 2;
  angle = std::clamp(angle, 0.f, 360.f);
  const int partial = FloatEqual(angle, 360) ? 4 : static_cast<int>(angle / 90);
  const float limit = std::cos(DegreeToRadian(angle - 90.f * static_cast<float>(partial)));

  const auto count = static_cast<size_t>(width) * static_cast<size_t>(height);
  if (maskPixels_.size() < count) maskPixels_.resize(count);
  auto pixel = maskPixels_.begin();
  for (int row = height - 1; row >= 0; --row) {  // a picture begins at the bottom
    for (int column = 0; column < width; ++column) {
      const bool right = column >= middleX, lower = row >= middleY;
      const int quarter = right ? lower : 3 - lower;
      bool masked = quarter < partial;
      if (quarter == partial) {
        masked = glm::dot(Normalized(Vec3(column - middleX, row - middleY, 0)), begins[quarter]) > limit;
      }
      *pixel++ = masked ? colMask : colNoMask;
    }
  }
  tex.Pixels(maskPixels_);
  tex.Apply();
}

}  // namespace velmora
