#pragma once

#include <string>

#include "engine/assets/i_project_resource.h"
#include "host/tree/component.h"

namespace velmora {

/// Stands on templates and entity objects: counts down a life time, or fetches the material of a particle system by
/// name.
class ResConfig : public host::Component {
 public:
  /// How it asks for assets: name, answer, priority. The start-up sets it.
  static inline Delegate<void(const std::string& name, AssetCallback callback, int priority)> GotAssetAction;

  bool AutoDestory = false;  // counts down
  bool ReleaseOnLevelLoaded = true;
  float LifeTime = 2;  // seconds
  bool Paused = false;
  /// The life time has run out. Once for each time that the component is switched on.
  Delegate<void()> OnDestroyHandler;
  /// A template whose renderer has the material for the particles here. Its node waits for it, switched off.
  std::string ParticleMaterialName;

  void Created() override;
  void Start() override;
  static void Describe();

 private:
  void Update() override;
  void TakeMaterial(const Ref<host::Node>& holder);
};

}  // namespace velmora
