#include "engine/levels/pool_manager.h"

#include <vector>

#include "config/conf.h"
#include "core/hub.h"
#include "host/app/time.h"

namespace velmora {

namespace {

constexpr int defaultMaxCount = 30, defaultLifeSeconds = 300;

}  // namespace

SpawnPool::SpawnPool(Ref<host::Node> prefab, Ref<host::Node> parent, int initCount, int maxCount, int lifeSeconds)
    : prefab(std::move(prefab)), holder(std::move(parent)), poolMaxCount(maxCount), poolLifeSeconds(lifeSeconds) {
  this->prefab->Name("Template");
  this->prefab->Parent(holder);
  for (int i = 0; i < initCount; ++i) pool.push_back(this->prefab->Copy(holder));
}

Ref<host::Node> SpawnPool::Spawn(const Ref<host::Node>& parent) {
  while (!pool.empty() && !pool.front()) pool.pop_front();  // somebody destroyed it
  Ref<host::Node> obj;
  if (pool.empty()) {
    obj = prefab->Copy();
  } else {
    obj = pool.front();
    pool.pop_front();
  }
  obj->Active(true);
  obj->Parent(parent);
  obj->Scale({1, 1, 1});
  obj->LocalPosition({});
  obj->LocalRotation(Quat(1, 0, 0, 0));
  return obj;
}

void SpawnPool::UnSpawn(const Ref<host::Node>& obj) {
  curTime = host::Time().Real();
  if (Count() >= poolMaxCount) return host::Destroy(obj);
  obj->Parent(holder);
  pool.push_back(obj);
}

bool SpawnPool::CheckIsOver() const {
  return poolLifeSeconds >= 1 && host::Time().Real() - curTime >= static_cast<float>(poolLifeSeconds);
}

void PoolManager::Created() {
  BehaviourSingleton::Created();
  Game::Events::Scene::OnSwitchScene += Bind<&PoolManager::OnSwitchScene>(this);
}

void PoolManager::CheckPoolState() {
  std::vector<std::string> over;
  for (const auto& [name, pool] : poolDic) {
    if (pool->CheckIsOver()) over.push_back(name);
  }
  for (const std::string& name : over) DisposePool(name);
}

void PoolManager::RegisterPool(const std::string& resName, const Ref<host::Node>& prefab, int initCount, int maxCount,
                               int lifeSeconds) {
  if (poolDic.Has(resName)) return D::error("The pool {0} is there already", resName);
  const Ref<host::Node> holder = host::Node::Create(resName, &Self());
  holder->Active(false);
  const auto conf = Game::Config::ConfResPool::Get(resName);
  poolDic.Add(resName, std::make_unique<SpawnPool>(prefab, holder, initCount, conf ? conf->maxCount : maxCount,
                                                   conf ? conf->lifeSeconds : lifeSeconds));
}

Ref<host::Node> PoolManager::Spawn(const std::string& resName, const Ref<host::Node>& parent) {
  const auto* pool = poolDic.Find(resName);
  return pool ? (*pool)->Spawn(parent) : nullptr;
}

void PoolManager::UnSpawn(const std::string& resName, const Ref<host::Node>& obj) {
  if (!obj) return D::error("obj === null");
  if (const auto* pool = poolDic.Find(resName)) return (*pool)->UnSpawn(obj);
  RegisterPool(resName, obj, 0, defaultMaxCount, defaultLifeSeconds);
}

void PoolManager::DisposePool(const std::string& resName) {
  if (const auto* pool = poolDic.Find(resName)) (*pool)->Dispose();
  poolDic.Remove(resName);
}

void PoolManager::LogPoolCount() const {
  for (const auto& [name, pool] : poolDic) D::error("{0}Count:{1}", name, pool->Count());
}

}  // namespace velmora
