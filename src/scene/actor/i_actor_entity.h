#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <vector>

#include "host/motion/animation.h"
#include "scene/entity/i_entity.h"
#include "scene/navigation/i_detour_sender.h"

namespace velmora {

namespace Engine {
class IEntityAct;
enum class ActType : uint64_t;
}  // namespace Engine

enum class EShadowType { E_None = 0, E_FakeShadow = 1, E_RealShadow = 2 };
enum class AnimationType { Stand = 0, Run = 1, Birth = 2, Hit = 3, Attack1 = 4, Attack2 = 5 };

/// A character: an entity that is animated, walks and plays acts. Animations go by short names such as "paobu"; each
/// model finds its own clip for them. What is asked of an actor goes on to the attachments that follow it.
class IActorEntity : public virtual IEntity, public IDetourSender {
 public:
  using PathPoints = std::vector<Vec3>;

  // Animations. Lengths are seconds; `backToStand` queues the stand animation behind. An animation that the model lacks
  // plays when its clip has been fetched, if the settings allow that and nothing else was asked for meanwhile.

  /// False before the model is loaded, and without a name.
  virtual bool CrossFade(const std::string& name, float fadeLength = 0.3f,
                         host::PlayMode mode = host::PlayMode::StopLayer, bool backToStand = true) = 0;
  virtual void CrossFadeQueued(const std::string& name, float fadeLength = 0.3f,
                               host::QueueMode queue = host::QueueMode::AfterOthers,
                               host::PlayMode mode = host::PlayMode::StopLayer, bool backToStand = false) = 0;
  virtual void PlayAnimation(AnimationType type) = 0;
  /// From `time` on, in seconds of the clip.
  virtual void PlayAnimation(const std::string& name, host::PlayMode mode = host::PlayMode::StopLayer,
                             bool backToStand = false, float time = 0) = 0;
  virtual void PlayQueued(const std::string& name, host::QueueMode queue = host::QueueMode::AfterOthers,
                          host::PlayMode mode = host::PlayMode::StopLayer, bool backToStand = false) = 0;
  /// Once, on top of what plays, from the blend point of the body upwards. False when it cannot.
  virtual bool PlayBlend(const std::string& name, float weight) = 0;
  virtual void Stop() = 0;
  virtual void PauseAnimation() = 0;
  virtual void RestartAnimation() = 0;
  virtual bool IsPlayingIdleAnimation() const = 0;
  /// From the stand animation to the idle one, or back.
  virtual void ToggleIdleAnimation(bool toIdle) = 0;
  /// Animations that count as blends.
  virtual void AddBlendedAnime(const std::string& name) = 0;
  virtual void ClearBlendedAnime() = 0;

  /// Comes before the short names; the model's own name when empty.
  virtual const std::string& AnimationPrefix() const = 0;
  virtual void AnimationPrefix(std::string value) = 0;
  /// Begins with each walk. Whoever plays something else on the way plays this one again afterwards.
  virtual const std::string& MoveAnimation() const = 0;
  virtual void MoveAnimation(std::string value) = 0;
  virtual const std::string& StandAnimation() const = 0;
  virtual void StandAnimation(std::string value) = 0;
  virtual const std::string& IdleAnimation() const = 0;
  virtual void IdleAnimation(std::string value) = 0;
  /// Leads into the move animation.
  virtual const std::string& SlowMoveAnimation() const = 0;
  virtual void SlowMoveAnimation(std::string value) = 0;
  /// Leads out of it.
  virtual const std::string& BreakAnimation() const = 0;
  virtual void BreakAnimation(std::string value) = 0;
  virtual float MoveBlendTime() const = 0;
  virtual void MoveBlendTime(float value) = 0;
  /// The speed of all animations but the move animation, those of the attached actors included.
  virtual float AnimationSpeed() const = 0;
  virtual void AnimationSpeed(float value) = 0;
  /// The next animation starts without a crossfade.
  virtual bool NextAnimationNoCrossfade() const = 0;
  virtual void NextAnimationNoCrossfade(bool value) = 0;
  /// The bind point where blends begin.
  virtual const std::string& BlendPoint() const = 0;
  virtual void BlendPoint(std::string value) = 0;
  /// It stands ready to fight when it has nothing to do.
  virtual bool InBattle() const = 0;
  virtual void InBattle(bool value) = 0;
  /// Seconds between two hit animations.
  virtual float HitAnimIvl() const = 0;
  virtual void HitAnimIvl(float value) = 0;
  /// Parts of the model that have animations of their own play along.
  virtual bool AutoPlaySubAnimation() const = 0;
  virtual void AutoPlaySubAnimation(bool value) = 0;

