/*
 * Collects the places of actors and passes them to the grass shaders once per `DoUpdate`. At high
 * quality `Push` marks the cells around each place, `MoveCells` raises and lowers them over time,
 * and `Show` writes them to a texture. The flags of a cell say which of the two index lists it is
 * in, so flags and lists must change together. At other levels a single place goes out, and the
 * rest are dropped.
 */
#include "render/terrain/grass_interaction.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "host/app/time.h"
#include "host/device/device.h"
#include "host/draw/shader.h"

namespace velmora {

namespace {

const host::Prop obstacleTex("_GrassShader_ObstacleTex"), obstaclePos("_GrassShader_ObstaclePos");

// The first of three formats that the device lists. All have an alpha channel, the only one that
// `Show` fills.
host::PixelFormat SupportedFormat() {
  const std::vector<host::PixelFormat>& supported = host::Device().formats;
  for (const auto format : {host::PixelFormat::Alpha8, host::PixelFormat::Argb4444, host::PixelFormat::Rgba32}) {
    if (std::find(supported.begin(), supported.end(), format) != supported.end()) return format;
  }
  return host::PixelFormat::Alpha8;
}

}  // namespace

GrassInteraction& GrassInteraction::Instance() {
  static GrassInteraction instance;
  return instance;
}

void GrassInteraction::DoStart(Vec3 offset, float waveTime, int length, TerrainQualityLevel qualityLevel) {
  terrainOffset_ = {offset.x, 0, offset.z};
  length_ = length;
  waveTime_ = waveTime;
  host::ShaderGlobals().Set("_GrassShader_WaveDistance", 1.f);
  host::ShaderGlobals().Set("_TerrainOffsetSize", Vec4(terrainOffset_, length));
  SwitchQuality(qualityLevel);
}

void GrassInteraction::SwitchQuality(TerrainQualityLevel level) {
  if (level == terrainLevel_) return;
  terrainLevel_ = level;
  // The lists have to be emptied before `MakeTexture` resets the cells, or they would hold indices
  // whose flags are cleared.
  DoEnd();
  if (level == TerrainQualityLevel::High) MakeTexture();
}

void GrassInteraction::DoEnd() {
  host::Destroy(texture_);
  texture_ = nullptr;
  risingCells_.clear();
  springingCells_.clear();
}

void GrassInteraction::MakeTexture() {
  texture_ = host::Picture::Create(textureSize_, textureSize_, SupportedFormat());
  cells_.assign(textureSize_ * textureSize_, {});
  host::ShaderGlobals().Set(obstacleTex, Ref<host::Texture>(texture_));
}

void GrassInteraction::AddPos(Vec4 pos) {
  constexpr size_t most = 256;  // at the lowest render quality nobody takes them out
  if (obstacles_.size() == most) obstacles_.pop_front();
  obstacles_.push_back(pos);
}

void GrassInteraction::UpdatePos(Vec4 pos, ETexMask) {
  if (pos.w <= 0.01f) pos.w = 0.5f;
  Instance().AddPos(pos);
}

void GrassInteraction::UpdateCircle(Vec3 pos, float radius, ETexMask) {
  Instance().AddPos(Vec4(pos, radius));
}

void GrassInteraction::DoUpdate() {
  if (terrainLevel_ == TerrainQualityLevel::High) return DoUpdateHigh();
  if (obstacles_.empty()) return;
  host::ShaderGlobals().Set(obstaclePos, Vec4(Vec3(obstacles_.front()), 0));
  obstacles_.clear();
}

void GrassInteraction::DoUpdateHigh() {
  if (!texture_) MakeTexture();  // the terrain that had it is gone
  for (const Vec4& obstacle : obstacles_) {
    // `Push` divides by the length.
    if (length_ > 0) Push(obstacle);
  }
  obstacles_.clear();
  if (MoveCells()) texture_->Apply();
  host::ShaderGlobals().Set(obstacleTex, Ref<host::Texture>(texture_));
}

void GrassInteraction::Push(Vec4 obstacle) {
  const Vec3 place = Vec3(obstacle) - terrainOffset_;
  host::ShaderGlobals().Set(obstaclePos, Vec4(place, 0));
  // On a terrain of length 512, a place 100 from the corner falls on cell 50, and a radius of 6
  // covers 3 cells.
  const Vec4 inCells = Vec4(place, obstacle.w) / static_cast<float>(length_) * static_cast<float>(textureSize_);
  constexpr float farthest = 1'000'000;  // beyond it there are no cells, and soon no whole numbers
  // Written as a negation so that NaN, which fails every comparison, is turned away too.
  if (!(std::abs(inCells.x) < farthest && std::abs(inCells.z) < farthest)) return;
  // At most 10 cells. A radius of -1 leaves the loop below without a single turn, while 0 still
  // marks one cell.
  const int radius = static_cast<int>(std::fmax(-1.f, std::fmin(inCells.w, 10.f)));
  const int x = static_cast<int>(inCells.x), z = static_cast<int>(inCells.z);
  for (int i = -radius; i <= radius; ++i) {
    // The cells form a diamond: radius 2 gives columns of 1, 3, 5, 3 and 1, together 13.
    const int width = radius - std::abs(i);
    for (int j = -width; j <= width; ++j) {
      const int index = (x + i) * textureSize_ + z + j;  // beyond an edge in z lies the next column
      // The range is tested first, as the exchange already touches the cell. It marks the cell and
      // skips one that was marked before, so no index is listed twice. A cell that is springing
      // back may rise again and is then in both lists.
      if (index < 0 || index >= textureSize_ * textureSize_ || std::exchange(cells_[index].rising, true)) continue;
      risingCells_.push_back(index);
    }
  }
}

bool GrassInteraction::MoveCells() {
  // Asked before the lists shrink: the frame in which the last cell comes to rest must still reach
  // the texture.
  const bool changed = !risingCells_.empty() || !springingCells_.empty();
  const float time = host::Time().Delta();
  std::erase_if(risingCells_, [&](int index) {
    Cell& cell = cells_[index];
    // Flat after a tenth of a second: a frame of 0.02 seconds adds 0.2.
    cell.push = std::min(1.f, cell.push + time * 10);
    Show(index);
    cell.rising = cell.push < 1;
    if (!cell.rising && !std::exchange(cell.springing, true)) springingCells_.push_back(index);
    return !cell.rising;
  });
  // Runs after the rising cells, so one that has just become flat takes its first step back in the
  // same frame. With a `waveTime_` of 2, a frame of 0.02 seconds takes away 0.01.
  std::erase_if(springingCells_, [&](int index) {
    Cell& cell = cells_[index];
    cell.push = std::max(0.f, cell.push - time / waveTime_);
    Show(index);
    cell.springing = cell.push > 0;
    return !cell.springing;
  });
  return changed;
}

void GrassInteraction::Show(int index) {
  // Undoes the index of `Push`: 517 is x 2 and z 5.
  texture_->Set(index / textureSize_, index % textureSize_, {0, 0, 0, cells_[index].push});
}

}  // namespace velmora
