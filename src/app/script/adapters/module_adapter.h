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
      mStart.Call(*instance, [this] { BaseModule::Start(); });
    }
    /// What the script throws is logged, and the module stays in the passes.
    void Update() override {
      mUpdate.Try(*instance, [this] { BaseModule::Update(); });
    }
    void Dispose() override {
      mDispose.Call(*instance, [this] { BaseModule::Dispose(); });
    }
    void OnStateChange() override {
      mOnStateChange.Call(*instance, [this] { BaseModule::OnStateChange(); });
    }
    bool EnableInCurrentState() override {
      return mEnableInCurrentStage.Call(*instance, [this] { return BaseModule::EnableInCurrentState(); });
    }

   protected:
    void setEnable(bool value) override {
      msetEnable.Call(
          *instance, [] {}, value);
      BaseModule::setEnable(value);
    }

   private:
    host::Bridge mStart{"Start"}, mUpdate{"Update"}, mDispose{"Dispose"};
    host::Bridge mOnStateChange{"OnStateChange"}, mEnableInCurrentStage{"EnableInCurrentState"};
    host::Bridge msetEnable{"setEnable"};
  };
};

}  // namespace velmora::Game