  // Walking. Each order ends the one before. `onReach` is not called when the walk is cut short. The answers are the
  // corners of the way, none when there is no way.

  /// By the stick: degrees to the right of where the camera looks.
  virtual void MoveDir(float degree) = 0;
  /// To the ground below a place on the screen.
  virtual PathPoints MoveTo(float x, float y, Delegate<void()> onReach = {}) = 0;
  virtual PathPoints MoveTo(Vec3 position, Delegate<void()> onReach = {}) = 0;
  virtual void MoveTo(const PathPoints& path, Delegate<void()> onReach) = 0;
  /// Stops `dis` short of it.
  virtual PathPoints MoveClose(Vec3 position, Delegate<void()> onClose, float dis = 1) = 0;
  /// `speed` not above 0: its own. `keeFace`: it doesn't turn to where it goes. `keepAni`: its animation goes on.
  virtual void MoveStraight(Vec3 end, float speed = -1, bool keeFace = false, bool keepAni = false,
                            Delegate<void()> onReach = {}) = 0;
  /// Is there after `time` seconds, whatever stands in its way. `keepAni` has no effect, and nobody but `onReach` ends
  /// the move animation. From farther than 2 units beside the ground it finds no way back: `GetRaycast` of the scene
  /// tells how far one can push it.
  virtual void MoveStraightByTime(Vec3 end, float time, bool keepface, bool keepAni, Delegate<void()> onReach = {}) = 0;
  virtual void StopMove() = 0;
  virtual bool IsMoving() const = 0;
  /// It walks, and was ordered to a place or along a path, not by the stick.
  virtual bool IsPathfinding() const = 0;
  virtual float MoveSpeed() const = 0;
  /// 0 is refused.
  virtual void MoveSpeed(float value) = 0;
  /// The speed for which the move animation is made.
  virtual float DefaultMoveSpeed() const = 0;
  virtual void DefaultMoveSpeed(float value) = 0;
  /// Called when it begins to walk, and at each corner of its way.
  virtual const Delegate<void(Vec3 from, Vec3 to)>& OnUserMoveTo() const = 0;
  virtual void OnUserMoveTo(Delegate<void(Vec3 from, Vec3 to)> value) = 0;
  /// Called when a walk has ended, wherever that is; not when another order follows at once.
  virtual const Delegate<void()>& OnUserStopMove() const = 0;
  virtual void OnUserStopMove(Delegate<void()> value) = 0;
  /// Called when it has run into somebody.
  virtual const Delegate<void(Ref<IEntity> other)>& OnCollision() const = 0;
  virtual void OnCollision(Delegate<void(Ref<IEntity> other)> value) = 0;

  /// It finds its ways by itself; else it walks straight.
  virtual bool ClientDetour() const = 0;
  virtual void ClientDetour(bool value) = 0;
  // The ground that it may walk on: a set of `SamplePolyFlags`, at first walk, swim, door and jump.
  virtual void SetMoveFlags(int flags) = 0;
  virtual void ResetMoveFlags() = 0;
  virtual void AddMoveFlags(SamplePolyFlags flags) = 0;
  virtual void RemoveMoveFlags(SamplePolyFlags flags) = 0;
  /// Kept for those who ask.
  virtual bool MoveSmooth() const = 0;
  virtual void MoveSmooth(bool value) = 0;
  /// Its animations stay as they are while it walks.
  virtual bool IgnoreMoveAnimation() const = 0;
  virtual void IgnoreMoveAnimation(bool value) = 0;
  /// Held up by a wall, it walks on the spot.
  virtual bool StopPlayMoveAni() const = 0;
  virtual void StopPlayMoveAni(bool value) = 0;
  /// It bends the grass where it walks.
  virtual bool AffectGrass() const = 0;
  virtual void AffectGrass(bool value) = 0;

