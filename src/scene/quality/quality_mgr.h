#pragma once

#include "scene/quality/i_quality_mgr.h"

namespace velmora {

class QualityMgr : public IQualityMgr {
 public:
  void SetProj(ELodProj proj) override { mProj = proj; }
  void HeightQuality() override { Change(QualityType::Height, TerrainQualityLevel::High); }
  void MidQuality() override { Change(QualityType::Mid, TerrainQualityLevel::Mid); }
  void LowQuality() override { Change(QualityType::Low, TerrainQualityLevel::Low); }
  QualityType CurQualityType() const override { return mQuality; }
  void SetLODQuality(TerrainQualityLevel level) override;
  QualityType EffectQuality() const override { return mEffectLevel; }
  void EffectQuality(QualityType value) override { mEffectLevel = value; }
  bool CanCacheObject() override;

 private:
  void Change(QualityType quality, TerrainQualityLevel level);
  /// Loads the scene with the level's distant scenery anew, when it has one.
  static void RefreshLodScene();

  QualityType mQuality = QualityType::Height, mEffectLevel = QualityType::Height;
  ELodProj mProj = ELodProj::Zorvik;
};

}  // namespace velmora
