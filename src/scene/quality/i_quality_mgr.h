#pragma once

#include "render/terrain/level_of_detail.h"

namespace velmora {

enum class QualityType { Low = 0, Mid = 1, Height = 2 };

/// The quality of the picture that the device can bear. A change goes to the lighting at once and reloads the level's
/// distant scenery.
class IQualityMgr {
 public:
  virtual ~IQualityMgr() = default;

  virtual void SetProj(ELodProj proj) = 0;
  virtual void HeightQuality() = 0;
  virtual void MidQuality() = 0;
  virtual void LowQuality() = 0;
  virtual QualityType CurQualityType() const = 0;
  virtual void SetLODQuality(TerrainQualityLevel level) = 0;
  /// Which variants of effects acts play.
  virtual QualityType EffectQuality() const = 0;
  virtual void EffectQuality(QualityType value) = 0;
  /// The device has memory to spare.
  virtual bool CanCacheObject() = 0;
};

}  // namespace velmora
