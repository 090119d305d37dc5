#include "host/physics/physics.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "base/describe.h"
#include "host/app/time.h"
#include "host/physics/ground_cells.h"
#include "host/tree/node.h"

namespace velmora::host {

namespace {

/// The running colliders. When a frame casts many rays straight down, as walkers do, they look only at what lies below.
class Colliders {
 public:
  void Add(const Collider& collider) {
    constexpr float everywhere = std::numeric_limits<float>::infinity();
    if (AreNoted()) cells_.Add(static_cast<int>(all_.size()), {}, everywhere, everywhere);
    all_.push_back(&collider);
  }
  void Remove(const Collider& collider) {
    std::erase(all_, &collider);
    rays_ = 0;
  }

  /// Calls `use` for those that the ray may hit, in their order.
  template <class F>
  void Along(const Ray& ray, F&& use) {
    if (ray.direction.x != 0 || ray.direction.z != 0 || !CountRay()) {
      for (const Collider* collider : all_) use(*collider);
    } else {
      for (const int i : cells_.Near(ray.origin, 0)) use(*all_[static_cast<size_t>(i)]);
    }
  }

 private:
  static constexpr int few_ = 16;  // rays, for which it isn't worth to note anything

  bool AreNoted() const { return rays_ > few_ && frame_ == Time().Frame(); }
  /// Answers whether the colliders are noted.
  bool CountRay() {
    if (AreNoted()) return true;
    if (std::exchange(frame_, Time().Frame()) != Time().Frame()) rays_ = 0;
    if (++rays_ > few_) Note();
    return rays_ > few_;
  }
  void Note() {
    constexpr float step = 1;  // farther than most things move in a frame
    cells_.Clear(all_.size());
    for (size_t i = 0; i < all_.size(); ++i) {
      const Box bounds = all_[i]->Bounds();
      const Mat4 world = all_[i]->Self().ToWorld();
      const Vec3 half = bounds.size * 0.5f;
      const auto reach = [&](int axis) {
        return std::abs(world[0][axis]) * half.x + std::abs(world[1][axis]) * half.y +
               std::abs(world[2][axis]) * half.z + step;
      };
      cells_.Add(static_cast<int>(i), Vec3(world * Vec4(bounds.centre, 1)), reach(0), reach(2));
    }
  }

