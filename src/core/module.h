#pragma once

#include <memory>
#include <set>
#include <typeindex>
#include <vector>

#include "base/delegate.h"

namespace velmora {

class Type;

namespace Utils {

/// A long-lived service of the client.
class IModule {
 public:
  virtual ~IModule() = default;
  virtual void Start() = 0;
  virtual void Update() = 0;
  virtual void LateUpdate() = 0;
  virtual void Dispose() = 0;
  virtual bool Enable() const = 0;
};

/// Starts disabled: the manager's passes skip it until it is enabled.
class AbstractModule : public IModule, public Tracked {
 public:
  void Start() override {}
  void Update() override {}
  void LateUpdate() override {}
  void Dispose() override {}
  bool Enable() const override { return _enable; }
  /// Calls `setEnable` when the value changes.
  virtual void Enable(bool value) {
    if (value != _enable) setEnable(value);
  }

 protected:
  virtual void setEnable(bool value) { _enable = value; }

  bool _enable = false;
};

/// Holds the client's modules in registration order and drives them once per frame. There is one of each class; a
/// script's module counts as its script class. Main thread only. Modules may add and remove modules, themselves
/// included, while they run. What a module throws ends the pass and reaches the caller.
class ModuleMgr : public AbstractModule {
 public:
  static ModuleMgr& Inst();

  /// Modules of that class are ignored from here on.
  void BypassModule(std::type_index type) { bypassed_.insert(type); }
  bool ExistModule(std::type_index type) const { return existing_.contains(type); }
  bool ExistModule(const Type& type) const;
  /// Ignored when its class is bypassed or registered already. Doesn't start it. One that is added by another module's
  /// update has its first update in the next frame.
  void AddModule(std::shared_ptr<IModule> mod, bool needUpdate = false, bool needLateUpdate = false);
  /// Disposes it at once; a pass that runs may still reach it one last time.
  void RemoveModule(std::shared_ptr<IModule> mod);
  const std::vector<std::shared_ptr<IModule>>& AllMods() const { return modules_; }
  const std::vector<std::shared_ptr<IModule>>& UpdateMods() const { return update_.mods; }
  const std::vector<std::shared_ptr<IModule>>& LateUpdateMods() const { return lateUpdate_.mods; }

  /// Starts every module once, those that are added meanwhile included.
  void Start() override;
  void Update() override;
  void LateUpdate() override;
  /// Disposes every module once and forgets them; then raises `Disposed`.
  void Dispose() override;

  /// The scripts' turn at the end.
  Delegate<void()> Disposed;

 private:
  using Modules = std::vector<std::shared_ptr<IModule>>;
  /// The modules of one pass. Those that go during the pass stay until the next one; those that come during either pass
  /// are in both from the next frame on.
  struct Pass {
    Modules mods, adding, deling;
    bool running = false;

    void Add(const std::shared_ptr<IModule>& mod, bool waits);
    void TakeAdded();
    void Remove(const std::shared_ptr<IModule>& mod);
    void Run(void (IModule::*work)());
  };
  void ForEachOnce(void (IModule::*work)());

  std::set<std::type_index> bypassed_, existing_;
  Modules modules_;
  Pass update_, lateUpdate_;
};

}  // namespace Utils
}  // namespace velmora
