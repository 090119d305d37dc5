#include "engine/cache/res_config.h"

#include "base/describe.h"
#include "host/app/log.h"
#include "host/app/time.h"
#include "host/draw/renderers.h"
#include "host/tree/node.h"

namespace velmora {

void ResConfig::Created() {
  if (ParticleMaterialName.empty()) return;
  Self().Active(false);
  const auto answer = [self = Ref(this)](const std::string&, const Ref<host::Object>& asset) {
    if (self && asset) self->TakeMaterial(asset.As<host::Node>());
    host::Destroy(asset);
    host::Destroy(self);
  };
  GotAssetAction(ParticleMaterialName, answer, 0);
}

void ResConfig::TakeMaterial(const Ref<host::Node>& holder) {
  const Ref<host::Renderer> source = holder ? holder->Get<host::Renderer>() : nullptr;
  const Ref<host::ParticleRenderer> particles = Self().Get<host::ParticleRenderer>();
  if (source && particles) particles->Shared(source->Shared());
  Self().Active(true);
}

void ResConfig::Start() {
  if (LifeTime < 0) Enabled(false);
}

void ResConfig::Update() {
  if (!AutoDestory) {
    Enabled(false);
  } else if (!Paused) {
    LifeTime -= host::Time().Delta();
  }
  if (LifeTime >= 0) return;
  host::Safely(OnDestroyHandler);
  Enabled(false);
}

void ResConfig::Describe() {
  velmora::Describe<ResConfig>("ResConfig")
      .Base<host::Component>()
      .Field("AutoDestory", &ResConfig::AutoDestory)
      .Field("ReleaseOnLevelLoaded", &ResConfig::ReleaseOnLevelLoaded)
      .Field("LifeTime", &ResConfig::LifeTime)
      .Field("ParticleMaterialName", &ResConfig::ParticleMaterialName);
}

}  // namespace velmora
