/*
 * Fills a polygon with one triangle per edge, each starting at the origin, and has the vertices
 * rebuilt only when the corners really differ.
 */
#include "ui_content/graphics/polygon_ui.h"

#include "base/describe.h"
#include "host/draw/pixels.h"
#include "host/draw/sprite.h"

namespace velmora {

void PolygonUI::Positions(std::vector<Vec3> corners) {
  if (positions_ == corners) return;
  positions_ = std::move(corners);
  MarkVertices();
}

void PolygonUI::FillMesh(host::MeshBuilder& mesh) {
  if (!Sprite()) return;
  const std::array<Vec2, 4> uv = Sprite()->Uv();
  host::UIVertex vertex;
  vertex.normal = {0, 0, 1};
  vertex.tangent = {0, 0, 0, 0};
  vertex.colour = host::ToRgba8(Colour());
  const auto add = [&](Vec3 position, Vec2 texel) {
    vertex.position = position;
    vertex.uv[0] = texel;
    mesh.Add(vertex);
  };
  // The remainder closes the ring: of five corners, the last triangle takes 4 and 0. The centre
  // uses one corner of the sprite and the rim another, so the picture runs from the middle
  // outwards.
  for (size_t i = 0; i < positions_.size(); ++i) {
    const int first = mesh.Count();
    add(Vec3(), uv[0]);
    add(positions_[i], uv[3]);
    add(positions_[(i + 1) % positions_.size()], uv[3]);
    mesh.Triangle(first, first + 1, first + 2);
  }
}

void PolygonUI::Describe() {
  velmora::Describe<PolygonUI>("PolygonUI").Base<host::Image>().Field("Positions", &PolygonUI::positions_);
}

}  // namespace velmora
