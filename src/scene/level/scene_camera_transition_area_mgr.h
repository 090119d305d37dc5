#pragma once

#include <vector>

#include "host/tree/node.h"
#include "scene/level/scene_component.h"

namespace velmora {

class CameraTransitionArea;

/// Tells the level's camera areas who the hero is.
class SceneCameraTransitionAreaMgr : public SceneComponent {
 public:
  /// Collects the areas of the level, when the game uses them.
  void OnEnter() override;
  void SetHero(const Ref<host::Node>& tf);
  void Clear() { areas_.clear(); }
  void OnDestroy() override { Clear(); }

 private:
  std::vector<Ref<CameraTransitionArea>> areas_;
};

}  // namespace velmora