  // Turning.

  /// At once.
  virtual void InterruptRotation(Quat target) = 0;
  virtual void FaceTo(const IEntity& target) = 0;
  /// Towards where it walks.
  virtual void ResetRotation() = 0;
  /// Where a turn on its way will end.
  virtual Quat RealRotation() const = 0;
  virtual bool RotateSmooth() const = 0;
  virtual void RotateSmooth(bool value) = 0;
  /// Seconds for a turn; for half a turn when it is uniform.
  virtual float RotationSpeed() const = 0;
  virtual void RotationSpeed(float value) = 0;
  virtual bool IsRotationSpeedUniform() const = 0;
  virtual void IsRotationSpeedUniform(bool value) = 0;
  /// It leans with the ground.
  virtual bool RotateUpVector() const = 0;
  virtual void RotateUpVector(bool value) = 0;

  // Acts: skills and other sequences by the names of their texts.

  /// `mask`: the kinds of components to leave out. `immediatelyRun`: what stands at time 0 happens inside this call, if
  /// the act's text is at hand. `isNotCheckPreLoad`: also what comes soon loads its assets beforehand. `fadeLenth`:
  /// seconds in which its animations fade in; below 0: each animation's own. None once the actor is destroyed.
  virtual Ref<Engine::IEntityAct> PlayAct(const std::string& name, Engine::ActType mask = {}, float speed = 1,
                                          bool immediatelyRun = false, bool isNotCheckPreLoad = true,
                                          float fadeLenth = -10, bool returnToStand = true) = 0;
  virtual void StopAct(const std::string& name) = 0;
  /// All but these.
  virtual void StopAct(const std::set<std::string>& exclude = {}) = 0;
  virtual void PauseAct() = 0;
  virtual void RestartAct() = 0;
  /// Seconds until the act ends; 0 when it doesn't play.
  virtual float GetActLifeTime(const std::string& name) const = 0;

  // What hangs on it.

  virtual Ref<IActorEntity> AddActorAttach(const std::string& name, const std::string& bindPoint) = 0;
  virtual void AddActorAttach(const Ref<IActorEntity>& actor, const std::string& bindPoint) = 0;
  virtual void DeAttach(const Ref<IActorEntity>& actor) = 0;
  /// Not loaded yet. `time`: seconds that it lives once it is, for ever when not above 0.
  virtual Ref<IEntity> AddEffect(const std::string& name, const std::string& bindPoint, float time = -1) = 0;
  /// The first whose name contains the text.
  virtual void DelEffect(const std::string& name) = 0;
  virtual void PlayAudio(const std::string& name, bool loop) = 0;
  /// The first one on it that plays this clip; ".ogg" may be left out.
  virtual void StopAudio(const std::string& name) = 0;

  // Looks. Each load ends with no shadow.

  virtual EShadowType ShadowType() const = 0;
  virtual void ShadowType(EShadowType value) = 0;
  /// How high the actor floats: its fake shadow lies so far below it.
  virtual float HeightAboveGround() const = 0;
  virtual void HeightAboveGround(float value) = 0;
  /// Kept for those who ask.
  virtual void GeComponentsRenderersVisible(bool visable) = 0;
  // For actors that turn their heads. This one does not.
  virtual void UpdateLookAtPos(Vec3 position) = 0;
  virtual void SetLookaAtSwitch(bool switchFlag) = 0;

  /// Every frame, after its components.
  virtual const Delegate<void()>& OnUpdate() const = 0;
  virtual void OnUpdate(Delegate<void()> value) = 0;
};

}  // namespace velmora
