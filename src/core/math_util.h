#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "host/draw/picture.h"
#include "host/math.h"

namespace velmora {

namespace host {
class Node;
}  // namespace host

/// Vectors and colours as texts, boxes, crossings of segments, limits of input texts. A text that holds no number where
/// one belongs throws BadFormat.
struct MathUtil {
  static constexpr float FloatEpsilon = 0.0001f;
  static constexpr int MASK_PIXEL_ARR_LEN_DEFAULT = 1024;

  /// "x,y,z". The origin when there are fewer than three parts.
  static Vec3 ToVector3(std::string_view str, char separator = ',');
  static std::string Vector3ToString(Vec3 vec);
  /// "x,y,z,w". Another count of parts is reported; too few give no turn.
  static Quat ToQuaternion(std::string_view str);
  static std::string QuatToString(Quat quat);
  /// "(r,g,b,a)".
  static Rgba StringToColor(std::string_view value);
  static std::string ColorToString(Rgba col);
  /// 0 for what is no hexadecimal digit.
  static int HexChar2Int(char16_t c);

  /// Equal but for rounding.
  static bool FloatEqual(float f0, float f1) { return Near(f0, f1); }
  static float DegreeToRadian(float degree) { return degree * 0.017453292f; }
  static float RadianToDegree(float radian) { return radian * 57.29578f; }
  // Which way a model and its collider turn to face left or right, in degrees.
  static float GetFBXFaceDir(bool faceLeft) { return faceLeft ? 0 : 180; }
  static float GetColFaceDir(bool faceLeft) { return faceLeft ? 180 : 0; }
  // The screen counts y from below, the GUI from above.
  static Vec3 MousePosToGUIPos(Vec3 pos);
  static Vec2 ScreenPosToGUI(Vec2 pos);
  static Vec2 GUIPosToScreen(Vec2 pos) { return ScreenPosToGUI(pos); }
  static int64_t DateToMillisecond(int date) { return date * 86'400'000LL; }  // a count of days
  static int64_t MillisecondToHour(int64_t millisecond) { return millisecond / 3'600'000; }
  static float DistanceTo(Vec3 a, Vec3 to) { return glm::length(to - a); }

  enum BoundOriginType { BOT_CENTER = 0, BOT_BOTTOM_CENTER = 1, BOT_LEFT_BOTTOM = 2 };
  /// A box of that size around the origin, on it, or beside it.
  static Box DimensionToBound(Vec3 dim, int type);
  /// By bits: 1 for the larger x, 2 for the larger y, 4 for the larger z.
  static std::array<Vec3, 8> Corners(const Box& bound);
  static bool RaycastBound(const Ray& ray, const Box& bound) { return Hit(ray, bound).has_value(); }
  static bool RaycastBound(const Ray& ray, const Box& bound, float& distance);
  /// Touching is enough.
  static bool BoundIntersect(const Box& bound0, const Box& bound1);
  /// Touching is not enough: `intersectBounds` takes the part that both share, and stays when there is none.
  static bool BoundIntersect(const Box& bound0, const Box& bound1, Box& intersectBounds);
  static bool BoundContainsPoint(const Box& bound, Vec3 pos) { return bound.Contains(pos); }
  static bool Bound0ContainsBound1(const Box& bound0, const Box& bound1);
  // The box around all its corners once they are moved to the world, or back; without a node nothing moves.
  static Box TransformBounds(Ref<host::Node> tm, const Box& bd);
  static Box InverseTransformBounds(Ref<host::Node> tm, const Box& bd);
  static Box TransformBounds(const Mat4& tm, const Box& bd);
  /// Flat along some axis.
  static bool IsBoundsInvalide(const Box& bd);

  /// The beginning of the text: CJK ideographs count 2, others 1, and the one that reaches `MaxBytes` is the last.
  static std::string LimitStringByByte(std::string_view src, int MaxBytes);
  /// The digits that the text begins with, held between the two numbers. A single blank counts as empty.
  static std::string LimitNumberString(std::string_view src, int MinNum, int MaxNum);

  /// Where the segments p0 to p1 and q0 to q1 cross; false for parallel ones.
  static bool CrossPoint(Vec2 p0, Vec2 p1, Vec2 q0, Vec2 q1, Vec2& c);
  /// The crossing of p0 to p1 with an edge of the quadrilateral that is nearest to p0.
  static bool GetNearestCrossPoint(Vec2 p0, Vec2 p1, Vec2 r0, Vec2 r1, Vec2 r2, Vec2 r3, Vec2& pos);
  static bool GetNearestCrossPoint(Vec2 src, Vec2 dst, Vec2 min, Vec2 max, Vec2& cross);

  /// Paints a sweep of so many degrees into the picture: from straight up, clockwise, about its centre.
  static void CalMaskTex(host::Picture& tex, Rgba colMask, Rgba colNoMask, float angle);

 private:
  static inline std::vector<Rgba> maskPixels_{MASK_PIXEL_ARR_LEN_DEFAULT};
};

}  // namespace velmora
