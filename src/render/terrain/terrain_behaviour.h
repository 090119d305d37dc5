#pragma once

#include <memory>
#include <string>
#include <vector>

#include "host/draw/texture.h"
#include "host/tree/component.h"
#include "render/terrain/terrain_behaviour_impl.h"

namespace velmora {

/// The root "TerrainX" of a level's terrain: shows its squares in more or less detail around the hero, and darkens or
/// lights objects that stand on shadow surfaces.
class TerrainBehaviour : public host::Component {
 public:
  const Ref<host::Node>& Hero() const { return mHero; }
  void Hero(Ref<host::Node> hero);

  TerrainQualityLevel QualityLevel() const { return quality_; }
  /// How many rings, and at which level, depends on both. The grass follows the quality, too.
  void SetQualityLevel(TerrainQualityLevel quality, ELodProj proj);

  // Before it has started, the first does nothing and the others answer -1 and none.
  void ChunkVisableUpdate(bool force = false);
  void _ChunkVisableUpdate() { ChunkVisableUpdate(); }
  int GetCenterChunkID() const;
  std::vector<std::string> GetVisibleLodArray() const;
  /// Takes over changed fields.
  void UpdateForce();

  // Objects that look for a shadow surface below them, twenty times a second.
  void AddShadowSurfaceGameobject(Ref<host::Node> object) { shadowSurfaceObjects_.push_back(object); }
  void RemoveShadowSurfaceGameobject(Ref<host::Node> object) { std::erase(shadowSurfaceObjects_, object); }
  void ShadowSurfaceUpdate();
  static void SetShadowLight(const host::Node& object, float light);

  // The level's data.
  int mLength = 512, mWidth = 512;
  int mHorizontalChunkNum = 8, mVerticalChunkNum = 8;
  bool mRealTime = false;  // changes of the next two show at once
  std::vector<ELod> mChunkLodArray;
  bool mLodOnly = false;
  Ref<host::Node> mHero;
  float mShadowSurfaceLight = 0.6f;
  float mGrassWaveTime = 8;  // seconds
  Ref<host::Texture> mGrassTex;
  bool NeedDynamicLoad = true;  // what stands on its squares is loaded around the hero: see `SceneBigTerrainX`

  void Start() override;
  void Removed() override;
  static void Describe();

 private:
  void Update() override;

  std::unique_ptr<TerrainBehaviourImpl> impl_;
  TerrainQualityLevel quality_ = TerrainQualityLevel::High;
  ELodProj project_ = ELodProj::NONE;
  std::vector<Ref<host::Node>> shadowSurfaceObjects_;
};

}  // namespace velmora
