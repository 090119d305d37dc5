#pragma once

#include <string>
#include <vector>

#include "engine/cache/res_type_group.h"
#include "host/scene/levels.h"

namespace velmora {

/// Loads scenes by name, each from its own bundle: one that replaces the level, and others on top of it.
class SceneBundleGroup : public ResTypeGroup {
 public:
  /// Replaces the level; `isAdditive`: by loading beside it first. `callBack` comes when the bundle is there. The last
  /// request counts: of one that it overtakes, nothing more is heard.
  void GetScene(const std::string& name, const Delegate<void()>& callBack = {}, bool isAdditive = false);
  /// Loads a scene on top of the level, for as long as that stays. `callBack` comes when its objects exist; they are
  /// there once, however often they are asked for.
  void GetAdditiveScene(const std::string& name, const Delegate<void()>& callBack = {});
  /// Unloads it at once, or takes back the request.
  void UnLoadAdditiveScene(const std::string& name);
  /// Empty when no bundle holds the scene.
  static std::string BundleOf(const std::string& scene);
  /// A single-mode load is under way.
  bool IsLoading() const { return !isBeside_ && currentLoad_.Waiting(); }

  void Update() override;
  /// Takes back the requests for scenes on top. Those that are there go with their level.
  void OnLeaveScene() override;

  /// How many unused scene bundles may be kept. None are: the cache holds them.
  int PoolCount = 2;

 private:
  struct OnTop {
    std::string name;
    Ref<host::Level> below;  // the level that it was asked for
    std::vector<Delegate<void()>> callbacks;
    host::LevelLoad load;  // none while the bundle is on its way

    /// It went, or will never come.
    bool IsOver() const { return !below || (load && !load.Waiting() && !load.Made()); }
  };

  static std::string FindBundle(const std::string& scene);
  void OnLoadBundleOnTop(const std::string& scene, const std::string& bundleName, const Ref<host::Bundle>& bundle);
  void LoadScene(const std::string& name, bool isAdditive);

  std::string wantedScene_;      // the level that was asked for last
  int requestNumber_ = 0;        // its number: an answer to an earlier request is out of date
  host::LevelLoad currentLoad_;  // the last load of a level that has begun
  bool isBeside_ = false;        // it goes on beside the present level, which the engine root replaces
  std::vector<OnTop> onTop_;
};

}  // namespace velmora
