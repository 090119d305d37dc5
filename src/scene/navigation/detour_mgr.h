#pragma once

#include <memory>
#include <span>
#include <vector>

#include "scene/level/scene_component.h"
#include "scene/navigation/detour_base.h"

namespace velmora {

struct AStarTile;

/// Answers all questions about ways and ground, by the path finder that fits the level. Before one is loaded there is
/// no way anywhere: rays end where they start.
class DetourMgr : public SceneComponent {
 public:
  DetourMgr();

  /// Takes a level's navigation mesh. Damaged data is logged, and there is no way then.
  bool LoadNavMesh(std::span<const uint8_t> data);
  /// Takes the ground of a level that is laid out with tiles.
  void LoadAStar(std::span<const AStarTile> data);
  void UnLoad() { mDetour->UnLoad(); }
  DetourBase& Detour() const { return *mDetour; }

  int FindStraightPath(const IDetourSender* sender, Vec3 start, Vec3 end, std::vector<Vec3>& nodeList) const {
    return mDetour->FindStraightPath(sender, start, end, nodeList);
  }
  int Raycast(const IDetourSender* sender, Vec3 start, Vec3 end, Vec3& hitpoint) const {
    return mDetour->Raycast(sender, start, end, hitpoint);
  }
  float GetHeight(const IDetourSender* sender, Vec3 point) const { return mDetour->GetHeight(sender, point); }
  Vec3 FixStartPoint(Vec3 startPoint) const { return mDetour->FixStartPoint(startPoint); }
  bool IsPositionWalkable(const IDetourSender* sender, Vec3 point) const {
    return mDetour->IsPositionWalkable(sender, point);
  }
  void AddObstacle(Vec3 place, float width, float length) { mDetour->AddObstacle(place, width, length); }
  void RemoveObstacle(Vec3 place, float width, float length) { mDetour->RemoveObstacle(place, width, length); }
  /// The ground is made of tiles.
  bool IsDetourAStar() const;

 private:
  std::unique_ptr<DetourBase> mDetour;
};

}  // namespace velmora
