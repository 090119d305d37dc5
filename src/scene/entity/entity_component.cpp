#include "scene/entity/entity_component.h"

#include "scene/entity/entity.h"

namespace velmora {

velmora::Entity* EntityComponent::Entity() const {
  return dynamic_cast<velmora::Entity*>(Owner());
}

}  // namespace velmora
