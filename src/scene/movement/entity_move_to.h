#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/delegate.h"
#include "host/math.h"
#include "scene/entity/entity_component.h"
#include "scene/movement/stick.h"

namespace velmora {

class ActorEntity;
class GameScene;
class IEntity;

/// Walks an actor over the ground: to a place, along a path, straight on, or by the stick. It keeps him on the ground,
/// turns him, stops him at others, plays his animations. Each order ends the one before, whose callback is not called
/// then; the walk animation goes on.
///
///                        `isMoving_`   `playsMove_`   its end
///   he stands            -            -
///   he walks             yes          yes            plays the stop animation, and calls `OnUserStopMove`
///   he walks on the spot -            yes            plays the stop animation
///
/// He walks on the spot while the stick leads into a wall or somebody. In a walk without animations `playsMove_` is
/// off.
class EntityMoveTo : public EntityComponent {
 public:
  using Path = std::vector<Vec3>;
  explicit EntityMoveTo(ActorEntity& self);

  /// On the spot, too.
  bool IsMoving() const { return isMoving_ || playsMove_; }
  void PauseMove() { paused_ = true; }
  void RestartMove() { paused_ = false; }

  /// By the stick: degrees to the right of where the camera looks. Call it as long as the stick is held, then
  /// `StopMove`. With a `shift` he goes so many degrees beside it, in small steps and without turning at once.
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
  /// Towards `end`, as far as he gets in so many seconds: past it if need be.
  void MoveStraightByTime(Vec3 end, float time, bool keeFace, bool keepAni);
  void StopMove();
  /// For who has got another model, or another mount, on his way.
  void PlayAgain();
  /// Turns him to where he walks, upright or with the ground.
  void ResetRotation();

  /// They are less than a hundredth apart.
  static bool EqualsPos(Vec3 start, Vec3 end) { return glm::distance(start, end) < 0.01f; }

  void Update() override;

 private:
  struct Way {
    Path corners;
    Delegate<void()> onEnd;
    bool isPathfinding = true;  // else by the stick
    float speed = -1;           // not above 0: the actor's own
    bool keepFace = false, keepAni = false;
    bool atEdge = false;  // he doesn't turn at once

    size_t next = 0;  // the corner after the target
    Vec3 target;
    float left = -1;  // to the target; not above 0: the next corner is due
    Vec3 place;       // where he is; when he is elsewhere in the next frame, others have moved him
  };

  /// Who walks: the mount carries its rider.
  ActorEntity& Actor() const;
  /// Where he is on the ground, also while he is thrown up.
  Vec3 Place() const;
  static GameScene& Scene();

  void Begin(Way way);
  /// Ends the walk; while the stick is held, his feet go on. `onNear` is called in the next frame: for who is where he
  /// should go already. The handlers of the end may give the next order.
  void endMove(Delegate<void()> onNear = {});
  /// False when there is no way. An `end` without ground below it moves to ground that is near.
  bool FindWay(Vec3 start, Vec3& end, Path& path);
  /// Cuts off the last `dis` of the way.
  void resetEnd(Path& path, float dis) const;

  /// As far as the stick leads. Ends the walk when that is nowhere, or into somebody.
  void Steer(float degree, float shift);
  /// The stick is held: `MoveDir` has come in this frame or the last one.
  bool IsSteered() const;
  void ForgetStick();
  /// The floor at the place whose height is nearest to `height`, of the highest one and the one below it.
  static Vec3 OnGround(Vec3 place, float height);

  /// Others move him just now, and farther than he walks: he waits until they are done. Wherever they have moved him,
  /// he goes on from there.
  bool IsCarried();
  void GoOnFromHere();
  void UpdatePathNode();
  void Arrive();
  void setForwad();
  /// How far he goes in this frame.
  float Step() const;
  void UpdateForward();
  void setActorPos(Vec3 v);
  void setRotate();
  void Face(Vec3 direction, Vec3 normal);
  /// `up` for those who stand upright on any ground.
  Vec3 GroundNormal() const;

  /// Who stands in his way, or none.
  velmora::Entity* checkCollision(Vec3 place, Vec3 direction, bool isPathfinding) const;
  /// Ends the walk, and tells `OnCollision` unless he goes on running into the same one.
  void Meet(velmora::Entity& other);

  void PlayMoveAnim();
  void PlayStopAnim();
  void Play(const std::string& first, const std::string& then, bool backToStand);

  const Ref<ActorEntity> self_;  // this and `Actor` throw `Missing` when a handler has destroyed him
  bool isMoving_ = false, playsMove_ = false, paused_ = false;
  int orders_ = 0;  // so far: tells whether a handler has given another one
  Way way_;
  Stick stick_;
  uint64_t steeredIn_ = 0;    // the last frame in which the stick was held
  Ref<velmora::Entity> met_;  // whom he has run into last,
  float metAt_ = 0;           // and when
  Vec3 direction_;            // in which he walks, or has walked
  Vec3 lastNormal_;
};

}  // namespace velmora
