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
  mTerrainXObj = terrainX;
  mHeroObj = hero;
  mMaxRow = std::clamp(maxRow, 0, farthest);
  mMaxCol = std::clamp(maxCol, 0, farthest);
  mSize = size;
  mLodRing = std::move(ring);
  // A level may tell of more squares than it has: none of those is worth its memory.
  mChunkGrid.resize(std::min(static_cast<size_t>(mMaxRow) * mMaxCol, terrainX->ChildCount()));
  for (size_t i = 0; i < mChunkGrid.size(); ++i) mChunkGrid[i].Init(terrainX->Child(i), static_cast<int>(i));
}

void TerrainBehaviourImpl::SetLodRing(const std::vector<ELod>& ring) {
  if (ring == mLodRing) return;
  mLodRing = ring;
  ChunkVisibleUpdate(true);
}

void TerrainBehaviourImpl::ChunkVisibleUpdate(bool force) {
  if (!mHeroObj || !mTerrainXObj || mSize <= 0) return;
  const Vec3 place = mTerrainXObj->PointToLocal(mHeroObj->Position()) / static_cast<float>(mSize);
  const auto square = [](float along) { return static_cast<int>(std::fmax(-farthest, std::fmin(along, farthest))); };
  const int row = square(place.z), column = square(place.x);
  if (row == mCurrRow && column == mCurrCol && !force) return;

  const int rings = static_cast<int>(mLodRing.size());
  for (int r = 0; r < rings; ++r) {
    for (ChunkBeh* chunk : GetChunkInRing(mCurrRow, mCurrCol, r)) chunk->SetCurLod(ELod::LOD_0, _lodOnly);
  }
  mCurrRow = row;
  mCurrCol = column;
  for (int r = 0; r < rings; ++r) {
    for (ChunkBeh* chunk : GetChunkInRing(row, column, r)) chunk->SetCurLod(mLodRing[r], _lodOnly);
  }
}

int TerrainBehaviourImpl::GetCenterChunkID() const {
  return mCurrRow == nowhere ? -1 : mCurrRow * mMaxCol + mCurrCol;
}

std::vector<std::string> TerrainBehaviourImpl::GetVisibleLodArray() {
  std::vector<std::string> names;
  for (size_t r = 0; r < mLodRing.size(); ++r) {
    for (const ChunkBeh* chunk : GetChunkInRing(mCurrRow, mCurrCol, static_cast<int>(r))) {
      for (std::string& name : chunk->GetVisibleLod()) names.push_back(std::move(name));
    }
  }
  return names;
}

ChunkBeh* TerrainBehaviourImpl::GetValidChunkBeh(int row, int column) {
  if (row < 0 || row >= mMaxRow || column < 0 || column >= mMaxCol) return nullptr;
  const size_t id = static_cast<size_t>(row) * mMaxCol + column;
  return id < mChunkGrid.size() ? &mChunkGrid[id] : nullptr;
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
