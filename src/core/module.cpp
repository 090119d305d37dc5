#include "core/module.h"

#include <algorithm>
#include <stdexcept>

#include "base/type.h"
#include "host/script/instance.h"

namespace velmora::Utils {

namespace {

std::type_index TypeOf(const IModule& mod) {
  const auto* adaptor = dynamic_cast<const host::HasInstance*>(&mod);
  if (!adaptor || !adaptor->instance) return typeid(mod);
  const host::Instance& script = *adaptor->instance;
  return typeid(script);
}

bool Has(const std::vector<std::shared_ptr<IModule>>& all, const std::shared_ptr<IModule>& mod) {
  return std::find(all.begin(), all.end(), mod) != all.end();
}

void Take(std::vector<std::shared_ptr<IModule>>& from, const std::shared_ptr<IModule>& mod) {
  const auto at = std::find(from.begin(), from.end(), mod);
  if (at != from.end()) from.erase(at);
}

}  // namespace

ModuleMgr& ModuleMgr::Inst() {
  static ModuleMgr inst;
  return inst;
}

bool ModuleMgr::ExistModule(const Type& type) const {
  return ExistModule(type.cppType);
}

void ModuleMgr::AddModule(std::shared_ptr<IModule> mod, bool needUpdate, bool needLateUpdate) {
  if (!mod) throw std::invalid_argument("There is no module to add");
  const std::type_index type = TypeOf(*mod);
  // Removing a stranger frees its class while one of that class is still here.
  if (Has(modules_, mod)) return;
  if (bypassed_.contains(type) || !existing_.insert(type).second) return;
  const bool waits = update_.running || lateUpdate_.running;
  if (needUpdate) update_.Add(mod, waits);
  if (needLateUpdate) lateUpdate_.Add(mod, waits);
  modules_.push_back(std::move(mod));
}

void ModuleMgr::RemoveModule(std::shared_ptr<IModule> mod) {
  if (!mod) throw std::invalid_argument("There is no module to remove");
  update_.Remove(mod);
  lateUpdate_.Remove(mod);
  Take(modules_, mod);
  existing_.erase(TypeOf(*mod));
  mod->Dispose();
}

void ModuleMgr::Start() {
  ForEachOnce(&IModule::Start);
}

void ModuleMgr::Update() {
  update_.TakeAdded();
  lateUpdate_.TakeAdded();
  update_.Run(&IModule::Update);
}

void ModuleMgr::LateUpdate() {
  lateUpdate_.Run(&IModule::LateUpdate);
}

void ModuleMgr::Dispose() {
  ForEachOnce(&IModule::Dispose);
  modules_.clear();
  existing_.clear();
  update_.mods.clear();
  lateUpdate_.mods.clear();
  Disposed();
}

void ModuleMgr::ForEachOnce(void (IModule::*work)()) {
  // Modules come and go meanwhile, so a place in the list says nothing: remember who has had its turn.
  Modules served;
  for (size_t i = 0; i < modules_.size();) {
    const std::shared_ptr<IModule> mod = modules_[i];
    if (Has(served, mod)) {
      ++i;
      continue;
    }
    served.push_back(mod);
    (mod.get()->*work)();
    i = 0;
  }
}

void ModuleMgr::Pass::Add(const std::shared_ptr<IModule>& mod, bool waits) {
  (waits ? adding : mods).push_back(mod);
}

void ModuleMgr::Pass::TakeAdded() {
  mods.insert(mods.end(), adding.begin(), adding.end());
  adding.clear();
}

void ModuleMgr::Pass::Remove(const std::shared_ptr<IModule>& mod) {
  Take(adding, mod);
  if (!running) {
    Take(mods, mod);
  } else if (Has(mods, mod) && !Has(deling, mod)) {
    deling.push_back(mod);
  }
}

void ModuleMgr::Pass::Run(void (IModule::*work)()) {
  for (const auto& mod : std::exchange(deling, {})) Take(mods, mod);
  struct End {
    ~End() { pass.running = false; }
    Pass& pass;
  } const end{*this};
  running = true;
  for (size_t i = 0; i < mods.size(); ++i) {
    const std::shared_ptr<IModule> mod = mods[i];
    if (mod->Enable()) (mod.get()->*work)();
  }
}

}  // namespace velmora::Utils
