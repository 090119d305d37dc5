#pragma once

#include "host/math.h"
#include "host/tree/component.h"

namespace velmora::host {

enum class CanvasMode { Camera, World };

/// The plane that the UI nodes below it are drawn on. One without a canvas above it fills the view of its camera, or
/// stands in the world.
class Canvas : public Component {
 public:
  CanvasMode Mode() const { return mode_; }
  void Mode(CanvasMode m);
  /// Without one the pixels of the screen are the world's units.
  Ref<host::Camera> Camera() const { return camera_; }
  void Camera(Ref<host::Camera> c);

  /// Canvases with a higher order stand in front. Below another canvas it counts only with an order of its own.
  int Order() const { return order_; }
  void Order(int sortingOrder) { order_ = sortingOrder; }
  bool OwnOrder() const { return ownOrder_; }
  void OwnOrder(bool on);

  /// Pixels for one unit of its layout: what the scaler of the topmost canvas makes of the screen's size.
  float ScaleFactor() const;
  /// The topmost canvas above it, or itself.
  Canvas& Top();

  /// Fills the view, when that is its mode. Happens at every change of its own, and in the canvas phase of each frame.
  void Fit();
  void SwitchedOn() override;
  void SwitchedOff() override;
  static void Describe();

 private:
  CanvasMode mode_ = CanvasMode::Camera;
  Ref<host::Camera> camera_;
  int order_ = 0;
  bool ownOrder_ = false;
};

/// Fits a layout that was made for one screen size to all others.
class CanvasScaler : public Component {
 public:
  Vec2 reference{1280, 720};
  float match = 0;  // which side keeps its length: 0 the width, 1 the height, between them both a little
  int mode = 0;

  static void Describe();
};

/// Fades everything below it.
class CanvasGroup : public Component {
 public:
  float alpha = 1;

  static void Describe();
};

/// Its canvas takes pointers while it is enabled.
class Raycaster : public Component {
 public:
  static void Describe();
};

}  // namespace velmora::host
