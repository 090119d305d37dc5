#pragma once

#include "engine/root/base_component.h"

namespace velmora {

/// A part of the game scene.
class SceneComponent : public BaseComponent {
 public:
  /// A level has been entered, is being left.
  virtual void OnEnter() {}
  virtual void OnLeave() {}
};

}  // namespace velmora
