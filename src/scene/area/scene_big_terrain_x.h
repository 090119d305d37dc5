#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/assets/asset_loan.h"
#include "host/math.h"
#include "host/tree/component.h"
#include "render/terrain/level_of_detail.h"
#include "scene/level/scene_component.h"

namespace velmora {

class TerrainBehaviour;

/// Loads the ground of large levels around the hero. Each square of the level's "TerrainX" has its shapes, more or less
/// detailed, as assets of their own: "forest_Chunk_12_LOD_0.prefab" belongs below "TerrainX/Chunk 12/LOD_0".
class SceneBigTerrainX : public SceneComponent {
 public:
  void OnEnter() override;
  /// What is there stays until the next level; nothing more comes.
  void OnLeave() override;
  void Update() override;
  /// The level is cut into such squares, and tells the scene when it can be shown.
  bool HasTerrain() const { return static_cast<bool>(terrain_); }

 private:
  /// Asks for what is in sight and isn't there; the first one before all others.
  void RefreshCells();
  void LoadCell(const std::string& cell, LoadPriority priority);
  /// False when the level has no place for it.
  bool Place(const std::string& cell, const Ref<host::Node>& object) const;
  /// Once in a level, and not while the first one in sight is on its way: it can be shown.
  void TellScene();

  Ref<TerrainBehaviour> terrain_;
  TerrainQualityLevel quality_ = TerrainQualityLevel::None;
  int currentCell_ = -1;                // the square that the hero stands on
  std::vector<std::string> lastCells_;  // in sight from there
  std::map<std::string, AssetLoan> loadedCells_;
  float timeToDelete_ = 0;  // until those that are out of sight go
  bool hasToldScene_ = false;
};

/// Stands on a cell, and knows its place in the world.
class BigTerrainXSetting : public host::Component {
 public:
  Vec3 selfPos, selfAngle;          // the angles are local
  bool save = false, load = false;  // orders for the next frame; loading puts it to its place

  void SaveSettings();
  void LoadSettings();
  static void Describe();

 private:
  void Update() override;
};

}  // namespace velmora
