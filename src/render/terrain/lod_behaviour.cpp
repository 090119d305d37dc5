#include "render/terrain/lod_behaviour.h"

#include "base/describe.h"
#include "host/app/log.h"
#include "host/scene/levels.h"
#include "render/light/light_face_effect.h"
#include "render/terrain/lightmap_settings.h"

namespace velmora {

void LODBehaviour::Start() {
  for (const Ref<host::Node>& child : Self().Children()) {
    for (const XLod& layer : FindLayers(*child, true)) layers_.push_back(layer);
  }
  const Ref<host::Node> camera = host::FindNode("terrain/Main Camera");
  if (!camera) return host::LogError("terrain/Main Camera not exit!!");
  const Ref<LightFaceEffect> lighting = camera->Get<LightFaceEffect>();
  if (!lighting) return;
  lighting->SetLodBeh(this);
  quality_ = lighting->mLODQuality;
  SetQuality(quality_);
  ChunkVisibleUpdate();
}

void LODBehaviour::QualityLevel(TerrainQualityLevel value) {
  if (value == quality_) return;
  quality_ = value;
  SetQuality(value);
  ChunkVisibleUpdate();
}

void LODBehaviour::SetQuality(TerrainQualityLevel quality) {
  if (quality == TerrainQualityLevel::Low) lod_ = ELod::LOD_1;
  if (quality == TerrainQualityLevel::Mid) lod_ = ELod::LOD_2;
  if (quality == TerrainQualityLevel::High) lod_ = ELod::LOD_3;
}

void LODBehaviour::ChunkVisibleUpdate() {
  for (const XLod& layer : layers_) {
    if (!layer.mLodObj) continue;
    layer.mLodObj->Active(Shows(layer, lod_, lodonly));
    if (layer.mLodObj->Active()) LoadLightmapInfo(*layer.mLodObj);
  }
}

void LODBehaviour::LoadLightmapInfo(const host::Node& root) {
  for (const Ref<MeshLightmapSetting>& setting : root.GetAllBelow<MeshLightmapSetting>(false)) {
    setting->LoadSettings(root.InLevel().FirstLightMap());
  }
}

void LODBehaviour::Describe() {
  velmora::Describe<LODBehaviour>("LODBehaviour").Base<host::Component>().Field("lodonly", &LODBehaviour::lodonly);
}

}  // namespace velmora
