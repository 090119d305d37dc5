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
    : prefab_(std::move(prefab)), holder_(std::move(parent)), maxCount_(maxCount), lifeSeconds_(lifeSeconds) {
  prefab_->Name("Template");
  prefab_->Parent(holder_);
  for (int i = 0; i < initCount; ++i) pool_.push_back(prefab_->Copy(holder_));
}

Ref<host::Node> SpawnPool::Spawn(const Ref<host::Node>& parent) {
  while (!pool_.empty() && !pool_.front()) pool_.pop_front();  // somebody destroyed it
  Ref<host::Node> obj;
  if (pool_.empty()) {
    obj = prefab_->Copy();
  } else {
    obj = pool_.front();
    pool_.pop_front();
  }
  obj->Active(true);
  obj->Parent(parent);
  obj->Scale({1, 1, 1});
  obj->LocalPosition({});
  obj->LocalRotation(Quat(1, 0, 0, 0));
  return obj;
}

void SpawnPool::UnSpawn(const Ref<host::Node>& obj) {
  lastReturnTime_ = host::Time().Real();
  if (Count() >= maxCount_) return host::Destroy(obj);
  obj->Parent(holder_);
  pool_.push_back(obj);
}

bool SpawnPool::CheckIsOver() const {
  return lifeSeconds_ >= 1 && host::Time().Real() - lastReturnTime_ >= static_cast<float>(lifeSeconds_);
}

void PoolManager::Created() {
  BehaviourSingleton::Created();
  Game::Events::Scene::OnSwitchScene += Bind<&PoolManager::OnSwitchScene>(this);
}

void PoolManager::CheckPoolState() {
  std::vector<std::string> over;
  for (const auto& [name, pool] : pools_) {
    if (pool->CheckIsOver()) over.push_back(name);
  }
  for (const std::string& name : over) DisposePool(name);
}

void PoolManager::RegisterPool(const std::string& resName, const Ref<host::Node>& prefab, int initCount, int maxCount,
                               int lifeSeconds) {
  if (pools_.Has(resName)) return D::error("The pool {0} is there already", resName);
  const Ref<host::Node> holder = host::Node::Create(resName, &Self());
  holder->Active(false);
  const auto conf = Game::Config::ConfResPool::Get(resName);
  pools_.Add(resName, std::make_unique<SpawnPool>(prefab, holder, initCount, conf ? conf->maxCount : maxCount,
                                                  conf ? conf->lifeSeconds : lifeSeconds));
}

Ref<host::Node> PoolManager::Spawn(const std::string& resName, const Ref<host::Node>& parent) {
  const auto* pool = pools_.Find(resName);
  return pool ? (*pool)->Spawn(parent) : nullptr;
}

void PoolManager::UnSpawn(const std::string& resName, const Ref<host::Node>& obj) {
  if (!obj) return D::error("obj === null");
  if (const auto* pool = pools_.Find(resName)) return (*pool)->UnSpawn(obj);
  RegisterPool(resName, obj, 0, defaultMaxCount, defaultLifeSeconds);
}

void PoolManager::DisposePool(const std::string& resName) {
  if (const auto* pool = pools_.Find(resName)) (*pool)->Dispose();
  pools_.Remove(resName);
}

void PoolManager::LogPoolCount() const {
  for (const auto& [name, pool] : pools_) D::error("{0}Count:{1}", name, pool->Count());
}

}  // namespace velmora
