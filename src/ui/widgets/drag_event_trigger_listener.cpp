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
  listener.draggedNode_ = std::move(targetMoveObj);
  listener.LetGo();
  listener.isDragToDrop = true;
  listener.reachesParentScrollRect_ = isHaveCoverParentScrollRect;
  listener.reachesParentListener_ = isHaveCoverDragEventListener;
  listener.eventTriggerListener_ = &EventTriggerListener::Get(std::move(object));
  listener.eventTriggerListener_->dragEventListener = &listener;
  return listener;
}

void DragEventTriggerListener::LetGo() {
  if (std::exchange(isDragingToDrop, false)) PointDragObject = {};
}

void DragEventTriggerListener::HandleRemoveDragToDrop() {
  if (!isDragToDrop || onDragToDropStart || onDragToDropEnd) return;
  isDragToDrop = reachesParentScrollRect_ = reachesParentListener_ = false;
  LetGo();
  if (!eventTriggerListener_) return;
  eventTriggerListener_->HandleClickIngOut();
  eventTriggerListener_->dragEventListener = nullptr;
}

Ref<host::ScrollView> DragEventTriggerListener::ParentScrollrect() {
  if (!parentScrollRect_) parentScrollRect_ = Self().GetAbove<host::ScrollView>();
  return parentScrollRect_;
}

Ref<DragEventTriggerListener> DragEventTriggerListener::ParentDragEventListener() {
  const Ref<host::Node> above = Self().Parent();
  if (!parentListener_ && above) parentListener_ = above->GetAbove<DragEventTriggerListener>();
  return parentListener_;
}

void DragEventTriggerListener::StratDrag(host::PointerEvent& eventData) {
  isDragingToDrop = true;
  SetAsLastSibling();
  host::Safely(onDragToDropStart, parameter, draggedNode_);  // which may choose what is dragged, or end it
  if (!isDragingToDrop) return;
  SetNowPos(eventData);
  PointDragObject = parameter;
}

void DragEventTriggerListener::SetAsLastSibling() {
  if (draggedNode_) draggedNode_->Last();
}

void DragEventTriggerListener::SetNowPos(host::PointerEvent& eventData) {
  const Ref<host::Node> parent = draggedNode_ ? draggedNode_->Parent() : nullptr;
  const Ref<host::UIRect> parentWidget = parent ? parent->Get<host::UIRect>() : nullptr;
  if (!parentWidget) return;
  const std::optional<Vec2> point = parentWidget->ToLocal(eventData.position, eventData.pressCamera);
  if (!point) return;
  currentPos_ = *point;
  host::UIRect::Of(*draggedNode_).At(currentPos_);
}

void DragEventTriggerListener::EndDrop(host::PointerEvent& eventData) {
  isDragingToDrop = false;
  const Ref<host::Node> under = eventData.under;
  const Ref<EventTriggerListener> target = under && under != go ? under->Get<EventTriggerListener>() : nullptr;
  const bool dropped = target && target->onDrop;
  if (dropped) host::Safely(target->onDrop, parameter);
  host::Safely(onDragToDropEnd, parameter, draggedNode_, dropped);
  PointDragObject = {};
}

void DragEventTriggerListener::Cover(host::PointerEvent& eventData, Hook hook,
                                     EventTriggerListener::PointerEventDelegate DragEventTriggerListener::*callback) {
  if (!isDragToDrop) return;
  const Ref<host::ScrollView> view = reachesParentScrollRect_ ? ParentScrollrect() : nullptr;
  if (view) ((*view).*hook)(eventData);
  const Ref<DragEventTriggerListener> above = reachesParentListener_ ? ParentDragEventListener() : nullptr;
  if (above) host::Safely((*above).*callback, go, eventData);
}

void DragEventTriggerListener::OnBeginDrag(host::PointerEvent& eventData) {
  if (isDragingToDrop) return SetNowPos(eventData);
  if (isDragToDrop && eventTriggerListener_) eventTriggerListener_->HandleClickIngOut();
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
  if (eventTriggerListener_) eventTriggerListener_->HandleClickIngOut();
}

void DragEventTriggerListener::Describe() {
  velmora::Describe<DragEventTriggerListener>("Game.UI.DragEventTriggerListener").Base<host::Component>();
}

}  // namespace velmora::Game::UI
