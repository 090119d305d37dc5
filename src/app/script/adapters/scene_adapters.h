#pragma once

#include "host/script/bridge.h"
#include "scene/entity/entity_controller.h"

namespace velmora::Game {

/// Controllers of entities that the scripts write.
struct EntityControllerAdapter {
  using Native = Engine::EntityController;

  class Adaptor final : public Native, public host::HasInstance {
   public:
    void CreateEntity() override {
      mCreateEntity.Try(*instance, [this] { Native::CreateEntity(); });
    }
    void OnDispose() override {
      mOnDispose.Call(*instance, [this] { Native::OnDispose(); });
    }

   private:
    host::Bridge mCreateEntity{"CreateEntity"}, mOnDispose{"OnDispose"};
  };
};

}  // namespace velmora::Game
