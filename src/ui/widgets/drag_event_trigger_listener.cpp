#include "ui/widgets/drag_event_trigger_listener.h"

#include "base/describe.h"
#include "host/app/log.h"
#include "host/ui/controls.h"
#include "host/ui/rect.h"
#include "ui/frames/ui_tools.h"

namespace velmora::Game::UI {

DragEventTriggerListener& DragEventTriggerListener::Get(Ref<host::Node> object) {
  DragEventTriggerListener& listener = *UITools::AddMissingComponent<DragEventTriggerListener>(object);
  listener.go = std::move(object);
  return listener;
}

DragEventTriggerListener& DragEventTriggerListener::GetDragToDrop(Ref<host::Node> object, Ref<host::Node> targetMoveObj,
                                                                  bool isHaveCoverParentScrollRect,
                                                                  bool isHaveCoverDragEventListener) {
  DragEventTriggerListener& listener = Get(object);
  listener.targetMoveObj = std::move(targetMoveObj);
  listener.LetGo();
  listener.isDragToDrop = true;
  listener.isHaveCoverParentScrollRect = isHaveCoverParentScrollRect;
  listener.isHaveCoverDragEventListener = isHaveCoverDragEventListener;
  listener.eventTriggerListener = &EventTriggerListener::Get(std::move(object));
  listener.eventTriggerListener->dragEventListener = &listener;
  return listener;
}

void DragEventTriggerListener::LetGo() {
  if (std::exchange(isDragingToDrop, false)) PointDragObject = {};
}

void DragEventTriggerListener::HandleRemoveDragToDrop() {
  if (!isDragToDrop || onDragToDropStart || onDragToDropEnd) return;
  isDragToDrop = isHaveCoverParentScrollRect = isHaveCoverDragEventListener = false;
  LetGo();
  if (!eventTriggerListener) return;
  eventTriggerListener->HandleClickIngOut();
  eventTriggerListener->dragEventListener = nullptr;
}

Ref<host::ScrollView> DragEventTriggerListener::ParentScrollrect() {
  if (!parentScrollRect) parentScrollRect = Self().GetAbove<host::ScrollView>();
  return parentScrollRect;
}

Ref<DragEventTriggerListener> DragEventTriggerListener::ParentDragEventListener() {
  const Ref<host::Node> above = Self().Parent();
  if (!parentDragEventListener && above) parentDragEventListener = above->GetAbove<DragEventTriggerListener>();
  return parentDragEventListener;
}

void DragEventTriggerListener::StratDrag(host::PointerEvent& eventData) {
  isDragingToDrop = true;
  SetAsLastSibling();
  host::Safely(onDragToDropStart, parameter, targetMoveObj);  // which may choose what is dragged, or end it
  if (!isDragingToDrop) return;
  SetNowPos(eventData);
  PointDragObject = parameter;
}

void DragEventTriggerListener::SetAsLastSibling() {
  if (targetMoveObj) targetMoveObj->Last();
}

void DragEventTriggerListener::SetNowPos(host::PointerEvent& eventData) {
  const Ref<host::Node> parent = targetMoveObj ? targetMoveObj->Parent() : nullptr;
  const Ref<host::UIRect> parentWidget = parent ? parent->Get<host::UIRect>() : nullptr;
  if (!parentWidget) return;
  const std::optional<Vec2> point = parentWidget->ToLocal(eventData.position, eventData.pressCamera);
  if (!point) return;
  currenPos = *point;
  host::UIRect::Of(*targetMoveObj).At(currenPos);
}

void DragEventTriggerListener::EndDrop(host::PointerEvent& eventData) {
  isDragingToDrop = false;
  const Ref<host::Node> under = eventData.under;
  const Ref<EventTriggerListener> target = under && under != go ? under->Get<EventTriggerListener>() : nullptr;
  const bool dropped = target && target->onDrop;
  if (dropped) host::Safely(target->onDrop, parameter);
  host::Safely(onDragToDropEnd, parameter, targetMoveObj, dropped);
  PointDragObject = {};
}

void DragEventTriggerListener::Cover(host::PointerEvent& eventData, Hook hook,
                                     EventTriggerListener::PointerEventDelegate DragEventTriggerListener::*callback) {
  if (!isDragToDrop) return;
  const Ref<host::ScrollView> view = isHaveCoverParentScrollRect ? ParentScrollrect() : nullptr;
  if (view) ((*view).*hook)(eventData);
  const Ref<DragEventTriggerListener> above = isHaveCoverDragEventListener ? ParentDragEventListener() : nullptr;
  if (above) host::Safely((*above).*callback, go, eventData);
}

void DragEventTriggerListener::OnBeginDrag(host::PointerEvent& eventData) {
  if (isDragingToDrop) return SetNowPos(eventData);
  if (isDragToDrop && eventTriggerListener) eventTriggerListener->HandleClickIngOut();
  Cover(eventData, &host::DragReceiver::OnBeginDrag, &DragEventTriggerListener::onDragStart);
  onDragStart(go, eventData);
}

void DragEventTriggerListener::OnDrag(host::PointerEvent& eventData) {
  if (isDragingToDrop) return SetNowPos(eventData);
  Cover(eventData, &host::DragReceiver::OnDrag, &DragEventTriggerListener::onDrag);
  onDrag(go, eventData);
}

void DragEventTriggerListener::OnEndDrag(host::PointerEvent& eventData) {
  if (isDragingToDrop) return EndDrop(eventData);
  Cover(eventData, &host::DragReceiver::OnEndDrag, &DragEventTriggerListener::onDragEnd);
  onDragEnd(go, eventData);
}

void DragEventTriggerListener::SwitchedOff() {
  if (!isDragToDrop) return;
  LetGo();
  if (eventTriggerListener) eventTriggerListener->HandleClickIngOut();
}

void DragEventTriggerListener::Describe() {
  velmora::Describe<DragEventTriggerListener>("Game.UI.DragEventTriggerListener").Base<host::Component>();
}

}  // namespace velmora::Game::UI
