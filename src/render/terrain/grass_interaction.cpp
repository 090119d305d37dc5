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
  mTerrainOffset = {offset.x, 0, offset.z};
  mLength = length;
  mWaveTime = waveTime;
  host::ShaderGlobals().Set("_GrassShader_WaveDistance", 1.f);
  host::ShaderGlobals().Set("_TerrainOffsetSize", Vec4(mTerrainOffset, length));
  SwitchQuality(qualityLevel);
}

void GrassInteraction::SwitchQuality(TerrainQualityLevel level) {
  if (level == mCurTerrainLevel) return;
  mCurTerrainLevel = level;
  DoEnd();
  if (level == TerrainQualityLevel::High) MakeTexture();
}

void GrassInteraction::DoEnd() {
  host::Destroy(mTex);
  mTex = nullptr;
  mAddIndex.clear();
  mMinusIndex.clear();
}

void GrassInteraction::MakeTexture() {
  mTex = host::Picture::Create(mTexSize, mTexSize, SupportedFormat());
  _cells.assign(mTexSize * mTexSize, {});
  host::ShaderGlobals().Set(obstacleTex, Ref<host::Texture>(mTex));
}

void GrassInteraction::AddPos(Vec4 pos) {
  constexpr size_t most = 256;  // at the lowest render quality nobody takes them out
  if (_obstacles.size() == most) _obstacles.pop_front();
  _obstacles.push_back(pos);
}

void GrassInteraction::UpdatePos(Vec4 pos, ETexMask) {
  if (pos.w <= 0.01f) pos.w = 0.5f;
  Instance().AddPos(pos);
}

void GrassInteraction::UpdateCircle(Vec3 pos, float radius, ETexMask) {
  Instance().AddPos(Vec4(pos, radius));
}

void GrassInteraction::DoUpdate() {
  if (mCurTerrainLevel == TerrainQualityLevel::High) return DoUpdateHigh();
  if (_obstacles.empty()) return;
  host::ShaderGlobals().Set(obstaclePos, Vec4(Vec3(_obstacles.front()), 0));
  _obstacles.clear();
}

void GrassInteraction::DoUpdateHigh() {
  if (!mTex) MakeTexture();  // the terrain that had it is gone
  for (const Vec4& obstacle : _obstacles) {
    if (mLength > 0) Push(obstacle);
  }
  _obstacles.clear();
  if (MoveCells()) mTex->Apply();
  host::ShaderGlobals().Set(obstacleTex, Ref<host::Texture>(mTex));
}

void GrassInteraction::Push(Vec4 obstacle) {
  const Vec3 place = Vec3(obstacle) - mTerrainOffset;
  host::ShaderGlobals().Set(obstaclePos, Vec4(place, 0));
  const Vec4 inCells = Vec4(place, obstacle.w) / static_cast<float>(mLength) * static_cast<float>(mTexSize);
  constexpr float farthest = 1'000'000;  // beyond it there are no cells, and soon no whole numbers
  if (!(std::abs(inCells.x) < farthest && std::abs(inCells.z) < farthest)) return;
  const int radius = static_cast<int>(std::fmax(-1.f, std::fmin(inCells.w, 10.f)));
  const int x = static_cast<int>(inCells.x), z = static_cast<int>(inCells.z);
  for (int i = -radius; i <= radius; ++i) {
    const int width = radius - std::abs(i);
    for (int j = -width; j <= width; ++j) {
      const int index = (x + i) * mTexSize + z + j;  // beyond an edge in z lies the next column
      if (index < 0 || index >= mTexSize * mTexSize || std::exchange(_cells[index].rising, true)) continue;
      mAddIndex.push_back(index);
    }
  }
}

bool GrassInteraction::MoveCells() {
  const bool changed = !mAddIndex.empty() || !mMinusIndex.empty();
  const float time = host::Time().Delta();
  std::erase_if(mAddIndex, [&](int index) {
    Cell& cell = _cells[index];
    cell.push = std::min(1.f, cell.push + time * 10);
    Show(index);
    cell.rising = cell.push < 1;
    if (!cell.rising && !std::exchange(cell.springing, true)) mMinusIndex.push_back(index);
    return !cell.rising;
  });
  std::erase_if(mMinusIndex, [&](int index) {
    Cell& cell = _cells[index];
    cell.push = std::max(0.f, cell.push - time / mWaveTime);
    Show(index);
    cell.springing = cell.push > 0;
    return !cell.springing;
  });
  return changed;
}

void GrassInteraction::Show(int index) {
  mTex->Set(index / mTexSize, index % mTexSize, {0, 0, 0, _cells[index].push});
}

}  // namespace velmora
