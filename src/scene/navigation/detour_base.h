#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "host/math.h"
#include "scene/navigation/i_detour_sender.h"

namespace velmora {

/// What path and ray queries answer.
struct DetourState {
  static constexpr int DT_SUCCESS = 0, DT_ERR_NO_NEAR_START = -1, DT_ERR_NO_NEAR_END = -2, DT_ERR_NO_PATH = -3,
                       DT_ERR_NO_MESH = -4;
};

/// One straight way, with room for all the corners that it may have.
struct NavPath {
  static constexpr size_t MAX_POLYS = 512;

  std::array<float, 3> startPos{}, endPos{};
  std::vector<float> straightPath = std::vector<float>(3 * MAX_POLYS);
  std::vector<uint8_t> straightPathFlags = std::vector<uint8_t>(MAX_POLYS);
  std::vector<uint32_t> straightPathPolys = std::vector<uint32_t>(MAX_POLYS);
  int straightPathCount = 0;
};

/// Finds ways over the ground of a level. Each kind of ground derives from it; this one knows no ground at all.
/// `sender`: whose abilities count; may be none.
class DetourBase {
 public:
  virtual ~DetourBase() = default;

  virtual void UnLoad() {}
  /// The corners of the way, its start included; none when there is no way.
  virtual int FindStraightPath(const IDetourSender* sender, Vec3 start, Vec3 end, std::vector<Vec3>& nodeList);
  /// `hitpoint`: where the straight way to `end` stops; `start` when the first step is barred already.
  virtual int Raycast(const IDetourSender* sender, Vec3 start, Vec3 end, Vec3& hitpoint);
  virtual float GetHeight(const IDetourSender*, Vec3) { return 0; }
  virtual bool IsPositionWalkable(const IDetourSender*, Vec3) { return false; }
  virtual void RemoveObstacle(Vec3 /*obstaclePosition*/, float /*width*/, float /*length*/) {}
  virtual void AddObstacle(Vec3 /*obstaclePosition*/, float /*widht*/, float /*length*/) {}
  /// A place to start from that can be walked on.
  virtual Vec3 FixStartPoint(Vec3 startPoint) { return startPoint; }

  /// How far one gets from `start` towards `dir`, at most ten times the length of `dir`.
  float RaycastDistance(const IDetourSender* sender, Vec3 start, Vec3 dir);
};

}  // namespace velmora
