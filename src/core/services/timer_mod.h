#pragma once

#include <memory>
#include <string>
#include <vector>

#include "app/common/base_module.h"

namespace velmora {

/// One delayed or repeating action; the action is its key.
struct TimeFunc {
  TimeFunc(Delegate<void()> fun, float delay) : handler(std::move(fun)), time(delay), maxTime(delay) {}

  Delegate<void()> handler;
  float time;     // left until it fires
  float maxTime;  // restored at every repeat
  bool loop = false;
  bool canPause = true;

  void Reset() { time = maxTime; }
};

/// Runs actions after so many seconds of real time. It is on only while timers run. Main thread only.
class TimerMod : public Game::BaseModule {
 public:
  static const std::shared_ptr<TimerMod>& Instance();

  /// Runs `fun` once after `time` seconds, or every `time` seconds; at once when there is nothing to wait for. A timer
  /// that `fun` has already stays as it is.
  static void SetTimeout(Delegate<void()> fun, float time, bool loop = false, bool canPause = true);
  /// Every `interval` seconds; never without one.
  static void SetTimeInterval(Delegate<void()> fun, float interval, bool canPause = true);
  /// Inside a timer's action it takes effect when all actions of the frame have run; setting the same action again
  /// until then does nothing. To cancel and schedule anew, use an action of its own each time.
  static void RemoveTimeaction(const Delegate<void()>& fun);
  static bool HasAction(const Delegate<void()>& fun) { return GetTimeaction(fun) != nullptr; }
  static bool checkDuplicate(const Delegate<void()>& fun) { return HasAction(fun); }
  static TimeFunc* GetTimeaction(const Delegate<void()>& fun);
  static void ClearAllCanPaused();
  /// 7 as "07".
  static std::string GetDoubleTimer(int time);
  static const std::vector<std::shared_ptr<TimeFunc>>& Functions() { return timers_; }

  void Start() override;
  void Update() override;
  /// Forgets all timers.
  void Dispose() override;
  /// The timers alone decide whether it is on.
  void OnStateChange() override {}

  /// Holds every timer that can be paused.
  static inline bool Pause = false;

 private:
  using Timers = std::vector<std::shared_ptr<TimeFunc>>;

  static inline Timers timers_, adding_, removing_;
  static inline bool isUpdating_ = false;
};

}  // namespace velmora
