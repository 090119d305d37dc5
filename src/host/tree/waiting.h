#pragma once

#include <cstdint>
#include <deque>
#include <optional>
#include <vector>

#include "base/delegate.h"
#include "host/routine.h"

// What components leave for later. The host's own: the client calls Component.
namespace velmora::host {

class Component;

/// Calls that wait for game time, run by age.
class DelayedCalls {
 public:
  /// An `interval` below 0: once.
  void Add(Component& owner, float seconds, float interval, Delegate<void()> call);
  void Cancel(const Component& owner, const Delegate<void()>& call);
  void Run();

 private:
  struct Call {
    Ref<Component> owner;
    Delegate<void()> call;
    double due;
    float interval;
    bool over = false;
  };
  std::vector<Call> calls_;
};

/// The routines of all components, run by age.
class Routines {
 public:
  RoutineId Start(Component& owner, Routine work);
  void Stop(RoutineId id);
  void StopAll(const Component& owner);
  /// Ends those whose node was switched off or destroyed.
  void DropStranded();

  void Run();
  void RunEndOfFrame();

 private:
  struct Running {
    RoutineId id;
    Component* owner;
    std::optional<Routine> work;  // none: over
    bool resuming = false;        // its locals cannot be dropped yet
    bool stopped = false;
    uint64_t frame = 0;  // in which it began to wait
    double due = 0;
  };

  void Resume(Running& routine);
  void Stop(Running& routine);
  bool Ready(const Running& routine) const;
  void Sweep();

  std::deque<Running> all_;  // its elements stay in place while new ones come
  RoutineId last_ = 0;
};

}  // namespace velmora::host
