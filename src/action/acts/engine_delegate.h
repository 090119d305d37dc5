#pragma once

#include <string>

#include "engine/root/engine_delegate_core.h"

namespace velmora {
class IEntity;
}

namespace velmora::Engine {

/// The hooks through which scene and acts report to the game, too.
struct EngineDelegate : EngineDelegateCore {
  /// Something that the game has to do while `entity` plays an act; not `fired`: its end.
  static inline Delegate<void(const Ref<IEntity>& entity, const std::string& name, const std::string& param,
                              bool fired)>
      OnActEvent;
};

}  // namespace velmora::Engine
