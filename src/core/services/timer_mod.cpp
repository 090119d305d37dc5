#include "core/services/timer_mod.h"

#include <algorithm>

#include "engine/root/root_core.h"
#include "ui/frames/ui_tools.h"

namespace velmora {

namespace {

auto Find(std::vector<std::shared_ptr<TimeFunc>>& timers, const Delegate<void()>& fun) {
  return std::find_if(timers.begin(), timers.end(), [&fun](const auto& timer) { return timer->handler == fun; });
}

}  // namespace

const std::shared_ptr<TimerMod>& TimerMod::Instance() {
  static const auto inst = std::make_shared<TimerMod>();
  return inst;
}

void TimerMod::SetTimeout(Delegate<void()> fun, float time, bool loop, bool canPause) {
  if (time <= 0) return fun();
  if (HasAction(fun)) return;
  const auto timer = std::make_shared<TimeFunc>(std::move(fun), time);
  timer->loop = loop;
  timer->canPause = canPause;
  (isUpdating_ ? adding_ : timers_).push_back(timer);
  Instance()->Enable(true);
}

void TimerMod::SetTimeInterval(Delegate<void()> fun, float interval, bool canPause) {
  if (interval > 0) SetTimeout(std::move(fun), interval, true, canPause);
}

void TimerMod::RemoveTimeaction(const Delegate<void()>& fun) {
  if (const auto active = Find(timers_, fun); active != timers_.end()) {
    if (isUpdating_) {
      removing_.push_back(*active);
    } else {
      timers_.erase(active);
    }
  } else if (const auto fresh = Find(adding_, fun); fresh != adding_.end()) {
    adding_.erase(fresh);
  }
}

TimeFunc* TimerMod::GetTimeaction(const Delegate<void()>& fun) {
  const auto found = Find(timers_, fun);
  return found == timers_.end() ? nullptr : found->get();
}

void TimerMod::ClearAllCanPaused() {
  std::erase_if(timers_, [](const auto& timer) { return timer->canPause; });
}

std::string TimerMod::GetDoubleTimer(int time) {
  return (time <= 9 ? "0" : "") + std::to_string(time);
}

void TimerMod::Start() {
  UITools::SetTimeout = Bind<&TimerMod::SetTimeout>();
  UITools::RemoveTimeaction = Bind<&TimerMod::RemoveTimeaction>();
}

void TimerMod::Dispose() {
  // Out of the lists first: what goes with an action may ask for its timers.
  for (auto* timers : {&timers_, &adding_, &removing_}) std::exchange(*timers, {});
}

void TimerMod::Update() {
  const float delta = RootCore::RealTime() ? RootCore::RealTime()->DeltaTime() : 0;
  isUpdating_ = true;
  // Actions only append elsewhere; `ClearAllCanPaused` may shorten the list under the walk.
  for (size_t index = 0; index < timers_.size(); ++index) {
    const std::shared_ptr<TimeFunc> timer = timers_[index];
    if (timer->canPause && Pause) continue;
    timer->time -= delta;
    if (timer->time > 0) continue;
    if (timer->loop) {
      timer->Reset();
    } else {
      timers_.erase(timers_.begin() + static_cast<std::ptrdiff_t>(index--));
    }
    try {
      timer->handler();
    } catch (...) {
      // The others go on; whoever wants to know of a failure logs it.
    }
  }
  isUpdating_ = false;
  for (const auto& gone : std::exchange(removing_, {})) std::erase(timers_, gone);
  timers_.insert(timers_.end(), adding_.begin(), adding_.end());
  adding_.clear();
  if (timers_.empty()) Enable(false);
}

}  // namespace velmora
