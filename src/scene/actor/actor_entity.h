#pragma once

#include <limits>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/assets/asset_loan.h"
#include "host/motion/animation.h"
#include "scene/actor/i_actor_entity.h"
#include "scene/entity/entity.h"

namespace velmora {

class EntityMoveTo;
class EntityRotation;
namespace Engine::Implement {
class EntityAct;
}

/// A character of the scene. Its components do most of the work: `EntityMoveTo` walks, `EntityRotation` turns it
/// smoothly, and each act that it plays is an `EntityAct`.
class ActorEntity : public Entity, public IActorEntity {
 public:
  explicit ActorEntity(std::string name = "");

  void Update() override;
  void Destroy() override;
  void Pause() override;
  void Restart() override;
  void PauseMove();
  void RestartMove();
  const Delegate<void()>& OnUpdate() const override { return onUpdate_; }
  void OnUpdate(Delegate<void()> value) override { onUpdate_ = std::move(value); }

  // Animations.

  bool CrossFade(const std::string& name, float fadeLength = 0.3f, host::PlayMode mode = host::PlayMode::StopLayer,
                 bool backToStand = true) override;
  void CrossFadeQueued(const std::string& name, float fadeLength = 0.3f,
                       host::QueueMode queue = host::QueueMode::AfterOthers,
                       host::PlayMode mode = host::PlayMode::StopLayer, bool backToStand = false) override;
  void PlayAnimation(AnimationType type) override;
  void PlayAnimation(const std::string& name, host::PlayMode mode = host::PlayMode::StopLayer, bool backToStand = false,
                     float time = 0) override;
  void PlayQueued(const std::string& name, host::QueueMode queue = host::QueueMode::AfterOthers,
                  host::PlayMode mode = host::PlayMode::StopLayer, bool backToStand = false) override;
  bool PlayBlend(const std::string& name, float weight) override;
  /// The blend is over: the clip plays like any other again.
  void ClearBlend(const std::string& name);
  void Stop() override;
  void PauseAnimation() override;
  void RestartAnimation() override;
  bool IsPlayingIdleAnimation() const override;
  virtual bool IsPlayingStandAnimation() const;
  bool IsPlayingIdleOrStandAnim() const;
  void ToggleIdleAnimation(bool toIdle) override;
  void AddBlendedAnime(const std::string& name) override;
  void ClearBlendedAnime() override { blendedClips_.clear(); }
  /// One of the animations that were given to `AddBlendedAnime` is playing.
  bool CheckBlendAnim() const;
  /// What it does when it has nothing to do.
  const std::string& GetIdleAnimation() const { return InBattle() ? standAnimation_ : idleAnimation_; }
  /// The name of the model's own clip for a short name.
  std::string GetAniName(const std::string& name) const;

  /// False while it walks, and within `HitAnimIvl` seconds of the last hit animation, unless that is over.
  bool CanPlayHitAnim() const;
  /// Whoever plays a hit animation says here when it begins and when it is over.
  void SetPlayHitAnim(bool v);
  bool IsPlayingHitAnim() const { return isPlayingHitAnim_; }

  const std::string& AnimationPrefix() const override { return animationPrefix_; }
  void AnimationPrefix(std::string value) override { animationPrefix_ = std::move(value); }
  const std::string& MoveAnimation() const override { return moveAnimation_; }
  void MoveAnimation(std::string value) override { moveAnimation_ = std::move(value); }
  const std::string& StandAnimation() const override { return standAnimation_; }
  void StandAnimation(std::string value) override { standAnimation_ = std::move(value); }
  const std::string& IdleAnimation() const override { return idleAnimation_; }
  void IdleAnimation(std::string value) override { idleAnimation_ = std::move(value); }
  const std::string& SlowMoveAnimation() const override { return slowMoveAnimation_; }
  void SlowMoveAnimation(std::string value) override { slowMoveAnimation_ = std::move(value); }
  const std::string& BreakAnimation() const override { return breakAnimation_; }
  void BreakAnimation(std::string value) override { breakAnimation_ = std::move(value); }
  float MoveBlendTime() const override { return moveBlendTime_; }
  void MoveBlendTime(float value) override { moveBlendTime_ = value; }
  float AnimationSpeed() const override { return animationSpeed_; }
  void AnimationSpeed(float value) override;
  /// `speed`, or the highest one at which animations play.
  static float GetMaxAniSpeed(float speed);
  bool NextAnimationNoCrossfade() const override { return nextAnimationNoCrossfade_; }
  void NextAnimationNoCrossfade(bool value) override { nextAnimationNoCrossfade_ = value; }
  const std::string& BlendPoint() const override { return blendPoint_; }
  void BlendPoint(std::string value) override { blendPoint_ = std::move(value); }
  bool InBattle() const override { return inBattle_; }
  void InBattle(bool value) override { inBattle_ = value; }
  float HitAnimIvl() const override { return hitAnimInterval_; }
  void HitAnimIvl(float value) override { hitAnimInterval_ = value; }
  bool AutoPlaySubAnimation() const override { return autoPlaySubAnimation_; }
  void AutoPlaySubAnimation(bool value) override { autoPlaySubAnimation_ = value; }

