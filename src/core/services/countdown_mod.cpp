#include "core/services/countdown_mod.h"

#include <algorithm>

#include "app/common/game_state.h"

namespace velmora {

namespace {

// Differences are taken in universal time: a change of summer time moves no countdown.
DateTime UtcNow() {
  return Clock::Main().Utc();
}

}  // namespace

void TimerFunc::ResetWithParam(CountdownAction fun, float tm, float delyT, Delegate<void(const Value&)> back,
                               Value param, bool again) {
  handler = std::move(fun);
  time = maxTime = tm;
  delyTime = delyT;
  backOff = std::move(back);
  parame = std::move(param);
  loop = again;
  canPause = true;
  isOver = false;
  startDateTime = lastUpdateTime = UtcNow();
  endDateTime = startDateTime + TimeSpan::OfSeconds(tm);
}

void TimerFunc::Reset() {
  time = maxTime;
  isOver = false;
  lastUpdateTime = UtcNow();
  endDateTime = lastUpdateTime + TimeSpan::OfSeconds(time);
}

CountdownMod::~CountdownMod() {
  if (instance_ == this) instance_ = nullptr;
}

void CountdownMod::SetCountdown(CountdownAction callBack, float time, float delyTime, bool loop, bool canPause,
                                bool opposite, Delegate<void(const Value&)> backOff, Value param) {
  if (time <= 0 && !opposite) return callBack({}, true);
  std::erase(removing_, callBack);
  if (TimerFunc* running = GetTimeaction(callBack)) {
    running->ResetWithParam(std::move(callBack), time, delyTime, std::move(backOff), std::move(param), loop);
    return;
  }
  const auto countdown =
      std::make_shared<TimerFunc>(std::move(callBack), time, delyTime, std::move(backOff), std::move(param));
  countdown->loop = loop;
  countdown->canPause = canPause;
  countdown->opposite = opposite;
  countdowns_.push_back(countdown);
  Enable(true);
}

void CountdownMod::Reset(CountdownAction callBack, CountdownAction old_CallBack, bool forceDelete, float time,
                         float delyTime, bool loop, bool canPause, bool opposite, Delegate<void(const Value&)> backOff,
                         Value param) {
  if (time <= 0) return old_CallBack({}, true);
  const bool isRunning = checkDuplicate(callBack);
  SetCountdown(callBack, time, delyTime, loop, canPause, opposite, std::move(backOff), std::move(param));
  if (!isRunning) {
    RemoveTimeaction(std::move(old_CallBack), forceDelete);
    return;
  }
  TimerFunc& countdown = *GetTimeaction(callBack);
  countdown.canPause = canPause;
  countdown.opposite = opposite;
  Enable(true);
}

bool CountdownMod::RemoveTimeaction(CountdownAction fun, bool forceDelete) {
  if (!forceDelete) {
    if (std::find(removing_.begin(), removing_.end(), fun) == removing_.end()) {
      removing_.push_back(std::move(fun));
    }
    return false;
  }
  const auto found =
      std::find_if(countdowns_.begin(), countdowns_.end(), [&fun](const auto& c) { return c->handler == fun; });
  if (found == countdowns_.end()) return false;
  countdowns_.erase(found);
  return true;
}

TimerFunc* CountdownMod::GetTimeaction(const CountdownAction& fun) const {
  const auto found =
      std::find_if(countdowns_.begin(), countdowns_.end(), [&fun](const auto& c) { return c->handler == fun; });
  return found == countdowns_.end() ? nullptr : found->get();
}

void CountdownMod::ClearAllCanPaused() {
  std::erase_if(countdowns_, [](const auto& countdown) { return countdown->canPause; });
}

void CountdownMod::Start() {
  instance_ = this;
  UITools::GetCountDownAction = Bind<&CountdownMod::SetCountdownOverLoad>(this);
  UITools::GetCountDownActionCallBack = Bind<&CountdownMod::RemoveTimeaction>(this);
}

bool CountdownMod::EnableInCurrentState() {
  return Game::GameState::CurrentState > Game::States::PRELOAD;
}

void CountdownMod::ChecekRemove() {
  for (const CountdownAction& fun : std::exchange(removing_, {})) RemoveTimeaction(fun, true);
}

void CountdownMod::DropThoseThatAreOver() {
  std::erase_if(countdowns_, [](const auto& countdown) { return countdown->isOver; });
}

void CountdownMod::Update() {
  ChecekRemove();
  DropThoseThatAreOver();
  // Callbacks may set, re-arm and remove countdowns, their own included: walk a copy, and ask who is still there.
  for (const std::shared_ptr<TimerFunc>& countdown : std::vector(countdowns_)) {
    const auto isHeld = [this, &countdown] {
      return std::find(countdowns_.begin(), countdowns_.end(), countdown) != countdowns_.end();
    };
    const DateTime now = UtcNow();
    if (!isHeld() || (now - countdown->lastUpdateTime).TotalSeconds() < countdown->delyTime) continue;

    // The countdown is settled before anybody is called: a call that fails isn't made again for the same moment.
    const DateTime end = countdown->endDateTime;
    countdown->lastUpdateTime = now;
    if (countdown->opposite) {
      countdown->handler(now + TimeSpan::OfSeconds(countdown->time) - countdown->startDateTime, false);
      continue;
    }
    if (end > now) {
      countdown->handler(end - now, false);
      continue;
    }
    // Both of this run, also when the first one arms the countdown again.
    const auto backOff = countdown->backOff;
    const Value param = countdown->parame;
    if (countdown->loop) countdown->Reset();
    countdown->isOver = !countdown->loop;
    countdown->handler(end - now, true);
    backOff(param);
  }
  DropThoseThatAreOver();
  if (countdowns_.empty() && removing_.empty()) Enable(false);
}

}  // namespace velmora
