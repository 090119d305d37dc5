#include "ui/frames/alarm.h"

#include <utility>

#include "core/services/timer_mod.h"

namespace velmora::Game::UI {

void Alarm::Start(const Delegate<void()>& call, float seconds, bool loop, bool canPause) {
  Cancel();
  const int setting = lastSetting_;
  action_ = While(this, [this, call, setting] {
    if (setting == lastSetting_) call();
  });
  TimerMod::SetTimeout(action_, seconds, loop, canPause);
}

void Alarm::Cancel() {
  ++lastSetting_;
  if (const Delegate<void()> action = std::exchange(action_, {})) TimerMod::RemoveTimeaction(action);
}

}  // namespace velmora::Game::UI
