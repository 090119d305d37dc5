#pragma once

namespace velmora {

/// Kinds of ground that a path query may use; several make a bit set.
enum SamplePolyFlags : int {
  SAMPLE_POLYFLAGS_WALK = 1,
  SAMPLE_POLYFLAGS_SWIM = 2,
  SAMPLE_POLYFLAGS_DOOR = 4,
  SAMPLE_POLYFLAGS_JUMP = 8,
  SAMPLE_POLYFLAGS_DISABLED = 16,
  SAMPLE_POLYFLAGS_BLOCK1 = 32,
  SAMPLE_POLYFLAGS_BLOCK2 = 64,
  SAMPLE_POLYFLAGS_BLOCK3 = 128,
  SAMPLE_POLYFLAGS_BLOCK4 = 256,
  SAMPLE_POLYFLAGS_BLOCK5 = 512,
  SAMPLE_POLYFLAGS_ALL = 65535,
};

/// What the polygons of a navigation mesh are made of. It stands in the mesh's data; no query reads it.
enum SamplePolyAreas : int {
  SAMPLE_POLYAREA_GROUND = 0,
  SAMPLE_POLYAREA_WATER = 1,
  SAMPLE_POLYAREA_ROAD = 2,
  SAMPLE_POLYAREA_DOOR = 3,
  SAMPLE_POLYAREA_GRASS = 4,
  SAMPLE_POLYAREA_JUMP = 5,
};

/// Who asks for a path.
class IDetourSender {
 public:
  virtual ~IDetourSender() = default;
  /// A set of `SamplePolyFlags`.
  virtual int GetMotionAilityFlags() const = 0;
};

}  // namespace velmora
