#pragma once

#include <deque>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/value.h"
#include "host/curve.h"
#include "host/tree/component.h"

namespace velmora::host {

class AnimationClip final : public Object {
 public:
  static Ref<AnimationClip> Create(std::string name, float length, Wrap wrap = Wrap::Once);

  float length = 1;  // seconds
  Wrap wrap = Wrap::Once;

  static void Describe();
};

/// Which others an animation ends when it begins.
enum class PlayMode { StopLayer = 0, StopAll = 4 };
enum class QueueMode { AfterOthers = 0, Now = 2 };
enum class BlendMode { Blend = 0, Add = 1 };

/// Plays named clips by game time, between the updates and late updates of a frame, while it is running; disabled it
/// pauses, and switched off with its node it stops. Names without a clip do nothing.
class Animation : public Component {
 public:
  struct State {
    std::string name;
    Ref<AnimationClip> clip;
    bool enabled = false;  // it plays
    float speed = 1, time = 0, weight = 0;
    int layer = 0;
    Wrap wrap = Wrap::Once;  // `Loop` and `PingPong` go on until they are stopped
    BlendMode blend = BlendMode::Blend;
    std::vector<std::pair<Ref<Node>, bool>> mixed;  // the nodes that it moves, `true`: with all below; none: all
    float fadeTo = 0, fadeLeft = 0;                 // where the weight goes, in so many seconds; at 0 the state ends
  };

  bool playAtStart = true;  // the default clip, whenever it is switched on and plays nothing
  int culling = 0;          // only kept: when it goes on, 0 always, 1 while it is in view

  Ref<AnimationClip> Default() const { return default_; }
  void Default(Ref<AnimationClip> clip);
  /// Takes the place of a clip of that name.
  void Add(Ref<AnimationClip> clip, std::string name);
  int ClipCount() const;
  std::vector<Ref<AnimationClip>> Clips() const;
  /// Adds each under its own name.
  void Clips(const std::vector<Ref<AnimationClip>>& clips);
  /// The state stays where it is for as long as the component lives.
  State* Named(std::string_view name);
  /// In the order of adding.
  std::vector<std::string> Names() const;

  // Each without a name means the default clip.

  /// From the state's time on. False when there is no such clip.
  bool Play(std::string_view name = {}, PlayMode mode = PlayMode::StopLayer);
  /// It begins at once, and the others end after so many seconds.
  void CrossFade(std::string_view name, float seconds = 0.3f, PlayMode mode = PlayMode::StopLayer);
  // `AfterOthers`: as soon as nothing plays any more. `Play`, `CrossFade` and `Stop` forget what is queued on the
  // layers that they stop.
  void PlayQueued(std::string_view name, QueueMode queue = QueueMode::AfterOthers, PlayMode mode = PlayMode::StopLayer);
  void CrossFadeQueued(std::string_view name, float seconds = 0.3f, QueueMode queue = QueueMode::AfterOthers,
                       PlayMode mode = PlayMode::StopLayer);
  void Stop();
  bool Playing() const;
  bool Playing(std::string_view name) const;

  static inline bool recording = false;
  std::vector<std::string> orders;  // while `recording`: each one given, as "CrossFade run 0.3 StopLayer"

  void SwitchedOn() override;
  void SwitchedOff() override;
  static void Describe();

 private:
  struct Queued {
    State* state;
    float fade;  // seconds
    PlayMode mode;
  };

  void Animate() override;
  State* Find(std::string_view name);
  void Queue(std::string_view name, float fade, QueueMode queue, PlayMode mode);
  void Forget(const State& beginning, PlayMode mode);
  void Begin(State& state, float fade, PlayMode mode);
  void EndAll();

  Ref<AnimationClip> default_;
  std::deque<State> states_;
  std::deque<Queued> queue_;
};

/// The named values that drive a state machine. There is none here, so they are only kept.
class Animator : public Component {
 public:
  void Set(std::string name, Value value) { values.insert_or_assign(std::move(name), std::move(value)); }
  std::map<std::string, Value> values;

  static void Describe();
};

}  // namespace velmora::host
