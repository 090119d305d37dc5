#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "host/math.h"
#include "scene/entity/entity_component.h"

namespace velmora {

namespace host {
class ParticleSystem;
}

/// Fits an effect to its place as soon as it is loaded. Its particles have their own size again when the object goes
/// back to where the next effect takes it from.
class EffectFit : public EntityComponent {
 public:
  float Size = 1;
  std::optional<Vec3> Facing;  // in the world, also on somebody who faces elsewhere

  void OnLoadGameObject() override;
  void OnDestroy() override;

 private:
  std::vector<std::pair<Ref<host::ParticleSystem>, float>> startSizes_;
};

}  // namespace velmora
