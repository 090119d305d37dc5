#include "host/ui/stage.h"

#include <utility>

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
  for (const Ref<Graphic>& graphic : std::exchange(stage.graphics, {})) {
    if (graphic) Safely([&] { graphic->Rebuild(); });
  }
}

}  // namespace velmora::host
