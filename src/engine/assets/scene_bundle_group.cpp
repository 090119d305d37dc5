#include "engine/assets/scene_bundle_group.h"

#include <algorithm>

#include "base/text/split.h"
#include "engine/assets/resource_mgr.h"
#include "engine/cache/asset_bundle_group.h"
#include "engine/root/engine_log.h"
#include "engine/root/root_core.h"
#include "host/app/log.h"

namespace velmora {

namespace {

using host::LogError;  // also for the markers of a level's loading: so they reach the day log

std::string GetSceneName(std::string bundleName) {
  constexpr std::string_view ending = ".bundle";
  for (size_t at; (at = bundleName.find(ending)) != std::string::npos;) bundleName.erase(at, ending.size());
  return bundleName;
}

/// The bundle stays open as long as the scene may need it.
void MarkSceneBundle(const std::string& bundleName) {
  BundleResource* entry = ResourceMgr::Instance().AssetBundleGroup().Cache()[bundleName];
  if (!entry) return;
  entry->IsSceneBundle = true;
  entry->BundleInfo->IsDependency = true;
  entry->Touch();
}

}  // namespace

void SceneBundleGroup::GetScene(const std::string& name, const Delegate<void()>& callBack, bool isAdditive) {
  const std::string bundleName = FindBundle(name);
  if (bundleName.empty()) return;

  ++requestNumber_;
  currentLoad_.Cancel();
  AssetBundleGroup& bundles = ResourceMgr::Instance().AssetBundleGroup();
  if ((bundles.HasCached(bundleName) || RootCore::IsResEditor()) && LowerCase(name) != LowerCase(wantedScene_)) {
    MarkSceneBundle(bundleName);
    LoadScene(name, isAdditive);
    callBack();
    return;
  }
  wantedScene_ = name;
  LogError("scenelog 02 Preload scene Bundle:{0}", bundleName);
  const auto arrived = [=, this, asked = requestNumber_](const std::string& bundleName,
                                                         const Ref<host::Bundle>& bundle) {
    if (!bundle) {
      Logger::GetFile(LogFile::Res).LogError(bundleName + " assetBundel == null");
      return LogError("{0} assetBundel == null", bundleName);
    }
    MarkSceneBundle(bundleName);
    LogError("scenelog 04: OnLoadAssetBundle:{0}_{1}", GetSceneName(bundleName), wantedScene_);
    if (asked != requestNumber_) return;  // another scene is wanted by now
    host::Safely(callBack);
    LoadScene(name, isAdditive);
  };
  bundles.PreloadBundle(bundleName, While(this, arrived), LoadPriority::MostPrior, true);
}

std::string SceneBundleGroup::BundleOf(const std::string& scene) {
  const auto& manager = ResourceMgr::Instance();
  const std::string bundleName = manager.GetBundleName(scene);
  return bundleName.empty() ? manager.GetBundleName(scene + ".level") : bundleName;
}

/// The same, with a line in the log when there is none.
std::string SceneBundleGroup::FindBundle(const std::string& scene) {
  const std::string bundleName = BundleOf(scene);
  if (bundleName.empty()) LogError("can not find scene: {0}", scene);
  return bundleName;
}

void SceneBundleGroup::LoadScene(const std::string& name, bool isAdditive) {
  wantedScene_ = name;
  isBeside_ = isAdditive;
  currentLoad_ =
      isBeside_ ? RootCore::MSystem()->BeginLoadSceneAsync(name) : host::Scenes().Load(name, host::LoadMode::Single);
  if (!currentLoad_) LogError("can not load scene: {0}", name);
}

// --- On top of the level

void SceneBundleGroup::GetAdditiveScene(const std::string& name, const Delegate<void()>& callBack) {
  const auto known = std::find_if(onTop_.begin(), onTop_.end(),
                                  [&](const OnTop& scene) { return scene.name == name && !scene.IsOver(); });
  if (known != onTop_.end()) {
    known->callbacks.push_back(callBack);
    return;
  }
  const std::string bundleName = FindBundle(name);
  if (bundleName.empty()) return;
  onTop_.push_back({name, host::Scenes().Active(), {callBack}, {}});
  const auto arrived = [this, name](const std::string& bundleName, const Ref<host::Bundle>& bundle) {
    OnLoadBundleOnTop(name, bundleName, bundle);
  };
  ResourceMgr::Instance().AssetBundleGroup().PreloadBundle(bundleName, While(this, arrived), LoadPriority::MostPrior,
                                                           true);
}

void SceneBundleGroup::OnLoadBundleOnTop(const std::string& scene, const std::string& bundleName,
                                         const Ref<host::Bundle>& bundle) {
  const auto waiting = std::find_if(onTop_.begin(), onTop_.end(), [&](const OnTop& other) {
    return other.name == scene && !other.load && !other.IsOver();
  });
  if (waiting == onTop_.end()) return;
  MarkSceneBundle(bundleName);
  if (bundle) waiting->load = host::Scenes().Load(scene, host::LoadMode::Additive);
  if (waiting->load) return;
  LogError("can not load scene: {0}", scene);
  onTop_.erase(waiting);
}

void SceneBundleGroup::Update() {
  std::erase_if(onTop_, [](const OnTop& scene) { return scene.IsOver(); });
  for (size_t i = 0; i < onTop_.size(); ++i) {
    if (!onTop_[i].load.Done()) continue;
    const auto callbacks = std::exchange(onTop_[i].callbacks, {});  // they may change the list
    for (const Delegate<void()>& callback : callbacks) host::Safely(callback);
  }
}

void SceneBundleGroup::UnLoadAdditiveScene(const std::string& name) {
  std::erase_if(onTop_, [&](OnTop& scene) {
    if (scene.name == name) scene.load.Cancel();
    return scene.name == name;
  });
  host::Scenes().UnloadNow(name);
}

void SceneBundleGroup::OnLeaveScene() {
  std::erase_if(onTop_, [](OnTop& scene) {
    scene.load.Cancel();
    return !scene.load.Made();
  });
}

}  // namespace velmora
