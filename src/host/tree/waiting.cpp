/*
 * Runs what components have put off: calls due at a game time, and routines that go on piece by
 * piece. Such work may add, cancel or stop entries in the very list being walked, so these are
 * only marked as over and erased once a pass has ended. A routine is carried on by Resume when its
 * wait is over, and loses its work in Stop before Sweep takes it out.
 */
#include "host/tree/waiting.h"

#include <algorithm>
#include <utility>

#include "host/app/log.h"
#include "host/app/time.h"
#include "host/tree/node.h"

namespace velmora::host {

void DelayedCalls::Add(Component& owner, float seconds, float interval, Delegate<void()> call) {
  calls_.push_back({&owner, std::move(call), Time().Exact() + seconds, interval});
}

// Only marks the entry, since the cancelling may come from a call that Run is making.
void DelayedCalls::Cancel(const Component& owner, const Delegate<void()>& call) {
  for (Call& waiting : calls_) {
    if (waiting.owner.Get() == &owner && waiting.call == call) waiting.over = true;
  }
}

void DelayedCalls::Run() {
  const double now = Time().Exact();
  const size_t count = calls_.size();  // those that come in meanwhile wait for the next frame
  for (size_t i = 0; i < count; ++i) {
    Call& waiting = calls_[i];
    if (waiting.over || waiting.due > now || !waiting.owner) continue;
    // The entry is settled before its call runs, as `waiting` may dangle afterwards. Missed turns
    // are not made up for: due at 10 with interval 0.5 and run at 12, it is next due at 12, not
    // 10.5.
    if (waiting.interval < 0) {
      waiting.over = true;
    } else {
      waiting.due = std::max(waiting.due + waiting.interval, now);
    }
    const Delegate<void()> call = waiting.call;  // the list may move meanwhile
    Safely(call);
  }
  std::erase_if(calls_, [](const Call& waiting) { return waiting.over || !waiting.owner; });
}

RoutineId Routines::Start(Component& owner, Routine work) {
  Running& routine = all_.emplace_back(Running{++last_, &owner, std::move(work)});
  const RoutineId id = routine.id;
  Resume(routine);
  return id;
}

void Routines::Stop(RoutineId id) {
  for (Running& routine : all_) {
    if (routine.id == id) return Stop(routine);
  }
}

void Routines::StopAll(const Component& owner) {
  const size_t count = all_.size();
  for (size_t i = 0; i < count; ++i) {
    if (all_[i].owner == &owner) Stop(all_[i]);
  }
}

void Routines::DropStranded() {
  const size_t count = all_.size();
  for (size_t i = 0; i < count; ++i) {
    // `work` is asked first: an ended entry can stay listed after its owner is freed.
    if (all_[i].work && !all_[i].owner->CanRun()) Stop(all_[i]);
  }
}

void Routines::Run() {
  const size_t count = all_.size();
  for (size_t i = 0; i < count; ++i) {
    if (Ready(all_[i])) Resume(all_[i]);
  }
  Sweep();
}

void Routines::RunEndOfFrame() {
  const size_t count = all_.size();  // those that begin to wait here wait for the next frame
  for (size_t i = 0; i < count; ++i) {
    if (all_[i].work && all_[i].work->Waiting().kind == Routine::Wait::End) Resume(all_[i]);
  }
  Sweep();
}

bool Routines::Ready(const Running& routine) const {
  // One that was started or resumed in this frame waits for the next, whatever it waits for.
  if (!routine.work || routine.frame >= Time().Frame()) return false;
  const Routine::Wait& wait = routine.work->Waiting();
  switch (wait.kind) {
    case Routine::Wait::Frame:
      return true;
    case Routine::Wait::Time:
      return routine.due <= Time().Exact();
    case Routine::Wait::Request: {
      bool done = false;
      Safely([&] { done = wait.done(wait.request); });
      return done;
    }
    case Routine::Wait::End:
      return false;
  }
  return false;
}

void Routines::Resume(Running& routine) {
  if (!routine.owner->CanRun()) return;  // destroyed in this frame
  routine.resuming = true;
  Safely([&] { routine.work->Resume(); });
  routine.resuming = false;
  if (routine.stopped || routine.work->Ended()) return Stop(routine);
  routine.frame = Time().Frame();
  routine.due = Time().Exact() + routine.work->Waiting().seconds;
}

void Routines::Stop(Running& routine) {
  routine.stopped = true;
  // A routine that stops itself is still running here; Resume sees `stopped` afterwards and calls
  // again.
  if (routine.resuming) return;
  // Dropped last of all: its locals may come back here.
  const std::optional<Routine> dropped = std::exchange(routine.work, std::nullopt);
}

void Routines::Sweep() {
  std::erase_if(all_, [](const Running& routine) { return !routine.work; });
}

}  // namespace velmora::host
