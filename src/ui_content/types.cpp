#include "ui_content/types.h"

#include "ui_content/cached_components.h"
#include "ui_content/camera_bg_control.h"
#include "ui_content/controller_ext.h"
#include "ui_content/ui_canvas_helper.h"

namespace velmora {

void DescribeUiContent() {
  CameraBGControl::Describe();
  UICanvasHelper::Describe();
  CachedComponents::Describe();
  ControllerExt::Describe();
}

}  // namespace velmora
