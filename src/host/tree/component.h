#pragma once

#include <memory>
#include <string>

#include "base/delegate.h"
#include "host/routine.h"
#include "host/tree/object.h"

// Which timer?
//   wait in the middle of a function                    `co_await Seconds{...}` in a `Routine`
//   call later, as long as my component lives           `Component::After`, `Every`
//   set, cancel and set anew, also from inside the call `Alarm` (ui/frames/alarm.h)
//   for scripts: a timer that is known by its action    `TimerMod`, from the interface through `UITools::SetTimeout`
//   show the time left until a moment                   `CountdownMod`
//   call once in the next frame                         `Events::Common::NextFrameExecute`
namespace velmora::host {

class Camera;
class Node;

/// A part of a node that does something. Classes override the hooks that they need; the others cost nothing.
/// What a hook throws goes to the log; the frame, and the code that caused the hook, go on.
class Component : public Object {
 public:
  /// The node that carries it; also inside `Removed`.
  Node& Self() const { return *node_; }
  const std::string& Name() const override;
  void Name(std::string name) override;

  /// Off: `Created`, but no `Start` and no updates. Routines and delayed calls go on.
  bool Enabled() const { return enabled_; }
  void Enabled(bool on);
  /// Enabled, and its node active in a running tree.
  bool Running() const;

  /// Works up to the first wait at once. The routine ends when the node is switched off or the component destroyed;
  /// on a node that is switched off already it doesn't start.
  RoutineId Run(Routine work);
  void Stop(RoutineId work);
  void StopAll();

  /// Calls that wait for game time, until the component is destroyed. A repeated one comes at most once a frame.
  void After(float seconds, Delegate<void()> call);
  void Every(float first, float interval, Delegate<void()> call);
  void Cancel(const Delegate<void()>& call);

  // Hooks, in the order of a life. The first three run inside the call that causes them.

  /// Once, when its node is first active, also while the component is off.
  virtual void Created() {}
  virtual void SwitchedOn() {}
  virtual void SwitchedOff() {}
  /// Once, before the first `Update`, in a frame that finds it still on.
  virtual void Start() {}
  /// The last one, for everything that was `Created`. References to the component read as none by now.
  virtual void Removed() {}

  virtual void AppPaused(bool) {}
  virtual void AppFocused(bool) {}
  virtual void AppQuit() {}

  /// The camera on its own node is about to draw.
  virtual void BeforeView(Camera&) {}
  // After `WatchView`: the node's renderer is about to be drawn, came into view of any camera, left them all.
  virtual void BeforeDraw(Camera&) {}
  virtual void Seen() {}
  virtual void Unseen() {}

  // While it is on, on nodes with a UI rectangle. `before`: the node still hangs on its old parent.
  virtual void RectChanged() {}
  virtual void ParentChanged(bool) {}

 protected:
  Component() = default;
  /// In `Created`: asks for `BeforeDraw`, `Seen` and `Unseen`.
  void WatchView();

 private:
  // Every frame, by order of `Start`. Private, so that no override calls them: they take a component that has no
  // override off the frame's lists.
  virtual void Update() { updates_ = false; }
  /// After all updates, routines and calls: for animations, sounds and videos.
  virtual void Animate() { animates_ = false; }
  virtual void LateUpdate() { updatesLate_ = false; }

  friend class Node;
  friend class Routines;
  friend class UIRect;
  friend class World;

  /// Whether its routines may go on.
  bool CanRun() const;
  /// Runs the hooks that lead from what it was to what it should be.
  void Settle();

  bool enabled_ = true;
  bool created_ = false, on_ = false, awaitsStart_ = false, started_ = false;
  bool updates_ = true, animates_ = true, updatesLate_ = true, ranRoutines_ = false;
  Node* node_ = nullptr;
  std::shared_ptr<Tracked> (*make_)() = nullptr;  // another one of its class
};

}  // namespace velmora::host
