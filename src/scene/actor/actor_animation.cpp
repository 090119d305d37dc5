// How an actor plays its animations.

#include <algorithm>
#include <utility>

#include "engine/root/engine_delegate_core.h"
#include "engine/root/root_core.h"
#include "host/app/log.h"
#include "host/app/time.h"
#include "host/curve.h"
#include "scene/actor/actor_entity.h"

namespace velmora {

using host::PlayMode;
using host::QueueMode;

namespace {

constexpr float maxAnimSpeed = 1.3f;
constexpr const char* clipSuffix = ".anim";
constexpr int blendLayer = 2;

}  // namespace

std::string ActorEntity::GetAniName(const std::string& name) const {
  std::string prefix = animationPrefix_;
  if (prefix.empty()) {
    prefix = Name();
    static const std::string ending = ".prefab";
    for (size_t at; (at = prefix.find(ending)) != std::string::npos;) prefix.erase(at, ending.size());
  }
  return prefix + "_" + name.substr(name.rfind('_') + 1);  // without one, npos + 1 is the beginning
}

std::string ActorEntity::ClipFor(const std::string& name) const {
  return mGameObject && animation_ && !name.empty() ? GetAniName(name) : "";
}

// --- Orders

bool ActorEntity::CrossFade(const std::string& name, float fadeLength, PlayMode mode, bool backToStand) {
  if (std::exchange(nextAnimationNoCrossfade_, false)) {
    PlayAnimation(name, mode, backToStand, 0);
    return true;
  }
  const std::string clip = ClipFor(name);
  if (clip.empty()) return false;
  if (animation_->Named(clip)) {
    StartCrossFade(clip, fadeLength, mode, backToStand);
  } else {
    host::LogWarning("Cannot find animation:" + clip);
    LoadAnim(clip, While(this, [=, this] { StartCrossFade(clip, fadeLength, mode, backToStand); }));
  }
  for (const Ref<ActorEntity>& follower : Followers()) follower->CrossFade(clip, fadeLength, mode, backToStand);
  return true;
}

void ActorEntity::PlayAnimation(const std::string& name, PlayMode mode, bool backToStand, float time) {
  const std::string clip = ClipFor(name);
  if (clip.empty() || mResStatus != ResStatus::OK) return;
  if (animation_->Named(clip)) {
    StartAnimation(clip, mode, backToStand, time);
  } else {
    LoadAnim(clip, While(this, [=, this] { StartAnimation(clip, mode, backToStand, time); }));
  }
  for (const Ref<ActorEntity>& follower : Followers()) follower->PlayAnimation(clip, mode, backToStand, time);
}

void ActorEntity::PlayAnimation(AnimationType type) {
  static constexpr const char* names[] = {"stand", "run", "birth", "hit", "attack1", "attack2"};
  CrossFade(names[static_cast<size_t>(type)]);
}

void ActorEntity::PlayQueued(const std::string& name, QueueMode queue, PlayMode mode, bool backToStand) {
  const std::string clip = ClipFor(name);
  if (clip.empty() || mResStatus != ResStatus::OK) return;
  for (const Ref<ActorEntity>& follower : Followers()) follower->PlayQueued(clip, queue, mode, backToStand);
  if (animation_->Named(clip)) {
    animation_->PlayQueued(clip, queue, mode);
    Started(clip, backToStand);
  } else {
    host::LogWarning("PlayQueued error,no anim:" + clip);
    LoadAnim(clip);
  }
}

void ActorEntity::CrossFadeQueued(const std::string& name, float fadeLength, QueueMode queue, PlayMode mode,
                                  bool backToStand) {
  const std::string clip = ClipFor(name);
  if (clip.empty()) return;
  if (std::exchange(nextAnimationNoCrossfade_, false)) return PlayQueued(clip, queue, mode, backToStand);
  for (const Ref<ActorEntity>& follower : Followers()) {
    follower->CrossFadeQueued(clip, fadeLength, queue, mode, false);
  }
  if (animation_->Named(clip)) {
    animation_->CrossFadeQueued(clip, fadeLength, queue, mode);
    Started(clip, backToStand);
  } else {
    LoadAnim(clip);
  }
}

void ActorEntity::StartCrossFade(const std::string& clip, float fadeLength, PlayMode mode, bool backToStand) {
  animation_->CrossFade(clip, fadeLength, mode);
  Started(clip, backToStand);
}

void ActorEntity::StartAnimation(const std::string& clip, PlayMode mode, bool backToStand, float time) {
  if (time > 0) animation_->Named(clip)->time = time;
  animation_->Play(clip, mode);
  Started(clip, backToStand);
}

void ActorEntity::Started(const std::string& clip, bool backToStand) {
  setAniSpeed(clip);
  if (backToStand) PlayQueued(standAnimation_);
}

void ActorEntity::Stop() {
  if (!mGameObject || !animation_) return;
  animation_->Stop();
  for (const Ref<ActorEntity>& follower : Followers()) follower->Stop();
}

// --- Clips that the model lacks

void ActorEntity::LoadAnim(const std::string& clip, const Delegate<void()>& play) {
  if (!EngineDelegateCore::UseDynamicAnimation) return;
  if (play) awaitedClip_ = clip;
  const std::string asset = clip + clipSuffix;
  if (RootCore::ResMgr()->GetBundleName(asset).empty()) return host::LogWarning("Cannot find animation:" + asset);
  AssetLoan& loan = fetchedClips_[clip];
  if (loan.IsOnItsWay() && !play) return;
  loan.Request(asset, [this, clip, play](const Ref<host::Object>& loaded) { OnLoadAnim(clip, loaded, play); });
}

void ActorEntity::OnLoadAnim(const std::string& clip, const Ref<host::Object>& asset, const Delegate<void()>& play) {
  const Ref<host::AnimationClip> loaded = asset.As<host::AnimationClip>();
  if (!loaded) {
    host::LogError("animation loaded: " + clip + " but animation clip is null ......");
    return;
  }
  animation_->Add(loaded, clip);
  if (awaitedClip_ == clip) play();
}

// --- Speeds

void ActorEntity::setAniSpeed(const std::string& clip) {
  host::Animation::State* state = animation_ ? animation_->Named(clip) : nullptr;
  if (!state) return;
  const float walk = defaultMoveSpeed_ == 0 ? 1 : moveSpeed_ / defaultMoveSpeed_;
  state->speed = GetMaxAniSpeed(clip == GetAniName(moveAnimation_) ? walk : animationSpeed_);
}

float ActorEntity::GetMaxAniSpeed(float speed) {
  return std::min(speed, maxAnimSpeed);
}

void ActorEntity::AnimationSpeed(float value) {
  if (value == animationSpeed_) return;
  animationSpeed_ = value;
  for (size_t i = 0; i < mAttaches.size(); ++i) {
    if (const Ref<ActorEntity> actor = mAttaches[i].As<ActorEntity>()) actor->AnimationSpeed(value);
  }
}

void ActorEntity::MoveSpeed(float value) {
  if (value == 0) return host::LogError("移动速度不能为0！");
  if (value == moveSpeed_) return;
  moveSpeed_ = value;
  if (IsMoving()) setAniSpeed(GetAniName(moveAnimation_));
}

void ActorEntity::PauseAnimation() {
  if (!mGameObject || !animation_) return;
  for (const std::string& name : animation_->Names()) {
    host::Animation::State* state = animation_->Named(name);
    if (!state->enabled) continue;
    state->speed = 0;
    playingStates_.push_back(state);
  }
  for (const Ref<ActorEntity>& follower : Followers()) follower->PauseAnimation();
}

void ActorEntity::RestartAnimation() {
  for (host::Animation::State* state : std::exchange(playingStates_, {})) {
    if (animation_) state->speed = animationSpeed_;
  }
  for (const Ref<ActorEntity>& follower : Followers()) follower->RestartAnimation();
}

// --- Blends

bool ActorEntity::PlayBlend(const std::string& name, float weight) {
  const std::string clip = ClipFor(name);
  if (clip.empty()) return false;
  host::Animation::State* state = animation_->Named(clip);
  if (!state) {
    LoadAnim(clip);
    return false;
  }
  setAniSpeed(clip);
  const Ref<host::Node> blendPoint = blendPoint_.empty() ? nullptr : GetBindPoint(blendPoint_);
  if (!blendPoint) return true;
  ClearBlend(clip);
  state->mixed.emplace_back(blendPoint, true);
  blendRoots_[clip] = blendPoint;
  state->weight = weight;
  state->wrap = Wrap::Once;
  state->blend = host::BlendMode::Blend;
  state->layer = blendLayer;
  animation_->Play(clip, PlayMode::StopLayer);
  host::LogError("PlayBlend:" + clip + "_" + Name());
  return true;
}

void ActorEntity::ClearBlend(const std::string& name) {
  const std::string clip = ClipFor(name);
  host::Animation::State* state = clip.empty() ? nullptr : animation_->Named(clip);
  if (!state) return;
  if (const auto blended = blendRoots_.extract(clip)) std::erase(state->mixed, std::pair(blended.mapped(), true));
  state->layer = 0;
}

void ActorEntity::AddBlendedAnime(const std::string& name) {
  if (std::find(blendedClips_.begin(), blendedClips_.end(), name) == blendedClips_.end()) blendedClips_.push_back(name);
}

bool ActorEntity::CheckBlendAnim() const {
  return mGameObject && animation_ &&
         std::any_of(blendedClips_.begin(), blendedClips_.end(),
                     [this](const std::string& name) { return animation_->Playing(GetAniName(name)); });
}

// --- Standing about

bool ActorEntity::IsPlayingIdleAnimation() const {
  return !IsMoving() && animation_ && animation_->Playing(GetAniName(idleAnimation_));
}

bool ActorEntity::IsPlayingStandAnimation() const {
  return !IsMoving() && animation_ && animation_->Playing(GetAniName(standAnimation_));
}

bool ActorEntity::IsPlayingIdleOrStandAnim() const {
  return IsPlayingIdleAnimation() && IsPlayingStandAnimation();
}

void ActorEntity::ToggleIdleAnimation(bool toIdle) {
  if (toIdle ? IsPlayingStandAnimation() : IsPlayingIdleAnimation()) {
    CrossFade(toIdle ? idleAnimation_ : standAnimation_);
  }
}

// --- Being hit

bool ActorEntity::CanPlayHitAnim() const {
  return !IsMoving() && (!isPlayingHitAnim_ || host::Time().Real() - lastHitAnimTime_ > hitAnimInterval_);
}

void ActorEntity::SetPlayHitAnim(bool v) {
  isPlayingHitAnim_ = v;
  if (v) lastHitAnimTime_ = host::Time().Real();
}

}  // namespace velmora
