#pragma once

#include <vector>

#include "host/math.h"
#include "host/tree/object.h"

namespace velmora::host {

/// Triangles in space. Lists other than `vertices` and `triangles` may be empty.
class Mesh final : public Object {
 public:
  static Ref<Mesh> Create(std::string name = {});

  std::vector<Vec3> vertices, normals;
  std::vector<Rgba8> colours;
  std::vector<Vec2> uv, uv2;
  std::vector<int> triangles;  // three vertices each

  /// Around all vertices; computed anew by each call.
  Box Bounds() const;

  static void Describe();
};

}  // namespace velmora::host
