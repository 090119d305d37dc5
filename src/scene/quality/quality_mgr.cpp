#include "scene/quality/quality_mgr.h"

#include "engine/assets/project_resource.h"
#include "engine/assets/resource_mgr.h"
#include "engine/root/root_core.h"
#include "host/app/log.h"
#include "host/device/device.h"
#include "host/scene/levels.h"
#include "render/light/light_face_effect.h"

namespace velmora {

void QualityMgr::SetLODQuality(TerrainQualityLevel level) {
  if (const Ref<LightFaceEffect>& light = LightFaceEffect::SingletonInst()) light->SetLODQuality(level, project_);
}

bool QualityMgr::CanCacheObject() {
  constexpr int enough = 600;  // MB
  return host::Device().memory > enough;
}

void QualityMgr::Change(QualityType quality, TerrainQualityLevel level) {
  quality_ = quality;
  if (const Ref<LightFaceEffect>& light = LightFaceEffect::SingletonInst()) {
    host::Safely([&] { light->SetQualityLevel(level, project_); });
  }
  RefreshLodScene();
}

void QualityMgr::RefreshLodScene() {
  ProjectResource* service = RootCore::ResMgrImp();
  const std::string scene = host::Scenes().Active()->Name() + "_LOD_1";
  // A level on its way brings its own scenery when it is entered.
  if (!service || service->IsLoadingAddtiveScene() || ResourceMgr::Instance().IsLoadingScene()) return;
  if (service->GetBundleName(scene).empty() && service->GetBundleName(scene + ".level").empty()) return;
  service->UnLoadAdditiveScene(scene);
  service->GetAdditiveScene(scene, {}, LoadPriority::MostPrior);
}

}  // namespace velmora
