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
  static inline Delegate<void(Ref<IEntity> entity, std::string name, std::string param, bool fired)> OnActEvent;
};

}  // namespace velmora::Engine
