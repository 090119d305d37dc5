/*
 * Passes each query to the navigation mesh together with the sender's abilities as flags. Senders
 * whose flags are 0 are answered at once and don't reach the mesh.
 */
#include "scene/navigation/nav_mesh_detour.h"

#include "base/bytes.h"

namespace velmora {

namespace {

/// Who asks without a name may walk everywhere, an actor that has lost all its abilities nowhere.
bool IsLame(const IDetourSender* sender) {
  return sender && sender->GetMotionAilityFlags() == 0;
}
// 0 means that nobody asks by name. `IsLame` has to be tested first, or an actor without abilities
// would look the same to the mesh.
int FlagsOf(const IDetourSender* sender) {
  return sender ? sender->GetMotionAilityFlags() : 0;
}

}  // namespace

void NavMeshDetour::Load(std::span<const uint8_t> data) {
  mesh_.Load(AsText(data));
}

int NavMeshDetour::FindStraightPath(const IDetourSender* sender, Vec3 start, Vec3 end, std::vector<Vec3>& nodeList) {
  nodeList = IsLame(sender) ? std::vector<Vec3>() : mesh_.FindPath(start, end, FlagsOf(sender));
  return DetourState::DT_SUCCESS;
}

int NavMeshDetour::Raycast(const IDetourSender* sender, Vec3 start, Vec3 end, Vec3& hitpoint) {
  // A lame sender stays at `start`, so `RaycastDistance` gives 0 for it.
  hitpoint = IsLame(sender) ? start : mesh_.Cast(start, end, FlagsOf(sender));
  return DetourState::DT_SUCCESS;
}

float NavMeshDetour::GetHeight(const IDetourSender* sender, Vec3 point) {
  return IsLame(sender) ? 0 : mesh_.Height(point, FlagsOf(sender));
}

bool NavMeshDetour::IsPositionWalkable(const IDetourSender* sender, Vec3 point) {
  return !IsLame(sender) && mesh_.Walkable(point, FlagsOf(sender));
}

}  // namespace velmora
