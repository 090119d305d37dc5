#pragma once

#include <memory>

#include "base/clock.h"
#include "base/delegate.h"
#include "base/value.h"
#include "host/ui/pointers.h"
#include "ui/frames/alarm.h"

namespace velmora::Game::UI {

class DragEventTriggerListener;

/// Turns the pointer events of one UI object into callbacks: clicks that wait for a second one, presses that repeat,
/// presses that are held for a time, and items that are dropped on the object. Widgets register here.
class EventTriggerListener : public host::Component, public host::PointerReceiver {
 public:
  // `go` is the listener's object.
  using VoidDelegate = Delegate<void(Ref<host::Node> go)>;
  using BoolDelegate = Delegate<void(Ref<host::Node> go, bool state)>;
  using FloatDelegate = Delegate<void(Ref<host::Node> go, float delta)>;
  using PointerEventDelegate = Delegate<void(Ref<host::Node> go, host::PointerEvent& eventData)>;
  using ObjectDelegate = Delegate<void(Ref<host::Node> go, Ref<host::Node> obj)>;
  using KeyCodeDelegate = Delegate<void(Ref<host::Node> go, int key)>;
  // `item` is what is being dragged.
  using ObjectGameObjectDelegate = Delegate<void(const Value& item, Ref<host::Node> target)>;
  using ObjectGameObjectBoolDelegate = Delegate<void(const Value& item, Ref<host::Node> target, bool success)>;
  using ObjectVoidDelegate = Delegate<void(const Value& item)>;

  /// The object's listener, added when missing.
  static EventTriggerListener& Get(Ref<host::Node> object);

  /// With `onDoubleClick` set, a single click is reported only when no second one has followed for 0.3 s.
  VoidDelegate onClick, onDoubleClick;
  VoidDelegate onDown, onEnter, onExit, onUp, onSelect, onUpdateSelect;
  /// At the press, half a second later, and then ever faster until the release.
  VoidDelegate onLongPress;
  /// True when the pointer was held for a second, false when it went up before.
  BoolDelegate onLongPressTime;
  ObjectVoidDelegate onDropEnter, onDropExit, onDrop;
  /// First at every click on any object.
  static inline VoidDelegate GlobalClickCallback;

  Ref<host::Node> go;  // what the callbacks get
  Value parameter;     // the widget that wraps the object
  /// The last touch on the object. It lives on: its position is where the finger was last.
  std::shared_ptr<host::PointerEvent> PointerEventData;

  void OnPointerClick(host::PointerEvent& eventData) override;
  void OnPointerDown(host::PointerEvent& eventData) override;
  void OnPointerUp(host::PointerEvent& eventData) override;
  void OnPointerEnter(host::PointerEvent& eventData) override;
  void OnPointerExit(host::PointerEvent& eventData) override;
  // Only when somebody calls them.
  void OnSelect();
  void OnUpdateSelected();

  /// Starts or stops the repeats of a long press. None start on a button that is not interactable.
  void OnLongPress(bool start);
  /// The same for the one second; a stop before its end is reported with `cancel`.
  void OnLongPressTimeFuc(bool start, bool cancel);

  /// Set while the object can be dragged to be dropped: then a press that is held starts that.
  Ref<DragEventTriggerListener> dragEventListener;
  float longTimeToDrag = 1.5f;  // seconds
  bool isClicking = false;      // the pointer is down, and that time not over
  /// It went up before: no drag begins.
  void HandleClickIngOut();

  static inline float LongPressEndTime = 1;  // the "held for a time", in seconds
  static inline float LongPressDelay = 0.5f;
  static inline bool LongPressSpeed = true;  // repeats come faster and faster

  /// Ends whatever the finger had begun.
  void SwitchedOff() override;
  static void Describe();

 private:
  void Remember(host::PointerEvent& eventData);
  bool IsInteractable() const;
  void OnSingleClick();
  void RepeatLongPress(TimeSpan left, bool finished);
  void LongPressTimeOver(TimeSpan left, bool finished);
  void stratDragToDrop();

  const float longPressTime_ = 9999999;
  bool isPressed_ = false;  // the pointer is down, and neither released nor clicked
  bool awaitsSecondClick_ = false;
  const float doubleClickInterval_ = 0.3f;
  Alarm hold_;
};

}  // namespace velmora::Game::UI
