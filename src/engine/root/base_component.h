#pragma once

#include "base/tracked.h"

namespace velmora {

namespace Engine::Implement {
class ComponentObject;
}
class ResourceMgr;

/// A light part of a component object. Its owner updates it once per frame while it is enabled, and removes it once
/// its life is over.
class BaseComponent : public Tracked {
 public:
  virtual void Update() {}
  virtual void Start() {}
  virtual void OnDestroy() {}
  virtual void OnEnabled() {}
  virtual void OnDisabled() {}

  bool Enable() const { return mEnable; }
  /// Calls `OnEnabled` or `OnDisabled` when the value changes.
  void Enable(bool value);
  bool LifeOver() const { return mLifeOver; }
  void LifeOver(bool value) { mLifeOver = value; }
  /// None once the owner is gone: a component may outlive it, kept for reuse.
  Engine::Implement::ComponentObject* Owner() const { return owner_.Get(); }
  void Owner(Engine::Implement::ComponentObject* value);

 protected:
  bool mEnable = true;
  bool mLifeOver = false;

 private:
  Ref<Engine::Implement::ComponentObject> owner_;
};

/// A part of the resource manager.
class ResComponent : public BaseComponent {
 public:
  /// The game scene is being left.
  virtual void OnLeaveScene() {}

  /// The owner when it is the resource manager, else none.
  velmora::ResourceMgr* ResourceMgr() const;
};

}  // namespace velmora
