#include "render/terrain/terrain_behaviour_impl.h"

#include <algorithm>
#include <cmath>

namespace velmora {

void ChunkBeh::Init(Ref<host::Node> chunk, int id) {
  mChunkObj = chunk;
  mID = id;
  if (chunk) mPrecastLodList = FindLayers(*chunk, false);
}

void ChunkBeh::SetCurLod(ELod lod, bool lodonly) {
  if (lod == mlod) return;
  mlod = lod;
  for (const XLod& layer : mPrecastLodList) {
    if (layer.mLodObj) layer.mLodObj->Active(Shows(layer, lod, lodonly));
  }
}

std::vector<std::string> ChunkBeh::GetVisibleLod() const {
  std::vector<std::string> names;
  for (const XLod& layer : mPrecastLodList) {
    if (layer.mLod <= mlod) names.push_back("Chunk_" + std::to_string(mID) + "_" + std::string(NameOf(layer.mLod)));
  }
  return names;
}

void TerrainBehaviourImpl::Init(Ref<host::Node> terrainX, Ref<host::Node> hero, int maxRow, int maxCol, int size,
                                std::vector<ELod> ring) {
  terrain_ = terrainX;
  hero_ = hero;
  rowCount_ = std::clamp(maxRow, 0, farthest_);
  columnCount_ = std::clamp(maxCol, 0, farthest_);
  chunkSize_ = size;
  lodRing_ = std::move(ring);
  // A level may tell of more squares than it has: none of those is worth its memory.
  chunks_.resize(std::min(static_cast<size_t>(rowCount_) * columnCount_, terrainX->ChildCount()));
  for (size_t i = 0; i < chunks_.size(); ++i) chunks_[i].Init(terrainX->Child(i), static_cast<int>(i));
}

void TerrainBehaviourImpl::SetLodRing(const std::vector<ELod>& ring) {
  if (ring == lodRing_) return;
  lodRing_ = ring;
  ChunkVisibleUpdate(true);
}

void TerrainBehaviourImpl::ChunkVisibleUpdate(bool force) {
  if (!hero_ || !terrain_ || chunkSize_ <= 0) return;
  const Vec3 place = terrain_->PointToLocal(hero_->Position()) / static_cast<float>(chunkSize_);
  const auto square = [](float along) { return static_cast<int>(std::fmax(-farthest_, std::fmin(along, farthest_))); };
  const int row = square(place.z), column = square(place.x);
  if (row == currentRow_ && column == currentColumn_ && !force) return;

  const int rings = static_cast<int>(lodRing_.size());
  for (int r = 0; r < rings; ++r) {
    for (ChunkBeh* chunk : GetChunkInRing(currentRow_, currentColumn_, r)) chunk->SetCurLod(ELod::LOD_0, lodOnly_);
  }
  currentRow_ = row;
  currentColumn_ = column;
  for (int r = 0; r < rings; ++r) {
    for (ChunkBeh* chunk : GetChunkInRing(row, column, r)) chunk->SetCurLod(lodRing_[r], lodOnly_);
  }
}

int TerrainBehaviourImpl::GetCenterChunkID() const {
  return currentRow_ == nowhere_ ? -1 : currentRow_ * columnCount_ + currentColumn_;
}

std::vector<std::string> TerrainBehaviourImpl::GetVisibleLodArray() {
  std::vector<std::string> names;
  for (size_t r = 0; r < lodRing_.size(); ++r) {
    for (const ChunkBeh* chunk : GetChunkInRing(currentRow_, currentColumn_, static_cast<int>(r))) {
      for (std::string& name : chunk->GetVisibleLod()) names.push_back(std::move(name));
    }
  }
  return names;
}

ChunkBeh* TerrainBehaviourImpl::GetValidChunkBeh(int row, int column) {
  if (row < 0 || row >= rowCount_ || column < 0 || column >= columnCount_) return nullptr;
  const size_t id = static_cast<size_t>(row) * columnCount_ + column;
  return id < chunks_.size() ? &chunks_[id] : nullptr;
}

std::vector<ChunkBeh*> TerrainBehaviourImpl::GetChunkInRing(int row, int col, int r) {
  std::vector<ChunkBeh*> ring;
  const int top = row - r, left = col - r;
  for (int k = 0; k <= 2 * r; ++k) {
    for (ChunkBeh* chunk : {GetValidChunkBeh(top, left + k), GetValidChunkBeh(top + k, left),
                            GetValidChunkBeh(row + r, left + k), GetValidChunkBeh(top + k, col + r)}) {
      if (chunk && std::find(ring.begin(), ring.end(), chunk) == ring.end()) ring.push_back(chunk);
    }
  }
  return ring;
}

}  // namespace velmora
