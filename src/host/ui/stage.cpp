#include "host/ui/stage.h"

#include "host/app/log.h"

namespace velmora::host {

Stage& TheStage() {
  static Stage stage;
  return stage;
}

void UpdateCanvases() {
  Stage& stage = TheStage();
  for (const Ref<Canvas>& canvas : std::vector(stage.canvases)) {
    if (canvas) canvas->Fit();
  }
  ArrangeWaiting();
  for (const Ref<ScrollView>& view : std::vector(stage.scrollViews)) {
    if (view) Safely([&] { view->Settle(); });
  }
  ArrangeWaiting();  // what the handlers of the scroll views have changed

  // Those that change meanwhile wait for the next frame.
  stage.rebuilding.swap(stage.graphics);
  for (const Ref<Graphic>& graphic : stage.rebuilding) {
    if (graphic) Safely([&] { graphic->Rebuild(); });
  }
  stage.rebuilding.clear();
}

}  // namespace velmora::host
