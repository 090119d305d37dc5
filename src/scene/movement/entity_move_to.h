#pragma once

#include <array>
#include <vector>

#include "base/delegate.h"
#include "host/math.h"
#include "scene/entity/entity_component.h"

namespace velmora {

class ActorEntity;
class GameScene;

/// Walks an actor over the ground: to a place, along a path, straight on, or by the stick. It keeps him on the ground,
/// turns him, stops him at others, plays his animations. Each order ends the one before, whose callback is not called
/// then; the walk animation goes on.
class EntityMoveTo : public EntityComponent {
 public:
  using Path = std::vector<Vec3>;
  explicit EntityMoveTo(ActorEntity& self);

  bool IsMoving() const { return isMoving; }
  void PauseMove() { _paused = true; }
  void RestartMove() { _paused = false; }

  /// By the stick: degrees from where the camera looks, and a little to the side.
  void MoveDir(float degree, float shift = 0);
  /// To the ground below a place on the screen.
  Path MoveTo(float x, float y, Delegate<void()> onNear);
  /// `dis`: how far from it he stops. Answers the corners of the way. `onNear` comes in the next frame when he
  /// is near already, and never when there is no way.
  Path MoveTo(Vec3 end, Delegate<void()> onNear, float dis = 0);
  Path MoveClose(Vec3 pos, Delegate<void()> onClose, float dis = 1) { return MoveTo(pos, std::move(onClose), dis); }
  void MoveTo(Path path, Delegate<void()> onReach);
  /// `speed` not above 0: the actor's own.
  void MoveStraight(Vec3 end, float speed = -1, bool keeFace = false, bool keepAni = false,
                    Delegate<void()> onReach = {});
  /// As far as he gets in that time, past `end` if need be.
  void MoveStraightByTime(Vec3 end, float time, bool keeFace, bool keepAni);
  void StopMove() { endMove(); }
  /// Turns him to where he walks, upright or with the ground.
  void ResetRotation();

  void Update() override;

 private:
  /// Who walks: the mount carries its rider.
  ActorEntity& Actor() const;
  static GameScene& Scene();
  float speed() const;

  void endMoveByNextMove();
  void clearData();
  void moveStraight(Vec3 end);
  void beginMove();
  /// Without its callback.
  void endMove();
  /// He is where he should go.
  void Stay(const Delegate<void()>& onNear);
  /// Moves `end` to ground that is near. False when there is no way.
  bool FindWay(Vec3 start, Vec3& end);
  void resetEnd(float dis);

  void UpdatePathNode();
  void setForwad();
  void UpdateForward();
  void setActorPos(Vec3 v);
  void setRotate(Vec3 normal);
  void Face(Vec3 direction, Vec3 normal);
  bool checkCollision();
  /// Whether the other one stands in his way, when he is at that place.
  bool Touches(const velmora::Entity& other, Vec3 place, float radius) const;

  /// `_rockDir` for a stick that points so many degrees from where the camera looks.
  static Vec3 StickDirection(float degree);
  /// Finds how far the stick leads. False: he stays where he is.
  bool FindStickTarget(float degree, Vec3& cast);
  bool SlideAlongWall(float degree, Vec3 far, Vec3& cast);
  Vec3 OnGround(Vec3 place, float height) const;

  void PlayMoveAnim();
  void PlayStopAnim();
  void Play(const std::string& first, const std::string& then, bool backToStand);

  const Ref<ActorEntity> self;  // both throw `Missing` when a handler has destroyed it
  bool isMoving = false, isPathfinding = false, _paused = false;
  float _lastDegree = noDegree;
  bool _atEdge = false, _lastBarrier = false;
  Vec3 _rockDir;
  std::array<bool, 5> _leftHistory{};  // to which side he slid along walls
  Path _path;
  Delegate<void()> _onNearTarget;
  float _tempSpeed = -1;
  bool _keepFace = false, _keepAni = false;
  Vec3 _currentTarget;
  size_t _nodeIndex = 0;
  Vec3 lastNormal;
  float _distance = -1;  // to the current target; not above 0: the next corner is due
  Vec3 _direction;

  static constexpr float noDegree = -1000;
};

}  // namespace velmora
