#include "scene/navigation/detour_mgr.h"

#include "core/debug_log.h"
#include "scene/navigation/a_start_detour.h"
#include "scene/navigation/nav_mesh_detour.h"

namespace velmora {

namespace {

/// Before there is ground nobody leaves his place.
class NoGround : public DetourBase {
  int Raycast(const IDetourSender*, Vec3 start, Vec3, Vec3& hitpoint) override {
    // The base would answer with the origin; this way `RaycastDistance` gives 0.
    hitpoint = start;
    return DetourState::DT_SUCCESS;
  }
};

}  // namespace

DetourMgr::DetourMgr() : detour_(std::make_unique<NoGround>()) {}

bool DetourMgr::LoadNavMesh(std::span<const uint8_t> data) {
  auto detour = std::make_unique<NavMeshDetour>();
  try {
    detour->Load(data);
  } catch (const std::exception& error) {
    D::error(error.what());
    // A failed load also drops the ground that was there before.
    detour_ = std::make_unique<NoGround>();
    return false;
  }
  detour_ = std::move(detour);
  return true;
}

void DetourMgr::LoadAStar(std::span<const AStarTile> data) {
  detour_ = std::make_unique<AStartDetour>(data);
}

bool DetourMgr::IsDetourAStar() const {
  return dynamic_cast<const AStartDetour*>(detour_.get()) != nullptr;
}

}  // namespace velmora
