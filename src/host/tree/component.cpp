/*
 * Works out which hooks of its life a component is due and runs them, and hands its routines and
 * delayed calls to the world with the component as their owner. `Settle` compares what the
 * component should be with `on_` and closes the gap.
 */
#include "host/tree/component.h"

#include <utility>

#include "host/app/log.h"
#include "host/tree/world.h"

namespace velmora::host {

const std::string& Component::Name() const {
  return node_->Name();
}

void Component::Name(std::string name) {
  node_->Name(std::move(name));
}

void Component::Enabled(bool on) {
  enabled_ = on;
  Settle();
}

bool Component::Running() const {
  return enabled_ && CanRun();
}

RoutineId Component::Run(Routine work) {
  if (CanRun()) {
    ranRoutines_ = true;
    return TheWorld().routines.Start(*this, std::move(work));
  }
  LogError("A routine cannot start on the inactive node " + Name());
  return 0;
}

void Component::Stop(RoutineId work) {
  TheWorld().routines.Stop(work);
}

void Component::StopAll() {
  TheWorld().routines.StopAll(*this);
}

void Component::After(float seconds, Delegate<void()> call) {
  TheWorld().calls.Add(*this, seconds, -1, std::move(call));
}

void Component::Every(float first, float interval, Delegate<void()> call) {
  TheWorld().calls.Add(*this, first, interval, std::move(call));
}

void Component::Cancel(const Delegate<void()>& call) {
  TheWorld().calls.Cancel(*this, call);
}

void Component::WatchView() {
  TheWorld().watchers.push_back({this});
}

bool Component::CanRun() const {
  return !gone_ && node_ && node_->ActiveInTree();
}

void Component::Settle() {
  // The flag is set before the hook, so a `Settle` from inside `Created` doesn't run it again.
  if (CanRun() && !std::exchange(created_, true)) Safely([&] { Created(); });  // who may switch it, or destroy it
  // Asks anew, because `Created` may have changed the answer.
  if (gone_ || Running() == on_) return;
  if (on_) {
    // Set before the hook: if `SwitchedOff` switches the component on again, the nested `Settle`
    // sees that it is off and runs `SwitchedOn`.
    on_ = false;
    Safely([&] { SwitchedOff(); });
    return;
  }
  on_ = true;
  if (!started_) TheWorld().AwaitStart(*this);
  Safely([&] { SwitchedOn(); });
}

}  // namespace velmora::host
