#include "scene/movement/entity_move_to.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "action/camera/camera_x.h"
#include "base/text/format.h"
#include "host/app/log.h"
#include "host/app/time.h"
#include "host/draw/camera.h"
#include "render/terrain/grass_interaction.h"
#include "scene/actor/actor_entity.h"
#include "scene/level/game_scene.h"
#include "scene/level/scene_entity_container.h"
#include "scene/root.h"

namespace velmora {

namespace {

constexpr Vec3 up(0, 1, 0);
constexpr float G_HeightdiffReCheck = 3;  // a floor so much higher or lower may be the wrong one

// The stick, in degrees.
constexpr float LIMITMOVE = 10;   // it may turn so far without a new order
constexpr float wallTurn = 15;    // it must turn so far before he tries a way along the same wall again
constexpr float slideAngle = 15;  // to either side, where such a way is looked for

constexpr float farAway = 1000;
constexpr float legEnd = 0.1f;      // so near the end of his way he looks how the stick leads on
constexpr float shiftedLeg = 0.2f;  // how far he goes at once beside the stick
constexpr float stepBack = 0.3f;    // so that a ray begins in front of the wall
constexpr float headStart = 0.3f;   // that he gives to who has stopped him and walks on
constexpr float outOfReach = 1;     // so far ahead that one is somebody new again

Vec3 Flat(Vec3 v) {
  return {v.x, 0, v.z};
}
bool SameSpot(Vec3 a, Vec3 b) {
  return a.x == b.x && a.z == b.z;
}
/// The same place, seen from above.
bool NearSpot(Vec3 a, Vec3 b) {
  return EntityMoveTo::EqualsPos(Flat(a), Flat(b));
}

}  // namespace

EntityMoveTo::EntityMoveTo(ActorEntity& self) : self(&self) {
  mEnable = false;
}

ActorEntity& EntityMoveTo::Actor() const {
  return self->ActorParent() ? *self->ActorParent() : *self;
}

GameScene& EntityMoveTo::Scene() {
  return *Ref<GameScene>(Root::SceneImp());
}

bool EntityMoveTo::EqualsPos(Vec3 start, Vec3 end) {
  return glm::distance(start, end) < 0.01f;
}

// --- Orders

void EntityMoveTo::Begin(Way way) {
  const bool isSound = std::all_of(way.corners.begin(), way.corners.end(),
                                   [](Vec3 corner) { return std::isfinite(corner.x + corner.y + corner.z); });
  if (!isSound) return endMove();
  ++_orders;
  _way = std::move(way);
  _way.place = Actor().Position();
  isMoving = true;
  Enable(true);
  PlayMoveAnim();
  UpdatePathNode();
}

void EntityMoveTo::endMove(Delegate<void()> onNear, bool onTheSpot) {
  ++_orders;
  const bool walked = std::exchange(isMoving, false);
  if (!onTheSpot) PlayStopAnim();
  _way = {};
  _way.onEnd = std::move(onNear);
  Enable(static_cast<bool>(_way.onEnd));
  if (onTheSpot) PlayMoveAnim();
  if (walked) host::Safely(Actor().OnUserStopMove());
}

void EntityMoveTo::StopMove() {
  ForgetStick();
  endMove();
}

EntityMoveTo::Path EntityMoveTo::MoveTo(Vec3 end, Delegate<void()> onNear, float dis) {
  ForgetStick();
  Path path = {end};
  if (Actor().ClientDetour()) {
    const Vec3 start = Actor().Position();
    const bool isWay = FindWay(start, end, path);
    resetEnd(path, dis);
    if (path.empty()) {
      host::LogError("Entity.Scene.GetPath 寻路结果列表为空。actorPos:{0},{1},{2} endPos:{3},{4},{5}", start.x, start.y,
                     start.z, end.x, end.y, end.z);
      endMove(isWay ? std::move(onNear) : Delegate<void()>());
      return {};
    }
  }
  Begin({.corners = path, .onEnd = std::move(onNear)});
  return path;
}

bool EntityMoveTo::FindWay(Vec3 start, Vec3& end, Path& path) {
  ActorEntity& actor = Actor();
  if (!Scene().CheckPositonByRayCast(end)) {
    host::LogWarning("寻路目标点不在行走面（walksurface）。pos:{0},{1},{2}", end.x, end.y, end.z);
    end = Scene().getNearestPoint(end, &actor);
    host::LogWarning("选择目标点周围点。pos:{0},{1},{2}", end.x, end.y, end.z);
  }
  return Scene().GetPath(&actor, start, end, path) == 0 && !path.empty();
}

void EntityMoveTo::resetEnd(Path& path, float dis) const {
  if (dis <= 0 || path.empty()) return;
  const Vec3 last = path.back(), previous = path.size() > 1 ? path[path.size() - 2] : Actor().Position();
  if (previous == last) return host::LogError("{0} start=end", self->Name());
  if (dis < glm::distance(last, previous)) {
    path.back() = last + Normalized(previous - last) * dis;
    return;
  }
  path.pop_back();
  if (path.size() == 1 && SameSpot(path[0], previous)) path.clear();
}

EntityMoveTo::Path EntityMoveTo::MoveTo(float x, float y, Delegate<void()> onNear) {
  Vec3 point;
  if (!Scene().GetIntersectTerrainPos({x, y}, point)) {
    const Ref<host::Camera> camera = Scene().Camera().Camera();
    if (!camera) return {};
    const Ray ray = camera->ScreenRay({x, y});
    point = ray.origin + ray.direction * ((Actor().Position().y - ray.origin.y) / ray.direction.y);
    point = Scene().getNearestPoint(point, &Actor());
    host::LogError("目标点不存在 x={0} y={1},选择目标点周围点: {2},{3},{4}", x, y, point.x, point.y, point.z);
  }
  return MoveTo(point, std::move(onNear));
}

void EntityMoveTo::MoveTo(Path path, Delegate<void()> onReach) {
  ForgetStick();
  if (path.empty()) return endMove(std::move(onReach));
  Begin({.corners = std::move(path), .onEnd = std::move(onReach)});
}

void EntityMoveTo::MoveStraight(Vec3 end, float speed, bool keeFace, bool keepAni, Delegate<void()> onReach) {
  ForgetStick();
  Begin({.corners = {end}, .onEnd = std::move(onReach), .speed = speed, .keepFace = keeFace, .keepAni = keepAni});
}

void EntityMoveTo::MoveStraightByTime(Vec3 end, float time, bool keeFace, bool keepAni) {
  const Vec3 place = Actor().Position();
  const float distance = Actor().MoveSpeed() * std::max(0.f, time);
  MoveStraight(place + Normalized(Flat(end - place)) * distance, -1, keeFace, keepAni);
}

// --- By the stick

void EntityMoveTo::MoveDir(float degree, float shift) {
  const bool follows = isMoving && !_way.isPathfinding && shift == 0 && Turned(degree) < LIMITMOVE;
  if (!follows || glm::distance(Flat(_way.corners.back()), Flat(Actor().Position())) < legEnd) Steer(degree, shift);
}

float EntityMoveTo::Turned(float degree) const {
  return _stick.lastDegree ? std::abs(std::remainder(degree - *_stick.lastDegree, 360.f)) : 180;
}

void EntityMoveTo::ForgetStick() {
  _stick = {.leftHistory = _stick.leftHistory};
}

Vec3 EntityMoveTo::StickDirection(float degree) {
  const Ref<host::Camera> camera = Scene().Camera().Camera();
  const Vec3 forward = camera ? camera->Self().Forward() : Vec3(0, 0, 1);
  return Normalized(Flat(AngleAxis(degree, up) * forward));
}

void EntityMoveTo::Steer(float degree, float shift) {
  const Vec3 direction = StickDirection(degree + shift);
  Path way(1, Actor().Position() + direction);
  if (Actor().ClientDetour()) way = FindStickWay(degree, direction);
  if (way.empty()) return;
  const Vec3 place = Actor().Position();
  for (Vec3& corner : way) corner = OnGround(corner, place.y);
  if (shift > 0 && glm::distance(way.back(), place) > shiftedLeg) way.assign(1, place + direction * shiftedLeg);
  _stick.lastDegree = degree;
  _stick.atWall = false;
  Begin({.corners = std::move(way), .isPathfinding = false, .atEdge = shift != 0});
}

EntityMoveTo::Path EntityMoveTo::FindStickWay(float degree, Vec3 direction) {
  ActorEntity& actor = Actor();
  actor.Position(Scene().FixStartPoint(actor.Position()));
  const Vec3 place = actor.Position();
  Vec3 end;
  if (Scene().GetRaycast(&actor, place, place + direction * farAway, end) != 0) return {};
  const bool isBlocked = NearSpot(end, place);
  Path way = {end};
  if (isBlocked) way = _stick.atWall && Turned(degree) < wallTurn ? Path() : SlideAlongWall(degree, direction);
  if (way.empty()) {
    endMove({}, actor.StopPlayMoveAni());
    return {};
  }
  _stick.slides = isBlocked;
  velmora::Entity* other = checkCollision(direction, false);
  if (!other) return way;
  Meet(*other, actor.StopPlayMoveAni());
  return {};
}

EntityMoveTo::Path EntityMoveTo::SlideAlongWall(float degree, Vec3 direction) {
  const Vec3 place = Actor().Position(), far = place + direction * farAway, from = place - direction * stepBack;
  const auto probe = [&](float side, Vec3& hit) {
    Scene().GetRaycast(&Actor(), from, from + StickDirection(degree + side) * farAway, hit);
    return NearSpot(from, hit) ? std::numeric_limits<float>::max() : glm::distance(far, hit);
  };
  Vec3 hitLeft, hitRight;
  const float toLeft = probe(-slideAngle, hitLeft), toRight = probe(slideAngle, hitRight);
  const bool left = toLeft < toRight;
  const Vec3 end = left ? hitLeft : hitRight;
  // He slides only once the side is certain, and never turns back by himself: he would tremble in a corner.
  auto& history = _stick.leftHistory;
  const bool turnsBack = _stick.slides && left != history.back() && Turned(degree) < LIMITMOVE;
  _stick.atWall = turnsBack || std::abs(toLeft - toRight) < 0.01f || NearSpot(end, place);
  if (_stick.atWall) return {};
  std::rotate(history.begin(), history.begin() + 1, history.end());
  history.back() = left;
  if (std::count(history.begin(), history.end(), left) < std::ssize(history)) return {};

  Vec3 clear;
  Scene().GetRaycast(&Actor(), place, end, clear);
  if (NearSpot(clear, end)) return {end};
  // Here the wall ends, and the ray passes beside him: he steps onto it first.
  const Vec3 along = Normalized(Flat(end - from));
  return {from + along * glm::dot(along, place - from), end};
}

Vec3 EntityMoveTo::OnGround(Vec3 place, float height) {
  Vec3 normal;
  if (!Scene().CheckPositonByRayCast(place, normal)) return place;
  if (std::abs(place.y - height) <= G_HeightdiffReCheck) return place;
  Vec3 below(place.x, place.y - 1, place.z);
  if (!Scene().CheckPositonByRayCastCustom(below, normal)) return place;
  return std::abs(below.y - height) < std::abs(place.y - height) ? below : place;
}

// --- Frame by frame

void EntityMoveTo::Update() {
  if (!isMoving) {  // he was near already
    Enable(false);
    return std::exchange(_way.onEnd, {})();
  }
  if (_paused || IsCarried()) return;
  UpdatePathNode();
  UpdateForward();
}

bool EntityMoveTo::IsCarried() {
  const Vec3 place = Actor().Position(), before = std::exchange(_way.place, place);
  const bool isMoved = !NearSpot(place, before), wasCarried = std::exchange(_way.isCarried, false);
  if (isMoved && (wasCarried || glm::distance(Flat(place), Flat(before)) > Step())) return _way.isCarried = true;
  if (isMoved || wasCarried) GoOnFromHere();
  return false;
}

void EntityMoveTo::GoOnFromHere() {
  if (!_way.isPathfinding) return Steer(*_stick.lastDegree, 0);
  Path path;
  if (Actor().ClientDetour()) Scene().GetPath(&Actor(), _way.place, _way.target, path);
  if (path.empty() || !NearSpot(path.back(), _way.target)) path.assign(1, _way.target);
  if (path.size() > 1 && NearSpot(path.front(), _way.place)) path.erase(path.begin());
  path.insert(path.end(), _way.corners.begin() + static_cast<std::ptrdiff_t>(_way.next), _way.corners.end());
  _way.corners = std::move(path);
  _way.next = 0;
  _way.left = -1;
}

void EntityMoveTo::UpdatePathNode() {
  if (!isMoving || _way.left > 0) return;
  if (_way.next == _way.corners.size()) return Arrive();
  _way.target = _way.corners[_way.next++];
  const int order = _orders;
  host::Safely(Actor().OnUserMoveTo(), Actor().Position(), _way.target);
  if (order != _orders) return;
  if (!_way.keepFace) setRotate();
  setForwad();
}

void EntityMoveTo::Arrive() {
  if (Actor().Position() != _way.target) setActorPos(_way.target);
  const Delegate<void()> onEnd = std::move(_way.onEnd);
  endMove();
  if (self) onEnd();
}

void EntityMoveTo::setForwad() {
  const Vec3 way = Flat(_way.target - Actor().Position());
  _way.left = way == Vec3() ? -1 : glm::length(way);
  if (_way.left > 0) _direction = way / _way.left;
}

float EntityMoveTo::Step() const {
  return (_way.speed > 0 ? _way.speed : Actor().MoveSpeed()) * host::Time().SmoothDelta();
}

void EntityMoveTo::UpdateForward() {
  if (!isMoving || _way.left <= 0) return;
  if (velmora::Entity* other = checkCollision(_direction, _way.isPathfinding)) {
    return Meet(*other, _stick.met == other && Actor().StopPlayMoveAni());
  }
  if (_stick.met && !IsBehind(*_stick.met)) _stick.met = nullptr;
  const float step = std::min(Step(), _way.left);
  _way.left -= step;
  setActorPos(Actor().Position() + _direction * step);
  if (!_way.keepFace) ResetRotation();
}

void EntityMoveTo::setActorPos(Vec3 v) {
  _way.place = OnGround(v, v.y);
  if (Actor().AffectGrass()) GrassInteraction::UpdatePos(Vec4(_way.place, 1));
  Actor().Position(_way.place);
}

// --- Turning

Vec3 EntityMoveTo::GroundNormal() const {
  Vec3 ground = Actor().Position(), normal = up;
  return Actor().RotateUpVector() && Scene().CheckPositonByRayCast(ground, normal) ? normal : up;
}

void EntityMoveTo::Face(Vec3 direction, Vec3 normal) {
  ActorEntity& actor = Actor();
  Quat rotation = LookRotation(direction);
  if (actor.RotateUpVector()) rotation = LookRotation(FromTo(up, normal) * (rotation * Vec3(0, 0, 1)), normal);
  if (actor.RotateSmooth()) {
    actor.StartSmoothRotation(rotation);
  } else {
    actor.Rotation(rotation);
  }
}

void EntityMoveTo::setRotate() {
  const ActorEntity& actor = Actor();
  const Vec3 now = Normalized(Flat(actor.Orientation())), wanted = Normalized(Flat(_way.target - actor.Position()));
  if (wanted == now || wanted == Vec3() || (_way.atEdge && !actor.RotateSmooth())) return;
  Face(wanted, GroundNormal());
}

void EntityMoveTo::ResetRotation() {
  ActorEntity& actor = Actor();
  const Vec3 normal = GroundNormal();
  if (Near(normal, lastNormal)) {
    if (Near(normal, up) && !actor.IsRotateSmoothing() && _direction != Vec3()) {
      actor.Rotation(LookRotation(_direction));
    }
    return;
  }
  const Vec3 direction =
      actor.IsRotateSmoothing() ? FromTo(lastNormal, up) * (actor.RealRotation() * Vec3(0, 0, 1)) : Flat(_direction);
  if (!actor.IsRotateSmoothing() && glm::length(direction) < 0.1f) return;
  lastNormal = normal;
  Face(direction, normal);
}

// --- Others in the way

namespace {

constexpr float noSize = 0.01f;  // whoever is smaller stands in nobody's way

/// Whether the ring of the other one touches somebody who goes in that direction. One exactly ahead does not count.
bool IsRingInTheWay(const Entity& other, Vec3 place, float radius, Vec3 direction) {
  constexpr float ahead = 0.3f;  // the cosine of the angle to his direction: beyond it the other one stands beside him
  const Vec3 away = Flat(other.Position() - place);
  const float distance = glm::length(away), along = glm::dot(away, direction);
  if (other.CollisionRadius() < noSize || distance >= other.CollisionRadius() + radius) return false;
  return along > ahead * distance && glm::length(away - direction * along) >= 0.01f;
}

/// Whether somebody touches the rectangle of the other one, and would enter it in that direction.
bool IsRectangleInTheWay(const Entity& other, Vec3 place, float radius, Vec3 direction) {
  const float width = other.CollisionWidth(), depth = other.CollisionDepth();
  if (width < noSize || depth < noSize) return false;
  const Vec3 right = other.Rotation() * Vec3(1, 0, 0), forward = other.Rotation() * Vec3(0, 0, 1);
  const auto isInside = [&](Vec3 point) {
    const Vec3 fromCentre = point - other.Position();
    return std::abs(glm::dot(fromCentre, right)) <= width / 2 && std::abs(glm::dot(fromCentre, forward)) <= depth / 2;
  };
  const Vec3 away = Flat(other.Position() - place);
  return isInside(place + Normalized(away) * radius) && isInside(place + direction * radius);
}

bool IsInTheWay(const Entity& other, Vec3 place, float radius, Vec3 direction) {
  const bool isRing = other.CollisionType() == CollisionTypes::Ring;
  return (isRing ? IsRingInTheWay : IsRectangleInTheWay)(other, place, radius, direction);
}

bool IsWalking(const Entity& other) {
  const auto* actor = dynamic_cast<const ActorEntity*>(&other);
  return actor && actor->IsMoving();
}

/// Itself included.
bool HangsOn(const Entity& part, const Entity& whole) {
  Ref<host::Node> node = part.GameObject();
  while (node && node != whole.GameObject()) node = node->Parent();
  return node || &part == &whole;
}

}  // namespace

Entity* EntityMoveTo::checkCollision(Vec3 direction, bool isPathfinding) const {
  const ActorEntity& actor = Actor();
  const float radius = actor.CollisionRadius();
  if (radius < 0.001f) return nullptr;
  const Vec3 place = actor.Position();
  const float room = _stick.met && !isMoving && IsWalking(*_stick.met) ? headStart : 0;
  SceneEntityContainer& entities = Scene().EntityContainer();
  for (const int index : entities.Near(place, radius + room)) {
    velmora::Entity* other = entities.GetEntityByIndex(index);
    if (!other || (isPathfinding && other->IgnorePathFindingCollision())) continue;
    const float reach = _stick.met == other ? radius + room : radius;
    if (!IsInTheWay(*other, place, reach, direction) || !other->GameObject() || !other->Visible()) continue;
    if (dynamic_cast<ActorEntity*>(other) && other != self.Get() && !HangsOn(*other, actor)) return other;
  }
  return nullptr;
}

bool EntityMoveTo::IsBehind(const velmora::Entity& other) const {
  return IsInTheWay(other, Actor().Position(), Actor().CollisionRadius() + outOfReach, _direction);
}

void EntityMoveTo::Meet(velmora::Entity& other, bool onTheSpot) {
  const Ref<velmora::Entity> met = &other;
  const bool isNews = _stick.met != met;
  const auto onCollision = Actor().OnCollision();  // who hears of the stop may destroy him
  ForgetStick();
  _stick.met = met;
  endMove({}, onTheSpot);
  if (isNews) onCollision(met);
}

// --- Animations

void EntityMoveTo::Play(const std::string& first, const std::string& then, bool backToStand) {
  ActorEntity& actor = Actor();
  const float blend = actor.MoveBlendTime();
  if (blend > 0) {
    actor.CrossFade(first, blend, host::PlayMode::StopLayer, backToStand);
    if (!then.empty()) actor.CrossFadeQueued(then, blend);
  } else {
    actor.PlayAnimation(first);
    if (!then.empty()) actor.PlayQueued(then);
  }
}

void EntityMoveTo::PlayMoveAnim() {
  const ActorEntity& actor = Actor();
  const bool plays = std::exchange(_playsMove, !_way.keepAni);
  if (plays || _way.keepAni || actor.IgnoreMoveAnimation()) return;
  const std::string& slow = actor.SlowMoveAnimation();
  slow.empty() ? Play(actor.MoveAnimation(), "", false) : Play(slow, actor.MoveAnimation(), false);
}

void EntityMoveTo::PlayAgain() {
  if (std::exchange(_playsMove, false)) PlayMoveAnim();
}

void EntityMoveTo::PlayStopAnim() {
  const ActorEntity& actor = Actor();
  if (!std::exchange(_playsMove, false) || actor.IgnoreMoveAnimation()) return;
  const std::string& stop = actor.BreakAnimation();
  stop.empty() ? Play(actor.GetIdleAnimation(), "", true) : Play(stop, actor.GetIdleAnimation(), true);
}

}  // namespace velmora
