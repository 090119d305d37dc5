#include "core/prefab_pool.h"

#include <typeinfo>

namespace velmora::Utils {

namespace {

/// The component of `copy` that stands where `original` stands among those of its class.
Ref<host::Component> Counterpart(const host::Node& copy, const host::Component& original) {
  const auto isOfItsClass = [&original](const host::Component& one) { return typeid(one) == typeid(original); };
  size_t place = 0;
  for (const Ref<host::Component>& one : original.Self().GetAll<host::Component>()) {
    if (one.Get() == &original) break;
    if (isOfItsClass(*one)) ++place;
  }
  for (const Ref<host::Component>& one : copy.GetAll<host::Component>()) {
    if (isOfItsClass(*one) && place-- == 0) return one;
  }
  return {};
}

}  // namespace

PrefabPool& PrefabPool::Inst() {
  static PrefabPool pool;
  return pool;
}

Ref<host::Component> PrefabPool::SpawnAny(Ref<host::Component> prefab, Vec3 position, Quat rotation) {
  Idle& idle = getObjectsByPrefab(prefab->Id());
  Ref<host::Component> spawned;
  if (idle.empty()) {
    spawned = Counterpart(*prefab->Self().Copy(position, rotation), *prefab);
  } else {
    spawned = idle.front();
    idle.pop_front();
    host::Node& node = spawned->Self();
    node.Parent({});
    node.LocalPosition(position);
    node.LocalRotation(rotation);
    node.Active(true);
  }
  prefabByObject_[spawned->Id()] = prefab->Id();
  return spawned;
}

void PrefabPool::Recycle(Ref<host::Component> obj) {
  host::Node& node = obj->Self();
  const auto out = prefabByObject_.find(obj->Id());
  if (out == prefabByObject_.end()) return host::Destroy(&node);
  getObjectsByPrefab(out->second).push_back(obj);
  prefabByObject_.erase(out);
  node.Parent({});
  node.Active(false);
}

int PrefabPool::Count(Ref<host::Component> prefab) {
  return static_cast<int>(getObjectsByPrefab(prefab->Id()).size());
}

void PrefabPool::Clear() {
  idleByPrefab_.clear();
  prefabByObject_.clear();
}

PrefabPool::Idle& PrefabPool::getObjectsByPrefab(uint64_t prefab) {
  Idle& idle = idleByPrefab_[prefab];
  std::erase_if(idle, [](const Ref<host::Component>& copy) { return !copy; });
  return idle;
}

}  // namespace velmora::Utils
