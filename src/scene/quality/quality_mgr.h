#pragma once

#include "scene/quality/i_quality_mgr.h"

namespace velmora {

class QualityMgr : public IQualityMgr {
 public:
  void SetProj(ELodProj proj) override { project_ = proj; }
  void HeightQuality() override { Change(QualityType::Height, TerrainQualityLevel::High); }
  void MidQuality() override { Change(QualityType::Mid, TerrainQualityLevel::Mid); }
  void LowQuality() override { Change(QualityType::Low, TerrainQualityLevel::Low); }
  QualityType CurQualityType() const override { return quality_; }
  void SetLODQuality(TerrainQualityLevel level) override;
  QualityType EffectQuality() const override { return effectLevel_; }
  void EffectQuality(QualityType value) override { effectLevel_ = value; }
  bool CanCacheObject() override;

 private:
  void Change(QualityType quality, TerrainQualityLevel level);
  /// Loads the scene with the level's distant scenery anew, when it has one.
  static void RefreshLodScene();

  QualityType quality_ = QualityType::Height, effectLevel_ = QualityType::Height;
  ELodProj project_ = ELodProj::Zorvik;
};

}  // namespace velmora
