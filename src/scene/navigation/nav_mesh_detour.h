#pragma once

#include <span>

#include "host/navigation/nav_mesh.h"
#include "scene/navigation/detour_base.h"

namespace velmora {

/// Finds ways over the navigation mesh of a level. A sender without abilities has no way anywhere. Without a sender all
/// ground counts that isn't disabled.
class NavMeshDetour : public DetourBase {
 public:
  /// How far beside a place its ground is looked for. For those who ask: the mesh itself has the same numbers.
  static constexpr Vec3 DT_EXTEND{2, 4, 2};

  /// Throws BadValue when the data is damaged.
  void Load(std::span<const uint8_t> data);

  int FindStraightPath(const IDetourSender* sender, Vec3 start, Vec3 end, std::vector<Vec3>& nodeList) override;
  int Raycast(const IDetourSender* sender, Vec3 start, Vec3 end, Vec3& hitpoint) override;
  float GetHeight(const IDetourSender* sender, Vec3 point) override;
  bool IsPositionWalkable(const IDetourSender* sender, Vec3 point) override;

 private:
  host::NavMesh mesh_;
};

}  // namespace velmora
