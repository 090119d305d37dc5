#include "scene/level/scene_camera_transition_area_mgr.h"

#include "action/camera/camera_transition_area.h"
#include "engine/root/engine_delegate_core.h"

namespace velmora {

void SceneCameraTransitionAreaMgr::OnEnter() {
  std::erase_if(areas_, [](const Ref<CameraTransitionArea>& area) { return !area; });  // they went with their level
  if (!EngineDelegateCore::NeedCameraTransitionArea) return;
  for (Ref<CameraTransitionArea>& area : host::FindAll<CameraTransitionArea>()) areas_.push_back(std::move(area));
}

void SceneCameraTransitionAreaMgr::SetHero(const Ref<host::Node>& tf) {
  for (const Ref<CameraTransitionArea>& area : areas_) {
    if (area) area->target = tf;
  }
}

}  // namespace velmora
