#pragma once

#include <vector>

#include "host/math.h"
#include "host/tree/component.h"
#include "host/ui/pointers.h"

namespace velmora {

/// Tells of touches inside polygons, such as the countries of a map, and which of them it was.
class PolygonClick : public host::Component, public host::PointerReceiver {
 public:
  using PolygonClickedEvent = Delegate<void(Ref<PolygonClick>)>;
  // Each counts when the finger came down inside a polygon, wherever it is by now.
  PolygonClickedEvent PointerDown, PointerClick, PointerUp;

  /// Around the place of the node, in units of the layout.
  std::vector<std::vector<Vec2>> iconVertexs;
  int Parameter = -1;  // the polygon that was hit last; -1: none

  /// Whether a polygon contains the pixel; sets `Parameter` to the first that does.
  bool IsRaycastTarget(Vec2 screenPoint);
  /// Of two polygons with a common edge, one contains the points on it.
  static bool _Contains(const std::vector<Vec2>& pVertexs, Vec2 pPoint);

  void OnPointerDown(host::PointerEvent& event) override { Tell(PointerDown, event); }
  void OnPointerClick(host::PointerEvent& event) override { Tell(PointerClick, event); }
  void OnPointerUp(host::PointerEvent& event) override { Tell(PointerUp, event); }
  static void Describe();

 private:
  void Tell(const PolygonClickedEvent& listeners, const host::PointerEvent& event);
};

}  // namespace velmora
