#pragma once

#include "scene/entity/i_entity.h"

namespace velmora::Engine {

/// Drives one entity.
class IEntityController {
 public:
  virtual ~IEntityController() = default;
  virtual Ref<IEntity> Owner() const = 0;
  virtual void Owner(Ref<IEntity> value) = 0;
  /// Makes the owned entity; it is not loaded yet.
  virtual void CreateEntity() = 0;
  /// Whoever has the controller lets it go.
  virtual void OnDispose() = 0;
};

/// What the controllers of the scripts derive from.
class EntityController : public Tracked, public IEntityController {
 public:
  Ref<IEntity> Owner() const override { return owner_; }
  void Owner(Ref<IEntity> value) override { owner_ = std::move(value); }
  void CreateEntity() override;
  void OnDispose() override {}

 private:
  Ref<IEntity> owner_;
};

}  // namespace velmora::Engine
