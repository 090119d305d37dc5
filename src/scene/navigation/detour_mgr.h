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
  void UnLoad() { detour_->UnLoad(); }
  DetourBase& Detour() const { return *detour_; }

  int FindStraightPath(const IDetourSender* sender, Vec3 start, Vec3 end, std::vector<Vec3>& nodeList) const {
    return detour_->FindStraightPath(sender, start, end, nodeList);
  }
  int Raycast(const IDetourSender* sender, Vec3 start, Vec3 end, Vec3& hitpoint) const {
    return detour_->Raycast(sender, start, end, hitpoint);
  }
  float GetHeight(const IDetourSender* sender, Vec3 point) const { return detour_->GetHeight(sender, point); }
  Vec3 FixStartPoint(Vec3 startPoint) const { return detour_->FixStartPoint(startPoint); }
  bool IsPositionWalkable(const IDetourSender* sender, Vec3 point) const {
    return detour_->IsPositionWalkable(sender, point);
  }
  void AddObstacle(Vec3 place, float width, float length) { detour_->AddObstacle(place, width, length); }
  void RemoveObstacle(Vec3 place, float width, float length) { detour_->RemoveObstacle(place, width, length); }
  /// The ground is made of tiles.
  bool IsDetourAStar() const;

 private:
  std::unique_ptr<DetourBase> detour_;
};

}  // namespace velmora
