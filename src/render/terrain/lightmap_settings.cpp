/*
 * Carries light map values from a renderer into fields and back; the scene's counterpart only
 * holds data.
 */
#include "render/terrain/lightmap_settings.h"

#include "base/describe.h"
#include "host/draw/renderers.h"
#include "host/tree/node.h"

namespace velmora {

void MeshLightmapSetting::Created() {
  // Fixed objects are left alone here, though `LoadSettings` can still be called on them.
  if (!Self().Fixed()) LoadSettings();
}

void MeshLightmapSetting::SaveSettings() {
  const Ref<host::Renderer> renderer = Self().Get<host::Renderer>();
  if (!renderer) return;
  // Taken as it is, including any offset that `LoadSettings` has added.
  lightmapIndex = renderer->LightMap();
  lightmapScaleOffset = renderer->LightMapPlace();
}

void MeshLightmapSetting::LoadSettings(int indexOffset) {
  const Ref<host::Renderer> renderer = Self().Get<host::Renderer>();
  if (!renderer) return;
  // An index of 2 with an offset of 5 selects map 7. The place within the map is set even when the
  // index is not.
  if (loadIndex) renderer->LightMap(indexOffset + lightmapIndex);
  renderer->LightMapPlace(lightmapScaleOffset);
}

void MeshLightmapSetting::Describe() {
  velmora::Describe<MeshLightmapSetting>("MeshLightmapSetting")
      .Base<host::Component>()
      .Field("lightmapIndex", &MeshLightmapSetting::lightmapIndex)
      .Field("lightmapScaleOffset", &MeshLightmapSetting::lightmapScaleOffset)
      .Field("loadIndex", &MeshLightmapSetting::loadIndex);
}

void SceneLightmapSetting::Describe() {
  velmora::Describe<SceneLightmapSetting>("SceneLightmapSetting")
      .Base<host::Component>()
      .Field("lightmapDateArray", &SceneLightmapSetting::lightmapDateArray)
      .Field("lightmapIndexOffset", &SceneLightmapSetting::lightmapIndexOffset);
}

}  // namespace velmora
