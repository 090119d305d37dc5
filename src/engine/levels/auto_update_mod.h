#pragma once

#include <string>

#include "app/common/base_module.h"

namespace velmora {

/// Fetches the next download level in the background while the player is in the world, one level at a time, and
/// removes itself when all are there. The switches are the player's; they outlive the module.
class AutoUpdateMod : public Game::BaseModule {
 public:
  void Start() override;
  void Update() override;
  bool EnableInCurrentState() override;

  /// The player's switch for background downloads; on, it lifts the limit by his level, too.
  static void EnableAutoUpdate(bool bEnable);
  static bool IsEnableAutoUpdate() { return bEnableAutoUpdate; }
  static void SetEnableMobileNet(bool bEnable) { bEnableMobileNet = bEnable; }
  static bool IsEnableMobileNet() { return bEnableMobileNet; }
  /// Whether the player's switches and the network allow background downloads now.
  static bool CanDownload() { return bEnableAutoUpdate && bNetReachable && (bInWifi || bEnableMobileNet); }
  static bool InWifi();
  static bool NetReachable();
  /// A parameter of the configuration tables; `defaultValue` when it is missing or no number.
  static int TryGetIntFormCfg(const std::string& key, int defaultValue);
  /// Looks at the network; tells the hub and checks at once when it has changed.
  static void RefreshNetwork();
  /// Orders the next level now, if the player has come far enough and nothing else loads. Happens by itself every few
  /// seconds while `CanDownload` holds.
  static void CheckAutoUpdate();
  /// For who orders a level himself: the handler that `DlByAutoUpdate` takes.
  static void OnFinishAction();

  static inline float lastTime = 0;   // real time of the last check; 0: the next one is due
  static inline float restUntil = 0;  // no checks before this real time
  static inline bool bEnableAutoUpdate = true, bEnableMobileNet = true;
  static inline bool bEnableAutoUpdateAll = false;  // whatever the player's level
  static inline bool bInWifi = true, bNetReachable = true;
  static inline bool bCheckReachMaxBundleLevel = true;   // the first check is still to come
  static inline bool CanUpdateWhenLoadingScene = false;  // also while the next level loads

 private:
  /// Removes the module from the modules.
  static void Leave();
  static void CheckAtOnce();

  static inline float rest_ = 0;  // seconds after the last failed download; 0: none has failed
  int framesSinceNetCheck_ = 0;
};

}  // namespace velmora
