#pragma once

#include <memory>
#include <vector>

#include "app/common/base_module.h"
#include "base/value.h"
#include "ui/frames/ui_tools.h"

namespace velmora {

/// One countdown; its callback is its key.
struct TimerFunc {
  TimerFunc(CountdownAction fun, float tm, float delyT, Delegate<void(const Value&)> back, Value param) {
    ResetWithParam(std::move(fun), tm, delyT, std::move(back), std::move(param), false);
  }

  CountdownAction handler;
  float time = 0;     // of a count-up: where it starts
  float maxTime = 0;  // restored when it starts again
  bool loop = false;
  bool canPause = true;  // `ClearAllCanPaused` takes it away
  bool opposite = false;
  bool isOver = false;  // its last call has been made, or has failed: it goes, unless that call has armed it again
  DateTime startDateTime, endDateTime, lastUpdateTime;
  float delyTime = 1;  // between two ticks, at least
  Delegate<void(const Value&)> backOff;
  Value parame;

  void ResetWithParam(CountdownAction fun, float tm, float delyT, Delegate<void(const Value&)> back, Value param,
                      bool again);
  /// A new full length from now on.
  void Reset();
  void ResetDely(float delyT) { delyTime = delyT; }
};

/// Tells callbacks how much time is left until a moment of the device's clock: the time in the background counts. On
/// from the login on, while countdowns run. Main thread only.
class CountdownMod : public Game::BaseModule {
 public:
  static CountdownMod* Instance() { return instance_; }
  ~CountdownMod() override;

  /// Ticks at most once a frame and every `delyTime` seconds, and once more when the time is over; then it calls
  /// `backOff(param)`. `opposite` counts up and never ends. A countdown that the callback has already is armed anew.
  void SetCountdown(CountdownAction callBack, float time = 0, float delyTime = 1, bool loop = false,
                    bool canPause = true, bool opposite = false, Delegate<void(const Value&)> backOff = {},
                    Value param = {});
  void SetCountdownOverLoad(CountdownAction callBack, float time = 0, float delyTime = 1) {
    SetCountdown(std::move(callBack), time, delyTime);
  }
  /// Puts a countdown of `callBack` in the place of that of `old_CallBack`.
  void Reset(CountdownAction callBack, CountdownAction old_CallBack, bool forceDelete = false, float time = 0,
             float delyTime = 1, bool loop = false, bool canPause = true, bool opposite = false,
             Delegate<void(const Value&)> backOff = {}, Value param = {});
  /// Goes at the start of the next update; at once with `forceDelete`, and then true when there was one.
  bool RemoveTimeaction(CountdownAction fun, bool forceDelete = false);
  bool checkDuplicate(const CountdownAction& fun) const { return GetTimeaction(fun) != nullptr; }
  TimerFunc* GetTimeaction(const CountdownAction& fun) const;
  void ClearAllCanPaused();
  const std::vector<std::shared_ptr<TimerFunc>>& Functions() const { return countdowns_; }

  void Start() override;
  void Update() override;
  bool EnableInCurrentState() override;

  /// Kept for callers; countdowns don't ask it.
  static inline bool Pause = false;

 private:
  void ChecekRemove();
  void DropThoseThatAreOver();

  static inline CountdownMod* instance_ = nullptr;
  std::vector<std::shared_ptr<TimerFunc>> countdowns_;
  std::vector<CountdownAction> removing_;
};

}  // namespace velmora
