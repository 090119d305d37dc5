#include "scene/movement/entity_move_to.h"

#include <algorithm>
#include <cmath>

#include "action/camera/camera_x.h"
#include "base/text/format.h"
#include "host/app/log.h"
#include "host/app/time.h"
#include "host/draw/camera.h"
#include "render/terrain/grass_interaction.h"
#include "scene/actor/actor_entity.h"
#include "scene/level/game_scene.h"
#include "scene/level/scene_entity_container.h"
#include "scene/movement/entity_shake.h"
#include "scene/movement/flat.h"
#include "scene/movement/in_the_way.h"
#include "scene/root.h"

namespace velmora {

namespace {

constexpr Vec3 up(0, 1, 0);
constexpr float otherFloor = 3;  // a floor so much higher or lower may be the wrong one

constexpr float legEnd = 0.1f;      // so near the end of his way he looks how the stick leads on
constexpr float shiftedLeg = 0.2f;  // how far he goes at once beside the stick
constexpr float headStart = 0.3f;   // so far others must leave the way free for who stands
constexpr float meetingEnds = 1;    // so many seconds after he last ran into somebody

}  // namespace

EntityMoveTo::EntityMoveTo(ActorEntity& self) : self_(&self) {
  mEnable = false;
}

ActorEntity& EntityMoveTo::Actor() const {
  return self_->ActorParent() ? *self_->ActorParent() : *self_;
}

Vec3 EntityMoveTo::Place() const {
  return EntityShake::PlaceOf(Actor());
}

GameScene& EntityMoveTo::Scene() {
  return *Ref<GameScene>(Root::SceneImp());
}

// --- Orders

void EntityMoveTo::Begin(Way way) {
  if (!std::all_of(way.corners.begin(), way.corners.end(), &IsFinite)) return endMove();
  ++orders_;
  way_ = std::move(way);
  way_.place = Place();
  isMoving_ = true;
  Enable(true);
  PlayMoveAnim();
  UpdatePathNode();
}

void EntityMoveTo::endMove(Delegate<void()> onNear) {
  ++orders_;
  const bool walked = std::exchange(isMoving_, false);
  way_ = {};
  way_.onEnd = std::move(onNear);
  Enable(static_cast<bool>(way_.onEnd));
  IsSteered() && Actor().StopPlayMoveAni() ? PlayMoveAnim() : PlayStopAnim();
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
    const Vec3 start = Place();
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
  const Vec3 last = path.back(), previous = path.size() > 1 ? path[path.size() - 2] : Place();
  if (previous == last) return host::LogError("{0} start=end", self_->Name());
  if (dis < glm::distance(last, previous)) {
    path.back() = last + Normalized(previous - last) * dis;
    return;
  }
  path.pop_back();
  if (path.size() == 1 && Flat(path[0]) == Flat(previous)) path.clear();
}

EntityMoveTo::Path EntityMoveTo::MoveTo(float x, float y, Delegate<void()> onNear) {
  Vec3 point;
  if (!Scene().GetIntersectTerrainPos({x, y}, point)) {
    const Ref<host::Camera> camera = Scene().Camera().Camera();
    if (!camera) return {};
    const Ray ray = camera->ScreenRay({x, y});
    point = ray.origin + ray.direction * ((Place().y - ray.origin.y) / ray.direction.y);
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
  const Vec3 place = Place();
  const float distance = Actor().MoveSpeed() * std::max(0.f, time);
  MoveStraight(place + Normalized(Flat(end - place)) * distance, -1, keeFace, keepAni);
}

// --- By the stick

void EntityMoveTo::MoveDir(float degree, float shift) {
  steeredIn_ = host::Time().Frame();
  const bool follows = isMoving_ && !way_.isPathfinding && shift == 0 && stick_.Turned(degree) < Stick::LIMITMOVE;
  if (!follows || glm::distance(Flat(way_.corners.back()), Flat(Place())) < legEnd) Steer(degree, shift);
}

bool EntityMoveTo::IsSteered() const {
  return steeredIn_ + 1 >= host::Time().Frame();
}

void EntityMoveTo::ForgetStick() {
  stick_.Forget();
  steeredIn_ = 0;
  met_ = nullptr;
}

void EntityMoveTo::Steer(float degree, float shift) {
  ActorEntity& actor = Actor();
  if (actor.ClientDetour()) actor.Position(Scene().FixStartPoint(actor.Position()));
  const Vec3 place = Place(), direction = Stick::Direction(degree + shift);
  Path way = stick_.FindWay(actor, place, degree, direction);
  if (way.empty()) return endMove();
  if (velmora::Entity* other = checkCollision(place, direction, false)) return Meet(*other);
  for (Vec3& corner : way) corner = OnGround(corner, place.y);
  if (shift > 0 && glm::distance(way.back(), place) > shiftedLeg) way.assign(1, place + direction * shiftedLeg);
  Begin({.corners = std::move(way), .isPathfinding = false, .atEdge = shift != 0});
}

Vec3 EntityMoveTo::OnGround(Vec3 place, float height) {
  Vec3 normal;
  if (!Scene().CheckPositonByRayCast(place, normal)) return place;
  if (std::abs(place.y - height) <= otherFloor) return place;
  Vec3 below(place.x, place.y - 1, place.z);
  if (!Scene().CheckPositonByRayCastCustom(below, normal)) return place;
  return std::abs(below.y - height) < std::abs(place.y - height) ? below : place;
}

// --- Frame by frame

void EntityMoveTo::Update() {
  if (!isMoving_) {  // he was near already
    Enable(false);
    return std::exchange(way_.onEnd, {})();
  }
  if (paused_ || IsCarried()) return;
  UpdatePathNode();
  UpdateForward();
}

bool EntityMoveTo::IsCarried() {
  const Vec3 place = Place(), before = std::exchange(way_.place, place);
  if (glm::distance(Flat(place), Flat(before)) > Step()) return true;
  if (!NearSpot(place, way_.target - direction_ * std::max(0.f, way_.left))) GoOnFromHere();
  return false;
}

void EntityMoveTo::GoOnFromHere() {
  if (!way_.isPathfinding) return Steer(stick_.Degree(), 0);
  Path path;
  if (Actor().ClientDetour()) Scene().GetPath(&Actor(), way_.place, way_.target, path);
  if (path.empty() || !NearSpot(path.back(), way_.target)) path.assign(1, way_.target);
  if (path.size() > 1 && NearSpot(path.front(), way_.place)) path.erase(path.begin());
  path.insert(path.end(), way_.corners.begin() + static_cast<std::ptrdiff_t>(way_.next), way_.corners.end());
  way_.corners = std::move(path);
  way_.next = 0;
  way_.left = -1;
}

void EntityMoveTo::UpdatePathNode() {
  if (!isMoving_ || way_.left > 0) return;
  if (way_.next == way_.corners.size()) return Arrive();
  way_.target = way_.corners[way_.next++];
  const int order = orders_;
  host::Safely(Actor().OnUserMoveTo(), Place(), way_.target);
  if (order != orders_) return;
  if (!way_.keepFace) setRotate();
  setForwad();
}

void EntityMoveTo::Arrive() {
  if (Place() != way_.target) setActorPos(way_.target);
  const Delegate<void()> onEnd = std::move(way_.onEnd);
  endMove();
  if (self_) onEnd();
}

void EntityMoveTo::setForwad() {
  const Vec3 way = Flat(way_.target - Place());
  way_.left = way == Vec3() ? -1 : glm::length(way);
  if (way_.left > 0) direction_ = way / way_.left;
}

float EntityMoveTo::Step() const {
  return (way_.speed > 0 ? way_.speed : Actor().MoveSpeed()) * host::Time().SmoothDelta();
}

void EntityMoveTo::UpdateForward() {
  if (!isMoving_ || way_.left <= 0) return;
  if (velmora::Entity* other = checkCollision(way_.place, direction_, way_.isPathfinding)) return Meet(*other);
  const float step = std::min(Step(), way_.left);
  way_.left -= step;
  setActorPos(way_.place + direction_ * step);
  if (!way_.keepFace) ResetRotation();
}

void EntityMoveTo::setActorPos(Vec3 v) {
  way_.place = OnGround(v, v.y);
  if (Actor().AffectGrass()) GrassInteraction::UpdatePos(Vec4(way_.place, 1));
  Actor().Position(way_.place);
}

// --- Turning

Vec3 EntityMoveTo::GroundNormal() const {
  if (!Actor().RotateUpVector()) return up;
  Vec3 ground = Place(), normal;
  return Scene().CheckPositonByRayCast(ground, normal) ? normal : up;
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
  const Vec3 now = Normalized(Flat(actor.Orientation())), wanted = Normalized(Flat(way_.target - Place()));
  if (wanted == now || wanted == Vec3() || (way_.atEdge && !actor.RotateSmooth())) return;
  Face(wanted, GroundNormal());
}

void EntityMoveTo::ResetRotation() {
  ActorEntity& actor = Actor();
  const Vec3 normal = GroundNormal();
  if (Near(normal, lastNormal_)) {
    if (Near(normal, up) && !actor.IsRotateSmoothing() && direction_ != Vec3()) {
      actor.Rotation(LookRotation(direction_));
    }
    return;
  }
  const Vec3 direction =
      actor.IsRotateSmoothing() ? FromTo(lastNormal_, up) * (actor.RealRotation() * Vec3(0, 0, 1)) : Flat(direction_);
  if (!actor.IsRotateSmoothing() && glm::length(direction) < 0.1f) return;
  lastNormal_ = normal;
  Face(direction, normal);
}

// --- Others in the way

namespace {

/// Itself included.
bool HangsOn(const Entity& part, const Entity& whole) {
  Ref<host::Node> node = part.GameObject();
  while (node && node != whole.GameObject()) node = node->Parent();
  return node || &part == &whole;
}

}  // namespace

Entity* EntityMoveTo::checkCollision(Vec3 place, Vec3 direction, bool isPathfinding) const {
  const ActorEntity& actor = Actor();
  const float radius = actor.CollisionRadius();
  if (radius < 0.001f) return nullptr;
  const float room = isMoving_ ? 0 : headStart;
  SceneEntityContainer& entities = Scene().EntityContainer();
  for (const int index : entities.Near(place, radius + room)) {
    velmora::Entity* other = entities.GetEntityByIndex(index);
    if (!other || (isPathfinding && other->IgnorePathFindingCollision())) continue;
    if (!IsInTheWay(*other, place, radius, direction, room) || !other->GameObject() || !other->Visible()) continue;
    if (dynamic_cast<ActorEntity*>(other) && other != self_.Get() && !HangsOn(*other, actor)) return other;
  }
  return nullptr;
}

void EntityMoveTo::Meet(velmora::Entity& other) {
  const Ref<velmora::Entity> met = &other;
  const float now = host::Time().Now(), before = std::exchange(metAt_, now);
  const bool isNews = std::exchange(met_, met) != met || now - before > meetingEnds;
  const auto onCollision = Actor().OnCollision();  // who hears of the stop may destroy him
  stick_.Forget();
  endMove();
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
  const bool plays = std::exchange(playsMove_, !way_.keepAni);
  if (plays || way_.keepAni || actor.IgnoreMoveAnimation()) return;
  const std::string& slow = actor.SlowMoveAnimation();
  slow.empty() ? Play(actor.MoveAnimation(), "", false) : Play(slow, actor.MoveAnimation(), false);
}

void EntityMoveTo::PlayAgain() {
  if (std::exchange(playsMove_, false)) PlayMoveAnim();
}

void EntityMoveTo::PlayStopAnim() {
  const ActorEntity& actor = Actor();
  if (!std::exchange(playsMove_, false) || actor.IgnoreMoveAnimation()) return;
  const std::string& stop = actor.BreakAnimation();
  stop.empty() ? Play(actor.GetIdleAnimation(), "", true) : Play(stop, actor.GetIdleAnimation(), true);
}

}  // namespace velmora
