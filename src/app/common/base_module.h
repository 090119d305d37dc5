#pragma once

#include "core/module.h"
#include "host/app/log.h"

namespace velmora::Game {

/// The base of every game module: enabled only in the game states that it wants.
class BaseModule : public Utils::AbstractModule {
 public:
  using AbstractModule::Enable;
  /// True takes effect only when `EnableInCurrentState` agrees.
  void Enable(bool value) override { AbstractModule::Enable(value && EnableInCurrentState()); }
  /// The game state has changed.
  virtual void OnStateChange() { Enable(true); }
  /// What it makes of that costs no other module the change.
  void HearStateChange() {
    host::Safely([this] { OnStateChange(); });
  }
  virtual bool EnableInCurrentState() { return true; }
  void NoticeStateChange() { _stateChange = true; }

 protected:
  bool _stateChange = false;  // for the scripts
};

}  // namespace velmora::Game
