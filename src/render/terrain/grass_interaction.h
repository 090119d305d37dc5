#pragma once

#include <cstdint>
#include <deque>
#include <vector>

#include "host/draw/picture.h"
#include "host/math.h"
#include "render/terrain/level_of_detail.h"

namespace velmora {

enum class ETexMask { R = 1, G = 2, B = 3, Grass = 4 };

/// Bends the grass where actors go. At the highest quality shaders read a picture of the terrain, in which each trodden
/// cell rises quickly and springs back slowly; at the others only one place.
class GrassInteraction {
 public:
  static GrassInteraction& Instance();

  /// `offset`: the terrain's corner; `length`: of its edge.
  void DoStart(Vec3 offset, float waveTime, int length, TerrainQualityLevel qualityLevel);
  void SwitchQuality(TerrainQualityLevel level);
  void DoUpdate();
  void DoEnd();

  /// x, y and z: a place in the world; w: a radius. Only the latest few hundred are kept until the next `DoUpdate`.
  void AddPos(Vec4 pos);
  void ClearPlayer() { obstacles_.clear(); }
  /// Without a radius it is that of an actor.
  static void UpdatePos(Vec4 pos, ETexMask mask = ETexMask::Grass);
  static void UpdateCircle(Vec3 pos, float radius, ETexMask mask = ETexMask::Grass);

 private:
  static constexpr int textureSize_ = 256;
  struct Cell {
    float push = 0;  // 0 at rest, 1 flat on the ground
    bool rising = false, springing = false;
  };

  void MakeTexture();
  void DoUpdateHigh();
  void Push(Vec4 obstacle);
  bool MoveCells();
  void Show(int index);

  std::deque<Vec4> obstacles_;
  Ref<host::Picture> texture_;
  int length_ = 0;
  Vec3 terrainOffset_;
  std::vector<Cell> cells_;  // column by column: x, then z
  std::vector<int> risingCells_, springingCells_;
  float waveTime_ = 0;  // seconds from flat to rest
  TerrainQualityLevel terrainLevel_ = TerrainQualityLevel::None;
};

}  // namespace velmora
