#include "ui/widgets/event_trigger_listener.h"

#include <utility>

#include "base/describe.h"
#include "host/app/log.h"
#include "host/ui/controls.h"
#include "ui/frames/ui_tools.h"
#include "ui/widgets/drag_event_trigger_listener.h"

namespace velmora::Game::UI {

EventTriggerListener& EventTriggerListener::Get(Ref<host::Node> object) {
  EventTriggerListener& listener = *UITools::AddMissingComponent<EventTriggerListener>(object);
  listener.go = std::move(object);
  return listener;
}

void EventTriggerListener::Remember(host::PointerEvent& eventData) {
  PointerEventData = eventData.weak_from_this().lock();
}

void EventTriggerListener::OnPointerClick(host::PointerEvent& eventData) {
  Remember(eventData);
  host::Safely(GlobalClickCallback, go);
  if (dragEventListener && dragEventListener->isDragingToDrop) return dragEventListener->EndDrop(eventData);

  isPressed_ = false;
  if (!onDoubleClick) {
    onClick(go);
  } else if (std::exchange(awaitsSecondClick_, !awaitsSecondClick_)) {
    Cancel(Bind<&EventTriggerListener::OnSingleClick>(this));
    onDoubleClick(go);
  } else {
    After(doubleClickInterval_, Bind<&EventTriggerListener::OnSingleClick>(this));
  }
}

void EventTriggerListener::OnSingleClick() {
  awaitsSecondClick_ = false;
  onClick(go);
}

void EventTriggerListener::OnPointerDown(host::PointerEvent& eventData) {
  Remember(eventData);
  if (dragEventListener && !isClicking) {
    isClicking = true;
    hold_.Set(Bind<&EventTriggerListener::stratDragToDrop>(this), longTimeToDrag, false);
    return;
  }
  isPressed_ = true;
  host::Safely(onDown, go);
  if (!Running()) return;  // it was the last touch
  if (onLongPress) OnLongPress(true);
  if (onLongPressTime) OnLongPressTimeFuc(true, true);
}

void EventTriggerListener::OnPointerUp(host::PointerEvent& eventData) {
  Remember(eventData);
  if (dragEventListener && isClicking) return HandleClickIngOut();
  isPressed_ = false;
  host::Safely(onUp, go);
  if (onLongPress) OnLongPress(false);
  if (onLongPressTime) OnLongPressTimeFuc(false, true);

  // The end of a drag drops an item, or else the click. When another node gets that, the item is dropped now.
  if (!dragEventListener || !dragEventListener->isDragingToDrop) return;
  const Ref<host::Node> under = eventData.under;
  const bool clicks = under && under->GetAbove<host::PointerReceiver>() == Self().Get<host::PointerReceiver>();
  if (eventData.dragging ? eventData.dragged != &Self() : !clicks) dragEventListener->EndDrop(eventData);
}

void EventTriggerListener::OnPointerEnter(host::PointerEvent& eventData) {
  Remember(eventData);
  const Value item = DragEventTriggerListener::PointDragObject;
  if (onDropEnter && !item.IsNone()) return onDropEnter(item);
  onEnter(go);
}

void EventTriggerListener::OnPointerExit(host::PointerEvent& eventData) {
  Remember(eventData);
  const Value item = DragEventTriggerListener::PointDragObject;
  if (onDropExit && !item.IsNone()) return onDropExit(item);
  host::Safely(onExit, go);
  if (onLongPressTime) OnLongPressTimeFuc(false, false);
}

void EventTriggerListener::OnSelect() {
  PointerEventData = nullptr;
  onSelect(go);
}

void EventTriggerListener::OnUpdateSelected() {
  PointerEventData = nullptr;
  onUpdateSelect(go);
}

bool EventTriggerListener::IsInteractable() const {
  const Ref<host::Button> button = go ? go->Get<host::Button>() : nullptr;
  return !button || button->Interactable();
}

void EventTriggerListener::OnLongPress(bool start) {
  const auto repeat = CountdownAction::Bind<&EventTriggerListener::RepeatLongPress>(this);
  if (!start || !IsInteractable()) {
    UITools::GetCountDownActionCallBack(repeat, true);
    return;
  }
  UITools::GetCountDownAction(repeat, longPressTime_, LongPressDelay);
  onLongPress(go);
}

void EventTriggerListener::RepeatLongPress(TimeSpan left, bool) {
  const auto repeat = CountdownAction::Bind<&EventTriggerListener::RepeatLongPress>(this);
  if (!isPressed_) {
    UITools::GetCountDownActionCallBack(repeat, true);
    return;
  }
  const auto seconds = static_cast<float>(left.TotalSeconds());
  const float held = longPressTime_ - seconds;
  // After one second and after three the countdown goes on in shorter steps.
  if (LongPressSpeed && held >= 1 && held < 1.2f) UITools::GetCountDownAction(repeat, seconds, 0.05f);
  if (LongPressSpeed && held >= 3 && held < 3.2f) UITools::GetCountDownAction(repeat, seconds, 1 / 30.f);
  onLongPress(go);
}

void EventTriggerListener::OnLongPressTimeFuc(bool start, bool cancel) {
  const auto over = CountdownAction::Bind<&EventTriggerListener::LongPressTimeOver>(this);
  if (start && IsInteractable()) {
    UITools::GetCountDownAction(over, LongPressEndTime, LongPressEndTime);
  } else if (UITools::GetCountDownActionCallBack(over, true) && cancel) {
    onLongPressTime(go, false);
  }
}

void EventTriggerListener::LongPressTimeOver(TimeSpan, bool finished) {
  if (finished) onLongPressTime(go, true);
}

void EventTriggerListener::HandleClickIngOut() {
  isClicking = false;
  hold_.Cancel();
}

void EventTriggerListener::stratDragToDrop() {
  if (!std::exchange(isClicking, false) || !dragEventListener || !PointerEventData) return;
  dragEventListener->StratDrag(*PointerEventData);
}

void EventTriggerListener::SwitchedOff() {
  HandleClickIngOut();
  isPressed_ = false;
  OnLongPress(false);
  OnLongPressTimeFuc(false, false);
  awaitsSecondClick_ = false;
  Cancel(Bind<&EventTriggerListener::OnSingleClick>(this));
}

void EventTriggerListener::Describe() {
  velmora::Describe<EventTriggerListener>("Game.UI.EventTriggerListener").Base<host::Component>();
}

}  // namespace velmora::Game::UI
