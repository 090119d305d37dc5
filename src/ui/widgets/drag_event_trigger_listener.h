#pragma once

#include "ui/widgets/event_trigger_listener.h"

namespace velmora {

namespace host {
class ScrollView;
class UIRect;
}  // namespace host

namespace Game::UI {

/// Turns the drags of one UI object into callbacks and can pass them on to the scroll view or the drag listener around
/// it. In drag-to-drop mode a press that is held makes an object follow the finger, to be dropped on the pointer
/// listener of another one.
class DragEventTriggerListener : public host::Component, public host::DragReceiver {
 public:
  /// The object's listener, added when missing.
  static DragEventTriggerListener& Get(Ref<host::Node> object);
  /// The same, in drag-to-drop mode: `targetMoveObj` will follow the finger. The flags: drags that drop nothing reach
  /// the scroll view, or the drag listener, above.
  static DragEventTriggerListener& GetDragToDrop(Ref<host::Node> object, Ref<host::Node> targetMoveObj,
                                                 bool isHaveCoverParentScrollRect, bool isHaveCoverDragEventListener);
  /// Leaves that mode once no drag-to-drop callback is left.
  void HandleRemoveDragToDrop();

  EventTriggerListener::PointerEventDelegate onDrag, onDragStart, onDragEnd;
  EventTriggerListener::ObjectGameObjectDelegate onDragToDropStart;
  EventTriggerListener::ObjectGameObjectBoolDelegate onDragToDropEnd;

  Ref<host::Node> go;  // what the callbacks get
  Value parameter;     // the item that is dragged
  /// The item that is on its way to be dropped, wherever it came from; none at other times.
  static inline Value PointDragObject;
  bool isDragingToDrop = false, isDragToDrop = false;

  void OnBeginDrag(host::PointerEvent& eventData) override;
  void OnDrag(host::PointerEvent& eventData) override;
  void OnEndDrag(host::PointerEvent& eventData) override;

  // Start, end and move a drag-to-drop.
  void StratDrag(host::PointerEvent& eventData);
  void EndDrop(host::PointerEvent& eventData);
  void SetNowPos(host::PointerEvent& eventData);
  /// Draws the moved object over its siblings.
  void SetAsLastSibling();

  // The nearest ones: on the object or above it, and above it. Looked up once.
  Ref<host::ScrollView> ParentScrollrect();
  Ref<DragEventTriggerListener> ParentDragEventListener();

  void SwitchedOff() override;
  static void Describe();

 private:
  /// Ends a drag-to-drop in the middle. Nobody is told.
  void LetGo();

  using Hook = void (host::DragReceiver::*)(host::PointerEvent& eventData);
  /// Passes a drag that drops nothing on to those above.
  void Cover(host::PointerEvent& eventData, Hook hook,
             EventTriggerListener::PointerEventDelegate DragEventTriggerListener::*callback);

  Ref<host::ScrollView> parentScrollRect_;
  Ref<DragEventTriggerListener> parentListener_;
  Ref<host::Node> draggedNode_;
  Vec2 currentPos_;
  bool reachesParentScrollRect_ = false, reachesParentListener_ = false;
  Ref<EventTriggerListener> eventTriggerListener_;
};

}  // namespace Game::UI
}  // namespace velmora
