#include "ui_content/polygon_click.h"

#include <algorithm>

#include "base/describe.h"
#include "ui/frames/frame_mgr.h"
#include "ui_content/ui_canvas_helper.h"

namespace velmora {

void PolygonClick::Tell(const PolygonClickedEvent& listeners, const host::PointerEvent& event) {
  if (IsRaycastTarget(event.pressPosition)) listeners(this);
}

bool PolygonClick::IsRaycastTarget(Vec2 screenPoint) {
  const UICanvasHelper& canvas = *UICanvasHelper::Instance;
  canvas.ScreenToUIPoint(screenPoint);
  const Vec2 point = screenPoint - canvas.WorldToScreenPoint(Self().Position(), Game::UI::FrameMgr::UICamera());
  const auto hit = std::find_if(iconVertexs.begin(), iconVertexs.end(),
                                [&](const std::vector<Vec2>& polygon) { return _Contains(polygon, point); });
  Parameter = hit == iconVertexs.end() ? -1 : static_cast<int>(hit - iconVertexs.begin());
  return Parameter >= 0;
}

bool PolygonClick::_Contains(const std::vector<Vec2>& pVertexs, Vec2 pPoint) {
  bool inside = false;  // changes with every edge to the right of the point
  for (size_t i = 0; i < pVertexs.size(); ++i) {
    const Vec2 &a = pVertexs[i], &b = pVertexs[(i + 1) % pVertexs.size()];
    const bool level = (a.y <= pPoint.y) != (b.y <= pPoint.y);
    if (level && pPoint.x < a.x + (b.x - a.x) * (pPoint.y - a.y) / (b.y - a.y)) inside = !inside;
  }
  return inside;
}

void PolygonClick::Describe() {
  velmora::Describe<PolygonClick>("PolygonClick")
      .Base<host::Component>()
      .Field("iconVertexs", &PolygonClick::iconVertexs);
}

}  // namespace velmora
