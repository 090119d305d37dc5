#include "scene/movement/stick.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "action/camera/camera_x.h"
#include "host/draw/camera.h"
#include "scene/actor/actor_entity.h"
#include "scene/level/game_scene.h"
#include "scene/movement/flat.h"
#include "scene/root.h"

namespace velmora {

namespace {

constexpr float farAway = 1000;
// Along walls. The angles are degrees.
constexpr float wallTurn = 15;    // it must turn so far before he tries a way along the same wall again
constexpr float slideAngle = 15;  // to either side, where such a way is looked for
constexpr float stepBack = 0.3f;  // so that a ray begins in front of the wall

/// Where the ground ends on the straight way; the start when it does at once.
Vec3 Cast(const ActorEntity& actor, Vec3 start, Vec3 end) {
  Vec3 hit;
  return Ref<GameScene>(Root::SceneImp())->GetRaycast(&actor, start, end, hit) == 0 ? hit : start;
}

}  // namespace

Vec3 Stick::Direction(float degree) {
  const Ref<host::Camera> camera = Ref<GameScene>(Root::SceneImp())->Camera().Camera();
  Vec3 forward = camera ? camera->Self().Forward() : Vec3(0, 0, 1);
  if (Near(Flat(forward), {})) forward = camera->Self().Up();  // it looks straight down: ahead is up in the picture
  return Normalized(Flat(AngleAxis(degree, {0, 1, 0}) * forward));
}

float Stick::Turned(float degree) const {
  return lastDegree_ ? std::abs(std::remainder(degree - *lastDegree_, 360.f)) : 180;
}

void Stick::Forget() {
  lastDegree_.reset();
  slides_ = atWall_ = false;
}

std::vector<Vec3> Stick::FindWay(const ActorEntity& actor, Vec3 place, float degree, Vec3 direction) {
  const Vec3 end = actor.ClientDetour() ? Cast(actor, place, place + direction * farAway) : place + direction;
  const bool isWall = NearSpot(end, place);
  std::vector<Vec3> way;
  if (!isWall) {
    way = {end};
  } else if (!atWall_ || Turned(degree) >= wallTurn) {
    way = SlideAlongWall(actor, place, degree, direction);
  }
  if (way.empty()) return way;
  slides_ = isWall;
  atWall_ = false;
  lastDegree_ = degree;
  return way;
}

std::vector<Vec3> Stick::SlideAlongWall(const ActorEntity& actor, Vec3 place, float degree, Vec3 direction) {
  const Vec3 far = place + direction * farAway, from = place - direction * stepBack;
  const auto probe = [&](float side) { return Cast(actor, from, from + Direction(degree + side) * farAway); };
  const auto missing = [&](Vec3 hit) {
    return NearSpot(from, hit) ? std::numeric_limits<float>::max() : glm::distance(far, hit);
  };
  const Vec3 hitLeft = probe(-slideAngle), hitRight = probe(slideAngle);
  const float toLeft = missing(hitLeft), toRight = missing(hitRight);
  const bool left = toLeft < toRight;
  const Vec3 end = left ? hitLeft : hitRight;
  // He slides only once the side is certain, and never turns back by himself: he would tremble in a corner.
  const bool turnsBack = slides_ && left != leftHistory_.back() && Turned(degree) < LIMITMOVE;
  atWall_ = turnsBack || std::abs(toLeft - toRight) < 0.01f || NearSpot(end, place);
  if (atWall_) return {};
  std::rotate(leftHistory_.begin(), leftHistory_.begin() + 1, leftHistory_.end());
  leftHistory_.back() = left;
  if (std::count(leftHistory_.begin(), leftHistory_.end(), left) < std::ssize(leftHistory_)) return {};

  if (NearSpot(Cast(actor, place, end), end)) return {end};
  // Here the wall ends, and the ray passes beside him: he steps onto it first.
  const Vec3 ray = Flat(end - from);
  return {from + ray * std::clamp(glm::dot(ray, place - from) / glm::dot(ray, ray), 0.f, 1.f), end};
}

}  // namespace velmora
