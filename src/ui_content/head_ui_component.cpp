/*
 * Keeps the place of a head's widget relative to its actor. A changed value raises `ForceRefresh`,
 * as the shift may be too small for the container to act on by itself.
 */
#include "ui_content/head_ui_component.h"

#include "host/ui/rect.h"
#include "ui_content/cached_components.h"

namespace velmora::Game::UI {

void HeadUIComponent::Offset(Vec2 value) {
  if (value == offset_) return;
  offset_ = value;
  ForceRefresh = true;
}

void HeadUIComponent::BasePosition(Vec3 value) {
  if (value == basePosition_) return;
  basePosition_ = value;
  ForceRefresh = true;
}

void HeadUIComponent::SetEnableRenders(bool enable) {
  // Looked up again at each call until it is found.
  if (!cachedComponents_ && Widget()) cachedComponents_ = Widget()->Self().Get<CachedComponents>();
  if (cachedComponents_) cachedComponents_->SetEnable_CanvasRenders(enable);
}

}  // namespace velmora::Game::UI
