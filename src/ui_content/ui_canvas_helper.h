#pragma once

#include "host/math.h"
#include "host/tree/component.h"

namespace velmora {

namespace host {
class Camera;
class CanvasScaler;
}  // namespace host

/// On the root of the user interface: fits its layouts to the shape of the screen, and tells where something is in
/// their units, counted from the centre of the screen.
class UICanvasHelper : public host::Component {
 public:
  /// The last one that has started.
  static inline Ref<UICanvasHelper> Instance;

  /// As `pCamera` sees it; without one, the main camera.
  Vec2 WorldToScreenPoint(Vec3 pWorldPosition, Ref<host::Camera> pCamera = {}) const;
  /// Turns pixels into units, in place.
  void ScreenToUIPoint(Vec2& pPosition) const { _SetPositionScale(pPosition); }

  /// Wide screens keep the height of the layouts, narrow ones their width, those between a little of both.
  void _SetUIMatch();
  void _SetSizeScale();
  void _SetPositionScale(Vec2& pPosition) const;

  void Start() override;
  static void Describe();

  Ref<host::CanvasScaler> UICanvasScaler;
  Ref<host::Camera> UICamera;

 private:
  // Units for one pixel.
  float widthScale_ = -1, heightScale_ = -1;
  float matchValue_ = -1;
};

}  // namespace velmora
