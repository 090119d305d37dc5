#pragma once

#include "host/math.h"
#include "host/tree/component.h"

namespace velmora {

namespace host {
class Canvas;
class UIRect;
}  // namespace host

/// Keeps one UI element at the screen position of a point in the world. Its layout, a root with the element below,
/// hangs under the object that it follows.
class UIUpdatePositionFromWorld : public host::Component {
 public:
  bool ManualUpdate = false;  // the point is set by `WorldPosition`, and nothing is followed
  Vec3 WorldPosition() const { return worldPosition_; }
  void WorldPosition(Vec3 value) { worldPosition_ = value; }

  void Start() override;
  static void Describe();

 private:
  void Update() override;

  Vec3 worldPosition_{0};
  Ref<host::UIRect> rect_;
  Ref<host::Node> rootTransform_;
  Ref<host::Canvas> canvas_;
  Ref<host::Camera> uiCamera_;
};

}  // namespace velmora
