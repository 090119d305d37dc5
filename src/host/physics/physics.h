#pragma once

#include <algorithm>
#include <memory>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "host/math.h"
#include "host/tree/component.h"

namespace velmora::host {

class Collider;
class Mesh;

struct RayHit {
  Vec3 point, normal;  // the normal looks towards the ray's origin
  float distance = 0;
  Ref<Collider> collider;
};
/// The first colliders on the ray, the nearest first; answers how many, at most as many as `hits` holds. Only enabled
/// ones on active nodes whose layer is in `layers` (bit n: layer n). A ray does not hit what it starts in. When a frame
/// casts many rays straight down, the later ones may miss a collider that has jumped in this frame.
size_t CastRay(const Ray& ray, float length, int layers, std::span<RayHit> hits);

/// A shape in the space of its node that rays hit while it is enabled.
class Collider : public Component {
 public:
  struct Touch {
    float along = 0;  // in lengths of the ray's direction
    Vec3 normal;
  };
  /// The nearest point of the shape on a ray in the node's space, no farther than `limit`.
  virtual std::optional<Touch> Hit(const Ray& ray, float limit) const = 0;
  /// Around the shape, in the node's space.
  virtual Box Bounds() const = 0;

  void SwitchedOn() final;
  void SwitchedOff() final;
};

class BoxCollider : public Collider {
 public:
  Vec3 centre, size{1, 1, 1};  // a negative size describes the box from its other end
  std::optional<Touch> Hit(const Ray& ray, float limit) const override;
  Box Bounds() const override { return {centre, glm::abs(size)}; }
  static void Describe();
};

class SphereCollider : public Collider {
 public:
  Vec3 centre;
  float radius = 0.5f;
  std::optional<Touch> Hit(const Ray& ray, float limit) const override;
  Box Bounds() const override { return {centre, Vec3(2 * radius)}; }
  static void Describe();
};

class CapsuleCollider : public Collider {
 public:
  int direction = 1;  // its long axis: 0 x, 1 y, 2 z
  Vec3 centre;
  float height = 1, radius = 0.5f;  // the height includes both caps
  std::optional<Touch> Hit(const Ray& ray, float limit) const override;
  Box Bounds() const override { return {centre, Vec3(std::max(height, 2 * radius))}; }
  static void Describe();
};

/// Triangles that are hit from both sides. A mesh that changes later has to be set anew.
class MeshCollider : public Collider {
 public:
  MeshCollider();
  ~MeshCollider() override;
  Ref<host::Mesh> Mesh() const { return mesh_; }
  void Mesh(Ref<host::Mesh> mesh);
  std::optional<Touch> Hit(const Ray& ray, float limit) const override;
  Box Bounds() const override;
  static void Describe();

 private:
  class Grid;
  Ref<host::Mesh> mesh_;
  mutable std::optional<Box> bounds_;
  mutable std::unique_ptr<const Grid> grid_;  // made for the first ray
};

/// A body that could be pushed. There is no simulation: pushes are listed.
class Body : public Component {
 public:
  float mass = 1;
  std::vector<std::pair<Vec3, bool>> pushes;  // force; true: as one impulse
  void Push(Vec3 force, bool atOnce) { pushes.emplace_back(force, atOnce); }

  static void Describe();
};

struct JointLimit {
  float limit = 0, bounce = 0, contact = 0;
  bool operator==(const JointLimit&) const = default;
};
/// Ties the body of its node to another one. Only kept, as there is no simulation.
class Joint : public Component {
 public:
  Vec3 axis{1, 0, 0}, swingAxis{0, 1, 0}, anchor;
  Ref<Body> connected;
  JointLimit lowTwist, highTwist, swing1, swing2;
  bool projection = false;

  static void Describe();
};

}  // namespace velmora::host
