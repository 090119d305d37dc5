#pragma once

#include <vector>

#include "host/tree/component.h"
#include "render/terrain/level_of_detail.h"

namespace velmora {

/// The level of detail of a linked scene's object: its grandchildren are the layers.
class LODBehaviour : public host::Component {
 public:
  TerrainQualityLevel QualityLevel() const { return quality_; }
  void QualityLevel(TerrainQualityLevel value);
  /// Takes effect with the next `ChunkVisibleUpdate`.
  void SetQuality(TerrainQualityLevel quality);
  void ChunkVisibleUpdate();
  /// Gives the renderers of a linked scene their light maps.
  static void LoadLightmapInfo(const host::Node& root);

  bool lodonly = false;  // of the layers only that of the present level shows, none of those below it

  void Start() override;
  static void Describe();

 private:
  TerrainQualityLevel quality_ = TerrainQualityLevel::High;
  ELod lod_ = ELod::LOD_3;
  std::vector<XLod> layers_;
};

}  // namespace velmora
