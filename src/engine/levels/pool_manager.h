#pragma once

#include <deque>
#include <memory>
#include <string>

#include "base/ordered.h"
#include "engine/levels/behaviour_singleton.h"

namespace velmora {

/// Ready copies of one template. It and they wait below an inactive holder.
class SpawnPool {
 public:
  /// `maxCount`: waiting copies at the most. `lifeSeconds`: how long the pool lasts after the last return; below 1 for
  /// ever.
  SpawnPool(Ref<host::Node> prefab, Ref<host::Node> parent, int initCount, int maxCount, int lifeSeconds);

  int Count() const { return static_cast<int>(pool_.size()); }
  /// The one that has waited longest, else a new one; at the origin of `parent`.
  Ref<host::Node> Spawn(const Ref<host::Node>& parent);
  void UnSpawn(const Ref<host::Node>& obj);
  bool CheckIsOver() const;
  void Dispose() { host::Destroy(holder_); }

 private:
  std::deque<Ref<host::Node>> pool_;
  Ref<host::Node> prefab_, holder_;
  int maxCount_, lifeSeconds_;
  float lastReturnTime_ = 0;  // real time
};

/// Keeps scene objects for reuse, by the names of their resources: list entries above all. Pools whose life is over go
/// when the game switches scenes.
class PoolManager : public BehaviourSingleton<PoolManager> {
 public:
  static constexpr const char* nodeName = "PoolManager";

  /// `ConfResPool` has the last word on maximum and life. A name is registered once.
  void RegisterPool(const std::string& resName, const Ref<host::Node>& prefab, int initCount, int maxCount,
                    int lifeSeconds);
  /// None when there is no such pool.
  Ref<host::Node> Spawn(const std::string& resName, const Ref<host::Node>& parent);
  /// The first object of a name becomes the template of its pool.
  void UnSpawn(const std::string& resName, const Ref<host::Node>& obj);
  void DisposePool(const std::string& resName);
  void CheckPoolState();
  void LogPoolCount() const;

  void Created() override;

 private:
  void OnSwitchScene(int) { CheckPoolState(); }

  OrderedMap<std::string, std::unique_ptr<SpawnPool>> pools_;
};

}  // namespace velmora
