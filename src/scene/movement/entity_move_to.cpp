#include "scene/movement/entity_move_to.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "action/camera/camera_x.h"
#include "base/text/format.h"
#include "core/hub.h"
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
constexpr float LIMITMOVE = 10;           // degrees that the stick may turn without a new order
constexpr float G_HeightdiffReCheck = 3;  // a floor so much higher or lower may be the wrong one
constexpr float farAway = 1000;

Vec3 Flat(Vec3 v) {
  return {v.x, 0, v.z};
}
bool SameSpot(Vec3 a, Vec3 b) {
  return a.x == b.x && a.z == b.z;
}
bool EqualsPos(Vec3 a, Vec3 b) {
  return glm::distance(a, b) < 0.01f;
}
template <class... A>
void Log(host::LogKind kind, std::string_view format, const A&... a) {
  host::Log().Write(kind, Format(format, a...));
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

float EntityMoveTo::speed() const {
  return _tempSpeed > 0 ? _tempSpeed : Actor().MoveSpeed();
}

// --- Orders

void EntityMoveTo::endMoveByNextMove() {
  const bool moving = isMoving;
  _onNearTarget = {};
  clearData();
  isMoving = moving;
}

void EntityMoveTo::clearData() {
  isMoving = false;
  Enable(false);
  _nodeIndex = 0;
  _path.clear();
  _lastBarrier = _atEdge = _keepFace = _keepAni = false;
  _tempSpeed = 0;
  _distance = -1;
  _lastDegree = noDegree;
}

void EntityMoveTo::beginMove() {
  Enable(true);
  _nodeIndex = 0;
  UpdatePathNode();
  PlayMoveAnim();
}

void EntityMoveTo::moveStraight(Vec3 end) {
  if (std::isinf(end.x)) return endMove();
  _path.push_back(end);
  beginMove();
}

void EntityMoveTo::endMove() {
  if (!isMoving) return;
  _onNearTarget = {};
  PlayStopAnim();
  clearData();
  Actor().OnUserStopMove()();  // who may order him on
}

EntityMoveTo::Path EntityMoveTo::MoveTo(Vec3 end, Delegate<void()> onNear, float dis) {
  endMoveByNextMove();
  isPathfinding = true;
  const Vec3 start = Actor().Position();
  if (Actor().ClientDetour()) {
    const bool isWay = FindWay(start, end);
    resetEnd(dis);
    if (_path.empty()) {
      Log(host::LogKind::Error, "Entity.Scene.GetPath 寻路结果列表为空。actorPos:{0},{1},{2} endPos:{3},{4},{5}",
          start.x, start.y, start.z, end.x, end.y, end.z);
      isWay ? Stay(onNear) : endMove();
      return {};
    }
    _onNearTarget += onNear;
    beginMove();
  } else {
    _onNearTarget += onNear;
    moveStraight(end);
  }
  return _path;
}

void EntityMoveTo::Stay(const Delegate<void()>& onNear) {
  endMove();
  // This component sleeps until the next order, so it isn't the one to tell it.
  Game::Events::Common::NextFrameExecute += onNear;
}

bool EntityMoveTo::FindWay(Vec3 start, Vec3& end) {
  ActorEntity& actor = Actor();
  if (!Scene().CheckPositonByRayCast(end)) {
    Log(host::LogKind::Warning, "寻路目标点不在行走面（walksurface）。pos:{0},{1},{2}", end.x, end.y, end.z);
    end = Scene().getNearestPoint(end, &actor);
    Log(host::LogKind::Warning, "选择目标点周围点。pos:{0},{1},{2}", end.x, end.y, end.z);
  }
  return Scene().GetPath(&actor, start, end, _path) == 0 && !_path.empty();
}

void EntityMoveTo::resetEnd(float dis) {
  if (dis <= 0 || _path.empty()) return;
  const Vec3 last = _path.back(), previous = _path.size() > 1 ? _path[_path.size() - 2] : Actor().Position();
  if (previous == last) return Log(host::LogKind::Error, "{0} start=end", self->Name());
  if (dis < glm::distance(last, previous)) {
    _path.back() = last + Normalized(previous - last) * dis;
    return;
  }
  _path.pop_back();
  if (_path.size() == 1 && SameSpot(_path[0], previous)) _path.clear();
}

EntityMoveTo::Path EntityMoveTo::MoveTo(float x, float y, Delegate<void()> onNear) {
  Vec3 point;
  if (!Scene().GetIntersectTerrainPos({x, y}, point)) {
    const Ref<host::Camera> camera = Scene().Camera().Camera();
    if (!camera) return {};
    const Ray ray = camera->ScreenRay({x, y});
    point = ray.origin + ray.direction * ((Actor().Position().y - ray.origin.y) / ray.direction.y);
    point = Scene().getNearestPoint(point, &Actor());
    Log(host::LogKind::Error, "目标点不存在 x={0} y={1},选择目标点周围点: {2},{3},{4}", x, y, point.x, point.y,
        point.z);
  }
  return MoveTo(point, std::move(onNear));
}

void EntityMoveTo::MoveTo(Path path, Delegate<void()> onReach) {
  endMoveByNextMove();
  isPathfinding = true;
  if (path.empty()) return Stay(onReach);
  _path = std::move(path);
  _onNearTarget += onReach;
  beginMove();
}

void EntityMoveTo::MoveStraight(Vec3 end, float speed, bool keeFace, bool keepAni, Delegate<void()> onReach) {
  endMoveByNextMove();
  isPathfinding = true;
  _tempSpeed = speed;
  _keepFace = keeFace;
  _keepAni = keepAni;
  _onNearTarget += onReach;
  moveStraight(end);
}

void EntityMoveTo::MoveStraightByTime(Vec3 end, float time, bool keeFace, bool keepAni) {
  MoveStraight(end, -1, keeFace, keepAni);
  if (_distance <= 0) return;
  _distance = speed() * time;
  _currentTarget = Actor().Position() + _direction * _distance;
}

// --- By the stick

Vec3 EntityMoveTo::StickDirection(float degree) {
  const Ref<host::Camera> camera = Scene().Camera().Camera();
  const Vec3 forward = camera ? camera->Self().Forward() : Vec3(0, 0, 1);
  return Normalized(Flat(AngleAxis(degree, up) * forward));
}

void EntityMoveTo::MoveDir(float degree, float shift) {
  const float turned = std::abs(_lastDegree - degree);
  if (_lastBarrier) {
    if (turned < 15) return;
  } else if (shift == 0 && turned < LIMITMOVE) {
    if (_path.empty() || glm::distance(_path.back(), Actor().Position()) >= 0.1f) return;
  }
  _lastBarrier = false;
  _rockDir = StickDirection(degree + shift);

  Vec3 cast;
  if (Actor().ClientDetour()) {
    if (!FindStickTarget(degree, cast)) return;
  } else {
    const Vec3 place = Actor().Position();
    cast = OnGround(place + _rockDir, place.y);
  }
  const Vec3 place = Actor().Position();
  if (EqualsPos(cast, place)) {
    _lastDegree = degree;
    return PlayMoveAnim();
  }
  if (shift > 0 && glm::distance(cast, place) > 0.2f) cast = place + _rockDir * 0.2f;
  endMoveByNextMove();
  _atEdge = shift != 0;
  moveStraight(cast);
  _lastDegree = degree;
}

bool EntityMoveTo::FindStickTarget(float degree, Vec3& cast) {
  ActorEntity& actor = Actor();
  actor.Position(Scene().FixStartPoint(actor.Position()));
  const Vec3 far = actor.Position() + _rockDir * farAway;
  const int code = Scene().GetRaycast(&actor, actor.Position(), far, cast);
  if (code != 0) {
    if (!isMoving) _lastDegree = noDegree;
    return false;
  }
  const Vec3 place = actor.Position();
  cast = OnGround(cast, place.y);
  const bool blocked = EqualsPos(cast, place);
  if (blocked && !SlideAlongWall(degree, far, cast)) {
    if (actor.StopPlayMoveAni()) PlayMoveAnim();
    return false;
  }
  isPathfinding = false;
  if (checkCollision()) {
    PlayMoveAnim();
    return false;
  }
  if (blocked) cast = OnGround(cast, place.y);
  return true;
}

bool EntityMoveTo::SlideAlongWall(float degree, Vec3 far, Vec3& cast) {
  _lastBarrier = true;
  const Vec3 from = Actor().Position() - _rockDir * 0.3f;
  const auto probe = [&](float side, Vec3& hit) {
    Scene().GetRaycast(&Actor(), from, from + StickDirection(degree + side) * farAway, hit);
    return EqualsPos(from, hit) ? std::numeric_limits<float>::max() : glm::distance(far, hit);
  };
  Vec3 hitLeft, hitRight;
  const float toLeft = probe(-15, hitLeft), toRight = probe(15, hitRight);
  if (std::abs(toLeft - toRight) < 0.01f) return false;
  const bool left = toLeft < toRight;
  cast = left ? hitLeft : hitRight;
  // He slides only once the side is certain, so that he doesn't tremble in a corner.
  const bool before = _leftHistory.back();
  std::rotate(_leftHistory.begin(), _leftHistory.begin() + 1, _leftHistory.end());
  _leftHistory.back() = before;
  if (left != before && std::abs(_lastDegree - degree) < LIMITMOVE) return false;
  _leftHistory.back() = left;
  return std::all_of(_leftHistory.begin(), _leftHistory.end(), [left](bool side) { return side == left; });
}

/// The floor at the place whose height is nearest to `height`, of the highest one and the one below it.
Vec3 EntityMoveTo::OnGround(Vec3 place, float height) const {
  Vec3 normal;
  if (!Scene().CheckPositonByRayCast(place, normal)) return place;
  if (std::abs(place.y - height) <= G_HeightdiffReCheck) return place;
  Vec3 below(place.x, place.y - 1, place.z);
  if (!Scene().CheckPositonByRayCastCustom(below, normal)) return place;
  return std::abs(below.y - height) < std::abs(place.y - height) ? below : place;
}

// --- Frame by frame

void EntityMoveTo::Update() {
  if (!isMoving || _paused) return;
  UpdatePathNode();
  UpdateForward();
}

void EntityMoveTo::UpdatePathNode() {
  if (_distance > 0) return;
  ActorEntity& actor = Actor();
  if (_nodeIndex < _path.size()) {
    _currentTarget = _path[_nodeIndex];
    actor.OnUserMoveTo()(actor.Position(), _currentTarget);
    if (!_keepFace) {
      Vec3 ground = actor.Position(), normal;
      Scene().CheckPositonByRayCast(ground, normal);
      setRotate(normal);
      _rockDir = _currentTarget - actor.Position();
    }
    setForwad();
    ++_nodeIndex;
  } else if (isMoving) {
    if (actor.Position() != _currentTarget) setActorPos(_currentTarget);
    _lastBarrier = isMoving = false;
    PlayStopAnim();
    actor.OnUserStopMove()();
    std::exchange(_onNearTarget, {})();
  }
}

void EntityMoveTo::setForwad() {
  const Vec3 way = Flat(_currentTarget - Actor().Position());
  _distance = way == Vec3() ? -1 : glm::length(way);
  if (_distance > 0) _direction = way / _distance;
}

void EntityMoveTo::UpdateForward() {
  if (!isMoving || _distance <= 0 || checkCollision()) return;
  const float step = std::min(speed() * host::Time().SmoothDelta(), _distance);
  _distance -= step;
  setActorPos(Actor().Position() + _direction * step);
  if (!_keepFace) ResetRotation();
}

void EntityMoveTo::setActorPos(Vec3 v) {
  const Vec3 place = OnGround(v, v.y);
  if (Actor().AffectGrass()) GrassInteraction::UpdatePos(Vec4(place, 1));
  Actor().Position(place);
}

// --- Turning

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

void EntityMoveTo::setRotate(Vec3 normal) {
  const Vec3 now = Normalized(Flat(Actor().Orientation()));
  const Vec3 wanted = Normalized(Flat(_currentTarget - Actor().Position()));
  if (wanted == now || wanted == Vec3()) return;
  if (Actor().RotateSmooth() || !_atEdge) Face(wanted, normal);
}

void EntityMoveTo::ResetRotation() {
  ActorEntity& actor = Actor();
  Vec3 normal = up, ground = actor.Position();
  if (actor.RotateUpVector() && !Scene().CheckPositonByRayCast(ground, normal)) normal = up;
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

bool EntityMoveTo::checkCollision() {
  const ActorEntity& actor = Actor();
  if (actor.CollisionRadius() < 0.001f) return false;
  const Vec3 place = actor.Position();
  const SceneEntityContainer& entities = Scene().EntityContainer();
  for (int i = 0; i < entities.GetEntityCount(); ++i) {
    velmora::Entity& other = *entities.GetEntityByIndex(i);
    if (isPathfinding && other.IgnorePathFindingCollision()) continue;
    if (!Touches(other, place, actor.CollisionRadius())) continue;  // before the rest: nearly everybody is far away
    if (!other.GameObject() || !other.Visible() || &other == &actor || &other == self.Get()) continue;
    if (!dynamic_cast<ActorEntity*>(&other)) continue;
    const Ref<IEntity> met = &other;
    const auto onCollision = actor.OnCollision();  // who hears of the stop may destroy him
    endMove();
    onCollision(met);
    _lastDegree = noDegree;
    return true;
  }
  return false;
}

bool EntityMoveTo::Touches(const velmora::Entity& other, Vec3 place, float radius) const {
  const Vec3 away = Flat(other.Position() - place);
  if (other.CollisionType() == CollisionTypes::Ring) {
    if (other.CollisionRadius() < 0.01f || glm::length(away) >= other.CollisionRadius() + radius) return false;
    const float towards = glm::dot(Normalized(Flat(_rockDir)), Normalized(away));
    return towards > 0.3f && towards < 1;
  }
  const float width = other.CollisionWidth(), depth = other.CollisionDepth();
  if (width < 0.01f || depth < 0.01f) return false;
  const Vec3 right = other.Rotation() * Vec3(1, 0, 0), forward = other.Rotation() * Vec3(0, 0, 1);
  const Vec3 corner = other.Position() + right * (width / 2) + forward * (depth / 2);
  const auto inside = [&](Vec3 point) {
    const auto along = [&](Vec3 edge) {
      const float part = glm::dot(point - corner, edge);
      return part >= 0 && part <= glm::dot(edge, edge);
    };
    return along(-forward * depth) && along(-right * width);
  };
  return inside(place + Normalized(away) * radius) && inside(place + Normalized(_rockDir) * radius);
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
  if (!_keepAni && !isMoving && !actor.IgnoreMoveAnimation()) {
    const std::string& slow = actor.SlowMoveAnimation();
    slow.empty() ? Play(actor.MoveAnimation(), "", false) : Play(slow, actor.MoveAnimation(), false);
  }
  isMoving = true;
}

void EntityMoveTo::PlayStopAnim() {
  const ActorEntity& actor = Actor();
  if (_keepAni || actor.IgnoreMoveAnimation()) return;
  const std::string& stop = actor.BreakAnimation();
  stop.empty() ? Play(actor.GetIdleAnimation(), "", true) : Play(stop, actor.GetIdleAnimation(), true);
}

}  // namespace velmora
