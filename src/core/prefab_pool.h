#pragma once

#include <cstdint>
#include <deque>
#include <unordered_map>

#include "host/tree/node.h"

namespace velmora::Utils {

/// Keeps idle copies of templates for reuse, for the scripts. Templates and copies are held by one of their
/// components. Main thread only.
class PrefabPool {
 public:
  static PrefabPool& Inst();
  static PrefabPool& inst() { return Inst(); }

  /// The copy that has been idle for longest, at the root of the tree; a new one when there is none.
  template <class T>
  Ref<T> Spawn(Ref<T> prefab, Vec3 position = {}, Quat rotation = Quat(1, 0, 0, 0)) {
    return SpawnAny(prefab, position, rotation).template As<T>();
  }
  /// Switches a copy off and keeps it. One that is not out is destroyed.
  void Recycle(Ref<host::Component> obj);
  /// How many copies of the template are idle.
  int Count(Ref<host::Component> prefab);
  /// Forgets all copies: the idle ones stay switched off, the others are destroyed when they are recycled.
  void Clear();

 private:
  using Idle = std::deque<Ref<host::Component>>;

  Ref<host::Component> SpawnAny(Ref<host::Component> prefab, Vec3 position, Quat rotation);
  /// Without those that were destroyed meanwhile, with their level for example.
  Idle& getObjectsByPrefab(uint64_t prefab);

  // By id, of the template and of the copy.
  std::unordered_map<uint64_t, Idle> idleByPrefab_;
  std::unordered_map<uint64_t, uint64_t> prefabByObject_;
};

/// The one pool in short.
struct PrefabPoolHelper {
  template <class T>
  static Ref<T> Spawn(Ref<T> prefab, Vec3 position = {}, Quat rotation = Quat(1, 0, 0, 0)) {
    return PrefabPool::Inst().Spawn(prefab, position, rotation);
  }
  static void Recycle(Ref<host::Component> obj) { PrefabPool::Inst().Recycle(obj); }
  static int Count(Ref<host::Component> prefab) { return PrefabPool::Inst().Count(prefab); }
};

}  // namespace velmora::Utils
