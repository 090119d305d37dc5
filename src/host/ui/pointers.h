#pragma once

#include <memory>

#include "host/math.h"
#include "host/tree/node.h"

namespace velmora::host {

/// One finger on the canvases, from its press to the end of its release. It is the same object for the whole touch;
/// whoever wants to keep it takes `shared_from_this`.
struct PointerEvent : std::enable_shared_from_this<PointerEvent> {
  int id = 0;
  Vec2 position, pressPosition, delta;  // in pixels
  Ref<Camera> pressCamera;              // of the canvas that was pressed
  Ref<Node> under;                      // the topmost that catches pointers at `position`
  Ref<Node> pressed, dragged;           // who hears of the release, and of the drag
  bool mayClick = false, dragging = false;
};

// What components implement to hear of pointers. Enter and exit come to all from the node under the pointer upwards,
// the others to all on one node: the nearest upwards that has such a receiver.

struct PointerReceiver {
  virtual ~PointerReceiver() = default;
  virtual void OnPointerEnter(PointerEvent&) {}
  virtual void OnPointerExit(PointerEvent&) {}
  virtual void OnPointerDown(PointerEvent&) {}
  /// Also when the finger begins to drag another node.
  virtual void OnPointerUp(PointerEvent&) {}
  /// After the release, when the pointer is still on the node and dragged nothing.
  virtual void OnPointerClick(PointerEvent&) {}
};

/// A drag begins 10 pixels away from the press.
struct DragReceiver {
  virtual ~DragReceiver() = default;
  virtual void OnBeginDrag(PointerEvent&) {}
  virtual void OnDrag(PointerEvent&) {}
  virtual void OnEndDrag(PointerEvent&) {}
};

// For those who take a pointer over: the node that had it hears no more of it. Each tells all receivers on `node`.
void EndPress(Node& node, PointerEvent& event);
void EndDrag(Node& node, PointerEvent& event);
/// The topmost node that catches pointers there; none beside all canvases.
Ref<Node> NodeUnder(Vec2 pixel);

}  // namespace velmora::host
