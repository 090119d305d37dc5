/*
 * Gives the answers of a level without ground, and measures rays for all kinds of ground through
 * the virtual `Raycast`.
 */
#include "scene/navigation/detour_base.h"

namespace velmora {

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
  // Any code but 0 and 1 counts as no distance at all.
  return code == 0 || code == 1 ? glm::distance(hitpoint, start) : 0;
}

}  // namespace velmora
