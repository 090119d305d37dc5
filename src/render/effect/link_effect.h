#pragma once

#include "host/draw/material.h"
#include "host/draw/mesh.h"
#include "host/tree/node.h"

namespace velmora {

/// A ribbon between two objects that always shows its face to the main camera, with a picture that runs along it.
class LinkEffect : public host::Component {
 public:
  Ref<host::Material> material;
  int layer = 0;
  float m_fScrollSpeedX = 0, m_fScrollSpeedY = -0.8f;  // of the picture, a second
  float m_fTilingX = 1, m_fTilingY = 0.1f;
  float m_fOffsetX = 0, m_fOffsetY = 0;
  float width = 1;  // half of it
  Ref<host::Node> startGo, endGo;

  /// Where it was drawn last: of a square from -1 to 1.
  Mat4 matrix{1};

  void Start() override;
  void Removed() override;
  static void Describe();

 private:
  void Update() override;

  Ref<host::Mesh> mesh_;
};

}  // namespace velmora