  // Walking.

  void MoveDir(float degree) override;
  PathPoints MoveTo(float x, float y, Delegate<void()> onReach = {}) override;
  PathPoints MoveTo(Vec3 position, Delegate<void()> onReach = {}) override;
  void MoveTo(const PathPoints& path, Delegate<void()> onReach) override;
  PathPoints MoveClose(Vec3 position, Delegate<void()> onClose, float dis = 1) override;
  void MoveStraight(Vec3 end, float speed = -1, bool keeFace = false, bool keepAni = false,
                    Delegate<void()> onReach = {}) override;
  void MoveStraightByTime(Vec3 end, float time, bool keepface, bool keepAni, Delegate<void()> onReach = {}) override;
  void StopMove() override;
  bool IsMoving() const override;
  bool IsPathfinding() const override { return isPathfinding_ && IsMoving(); }
  float MoveSpeed() const override { return moveSpeed_; }
  void MoveSpeed(float value) override;
  float DefaultMoveSpeed() const override { return defaultMoveSpeed_; }
  void DefaultMoveSpeed(float value) override { defaultMoveSpeed_ = value; }
  const Delegate<void(Vec3, Vec3)>& OnUserMoveTo() const override { return onUserMoveTo_; }
  void OnUserMoveTo(Delegate<void(Vec3, Vec3)> value) override { onUserMoveTo_ = std::move(value); }
  const Delegate<void()>& OnUserStopMove() const override { return onUserStopMove_; }
  void OnUserStopMove(Delegate<void()> value) override { onUserStopMove_ = std::move(value); }
  const Delegate<void(Ref<IEntity>)>& OnCollision() const override { return onCollision_; }
  void OnCollision(Delegate<void(Ref<IEntity>)> value) override { onCollision_ = std::move(value); }
  bool ClientDetour() const override { return clientDetour_; }
  void ClientDetour(bool value) override { clientDetour_ = value; }
  int GetMotionAilityFlags() const override { return moveFlags_; }
  void SetMoveFlags(int flags) override { moveFlags_ = flags; }
  void ResetMoveFlags() override { moveFlags_ = defaultMoveFlags_; }
  void AddMoveFlags(SamplePolyFlags flags) override { moveFlags_ |= flags; }
  void RemoveMoveFlags(SamplePolyFlags flags) override { moveFlags_ &= ~flags; }
  bool MoveSmooth() const override { return moveSmooth_; }
  void MoveSmooth(bool value) override { moveSmooth_ = value; }
  bool IgnoreMoveAnimation() const override { return ignoreMoveAnimation_; }
  void IgnoreMoveAnimation(bool value) override { ignoreMoveAnimation_ = value; }
  bool StopPlayMoveAni() const override { return stopPlayMoveAni_; }
  void StopPlayMoveAni(bool value) override { stopPlayMoveAni_ = value; }
  /// Accepted without effect.
  void SetUseStraightY(bool /*flag*/, float /*height*/) {}
  bool AffectGrass() const override { return affectGrass_; }
  void AffectGrass(bool value) override { affectGrass_ = value; }

  // Turning.

  void InterruptRotation(Quat target) override;
  void FaceTo(const IEntity& target) override;
  void ResetRotation() override;
  Quat RealRotation() const override;
  /// `rotationSpeed` below 0: its own.
  void StartSmoothRotation(Quat target, float rotationSpeed = -1);
  /// At once to where the turn leads.
  void AbortSmoothRotation();
  bool IsRotateSmoothing() const;
  bool RotateSmooth() const override { return rotateSmooth_; }
  void RotateSmooth(bool value) override { rotateSmooth_ = value; }
  float RotationSpeed() const override { return rotationSpeed_; }
  void RotationSpeed(float value) override { rotationSpeed_ = value; }
  bool IsRotationSpeedUniform() const override { return isRotationSpeedUniform_; }
  void IsRotationSpeedUniform(bool value) override { isRotationSpeedUniform_ = value; }
  bool RotateUpVector() const override { return rotateUpVector_; }
  void RotateUpVector(bool value) override { rotateUpVector_ = value; }

  // Acts.

  Ref<Engine::IEntityAct> PlayAct(const std::string& name, Engine::ActType mask = {}, float speed = 1,
                                  bool immediatelyRun = false, bool isNotCheckPreLoad = true, float fadeLenth = -10,
                                  bool returnToStand = true) override;
  void StopAct(const std::string& name) override;
  void StopAct(const std::set<std::string>& exclude = {}) override;
  void PauseAct() override;
  void RestartAct() override;
  float GetActLifeTime(const std::string& name) const override;

  // What hangs on it.

