#include "host/draw/mesh.h"

#include "base/describe.h"

namespace velmora::host {

Ref<Mesh> Mesh::Create(std::string name) {
  auto mesh = std::make_shared<Mesh>();
  mesh->Name(std::move(name));
  return Held(mesh);
}

Box Mesh::Bounds() const {
  if (vertices.empty()) return {};
  Vec3 low = vertices.front(), high = low;
  for (const Vec3& vertex : vertices) {
    low = glm::min(low, vertex);
    high = glm::max(high, vertex);
  }
  return {(low + high) * 0.5f, high - low};
}

void Mesh::Describe() {
  velmora::Describe<Mesh>("Mesh")
      .Field("Vertices", &Mesh::vertices)
      .Field("Normals", &Mesh::normals)
      .Field("Colours", &Mesh::colours)
      .Field("Uv", &Mesh::uv)
      .Field("Uv2", &Mesh::uv2)
      .Field("Triangles", &Mesh::triangles);
}

}  // namespace velmora::host
