#include "scene/area/scene_culling_group.h"

#include "base/describe.h"
#include "engine/root/engine_delegate_core.h"
#include "host/draw/camera.h"
#include "host/physics/physics.h"
#include "host/tree/node.h"

namespace velmora {

void CullingUnit::Active(bool on) const {
  if (sphere) sphere->Self().Active(on);
  for (const Ref<host::Node>& object : cullObjs) {
    if (object) object->Active(on);
  }
}

void SceneCullingGroup::Start() {
  After(EngineDelegateCore::CullingDelay, Bind<&SceneCullingGroup::SetUpCulling>(this));
}

void SceneCullingGroup::SetUpCulling() {
  Dispose();
  if (!EngineDelegateCore::UseSceneCulling) return;
  RefreshCamera();
  for (const Ref<CullingUnit>& unit : cullingObjs) {
    if (!unit) continue;
    const Ref<host::SphereCollider>& sphere = unit->sphere;
    watched_.push_back({unit, sphere ? sphere->Self().Position() : Vec3(), sphere ? sphere->radius : 0});
    unit->Active(false);
  }
  LateUpdate();
}

void SceneCullingGroup::RefreshCamera() {
  camera_ = host::Camera::Main();
}

void SceneCullingGroup::LateUpdate() {
  if (!camera_) return;
  for (size_t i = 0; i < watched_.size(); ++i) {  // who is switched on may dispose of them
    const bool visible = camera_->Sees(watched_[i].centre, watched_[i].radius);
    if (std::exchange(watched_[i].visible, visible) != visible && watched_[i].unit) watched_[i].unit->Active(visible);
  }
}

void CullingUnit::Describe() {
  velmora::Describe<CullingUnit>("CullingUnit")
      .Base<host::Component>()
      .Field("sphere", &CullingUnit::sphere)
      .Field("cullObjs", &CullingUnit::cullObjs);
}

void SceneCullingGroup::Describe() {
  velmora::Describe<SceneCullingGroup>("SceneCullingGroup")
      .Base<host::Component>()
      .Field("cullingObjs", &SceneCullingGroup::cullingObjs);
}

}  // namespace velmora
