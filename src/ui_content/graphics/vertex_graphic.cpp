/*
 * Draws a list of points as red quads, with four points to each.
 */
#include "ui_content/graphics/vertex_graphic.h"

#include "base/describe.h"

namespace velmora {

void VertexGraphic::SetVertexList(std::vector<Vec2> posList) {
  vertPos = std::move(posList);
  MarkVertices();
}

void VertexGraphic::FillMesh(host::MeshBuilder& mesh) {
  if (vertPos.size() % 4 != 0) return;
  host::UIVertex vertex;
  vertex.colour = {255, 0, 0, 255};
  for (const Vec2& point : vertPos) {
    vertex.position = Vec3(point, 0);
    mesh.Add(vertex);
  }
  // Both triangles share the diagonal from the first point to the fourth. The indices start at 0,
  // so the mesh has to come in empty.
  for (int start = 0; start < mesh.Count(); start += 4) {
    mesh.Triangle(start, start + 1, start + 3);
    mesh.Triangle(start, start + 2, start + 3);
  }
}

void VertexGraphic::Describe() {
  velmora::Describe<VertexGraphic>("VertexGraphic").Base<host::Graphic>().Field("vertPos", &VertexGraphic::vertPos);
}

}  // namespace velmora
