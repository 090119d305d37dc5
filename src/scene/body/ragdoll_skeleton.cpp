#include "scene/body/ragdoll_skeleton.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "base/text/format.h"
#include "host/physics/physics.h"
#include "scene/entity/game_object_util.h"

namespace velmora {

namespace {

using Bone = RagdollSkeleton::Bone;

enum Axis { Right, Up, Forward };

/// How a bone hangs on its parent. Limits in degrees.
struct BoneInfo {
  const char* name;
  float density;
  Bone parent = RagdollSkeleton::Count;
  Axis axis = Right, normalAxis = Forward;  // of the twist, of the swing
  float minLimit = 0, maxLimit = 0, swingLimit = 0;
  float radiusScale = 0;                // of a capsule; the others have shapes of their own
  Bone child = RagdollSkeleton::Count;  // to which the capsule reaches
};

constexpr Bone none = RagdollSkeleton::Count;
constexpr std::array<BoneInfo, RagdollSkeleton::Count> infos = {{
    {"Root", 2.5f},
    {"Left Hips", 1.5f, Bone::Root, Right, Forward, -20, 70, 30, 0.3f, Bone::LeftKnee},
    {"Right Hips", 1.5f, Bone::Root, Right, Forward, -20, 70, 30, 0.3f, Bone::RightKnee},
    {"Left Knee", 1.5f, Bone::LeftHips, Right, Forward, -80, 0, 0, 0.25f},
    {"Right Knee", 1.5f, Bone::RightHips, Right, Forward, -80, 0, 0, 0.25f},
    {"Middle Spine", 2.5f, Bone::Root, Right, Forward, -20, 20, 10},
    {"Left Arm", 1, Bone::MiddleSpine, Up, Forward, -70, 10, 50, 0.25f, Bone::LeftElbow},
    {"Right Arm", 1, Bone::MiddleSpine, Up, Forward, -70, 10, 50, 0.25f, Bone::RightElbow},
    {"Left Elbow", 1, Bone::LeftArm, Forward, Up, -90, 0, 0, 0.2f},
    {"Right Elbow", 1, Bone::RightArm, Forward, Up, -90, 0, 0, 0.2f},
    {"Head", 1, Bone::MiddleSpine, Right, Forward, -40, 25, 25},
}};

template <class T>
void DestroyAll(const host::Node& node) {
  for (const Ref<T>& component : node.GetAllBelow<T>()) host::DestroyNow(component);
}

Box Between(Vec3 low, Vec3 high) {
  return {(low + high) * 0.5f, high - low};
}

}  // namespace

int LongestAxis(Vec3 place) {
  int axis = std::abs(place.y) > std::abs(place.x) ? 1 : 0;
  if (std::abs(place.z) > std::abs(place[axis])) axis = 2;
  return axis;
}

Vec3 LongestDirection(Vec3 place) {
  const int axis = LongestAxis(place);
  Vec3 direction;
  direction[axis] = place[axis] > 0 ? 1.f : -1.f;
  return direction;
}

std::string RagdollSkeleton::CheckConsistency() const {
  for (size_t i = 0; i < Count; ++i) {
    const auto same = std::find(bones.begin(), bones.begin() + static_cast<std::ptrdiff_t>(i), bones[i]);
    if (!bones[i]) return Format("{0} has not been assigned yet.\n", infos[i].name);
    if (same != bones.begin() + static_cast<std::ptrdiff_t>(i)) {
      return Format("{0} and {1} may not be assigned to the same bone.", infos[i].name,
                    infos[static_cast<size_t>(same - bones.begin())].name);
    }
  }
  return "";
}

void RagdollSkeleton::Build(float totalMass) const {
  BuildCapsules();
  AddBreastColliders();
  AddHeadCollider();
  for (const Ref<host::Node>& bone : bones) bone->Add<host::Body>();
  DistributeMass(totalMass);
  BuildJoints();
}

void RagdollSkeleton::DistributeMass(float totalMass) const {
  const float sum = std::accumulate(infos.begin(), infos.end(), 0.f,
                                    [](float mass, const BoneInfo& info) { return mass + info.density; });
  for (size_t i = 0; i < Count; ++i) {
    if (const Ref<host::Body> body = bones[i]->Get<host::Body>()) body->mass = infos[i].density * totalMass / sum;
  }
}

void RagdollSkeleton::CalculateAxes() {
  const auto seen = [this](Bone bone) { return bones[Root]->PointToLocal(bones[bone]->Position()); };
  up = LongestDirection(seen(Head));
  const Vec3 elbow = seen(RightElbow);
  right = LongestDirection(elbow - up * glm::dot(elbow, up));
  forward = glm::cross(right, up) * (flipForward ? -1.f : 1.f);
}

void RagdollSkeleton::Cleanup() const {
  for (const Ref<host::Node>& bone : bones) {
    if (!bone) continue;
    DestroyAll<host::Joint>(*bone);
    DestroyAll<host::Body>(*bone);
    DestroyAll<host::Collider>(*bone);
  }
}

// --- Shapes

void RagdollSkeleton::BuildCapsules() const {
  for (size_t i = 0; i < Count; ++i) {
    const BoneInfo& info = infos[i];
    if (info.radiusScale == 0) continue;
    host::Node& bone = *bones[i];
    Vec3 end;
    if (info.child != none) {
      end = bone.PointToLocal(bones[info.child]->Position());
    } else {
      end = bone.PointToLocal(bone.Position() * 2.f - bones[info.parent]->Position());  // as far as its parent reaches
    }
    const int axis = LongestAxis(end);
    float length = end[axis];
    if (info.child == none && bone.ChildCount() > 0) {
      Box hand;
      for (const Ref<host::Node>& part : GameObjectUtil::GetAllGameObjects(&bone)) {
        hand.Grow(bone.PointToLocal(part->Position()));
      }
      length = length > 0 ? hand.Max()[axis] : hand.Min()[axis];
    }
    const Ref<host::CapsuleCollider> capsule = bone.Add<host::CapsuleCollider>();
    capsule->direction = axis;
    capsule->centre[axis] = length / 2;
    capsule->height = std::abs(length);
    capsule->radius = std::abs(length * info.radiusScale);
  }
}

void RagdollSkeleton::AddBreastColliders() const {
  AddBox(Root, false);
  AddBox(MiddleSpine, true);
}

/// Around hips and shoulders, cut at the spine: what is below it, or above.
void RagdollSkeleton::AddBox(Bone bone, bool below) const {
  host::Node& node = *bones[bone];
  const Box bounds = GetBreastBounds(node);
  Vec3 low = bounds.Min(), high = bounds.Max();
  const int axis = LongestAxis(bounds.size);
  const auto height = [&](Vec3 corner) { return glm::dot(node.PointToWorld(corner), WorldAxis(Up)); };
  const float cut = node.PointToLocal(bones[MiddleSpine]->Position())[axis];
  ((height(high) > height(low)) != below ? high : low)[axis] = cut;
  const Box box = Between(low, high);
  const Ref<host::BoxCollider> collider = node.Add<host::BoxCollider>();
  collider->centre = box.centre;
  collider->size = box.size;
}

Box RagdollSkeleton::GetBreastBounds(const host::Node& relativeTo) const {
  Box bounds;
  for (const Bone bone : {LeftHips, RightHips, LeftArm, RightArm}) {
    bounds.Grow(relativeTo.PointToLocal(bones[bone]->Position()));
  }
  Vec3& size = bounds.size;
  int smallest = size.y < size.x ? 1 : 0;
  if (size.z < size[smallest]) smallest = 2;
  size[smallest] = size[LongestAxis(size)] / 2;
  return bounds;
}

void RagdollSkeleton::AddHeadCollider() const {
  host::Node& head = *bones[Head];
  if (const Ref<host::Collider> present = head.Get<host::Collider>()) host::DestroyNow(present);
  const Ref<host::SphereCollider> sphere = head.Add<host::SphereCollider>();
  sphere->radius = glm::distance(bones[LeftArm]->Position(), bones[RightArm]->Position()) * 0.25f;
  sphere->centre = LongestDirection(head.PointToLocal(bones[Root]->Position())) * -sphere->radius;
}

// --- Joints

Vec3 RagdollSkeleton::WorldAxis(int axis) const {
  return bones[Root]->TurnToWorld(axis == Right ? right : axis == Up ? up : forward);
}

void RagdollSkeleton::BuildJoints() const {
  for (size_t i = 0; i < Count; ++i) {
    const BoneInfo& info = infos[i];
    if (info.parent == none) continue;
    host::Node& bone = *bones[i];
    const Ref<host::Joint> joint = bone.Add<host::Joint>();
    joint->axis = LongestDirection(bone.TurnToLocal(WorldAxis(info.axis)));
    joint->swingAxis = LongestDirection(bone.TurnToLocal(WorldAxis(info.normalAxis)));
    joint->connected = bones[info.parent]->Get<host::Body>();
    joint->lowTwist.limit = info.minLimit;
    joint->highTwist.limit = info.maxLimit;
    joint->swing1.limit = info.swingLimit;
  }
}

}  // namespace velmora
