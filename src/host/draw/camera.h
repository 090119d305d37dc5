#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "host/math.h"
#include "host/tree/component.h"

namespace velmora::host {

class DrawList;
class Renderer;
class RenderTarget;
class Shader;

enum class ClearMode { Sky = 1, Colour = 2, Depth = 3, Nothing = 4 };

/// Looks from its node along the node's forward axis. In each frame all enabled cameras draw, those with a lower
/// `Depth` first.
class Camera : public Component {
 public:
  /// The first enabled one on an active node tagged "MainCamera".
  static Ref<Camera> Main();

  /// Bits of the node layers that it sees; -1: all.
  int Layers() const { return settings_.layers; }
  void Layers(int mask) { settings_.layers = mask; }
  ClearMode Clear() const { return settings_.clear; }
  void Clear(ClearMode m) { settings_.clear = m; }
  Rgba Background() const { return settings_.background; }
  void Background(Rgba c) { settings_.background = c; }
  float Depth() const { return settings_.depth; }
  void Depth(float order) { settings_.depth = order; }

  // The near and far planes, and the opening from bottom to top: in degrees, or half a height when it is flat.
  float Near() const { return settings_.near; }
  void Near(float v) { settings_.near = v; }
  float Far() const { return settings_.far; }
  void Far(float v) { settings_.far = v; }
  float Fov() const { return settings_.fov; }
  void Fov(float degrees) { settings_.fov = degrees; }
  bool Flat() const { return settings_.flat; }
  void Flat(bool orthographic) { settings_.flat = orthographic; }
  float HalfHeight() const { return settings_.halfHeight; }
  void HalfHeight(float v) { settings_.halfHeight = v; }

  bool Hdr() const { return settings_.hdr; }
  void Hdr(bool on) { settings_.hdr = on; }
  bool DepthTexture() const { return settings_.depthTexture; }
  void DepthTexture(bool on) { settings_.depthTexture = on; }
  /// None: the screen.
  Ref<RenderTarget> Target() const { return settings_.target; }
  void Target(Ref<RenderTarget> t) { settings_.target = std::move(t); }

  // Camera space looks along -z, clip space is -1 to 1. One that is set stays.
  Mat4 Projection() const;
  void Projection(const Mat4& m) { settings_.projection = m; }
  Mat4 ToCamera() const;
  void ToCamera(const Mat4& m) { settings_.toCamera = m; }

  /// All of the above.
  void CopyFrom(const Camera& other) { settings_ = other.settings_; }

  // Places in the picture, from its lower left corner: in pixels, or as parts of its size. z is the distance in front
  // of the camera, negative behind it.
  Vec3 ToScreen(Vec3 world) const;
  Vec3 ToView(Vec3 world) const;
  /// From the near plane on.
  Ray ScreenRay(Vec2 pixel) const;

  /// What it has in sight: on its layers, and not beyond a side of its view.
  bool Sees(const Renderer& renderer) const;
  /// The sphere is not beyond a side of its view.
  bool Sees(Vec3 centre, float radius) const;
  /// Draws at once, enabled or not.
  void Draw();
  /// Draws everything with `shader` instead of its own, where that has a counterpart by `tag`.
  void Replace(Ref<Shader> shader, std::string tag);
  Ref<Shader> Replacement() const { return replacement_; }
  // Lists that run after the opaque pass.
  void Add(std::shared_ptr<DrawList> list);
  void Remove(const DrawList& list);

  void SwitchedOn() final;
  void SwitchedOff() final;
  static void Describe();

 private:
  friend void DrawCameras();

  /// Those that are on, by age.
  static std::vector<Ref<Camera>>& Working();
  Vec2 PictureSize() const;
  void ShowToWatchers();
  void RunPasses(RenderTarget& picture) const;

  struct Settings {
    int layers = -1;
    ClearMode clear = ClearMode::Sky;
    Rgba background{0.19f, 0.3f, 0.47f, 0};
    float depth = 0;
    float near = 0.3f, far = 1000, fov = 60, halfHeight = 5;
    bool flat = false, hdr = false, depthTexture = false;
    Ref<RenderTarget> target;
    std::optional<Mat4> projection, toCamera;
  };
  Settings settings_;
  Ref<Shader> replacement_;
  std::string replacedTag_;
  std::vector<std::shared_ptr<DrawList>> lists_;
};

/// Lets the camera beside it show the flares of lights.
class FlareLayer final : public Component {
 public:
  static void Describe();
};

}  // namespace velmora::host
