#include "engine/levels/auto_update_mod.h"

#include <algorithm>

#include "app/common/game_config.h"
#include "app/common/game_state.h"
#include "config/conf.h"
#include "core/hub.h"
#include "engine/levels/bundle_task_mgr.h"
#include "engine/root/engine_delegate_core.h"
#include "engine/root/root_core.h"
#include "host/app/time.h"
#include "host/device/device.h"

namespace velmora {

namespace BundleDownload = Game::Functions::BundleDownload;

namespace {

constexpr float updateCheckInterval = 5;
constexpr int netCheckInterval = 150;  // frames
constexpr float firstRest = 5 * 60;    // seconds

}  // namespace

bool AutoUpdateMod::EnableInCurrentState() {
  return Game::GameState::CurrentState == Game::States::NORMAL;
}

void AutoUpdateMod::Start() {
  BaseModule::Start();
  if (!EngineDelegateCore::DynamicResource) return Leave();
  bNetReachable = NetReachable();
  bInWifi = InWifi();
  lastTime = host::Time().Real();

  const int tasks = TryGetIntFormCfg("SmoothTaskNum", 50), interval = TryGetIntFormCfg("UpdateIvl", 0);
  const bool compareSize = TryGetIntFormCfg("NeedCompareSizeInSmoothMode", 0) == 1;
  D::error("TrySetResConfig:{0},{1}, {2}", tasks, interval, compareSize);
  RootCore::ResMgr()->SetSmoothTaskNum(tasks);
  RootCore::ResMgr()->SetUpdateIvl(interval);
  EngineDelegateCore::IsHandleAssetBundleLoadError = TryGetIntFormCfg("HandleAssetBundleLoadError", 0) == 1;
  CanUpdateWhenLoadingScene = TryGetIntFormCfg("CanUpdateWhenLoadingScene", 0) == 1;
}

void AutoUpdateMod::Update() {
  BaseModule::Update();
  if (framesSinceNetCheck_ >= netCheckInterval || !bNetReachable) {
    RefreshNetwork();
    framesSinceNetCheck_ = 0;
  } else {
    ++framesSinceNetCheck_;
  }
  const float now = host::Time().Real();
  if (!CanDownload() || now < restUntil || now - lastTime < updateCheckInterval) return;
  lastTime = now;
  CheckAutoUpdate();
}

void AutoUpdateMod::RefreshNetwork() {
  const bool reachable = NetReachable(), wifi = InWifi();
  if (reachable == bNetReachable && wifi == bInWifi) return;
  const bool cameBack = reachable && !bNetReachable;
  bNetReachable = reachable;
  bInWifi = wifi;
  BundleDownload::NetworkChangeByAutoUpdate.SafeInvoke();
  if (cameBack) CheckAtOnce();
}

void AutoUpdateMod::CheckAutoUpdate() {
  const bool reached = BundleDownload::IsReachMaxBundleLevel.SafeInvoke();
  if (reached && !bCheckReachMaxBundleLevel) return Leave();
  if (!CanUpdateWhenLoadingScene && RootCore::ResMgr()->IsLoadingAddtiveScene()) {
    return host::LogError("IsLoadingAddtiveScene return");
  }
  if (BundleDownload::IsStartDownload.SafeInvoke()) return;
  const int playerLevel = Game::Functions::Player::GetLevel.SafeInvoke();
  const auto firstPack = Game::Config::ConfPlayerAllBundle::Get(1);
  if (firstPack && playerLevel < firstPack->playerLevel) return;

  const int next =
      std::min(BundleDownload::GetMaxBundleLevel.SafeInvoke(), BundleDownload::GetLocalBundleLevel.SafeInvoke() + 1);
  // When all are there the highest is looked at once more: it may be damaged.
  if (reached || BundleDownload::CanDownloadLevel.SafeInvoke(playerLevel, next) || bEnableAutoUpdateAll) {
    BundleDownload::DlByAutoUpdate.SafeInvoke(next, Delegate<void()>::To<&AutoUpdateMod::OnFinishAction>());
  }
  bCheckReachMaxBundleLevel = false;
}

void AutoUpdateMod::OnFinishAction() {
  const float now = host::Time().Real();
  const auto task = BundleDownload::GetCurBundleDlInfo.SafeInvoke();
  if (task && task->Failed) {
    // Most likely the server has another version by now, which only the next start fetches.
    rest_ = rest_ > 0 ? 2 * rest_ : firstRest;
    restUntil = now + rest_;
    return;
  }
  rest_ = 0;
  if (now - lastTime > 1) lastTime = 0;
}

void AutoUpdateMod::CheckAtOnce() {
  lastTime = restUntil = rest_ = 0;
}

void AutoUpdateMod::Leave() {
  for (const auto& module : Utils::ModuleMgr::Inst().AllMods()) {
    if (dynamic_cast<AutoUpdateMod*>(module.get())) return Utils::ModuleMgr::Inst().RemoveModule(module);
  }
}

void AutoUpdateMod::EnableAutoUpdate(bool bEnable) {
  bEnableAutoUpdate = bEnableAutoUpdateAll = bEnable;
  BundleDownload::UserChangeByAutoUpdate.SafeInvoke();
  if (bEnable) CheckAtOnce();
}

bool AutoUpdateMod::InWifi() {
  return EngineDelegateCore::WifiFlag && host::Device().network == host::Network::Local;
}

bool AutoUpdateMod::NetReachable() {
  return GameConfig::IsLocal || host::Device().network != host::Network::None;
}

int AutoUpdateMod::TryGetIntFormCfg(const std::string& key, int defaultValue) {
  return Game::Config::ParamNumber<int32_t>(key).value_or(defaultValue);
}

}  // namespace velmora
