#include "ui_content/head_ui_component.h"

#include "host/ui/rect.h"
#include "ui_content/cached_components.h"

namespace velmora::Game::UI {

void HeadUIComponent::Offset(Vec2 value) {
  if (value == offset) return;
  offset = value;
  ForceRefresh = true;
}

void HeadUIComponent::BasePosition(Vec3 value) {
  if (value == basePos) return;
  basePos = value;
  ForceRefresh = true;
}

void HeadUIComponent::SetEnableRenders(bool enable) {
  if (!cachedComps && Widget()) cachedComps = Widget()->Self().Get<CachedComponents>();
  if (cachedComps) cachedComps->SetEnable_CanvasRenders(enable);
}

}  // namespace velmora::Game::UI
