#pragma once

#include "base/for_a_while.h"
#include "host/math.h"
#include "host/tree/component.h"
#include "render/camera_layers.h"

namespace velmora {

namespace host {
class RawImage;
class Texture;
}  // namespace host

/// Shows a still of the scene behind a full-screen frame. The main camera draws nothing meanwhile.
class CameraBGControl : public host::Component {
 public:
  /// `_isResetTexture`: takes a new still first, of what stands on the layer for scene objects. It shows at the end of
  /// the frame, unless it is hidden again by then.
  void OnShowBG(bool isActive, bool _isResetTexture);

  /// How many times smaller than the screen `sizeRect` is.
  void SetSize(int _scale);
  void OnDestroyTexture();

  void Start() override;
  void Removed() override;
  static void Describe();

  Ref<host::Texture> tex;  // for `OnDestroyTexture`
  Rect sizeRect;

 private:
  Routine TakeStill();
  void ShowStill();

  Ref<host::RawImage> rawImage_;
  Ref<host::Node> background_;
  Ref<host::Texture> still_;
  int sizeDivisor_ = 2;
  ForAWhile<CameraLayers> blank_;
  RoutineId taking_ = 0;
};

}  // namespace velmora
