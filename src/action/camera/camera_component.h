#pragma once

#include "action/camera/camera_x.h"
#include "base/for_a_while.h"
#include "scene/root.h"

namespace velmora {

/// Switches a control of the camera off while somebody else moves the camera.
using CameraRest = ForAWhile<Property<host::Component, bool, &host::Component::Enabled, &host::Component::Enabled>>;

/// Something that works on the scene's camera for a while.
class CameraComponent : public BaseComponent {
 public:
  /// Another level has been entered.
  virtual void EnterScene() {}

  /// None when it belongs to no camera.
  velmora::CameraX* CameraX() const { return dynamic_cast<velmora::CameraX*>(Owner()); }

 protected:
  /// The camera's `T`; one that is over doesn't count.
  template <class T>
  static T* Present(const velmora::CameraX& camera) {
    for (T* present : camera.GetComponents<T>()) {
      if (!present->LifeOver()) return present;
    }
    return nullptr;
  }
  /// The scene camera's `T`, made when it has none. None without a scene.
  template <class T>
  static T* OfSceneCamera() {
    velmora::CameraX* camera = Root::MCameraX();
    T* present = camera ? Present<T>(*camera) : nullptr;
    return present || !camera ? present : &camera->AddComponent<T>();
  }
};

}  // namespace velmora
