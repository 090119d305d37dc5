#include <algorithm>
#include <cmath>

#include "base/describe.h"
#include "host/draw/mesh.h"
#include "host/physics/physics.h"

namespace velmora::host {

/// The triangles by the cells that they touch in a grid over x and z: grounds are wide and flat.
class MeshCollider::Grid {
 public:
  explicit Grid(const host::Mesh& mesh) {
    TakeTriangles(mesh);
    while (!Fill()) side_ /= 2;
  }

  std::optional<Touch> Hit(const Ray& ray, float limit) const {
    std::optional<Touch> nearest;
    const std::optional<float> enter = velmora::Hit(ray, bounds_);
    if (!enter || *enter > limit) return nearest;
    // Out of the box again, at most so far.
    float leave = limit;
    for (int axis = 0; axis < 3; ++axis) {
      if (ray.direction[axis] == 0) continue;
      const float wall = ray.direction[axis] > 0 ? bounds_.Max()[axis] : bounds_.Min()[axis];
      leave = std::min(leave, (wall - ray.origin[axis]) / ray.direction[axis]);
    }

    const Cells cells = Around(ray.origin + ray.direction * *enter, ray.origin + ray.direction * leave);
    for (int z = cells.nearest; z <= cells.farthest; ++z) {
      for (int x = cells.left; x <= cells.right; ++x) {
        for (const int index : cells_[Index(x, z)]) {
          const auto touch = HitTriangle(ray, triangles_[static_cast<size_t>(index)]);
          if (touch && touch->along <= (nearest ? nearest->along : limit)) nearest = touch;
        }
      }
    }
    return nearest;
  }

 private:
  struct Triangle {
    Vec3 corner, edge1, edge2;
  };
  struct Cells {
    int left, right, nearest, farthest;  // the last ones included
  };

  void TakeTriangles(const host::Mesh& mesh) {
    const auto vertex = [&](size_t i) {
      const auto index = static_cast<size_t>(mesh.triangles[i]);
      return index < mesh.vertices.size() ? mesh.vertices[index] : Vec3(NAN);
    };
    for (size_t i = 0; i + 2 < mesh.triangles.size(); i += 3) {
      const Vec3 a = vertex(i), b = vertex(i + 1), c = vertex(i + 2);
      if (!IsFinite(a + b + c)) continue;  // damaged
      if (triangles_.empty()) bounds_ = {a, {}};
      for (const Vec3& corner : {a, b, c}) bounds_.Grow(corner);
      triangles_.push_back({a, b - a, c - a});
    }
    bounds_.size += Vec3(1e-3f) + bounds_.size * 1e-4f;  // rays along its faces are inside
    side_ = std::clamp(static_cast<int>(std::sqrt(static_cast<float>(triangles_.size()))), 1, 256);
  }

  /// False when the cells are too small for the triangles: each would stand in too many.
  bool Fill() {
    cells_.assign(Index(0, side_), {});
    size_t entries = 0;
    for (size_t i = 0; i < triangles_.size(); ++i) {
      const Triangle& t = triangles_[i];
      const Vec3 b = t.corner + t.edge1, c = t.corner + t.edge2;
      const Cells cells = Around(glm::min(t.corner, glm::min(b, c)), glm::max(t.corner, glm::max(b, c)));
      for (int z = cells.nearest; z <= cells.farthest; ++z) {
        for (int x = cells.left; x <= cells.right; ++x) {
          cells_[Index(x, z)].push_back(static_cast<int>(i));
          ++entries;
        }
      }
      if (side_ > 1 && entries > 16 * triangles_.size()) return false;
    }
    return true;
  }

  size_t Index(int x, int z) const {
    return static_cast<size_t>(z) * static_cast<size_t>(side_) + static_cast<size_t>(x);
  }
  Cells Around(Vec3 a, Vec3 b) const {
    const auto cell = [&](float place, int axis) {
      const float part = (place - bounds_.Min()[axis]) / bounds_.size[axis];
      // `fmax` also takes a place that is no number to the first cell.
      return static_cast<int>(std::fmin(std::fmax(part, 0.f), 1.f) * static_cast<float>(side_) * 0.99999f);
    };
    return {cell(std::min(a.x, b.x), 0), cell(std::max(a.x, b.x), 0), cell(std::min(a.z, b.z), 2),
            cell(std::max(a.z, b.z), 2)};
  }

  static std::optional<Touch> HitTriangle(const Ray& ray, const Triangle& triangle) {
    const Vec3 across = glm::cross(ray.direction, triangle.edge2);
    const float size = glm::dot(triangle.edge1, across);
    if (size == 0) return std::nullopt;
    const Vec3 away = ray.origin - triangle.corner;
    const float u = glm::dot(away, across) / size;
    const Vec3 turned = glm::cross(away, triangle.edge1);
    const float v = glm::dot(ray.direction, turned) / size;
    const float along = glm::dot(triangle.edge2, turned) / size;
    constexpr float seam = 1e-5f;  // neighbours leave no gap
    if (u < -seam || v < -seam || u + v > 1 + seam || along < 0) return std::nullopt;
    const Vec3 normal = glm::cross(triangle.edge1, triangle.edge2);
    return Touch{along, glm::dot(normal, ray.direction) > 0 ? -normal : normal};
  }

  std::vector<Triangle> triangles_;
  Box bounds_;
  int side_ = 1;
  std::vector<std::vector<int>> cells_;
};

MeshCollider::MeshCollider() = default;
MeshCollider::~MeshCollider() = default;

void MeshCollider::Mesh(Ref<host::Mesh> mesh) {
  mesh_ = mesh;
  grid_.reset();
  bounds_.reset();
}

std::optional<Collider::Touch> MeshCollider::Hit(const Ray& ray, float limit) const {
  if (!mesh_) return std::nullopt;
  if (!grid_) grid_ = std::make_unique<Grid>(*mesh_);
  return grid_->Hit(ray, limit);
}

Box MeshCollider::Bounds() const {
  if (!bounds_) bounds_ = mesh_ ? mesh_->Bounds() : Box();
  return *bounds_;
}

void MeshCollider::Describe() {
  velmora::Describe<MeshCollider>("MeshCollider")
      .Base<Component>()
      .Property<Ref<host::Mesh>>("Mesh", &MeshCollider::Mesh, &MeshCollider::Mesh);
}

}  // namespace velmora::host
