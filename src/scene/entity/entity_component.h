#pragma once

#include "engine/root/component_object.h"

namespace velmora {

class Entity;

/// A part of an entity: how it moves, turns, looks, what it plays.
class EntityComponent : public BaseComponent {
 public:
  /// None when it belongs to no entity.
  velmora::Entity* Entity() const;
  /// The entity's model is there, each time that it is loaded.
  virtual void OnLoadGameObject() {}

  // The same as those of `ComponentObject`, under this name, too.
  template <class T>
  static T& Add(Engine::Implement::ComponentObject& entity) {
    return Engine::Implement::ComponentObject::Add<T>(entity);
  }
  template <class T>
  static void EnableComponent(Engine::Implement::ComponentObject& entity, bool enable) {
    Engine::Implement::ComponentObject::EnableComponent<T>(entity, enable);
  }
};

}  // namespace velmora
