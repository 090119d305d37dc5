#pragma once

#include <memory>
#include <vector>

#include "host/draw/camera.h"
#include "host/draw/drawing.h"
#include "host/draw/texture.h"

namespace velmora {

/// Lets water shaders read what its camera has drawn behind the water, and how far away that is.
class CommandBufferRefraction : public host::Component {
 public:
  bool CameraDepthON = false;
  bool WaterGrabON = true;
  int ScreenSize = -1;  // of the copy; below 0: a part of the picture, -1 all of it

  /// Only while `CameraDepthON` is set.
  void UpdateWaterDepth(bool state);
  /// Switches depth on or off for all, as `CameraDepthON` says.
  void UpdateDepthState();
  /// After any camera's picture: makes what is missing.
  void UpdateStates();
  void Cleanup();

  void SwitchedOn() override;
  void SwitchedOff() override;
  static void Describe();

 private:
  void SwitchDepth(bool on);
  void OnDrawn(host::Camera&) { UpdateStates(); }

  static inline bool isDepthOn_ = false;  // for all of them
  std::shared_ptr<host::DrawList> drawList_;
};

/// Light that plays under water: a picture a moment.
class CausticModule : public host::Component {
 public:
  float causticIntensity = 0.01f;  // seconds of a picture
  std::vector<Ref<host::Texture>> causticFrames;
  Vec4 ShadowParams{5, 2, -0.1f, 0.1f};

  void SwitchedOn() override;
  void SwitchedOff() override;
  static void Describe();

 private:
  void LateUpdate() override;

  size_t frameIndex_ = 0;
  float causticsTime_ = 0;
};

/// What a water surface carries as data.
class Water : public host::Component {
 public:
  Ref<host::Texture> wavaLightTexture, wavaLightNoiseTexture;
  Vec2 tiling{1, 1};
  Ref<host::Node> lightFace;

  static void Describe();
};

}  // namespace velmora
