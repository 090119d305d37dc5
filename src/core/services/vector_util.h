#pragma once

#include <span>
#include <vector>

#include "host/math.h"

namespace velmora {

namespace msg {
struct DVector2;
struct DVector3;
}  // namespace msg

/// Places and directions. The server's (x, y, z) is the scene's (x, z, y), and its flat places lie on the scene's
/// x and z.
struct VectorUtil {
  static msg::DVector2 V3toV2(Vec3 s);
  static msg::DVector3 SceneV3toV3(Vec3 s);
  static Vec3 V2toV3(const msg::DVector2& r);
  static Vec3 V3toV3(const msg::DVector3& r);
  // The same, on the ground of the game's scene where there is some.
  static Vec3 V2toSceneV3(const msg::DVector2& r);
  static Vec3 V2toSceneV3(float x, float y);
  static Vec3 V3toSceneV3(const msg::DVector3& r);
  static std::vector<Vec3> V3toSceneV3(std::span<const msg::DVector3> v3List);

  /// Fewer than three values are logged and give the origin.
  static Vec3 ArrayToV3(std::span<const float> poses);
  /// 255 is full; three values or four with alpha. White for any other count.
  static Rgba ColorFromFloatAry(std::span<const float> ary);

  /// `src` turned by the Euler angles, of length 1.
  static Vec3 GetRotateDir(float x, float y, float z, Vec3 src);
  static float GetDistanceWithOutY(Vec3 beg, Vec3 end);
  /// The squared length; the name is historical.
  static float GetSqrt(Vec3 dir);
  /// The eighth of the horizon, 1 to 8, in which the target lies: 1 on the source's right, then round by its back.
  static int GetQuadrant(Vec3 sourcePos, Vec3 sourceRight, Vec3 targetPos);

  // Polygons as seen from above.
  static bool IsPolygonContainsPoint(std::span<const Vec3> vertexs, Vec3 point);
  /// Inside the triangle of three neighbouring vertices; the origin without vertices.
  static Vec3 RandomPointInPolygon(std::span<const Vec3> vertexs);
};

}  // namespace velmora
