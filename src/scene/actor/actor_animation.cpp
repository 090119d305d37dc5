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
constexpr const char* ANIM_SUFFIX = ".anim";
constexpr int blendLayer = 2;

}  // namespace

std::string ActorEntity::GetAniName(const std::string& name) const {
  std::string prefix = _animPrefix;
  if (prefix.empty()) {
    prefix = Name();
    static const std::string ending = ".prefab";
    for (size_t at; (at = prefix.find(ending)) != std::string::npos;) prefix.erase(at, ending.size());
  }
  return prefix + "_" + name.substr(name.rfind('_') + 1);  // without one, npos + 1 is the beginning
}

std::string ActorEntity::ClipFor(const std::string& name) const {
  return mGameObject && animation && !name.empty() ? GetAniName(name) : "";
}

// --- Orders

bool ActorEntity::CrossFade(const std::string& name, float fadeLength, PlayMode mode, bool backToStand) {
  if (std::exchange(nextAnimNoCrossFade, false)) {
    PlayAnimation(name, mode, backToStand, 0);
    return true;
  }
  const std::string clip = ClipFor(name);
  if (clip.empty()) return false;
  if (animation->Named(clip)) {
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
  if (animation->Named(clip)) {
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
  if (animation->Named(clip)) {
    animation->PlayQueued(clip, queue, mode);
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
  if (std::exchange(nextAnimNoCrossFade, false)) return PlayQueued(clip, queue, mode, backToStand);
  for (const Ref<ActorEntity>& follower : Followers()) {
    follower->CrossFadeQueued(clip, fadeLength, queue, mode, false);
  }
  if (animation->Named(clip)) {
    animation->CrossFadeQueued(clip, fadeLength, queue, mode);
    Started(clip, backToStand);
  } else {
    LoadAnim(clip);
  }
}

void ActorEntity::StartCrossFade(const std::string& clip, float fadeLength, PlayMode mode, bool backToStand) {
  animation->CrossFade(clip, fadeLength, mode);
  Started(clip, backToStand);
}

void ActorEntity::StartAnimation(const std::string& clip, PlayMode mode, bool backToStand, float time) {
  if (time > 0) animation->Named(clip)->time = time;
  animation->Play(clip, mode);
  Started(clip, backToStand);
}

void ActorEntity::Started(const std::string& clip, bool backToStand) {
  setAniSpeed(clip);
  if (backToStand) PlayQueued(_standAni);
}

void ActorEntity::Stop() {
  if (!mGameObject || !animation) return;
  animation->Stop();
  for (const Ref<ActorEntity>& follower : Followers()) follower->Stop();
}

// --- Clips that the model lacks

void ActorEntity::LoadAnim(const std::string& clip, const Delegate<void()>& play) {
  if (!EngineDelegateCore::UseDynamicAnimation) return;
  if (play) _waitAni = clip;
  const std::string asset = clip + ANIM_SUFFIX;
  if (RootCore::ResMgr()->GetBundleName(asset).empty()) return host::LogWarning("Cannot find animation:" + asset);
  AssetLoan& loan = _fetchedClips[clip];
  if (loan.IsOnItsWay() && !play) return;
  loan.Request(asset, [this, clip, play](const Ref<host::Object>& loaded) { OnLoadAnim(clip, loaded, play); });
}

void ActorEntity::OnLoadAnim(const std::string& clip, const Ref<host::Object>& asset, const Delegate<void()>& play) {
  const Ref<host::AnimationClip> loaded = asset.As<host::AnimationClip>();
  if (!loaded) {
    host::LogError("animation loaded: " + clip + " but animation clip is null ......");
    return;
  }
  animation->Add(loaded, clip);
  if (_waitAni == clip) play();
}

// --- Speeds

void ActorEntity::setAniSpeed(const std::string& clip) {
  host::Animation::State* state = animation ? animation->Named(clip) : nullptr;
  if (!state) return;
  const float walk = _dfMoveSpeed == 0 ? 1 : _moveSpeed / _dfMoveSpeed;
  state->speed = GetMaxAniSpeed(clip == GetAniName(_moveAni) ? walk : _aniSpeed);
}

float ActorEntity::GetMaxAniSpeed(float speed) {
  return std::min(speed, maxAnimSpeed);
}

void ActorEntity::AnimationSpeed(float value) {
  if (value == _aniSpeed) return;
  _aniSpeed = value;
  for (size_t i = 0; i < mAttaches.size(); ++i) {
    if (const Ref<ActorEntity> actor = mAttaches[i].As<ActorEntity>()) actor->AnimationSpeed(value);
  }
}

void ActorEntity::MoveSpeed(float value) {
  if (value == 0) return host::LogError("移动速度不能为0！");
  if (value == _moveSpeed) return;
  _moveSpeed = value;
  if (IsMoving()) setAniSpeed(GetAniName(_moveAni));
}

void ActorEntity::PauseAnimation() {
  if (!mGameObject || !animation) return;
  for (const std::string& name : animation->Names()) {
    host::Animation::State* state = animation->Named(name);
    if (!state->enabled) continue;
    state->speed = 0;
    _playingStates.push_back(state);
  }
  for (const Ref<ActorEntity>& follower : Followers()) follower->PauseAnimation();
}

void ActorEntity::RestartAnimation() {
  for (host::Animation::State* state : std::exchange(_playingStates, {})) {
    if (animation) state->speed = _aniSpeed;
  }
  for (const Ref<ActorEntity>& follower : Followers()) follower->RestartAnimation();
}

// --- Blends

bool ActorEntity::PlayBlend(const std::string& name, float weight) {
  const std::string clip = ClipFor(name);
  if (clip.empty()) return false;
  host::Animation::State* state = animation->Named(clip);
  if (!state) {
    LoadAnim(clip);
    return false;
  }
  setAniSpeed(clip);
  const Ref<host::Node> blendPoint = _blendPoint.empty() ? nullptr : GetBindPoint(_blendPoint);
  if (!blendPoint) return true;
  ClearBlend(clip);
  state->mixed.emplace_back(blendPoint, true);
  _nblendPoint[clip] = blendPoint;
  state->weight = weight;
  state->wrap = Wrap::Once;
  state->blend = host::BlendMode::Blend;
  state->layer = blendLayer;
  animation->Play(clip, PlayMode::StopLayer);
  host::LogError("PlayBlend:" + clip + "_" + Name());
  return true;
}

void ActorEntity::ClearBlend(const std::string& name) {
  const std::string clip = ClipFor(name);
  host::Animation::State* state = clip.empty() ? nullptr : animation->Named(clip);
  if (!state) return;
  if (const auto blended = _nblendPoint.extract(clip)) std::erase(state->mixed, std::pair(blended.mapped(), true));
  state->layer = 0;
}

void ActorEntity::AddBlendedAnime(const std::string& name) {
  if (std::find(_gBendAnime.begin(), _gBendAnime.end(), name) == _gBendAnime.end()) _gBendAnime.push_back(name);
}

bool ActorEntity::CheckBlendAnim() const {
  return mGameObject && animation &&
         std::any_of(_gBendAnime.begin(), _gBendAnime.end(),
                     [this](const std::string& name) { return animation->Playing(GetAniName(name)); });
}

// --- Standing about

bool ActorEntity::IsPlayingIdleAnimation() const {
  return !IsMoving() && animation && animation->Playing(GetAniName(_idleAni));
}

bool ActorEntity::IsPlayingStandAnimation() const {
  return !IsMoving() && animation && animation->Playing(GetAniName(_standAni));
}

bool ActorEntity::IsPlayingIdleOrStandAnim() const {
  return IsPlayingIdleAnimation() && IsPlayingStandAnimation();
}

void ActorEntity::ToggleIdleAnimation(bool toIdle) {
  if (toIdle ? IsPlayingStandAnimation() : IsPlayingIdleAnimation()) {
    CrossFade(toIdle ? _idleAni : _standAni);
  }
}

// --- Being hit

bool ActorEntity::CanPlayHitAnim() const {
  return !IsMoving() && (!isPlayingHitAnim || host::Time().Real() - lastHitAnimTime > hitAnimIvl);
}

void ActorEntity::SetPlayHitAnim(bool v) {
  isPlayingHitAnim = v;
  if (v) lastHitAnimTime = host::Time().Real();
}

}  // namespace velmora
