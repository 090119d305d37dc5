#include "action/effects/effect_fit.h"

#include "host/draw/renderers.h"
#include "scene/entity/entity.h"

namespace velmora {

void EffectFit::OnLoadGameObject() {
  if (Facing) Entity()->Orientation(*Facing);
  if (Size == 1) return;
  Entity()->Scale(Vec3(Size));
  for (const auto& particles : Entity()->GetEngineComponentsInChildren<host::ParticleSystem>(true)) {
    startSizes_.emplace_back(particles, particles->startSize);
    particles->startSize *= Size;
  }
}

void EffectFit::OnDestroy() {
  for (const auto& [particles, size] : std::exchange(startSizes_, {})) {
    if (particles) particles->startSize = size;
  }
}

}  // namespace velmora
