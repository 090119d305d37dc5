#pragma once

#include <string>
#include <vector>

#include "render/terrain/level_of_detail.h"

namespace velmora {

/// One square of the terrain with its layers.
class ChunkBeh {
 public:
  /// None: a square without anything in it.
  void Init(Ref<host::Node> chunk, int id);
  void SetCurLod(ELod lod, bool lodonly);
  /// "Chunk_21_LOD_2" for each layer up to the present level.
  std::vector<std::string> GetVisibleLod() const;

  ELod mlod = ELod::LOD_0;
  Ref<host::Node> mChunkObj;
  std::vector<XLod> mPrecastLodList;
  int mID = 0;
};

/// Shows the squares around the hero in more detail than the others: ring by ring, the hero's own square being ring 0.
/// Rows run along the root's z axis, columns along x; the child `row * columns + column` stands there.
class TerrainBehaviourImpl {
 public:
  /// `size`: the edge of a square. `ring`: the level of each ring.
  void Init(Ref<host::Node> terrainX, Ref<host::Node> hero, int maxRow, int maxCol, int size, std::vector<ELod> ring);

  void SetHero(Ref<host::Node> hero) { hero_ = hero; }
  void SetLodRing(const std::vector<ELod>& ring);
  bool LodOnly() const { return lodOnly_; }
  void LodOnly(bool value) { lodOnly_ = value; }

  /// Follows the hero; `force` also when it is still in the same square.
  void ChunkVisibleUpdate(bool force = false);
  /// -1 before the hero was anywhere.
  int GetCenterChunkID() const;
  /// The layers of all rings that show, from the hero outwards.
  std::vector<std::string> GetVisibleLodArray();
  /// None outside the terrain.
  ChunkBeh* GetValidChunkBeh(int row, int column);
  std::vector<ChunkBeh*> GetChunkInRing(int row, int col, int r);

 private:
  static constexpr int nowhere_ = -99;
  static constexpr int farthest_ = 10'000;  // squares; a lost hero may be anywhere, or nowhere

  Ref<host::Node> hero_, terrain_;
  int rowCount_ = 0, columnCount_ = 0, chunkSize_ = 0;
  std::vector<ChunkBeh> chunks_;  // row by row; the last one may be shorter
  std::vector<ELod> lodRing_;
  int currentRow_ = nowhere_, currentColumn_ = nowhere_;
  bool lodOnly_ = false;
};

}  // namespace velmora
