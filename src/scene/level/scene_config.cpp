#include "scene/level/scene_config.h"

#include "base/describe.h"

namespace velmora {

void SceneConfig::Describe() {
  velmora::Describe<SceneConfig>("SceneConfig").Base<host::Component>().Field("BornPoint", &SceneConfig::BornPoint);
}

void PrefabConfig::Created() {
  if (PrefabName.empty()) PrefabName = Name();
}

void PrefabConfig::Describe() {
  velmora::Describe<PrefabConfig>("PrefabConfig")
      .Base<host::Component>()
      .Field("PrefabName", &PrefabConfig::PrefabName);
}

void ScriptConfig::Describe() {
  velmora::Describe<ScriptConfig>("ScriptConfig").Base<host::Component>().Field("scripts", &ScriptConfig::scripts);
}

}  // namespace velmora
