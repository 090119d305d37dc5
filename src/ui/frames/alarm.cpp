#include "ui/frames/alarm.h"

#include <utility>

#include "core/services/timer_mod.h"

namespace velmora::Game::UI {

void Alarm::Start(const Delegate<void()>& call, float seconds, bool loop, bool canPause) {
  Cancel();
  const int setting = settings_;
  action_ = While(this, [this, call, setting] {
    if (setting == settings_) call();
  });
  TimerMod::SetTimeout(action_, seconds, loop, canPause);
}

void Alarm::Cancel() {
  ++settings_;
  if (const Delegate<void()> action = std::exchange(action_, {})) TimerMod::RemoveTimeaction(action);
}

}  // namespace velmora::Game::UI
