#include "host/motion/animation.h"

#include <algorithm>
#include <cmath>

#include "base/describe.h"
#include "base/text/format.h"
#include "host/app/time.h"
#include "host/tree/node.h"

namespace velmora::host {

namespace {

void End(Animation::State& state) {
  state.enabled = false;
  state.time = state.weight = state.fadeTo = state.fadeLeft = 0;
}

bool Stops(PlayMode mode, const Animation::State& beginning, const Animation::State& other) {
  return mode == PlayMode::StopAll || other.layer == beginning.layer;
}

void Fade(Animation::State& state, float goal, float seconds) {
  state.fadeTo = goal;
  state.fadeLeft = seconds;
}

void Advance(Animation::State& state, float seconds) {
  if (state.fadeLeft > 0) {
    const float step = std::min(seconds, state.fadeLeft);
    state.weight += (state.fadeTo - state.weight) * step / state.fadeLeft;
    state.fadeLeft -= step;
    if (state.fadeLeft == 0 && state.fadeTo == 0) return End(state);
  }
  if (!state.clip) return End(state);

  const float length = state.clip->length;
  state.time += seconds * state.speed;
  if (state.wrap == Wrap::Loop || state.wrap == Wrap::PingPong) {
    const float period = state.wrap == Wrap::Loop ? length : 2 * length;
    state.time = period > 0 ? state.time - period * std::floor(state.time / period) : 0;
  } else if (state.time >= length || state.time < 0) {
    End(state);
  }
}

}  // namespace

Ref<AnimationClip> AnimationClip::Create(std::string name, float length, Wrap wrap) {
  auto clip = std::make_shared<AnimationClip>();
  clip->Name(std::move(name));
  clip->length = length;
  clip->wrap = wrap;
  return Held(clip);
}

void AnimationClip::Describe() {
  velmora::Describe<AnimationClip>("AnimationClip")
      .Field("Length", &AnimationClip::length)
      .Field("Wrap", &AnimationClip::wrap);
}

void Animation::Default(Ref<AnimationClip> clip) {
  default_ = clip;
  if (clip) Add(clip, clip->Name());
}

void Animation::Add(Ref<AnimationClip> clip, std::string name) {
  if (!clip) return;
  State* state = Named(name);
  if (!state) state = &states_.emplace_back(State{std::move(name)});
  state->clip = clip;
  state->wrap = clip->wrap;
}

int Animation::ClipCount() const {
  return static_cast<int>(states_.size());
}

std::vector<Ref<AnimationClip>> Animation::Clips() const {
  std::vector<Ref<AnimationClip>> clips;
  for (const State& state : states_) clips.push_back(state.clip);
  return clips;
}

void Animation::Clips(const std::vector<Ref<AnimationClip>>& clips) {
  for (const Ref<AnimationClip>& clip : clips) {
    if (clip) Add(clip, clip->Name());
  }
}

Animation::State* Animation::Named(std::string_view name) {
  const auto found =
      std::find_if(states_.begin(), states_.end(), [&](const State& state) { return state.name == name; });
  return found == states_.end() ? nullptr : &*found;
}

std::vector<std::string> Animation::Names() const {
  std::vector<std::string> names;
  for (const State& state : states_) names.push_back(state.name);
  return names;
}

Animation::State* Animation::Find(std::string_view name) {
  if (!name.empty()) return Named(name);
  return default_ ? Named(default_->Name()) : nullptr;
}

bool Animation::Play(std::string_view name, PlayMode mode) {
  if (recording) orders.push_back(Format("Play {0}, {1}", name, static_cast<int>(mode)));
  State* state = Find(name);
  if (!state) return false;
  Forget(*state, mode);
  Begin(*state, 0, mode);
  return true;
}

void Animation::CrossFade(std::string_view name, float seconds, PlayMode mode) {
  if (recording) orders.push_back(Format("CrossFade {0}, {1}, {2}", name, seconds, static_cast<int>(mode)));
  State* state = Find(name);
  if (!state) return;
  Forget(*state, mode);
  Begin(*state, seconds, mode);
}

void Animation::PlayQueued(std::string_view name, QueueMode queue, PlayMode mode) {
  if (recording) {
    orders.push_back(Format("PlayQueued {0}, {1}, {2}", name, static_cast<int>(queue), static_cast<int>(mode)));
  }
  Queue(name, 0, queue, mode);
}

void Animation::CrossFadeQueued(std::string_view name, float seconds, QueueMode queue, PlayMode mode) {
  if (recording) {
    orders.push_back(
        Format("CrossFadeQueued {0}, {1}, {2}, {3}", name, seconds, static_cast<int>(queue), static_cast<int>(mode)));
  }
  Queue(name, seconds, queue, mode);
}

void Animation::Stop() {
  if (recording) orders.push_back("Stop");
  EndAll();
}

bool Animation::Playing() const {
  return std::any_of(states_.begin(), states_.end(), [](const State& state) { return state.enabled; });
}

bool Animation::Playing(std::string_view name) const {
  return std::any_of(states_.begin(), states_.end(),
                     [&](const State& state) { return state.enabled && state.name == name; });
}

void Animation::SwitchedOn() {
  State* first = Find({});
  if (playAtStart && first && !Playing()) Begin(*first, 0, PlayMode::StopLayer);
}

void Animation::SwitchedOff() {
  if (!Self().ActiveInTree()) EndAll();  // only disabled, it goes on later
}

void Animation::Animate() {
  for (State& state : states_) {
    if (state.enabled) Advance(state, Time().Delta());
  }
  if (queue_.empty() || Playing()) return;
  const Queued next = queue_.front();
  queue_.pop_front();
  Begin(*next.state, next.fade, next.mode);
}

void Animation::Queue(std::string_view name, float fade, QueueMode queue, PlayMode mode) {
  State* state = Find(name);
  if (!state) return;
  if (queue == QueueMode::Now) {
    Begin(*state, fade, mode);
  } else {
    queue_.push_back({state, fade, mode});
  }
}

void Animation::Forget(const State& beginning, PlayMode mode) {
  std::erase_if(queue_, [&](const Queued& queued) { return Stops(mode, beginning, *queued.state); });
}

void Animation::Begin(State& state, float fade, PlayMode mode) {
  for (State& other : states_) {
    if (&other == &state || !other.enabled || !Stops(mode, state, other)) continue;
    if (fade > 0) {
      Fade(other, 0, fade);
    } else {
      End(other);
    }
  }

  state.enabled = true;
  if (fade > 0) {
    Fade(state, 1, fade);
  } else {
    if (state.weight == 0 || state.fadeLeft > 0) state.weight = 1;  // else it was given one
    state.fadeLeft = 0;
  }
}

void Animation::EndAll() {
  for (State& state : states_) End(state);
  queue_.clear();
}

void Animation::Describe() {
  velmora::Describe<Animation>("Animation")
      .Base<Component>()
      .Property<std::vector<Ref<AnimationClip>>>("Clips", &Animation::Clips, &Animation::Clips)
      .Property<Ref<AnimationClip>>("Default", &Animation::Default, &Animation::Default)
      .Field("PlayAtStart", &Animation::playAtStart)
      .Field("Culling", &Animation::culling);
}

void Animator::Describe() {
  velmora::Describe<Animator>("Animator").Base<Component>();
}

}  // namespace velmora::host
