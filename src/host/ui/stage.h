#pragma once

#include <vector>

#include "host/ui/canvas.h"
#include "host/ui/controls.h"

namespace velmora::host {

/// What runs on the canvases, and what waits for the canvas phase. The host's own.
struct Stage {
  std::vector<Ref<Canvas>> canvases;
  std::vector<Ref<ScrollView>> scrollViews;
  std::vector<Ref<UIRect>> layouts;
  std::vector<Ref<Graphic>> graphics, rebuilding;
  bool arranging = false;  // rectangles change because of a layout
};
Stage& TheStage();

/// Runs the layouts that wait.
void ArrangeWaiting();

// Phases of a frame.
void TouchCanvases();
void UpdateCanvases();

}  // namespace velmora::host