  Ref<IActorEntity> AddActorAttach(const std::string& name, const std::string& bindPoint) override;
  Ref<IActorEntity> AddActorAttach(const std::string& name, const Ref<host::Node>& parent);
  void AddActorAttach(const Ref<IActorEntity>& actor, const std::string& bindPoint) override;
  void DeAttach(const Ref<IActorEntity>& actor) override;
  /// The one that carries it: a mount.
  const Ref<ActorEntity>& ActorParent() const { return actorParent_; }
  void ActorParent(Ref<ActorEntity> value);
  Ref<IEntity> AddEffect(const std::string& name, const std::string& bindPoint, float time = -1) override;
  void DelEffect(const std::string& name) override;
  void PlayAudio(const std::string& name, bool loop) override;
  void StopAudio(const std::string& name) override;

  // Looks.

  void ReplaceShader(const MaterialEffectInfo& info) override;
  void OriginalShader() override;
  void StopShader(const std::string& name, bool destory) override;
  EShadowType ShadowType() const override { return shadowType_; }
  void ShadowType(EShadowType value) override;
  float HeightAboveGround() const override { return heightAboveGround_; }
  void HeightAboveGround(float value) override;
  void GeComponentsRenderersVisible(bool visable) override { GetRenderersVisible(visable); }
  void UpdateLookAtPos(Vec3) override {}
  void SetLookaAtSwitch(bool) override {}

 protected:
  void OnLoadRes(const std::string& name) override;
  void onLoadPost() override;
  void DestoryObject() override;

 private:
  /// The attachments that do as it does: parts of its own model, and those marked for it.
  std::vector<Ref<ActorEntity>> Followers() const;

  /// The component that walks. `byPath`: what `IsPathfinding` answers for the coming order.
  EntityMoveTo& Walk(bool byPath);
  std::vector<std::shared_ptr<Engine::Implement::EntityAct>> Acts() const;
  /// A component for one play of the act: with its text when the pool has one, else empty.
  std::shared_ptr<Engine::Implement::EntityAct> ActFor(const std::string& name);
  void AttachAnimatedParts();
  void AddFakeShadow();
  void DelFakeShadow();

  /// The model's own name for an animation; empty when no name is given or the model has no animations.
  std::string ClipFor(const std::string& name) const;
  void StartCrossFade(const std::string& clip, float fadeLength, host::PlayMode mode, bool backToStand);
  void StartAnimation(const std::string& clip, host::PlayMode mode, bool backToStand, float time);
  void Started(const std::string& clip, bool backToStand);
  void setAniSpeed(const std::string& clip);
  /// Fetches a clip that the model lacks. `play` is called when it is there, unless another one is awaited by then.
  void LoadAnim(const std::string& clip, const Delegate<void()>& play = {});
  void OnLoadAnim(const std::string& clip, const Ref<host::Object>& asset, const Delegate<void()>& play);

  static constexpr int defaultMoveFlags_ =
      SAMPLE_POLYFLAGS_WALK | SAMPLE_POLYFLAGS_SWIM | SAMPLE_POLYFLAGS_DOOR | SAMPLE_POLYFLAGS_JUMP;

  std::string moveAnimation_ = "paobu", standAnimation_ = "jingjie", idleAnimation_ = "jingjie";
  std::string slowMoveAnimation_, breakAnimation_, animationPrefix_;
  float moveBlendTime_ = 0.3f, animationSpeed_ = 1;
  bool nextAnimationNoCrossfade_ = false, inBattle_ = false, autoPlaySubAnimation_ = false;
  Ref<host::Animation> animation_;
  std::map<std::string, AssetLoan> fetchedClips_;       // by their names on the model
  std::string awaitedClip_;                             // the clip that plays as soon as it is fetched
  std::vector<host::Animation::State*> playingStates_;  // that the pause has stopped; they live with `animation_`
  std::vector<std::string> blendedClips_;
  std::string blendPoint_ = "Bip001 Spine";
  std::map<std::string, Ref<host::Node>> blendRoots_;  // where each blended clip begins, by its name
  bool isPlayingHitAnim_ = false;
  float lastHitAnimTime_ = 0, hitAnimInterval_ = 0.3f;

  std::shared_ptr<EntityMoveTo> moveTo_;  // it outlives handlers that destroy the actor
  Ref<EntityRotation> turn_;              // from the first smooth turn on
  float moveSpeed_, defaultMoveSpeed_;
  bool isPathfinding_ = false, clientDetour_ = false, moveSmooth_ = false, ignoreMoveAnimation_ = false;
  bool stopPlayMoveAni_ = true, affectGrass_ = false;
  int moveFlags_ = defaultMoveFlags_;
  Delegate<void(Vec3, Vec3)> onUserMoveTo_;
  Delegate<void()> onUserStopMove_, onUpdate_;
  Delegate<void(Ref<IEntity>)> onCollision_;

  bool rotateSmooth_ = false, isRotationSpeedUniform_ = true, rotateUpVector_ = false;
  float rotationSpeed_ = 0.3f;

  Ref<ActorEntity> actorParent_;
  EShadowType shadowType_ = EShadowType::E_None;
  Ref<host::Node> fakeShadow_;
  float heightAboveGround_ = std::numeric_limits<float>::lowest();
};

}  // namespace velmora
