/*
 * Lets a script class act as a native module. Virtual calls land in the adaptor, which forwards
 * them through a named bridge to the script object in `instance` and passes the native body along
 * as a lambda.
 */
#pragma once

#include "app/common/base_module.h"
#include "host/script/bridge.h"

namespace velmora::Game {

/// Modules of the scripts.
struct ModuleAdapter {
  using Native = BaseModule;

  class Adaptor final : public BaseModule, public host::HasInstance {
   public:
    using BaseModule::Enable;

    void Start() override {
      start_.Call(*instance, [this] { BaseModule::Start(); });
    }
    /// What the script throws is logged, and the module stays in the passes.
    void Update() override {
      update_.Try(*instance, [this] { BaseModule::Update(); });
    }
    void Dispose() override {
      dispose_.Call(*instance, [this] { BaseModule::Dispose(); });
    }
    void OnStateChange() override {
      onStateChange_.Call(*instance, [this] { BaseModule::OnStateChange(); });
    }
    bool EnableInCurrentState() override {
      return enableInCurrentState_.Call(*instance, [this] { return BaseModule::EnableInCurrentState(); });
    }

   protected:
    void setEnable(bool value) override {
      // The lambda is empty because the native setter follows as a statement of its own; handed
      // over as well, it could run twice. An exception leaving this call skips the native setter.
      setEnable_.Call(
          *instance, [] {}, value);
      BaseModule::setEnable(value);
    }

   private:
    // The name ties a bridge to the script's method, so a method renamed in the scripts must be
    // renamed here too.
    host::Bridge start_{"Start"}, update_{"Update"}, dispose_{"Dispose"};
    host::Bridge onStateChange_{"OnStateChange"}, enableInCurrentState_{"EnableInCurrentState"};
    host::Bridge setEnable_{"setEnable"};
  };
};

}  // namespace velmora::Game
