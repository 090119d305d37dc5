#include "core/services/vector_util.h"

#include <utility>

#include "core/debug_log.h"
#include "host/app/dice.h"
#include "protocol/msg/common.h"
#include "scene/level/i_game_scene.h"
#include "scene/root.h"

namespace velmora {

namespace {

Vec3 OnGround(Vec3 place) {
  if (const IGameScene* scene = Root::Scene()) scene->CheckPositonByRayCast(place);
  return place;
}

}  // namespace

msg::DVector2 VectorUtil::V3toV2(Vec3 s) {
  msg::DVector2 r;
  r.x = s.x;
  r.y = s.z;
  return r;
}

msg::DVector3 VectorUtil::SceneV3toV3(Vec3 s) {
  msg::DVector3 r;
  r.x = s.x;
  r.y = s.z;
  r.z = s.y;
  return r;
}

Vec3 VectorUtil::V2toV3(const msg::DVector2& r) {
  return {r.x, 0, r.y};
}

Vec3 VectorUtil::V3toV3(const msg::DVector3& r) {
  return {r.x, r.z, r.y};
}

Vec3 VectorUtil::V2toSceneV3(const msg::DVector2& r) {
  return OnGround(V2toV3(r));
}

Vec3 VectorUtil::V2toSceneV3(float x, float y) {
  return OnGround({x, 0, y});
}

Vec3 VectorUtil::V3toSceneV3(const msg::DVector3& r) {
  return OnGround(V3toV3(r));
}

std::vector<Vec3> VectorUtil::V3toSceneV3(std::span<const msg::DVector3> v3List) {
  std::vector<Vec3> places;
  for (const msg::DVector3& place : v3List) places.push_back(V3toSceneV3(place));
  return places;
}

Vec3 VectorUtil::ArrayToV3(std::span<const float> poses) {
  if (poses.size() >= 3) return {poses[0], poses[1], poses[2]};
  D::error("VectorUtil:ArrayToV3: 传入的位置数组长度小于3，默认返回原点，请检查配置！");
  return {};
}

Rgba VectorUtil::ColorFromFloatAry(std::span<const float> ary) {
  if (ary.size() != 3 && ary.size() != 4) return {1, 1, 1, 1};
  return {ary[0] / 255, ary[1] / 255, ary[2] / 255, ary.size() == 4 ? ary[3] / 255 : 1};
}

Vec3 VectorUtil::GetRotateDir(float x, float y, float z, Vec3 src) {
  return Normalized(Euler({x, y, z}) * src);
}

float VectorUtil::GetDistanceWithOutY(Vec3 beg, Vec3 end) {
  return glm::distance(beg, Vec3(end.x, beg.y, end.z));
}

float VectorUtil::GetSqrt(Vec3 dir) {
  return glm::dot(dir, dir);
}

int VectorUtil::GetQuadrant(Vec3 sourcePos, Vec3 sourceRight, Vec3 targetPos) {
  const Vec3 dir = Normalized(targetPos - sourcePos);
  const float d = glm::dot(dir, sourceRight);
  const int sector = d >= 0.7f ? 1 : d >= 0 ? 2 : d >= -0.7f ? 3 : 4;
  return glm::cross(sourceRight, dir).y >= 0 ? sector : 9 - sector;
}

bool VectorUtil::IsPolygonContainsPoint(std::span<const Vec3> vertexs, Vec3 point) {
  bool inside = false;
  for (size_t i = 0; i < vertexs.size(); ++i) {
    const Vec3 &a = vertexs[i], &b = vertexs[(i + vertexs.size() - 1) % vertexs.size()];
    if ((a.z > point.z) == (b.z > point.z)) continue;
    if (point.x - a.x < (b.x - a.x) * (point.z - a.z) / (b.z - a.z)) inside = !inside;
  }
  return inside;
}

Vec3 VectorUtil::RandomPointInPolygon(std::span<const Vec3> vertexs) {
  if (vertexs.empty()) return {};
  host::Dice& dice = host::Random();
  const size_t n = vertexs.size(), a = static_cast<size_t>(dice.Below(0, static_cast<int>(n)));
  Vec3 corners[] = {vertexs[a], vertexs[(a + 1) % n], vertexs[(a + 2) % n]};
  std::swap(corners[0], corners[dice.Below(0, 3)]);
  const Vec3 onSide = glm::mix(corners[2], corners[1], dice.Unit());
  return glm::mix(onSide, corners[0], dice.Unit());
}

}  // namespace velmora
