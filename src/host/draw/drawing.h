#pragma once

#include <functional>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "base/delegate.h"
#include "host/draw/shader.h"
#include "host/tree/component.h"

// What cameras do in a frame, and what else is drawn. Nothing shows: pictures hold their camera's background and what
// was copied into them.
namespace velmora::host {

class Camera;
class Material;
class Mesh;
class Picture;

/// A full-screen pass of the camera on its node. The last one writes into the camera's picture.
class ScreenPass : public Component {
 public:
  virtual void Draw(RenderTarget& from, RenderTarget& to) = 0;
};

/// Steps that a camera runs in each of its pictures, after what is opaque.
class DrawList {
 public:
  ~DrawList();

  std::string name;

  /// A temporary target. Sizes below 0 are parts of the picture: -1 all of it, -2 a half.
  void Borrow(Prop id, int width, int height);
  /// The picture as it is now.
  void CopyCurrent(Prop to);
  /// Shows the target to all shaders.
  void Global(Prop name, Prop id);
  /// It can be read until the list runs again: what is transparent is drawn after the list.
  void GiveBack(Prop id);

  /// For the camera.
  void Run(RenderTarget& picture);

 private:
  void Add(std::string text, std::function<void(RenderTarget& picture)> run);

  std::vector<std::pair<std::string, std::function<void(RenderTarget&)>>> steps_;
  std::map<Prop, Ref<RenderTarget>> targets_;
};

struct DrawRecord {
  enum What { View, Copy, Mesh, ListStep } what;
  std::string subject, target, material;  // a target's size stands behind its name: "LightFaceTexture 512 x 512"
  int pass = -1;                          // -1: all
};

class DrawBoard {
 public:
  /// Stretches `from` to the size of `to`; none: the screen. What the material makes of it isn't known.
  void Copy(Ref<Texture> from, Ref<RenderTarget> to, Ref<Material> through = {}, int pass = -1);
  /// Draws a mesh that belongs to no node, in this frame alone.
  void Mesh(Ref<host::Mesh> mesh, const Mat4& place, Ref<Material> material, int layer);

  bool invertedCulling = false;  // for pictures in a mirror
  float lodBias = 1;             // above 1, details are seen from farther away
  /// Of the loaded levels; a renderer names its own by the place here.
  std::vector<Ref<Picture>> lightMaps;
  /// A camera has finished its picture.
  Delegate<void(Camera&)> Drawn;

  bool recording = false;           // for tests
  std::vector<DrawRecord> records;  // of this frame
  void Record(DrawRecord::What what, std::string subject, const RenderTarget* target, Ref<Material> through = {},
              int pass = -1);
};
DrawBoard& Drawing();

/// A phase of the frame: all cameras that are on draw.
void DrawCameras();

}  // namespace velmora::host
