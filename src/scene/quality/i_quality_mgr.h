#pragma once

namespace velmora {

enum class QualityType { Low = 0, Mid = 1, Height = 2 };
enum class TerrainQualityLevel { None = -1, High = 0, Mid = 1, Low = 2 };
/// The presets of a project for the level of detail.
enum class ELodProj { NONE = -1, Zorvik = 0, Reserve0 = 1, Reserve1 = 2 };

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
