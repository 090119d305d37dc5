#pragma once

#include <deque>
#include <string>
#include <vector>

#include "engine/assets/asset_loan.h"
#include "host/draw/picture.h"
#include "host/tree/node.h"
#include "scene/level/scene_component.h"
#include "scene/navigation/a_star_map.h"

namespace velmora {

/// One square of a level that the game lays out.
struct TileData {
  int tileMapId = 0;          // the game's own
  std::string assetName;      // its objects
  std::string litMapName;     // their light map; tiles may share one
  std::string aStarDataName;  // where one can walk on it
  int row = 0, col = 0;       // row 0 lies farthest ahead
};

/// Lays out levels that are made of tiles. The level is complete with the last tile.
class SceneRandomTile : public SceneComponent {
 public:
  // For the next level; they stay until they are cleared.
  void AddTile(const TileData& tile) { nextTiles_.push_back(tile); }
  void Clear() { nextTiles_.clear(); }
  int GetTileCount() const { return static_cast<int>(nextTiles_.size()); }

  void OnEnter() override;
  void OnLeave() override;
  /// Begins to load here: assets that are at hand complete the level at once, and everybody has to have entered it.
  void Update() override;

 private:
  template <class F>
  void Request(const std::string& asset, LoadPriority priority, F arrived);
  void OnGround(const TileData& tile, const Ref<host::Object>& file);
  void OnLightMap(size_t index, const Ref<host::Object>& picture);
  void OnTile(const TileData& tile, const Ref<host::Object>& object);
  void Place(const TileData& tile, host::Node& object) const;

  std::vector<TileData> nextTiles_;

  // Of the present level.
  bool isNew_ = false;
  std::vector<TileData> tiles_;
  std::vector<AStarTile> ground_;  // that has arrived
  std::vector<std::string> lightMapNames_;
  std::vector<Ref<host::Picture>> lightMaps_;
  size_t lightMapsLeft_ = 0, tilesLeft_ = 0;
  std::deque<AssetLoan> assets_;
};

}  // namespace velmora
