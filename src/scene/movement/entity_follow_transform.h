#pragma once

#include "host/tree/node.h"
#include "scene/entity/entity_component.h"

namespace velmora {

/// Keeps its entity on a scene object for some time, and ends.
class EntityFollowTransform : public EntityComponent {
 public:
  void Pause() { Enable(false); }
  void Restart() { Enable(true); }

  void Update() override;
  void OnDestroy() override;

  float MaxTime = 0;  // seconds
  Ref<host::Node> Target;

 private:
  float elapsedTime_ = 0;
};

}  // namespace velmora
