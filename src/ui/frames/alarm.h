#pragma once

#include "base/delegate.h"

namespace velmora::Game::UI {

/// One delayed call that can be set, cancelled and set anew at any moment, from inside a timer too: each setting is a
/// timer of its own, and what is cancelled never comes. It ends with its owner.
class Alarm : public Tracked {
 public:
  Alarm() = default;
  Alarm(const Alarm&) = delete;
  ~Alarm() override { Cancel(); }

  /// Takes the place of a call that waits. Without a delay it comes at once. `canPause`: it stands still while the
  /// timers pause.
  void Set(const Delegate<void()>& call, float seconds, bool canPause) { Start(call, seconds, false, canPause); }
  void Repeat(const Delegate<void()>& call, float seconds, bool canPause) { Start(call, seconds, true, canPause); }
  void Cancel();
  /// It was set, and not cancelled since.
  bool IsSet() const { return static_cast<bool>(action_); }

 private:
  void Start(const Delegate<void()>& call, float seconds, bool loop, bool canPause);

  Delegate<void()> action_;
  int lastSetting_ = 0;
};

}  // namespace velmora::Game::UI
