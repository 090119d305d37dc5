#include "scene/navigation/detour_mgr.h"

#include "base/bytes.h"
#include "core/logger.h"
#include "scene/navigation/a_start_detour.h"
#include "scene/navigation/nav_mesh_detour.h"

namespace velmora {

namespace {

int FlagsOf(const IDetourSender* sender) {
  return sender ? sender->GetMotionAilityFlags() : 0;
}

}  // namespace

// --- Without ground

int DetourBase::FindStraightPath(const IDetourSender*, Vec3, Vec3, std::vector<Vec3>& nodeList) {
  nodeList.clear();
  return DetourState::DT_SUCCESS;
}

int DetourBase::Raycast(const IDetourSender*, Vec3, Vec3, Vec3& hitpoint) {
  hitpoint = {};
  return DetourState::DT_SUCCESS;
}

float DetourBase::RaycastDistance(const IDetourSender* sender, Vec3 start, Vec3 dir) {
  Vec3 hitpoint;
  const int code = Raycast(sender, start, start + dir * 10.f, hitpoint);
  return code == 0 || code == 1 ? glm::distance(hitpoint, start) : 0;
}

// --- On a mesh

void NavMeshDetour::Load(std::span<const uint8_t> data) {
  mesh.Load(AsText(data));
}

int NavMeshDetour::FindStraightPath(const IDetourSender* sender, Vec3 start, Vec3 end, std::vector<Vec3>& nodeList) {
  nodeList = mesh.FindPath(start, end, FlagsOf(sender));
  return DetourState::DT_SUCCESS;
}

int NavMeshDetour::Raycast(const IDetourSender* sender, Vec3 start, Vec3 end, Vec3& hitpoint) {
  hitpoint = mesh.Cast(start, end, FlagsOf(sender));
  return DetourState::DT_SUCCESS;
}

float NavMeshDetour::GetHeight(const IDetourSender* sender, Vec3 point) {
  return mesh.Height(point, FlagsOf(sender));
}

bool NavMeshDetour::IsPositionWalkable(const IDetourSender* sender, Vec3 point) {
  return mesh.Walkable(point, FlagsOf(sender));
}

// --- The service

bool DetourMgr::LoadNavMesh(std::span<const uint8_t> data) {
  auto detour = std::make_unique<NavMeshDetour>();
  try {
    detour->Load(data);
  } catch (const std::exception& error) {
    D::error(error.what());
    mDetour = std::make_unique<DetourBase>();
    return false;
  }
  mDetour = std::move(detour);
  return true;
}

void DetourMgr::LoadAStar(std::span<const AStarTile> data) {
  mDetour = std::make_unique<AStartDetour>(data);
}

bool DetourMgr::IsDetourAStar() const {
  return dynamic_cast<const AStartDetour*>(mDetour.get()) != nullptr;
}

}  // namespace velmora
