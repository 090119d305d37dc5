#pragma once

#include "host/ui/graphic.h"

// Effects that make letters stand out from what is behind them.
namespace velmora {

/// Edges above and below, and a shadow below the upper one.
class OutlineBold : public host::Shadow {
 public:
  Rgba shadowColor;

  void ModifyMesh(host::MeshBuilder& mesh) override;
  static void Describe();
};

/// Casts one shadow on a canvas. Meshes that are drawn by themselves get edges all around.
class FastOutline : public host::Outline {
 public:
  void ModifyMesh(host::MeshBuilder& mesh) override { Shadow::ModifyMesh(mesh); }  // NOLINT: not the edges
  void ModifyMesh(host::Mesh& mesh);
  static void Describe();
};

/// Draws the text over itself again and again: where its letters are not quite opaque they become thicker.
class BoldTextEffect : public host::MeshEffect {
 public:
  float Alpha = 0;   // of what is drawn again
  int Strength = 0;  // each step doubles what is drawn

  void ModifyMesh(host::MeshBuilder& mesh) override;
  static void Describe();
};

}  // namespace velmora