  std::vector<const Collider*> all_;
  GroundCells cells_;
  uint64_t frame_ = 0;
  int rays_ = 0;  // straight down, in that frame
};

Colliders& RunningColliders() {
  static Colliders colliders;
  return colliders;
}

using Touch = Collider::Touch;

std::optional<Touch> HitSphere(const Ray& ray, float limit, Vec3 centre, float radius) {
  const Vec3 away = ray.origin - centre;
  const float a = glm::dot(ray.direction, ray.direction), b = glm::dot(away, ray.direction);
  const float root = b * b - a * (glm::dot(away, away) - radius * radius);
  if (a == 0 || root < 0) return std::nullopt;
  const float along = (-b - std::sqrt(root)) / a;
  if (along < 0 || along > limit) return std::nullopt;
  return Touch{along, away + ray.direction * along};
}

std::optional<Touch> Nearer(const std::optional<Touch>& a, const std::optional<Touch>& b) {
  return !b || (a && a->along <= b->along) ? a : b;
}

}  // namespace

size_t CastRay(const Ray& ray, float length, int layers, std::span<RayHit> hits) {
  if (hits.empty()) return 0;
  const Ray unit{ray.origin, Normalized(ray.direction)};
  size_t count = 0;
  RunningColliders().Along(unit, [&](const Collider& collider) {
    const Node& node = collider.Self();
    if (!collider.Running() || !node.IsOn(layers)) return;
    const bool full = count == hits.size();
    const auto touch = collider.Hit(node.RayToLocal(unit), full ? hits.back().distance : length);
    if (!touch || (full && touch->along >= hits.back().distance)) return;

    const Vec3 point = unit.origin + unit.direction * touch->along;
    if (!IsFinite(point)) return;  // the ray, or the collider, is nowhere

    size_t place = full ? count - 1 : count++;
    for (; place > 0 && hits[place - 1].distance > touch->along; --place) hits[place] = hits[place - 1];
    hits[place] = {point, Normalized(glm::transpose(glm::mat3(node.ToLocal())) * touch->normal), touch->along,
                   const_cast<Collider*>(&collider)};
  });
  return count;
}

void Collider::SwitchedOn() {
  RunningColliders().Add(*this);
}

void Collider::SwitchedOff() {
  RunningColliders().Remove(*this);
}

std::optional<Touch> BoxCollider::Hit(const Ray& ray, float limit) const {
  const Box box = Bounds();
  const Vec3 low = box.Min(), high = box.Max();
  float enter = -std::numeric_limits<float>::infinity(), leave = limit;
  int side = 0;
  for (int axis = 0; axis < 3; ++axis) {
    if (ray.direction[axis] == 0) {
      if (ray.origin[axis] < low[axis] || ray.origin[axis] > high[axis]) return std::nullopt;
      continue;
    }
    const float a = (low[axis] - ray.origin[axis]) / ray.direction[axis];
    const float b = (high[axis] - ray.origin[axis]) / ray.direction[axis];
    if (std::min(a, b) > enter) {
      enter = std::min(a, b);
      side = axis;
    }
    leave = std::min(leave, std::max(a, b));
  }
  if (enter < 0 || enter > leave) return std::nullopt;
  Touch touch{enter, {}};
  touch.normal[side] = ray.direction[side] > 0 ? -1.f : 1.f;
  return touch;
}

std::optional<Touch> SphereCollider::Hit(const Ray& ray, float limit) const {
  return HitSphere(ray, limit, centre, radius);
}

std::optional<Touch> CapsuleCollider::Hit(const Ray& ray, float limit) const {
  const int axis = std::clamp(direction, 0, 2);
  const float half = std::max(height * 0.5f - radius, 0.f);
  const auto nearest = [&](Vec3 point) {  // of the line between the centres of the caps
    Vec3 result = centre;
    result[axis] += std::clamp(point[axis] - centre[axis], -half, half);
    return result;
  };
  if (glm::distance(ray.origin, nearest(ray.origin)) < radius) return std::nullopt;

  Vec3 cap = centre;
  cap[axis] += half;
  std::optional<Touch> touch = HitSphere(ray, limit, cap, radius);
  cap[axis] -= 2 * half;
  touch = Nearer(touch, HitSphere(ray, limit, cap, radius));

  Ray flat = ray;  // seen along the axis the side is a circle
  flat.origin[axis] = centre[axis];
  flat.direction[axis] = 0;
  const std::optional<Touch> side = HitSphere(flat, limit, centre, radius);
  if (side && std::abs(ray.origin[axis] + ray.direction[axis] * side->along - centre[axis]) <= half) {
    touch = Nearer(touch, side);
  }
  return touch;
}

void BoxCollider::Describe() {
  velmora::Describe<BoxCollider>("BoxCollider")
      .Base<Component>()
      .Field("Centre", &BoxCollider::centre)
      .Field("Size", &BoxCollider::size);
}

void SphereCollider::Describe() {
  velmora::Describe<SphereCollider>("SphereCollider")
      .Base<Component>()
      .Field("Centre", &SphereCollider::centre)
      .Field("Radius", &SphereCollider::radius);
}

void CapsuleCollider::Describe() {
  velmora::Describe<CapsuleCollider>("CapsuleCollider")
      .Base<Component>()
      .Field("Direction", &CapsuleCollider::direction)
      .Field("Centre", &CapsuleCollider::centre)
      .Field("Height", &CapsuleCollider::height)
      .Field("Radius", &CapsuleCollider::radius);
}

void Body::Describe() {
  velmora::Describe<Body>("Body").Base<Component>().Field("Mass", &Body::mass);
}

void Joint::Describe() {
  velmora::Describe<JointLimit>("JointLimit")
      .Field("Limit", &JointLimit::limit)
      .Field("Bounce", &JointLimit::bounce)
      .Field("Contact", &JointLimit::contact);
  velmora::Describe<Joint>("Joint")
      .Base<Component>()
      .Field("Axis", &Joint::axis)
      .Field("SwingAxis", &Joint::swingAxis)
      .Field("Anchor", &Joint::anchor)
      .Field("Connected", &Joint::connected)
      .Field("LowTwist", &Joint::lowTwist)
      .Field("HighTwist", &Joint::highTwist)
      .Field("Swing1", &Joint::swing1)
      .Field("Swing2", &Joint::swing2)
      .Field("Projection", &Joint::projection);
}

}  // namespace velmora::host
