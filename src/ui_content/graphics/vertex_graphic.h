#pragma once

#include <vector>

#include "host/ui/graphic.h"

namespace velmora {

/// Red quads: of each four points the first and the last are opposite corners.
class VertexGraphic : public host::Graphic {
 public:
  /// Nothing is drawn unless their number is a multiple of 4.
  void SetVertexList(std::vector<Vec2> posList);

  static void Describe();

  std::vector<Vec2> vertPos;

 protected:
  void FillMesh(host::MeshBuilder& mesh) override;
};

}  // namespace velmora
