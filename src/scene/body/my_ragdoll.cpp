#include "scene/body/my_ragdoll.h"

#include <algorithm>

#include "base/describe.h"
#include "base/text/format.h"
#include "base/text/split.h"
#include "host/app/log.h"
#include "host/motion/animation.h"
#include "host/physics/physics.h"
#include "scene/entity/game_object_util.h"

namespace velmora {

// --- Texts

namespace {

std::string VectorText(Vec3 v) {
  return "(" + NumberText(v.x, "0.0") + ", " + NumberText(v.y, "0.0") + ", " + NumberText(v.z, "0.0") + ")";
}

std::vector<std::string_view> Fields(std::string_view text, size_t count) {
  std::vector<std::string_view> fields = Split(text, ":");
  if (fields.size() < count) throw BadValue("A part of a ragdoll lacks values: " + std::string(text));
  return fields;
}

}  // namespace

std::string RagdollUtil::ToString(const host::CapsuleCollider& capsule) {
  return Format("{0}:{1}:{2}:{3}", capsule.direction, VectorText(capsule.centre), capsule.height, capsule.radius);
}
std::string RagdollUtil::ToString(const host::Joint& joint) {
  return VectorText(joint.axis) + ":" + VectorText(joint.swingAxis);
}
std::string RagdollUtil::ToString(const host::BoxCollider& box) {
  return VectorText(box.centre) + ":" + VectorText(box.size);
}
std::string RagdollUtil::ToString(const host::SphereCollider& sphere) {
  return Format("{0}:{1}", VectorText(sphere.centre), sphere.radius);
}

void RagdollUtil::Fill(host::CapsuleCollider& capsule, std::string_view text) {
  const auto fields = Fields(text, 4);
  const auto direction = NumberIn<int32_t>(fields[0]);
  const Vec3 centre = Str2Vec3(fields[1]);
  const auto height = NumberIn<float>(fields[2]), radius = NumberIn<float>(fields[3]);
  capsule.direction = direction;
  capsule.centre = centre;
  capsule.height = height;
  capsule.radius = radius;
}
void RagdollUtil::Fill(host::Joint& joint, std::string_view text) {
  const auto fields = Fields(text, 2);
  const Vec3 axis = Str2Vec3(fields[0]), swingAxis = Str2Vec3(fields[1]);
  joint.axis = axis;
  joint.swingAxis = swingAxis;
}
void RagdollUtil::Fill(host::BoxCollider& box, std::string_view text) {
  const auto fields = Fields(text, 2);
  const Vec3 centre = Str2Vec3(fields[0]), size = Str2Vec3(fields[1]);
  box.centre = centre;
  box.size = size;
}
void RagdollUtil::Fill(host::SphereCollider& sphere, std::string_view text) {
  const auto fields = Fields(text, 2);
  const Vec3 centre = Str2Vec3(fields[0]);
  sphere.radius = NumberIn<float>(fields[1]);
  sphere.centre = centre;
}

Vec3 RagdollUtil::Str2Vec3(std::string_view text) {
  if (text.size() < 2) return {};
  const std::vector<std::string_view> parts = Split(text.substr(1, text.size() - 2), ",");
  if (parts.size() < 3) return {};
  return {NumberIn<float>(parts[0]), NumberIn<float>(parts[1]), NumberIn<float>(parts[2])};
}

// --- Falling and standing up

void MyRagdoll::Update() {
  if (std::exchange(addForce, false) && Init(totalMass)) AddForce(LookRotation(dir) * -Self().Forward(), force);
  if (std::exchange(reset, false)) Destroy();
}

bool MyRagdoll::Init(float mass) {
  totalMass = mass;
  if (!FindBones()) return false;
  if (const Ref<host::Animation> animation = Self().Get<host::Animation>()) animation->Enabled(false);
  BuildAnew();
  if (capsuleDic.empty()) return true;  // nothing was made for it
  Restore<host::CapsuleCollider>(capsuleDic);
  Restore<host::Joint>(jointDic);
  Restore<host::BoxCollider>(boxDic);
  Restore<host::SphereCollider>(sphereDic);
  return true;
}

template <class T>
void MyRagdoll::Restore(const std::vector<Part>& parts) const {
  for (const Ref<host::Node>& object : GameObjectUtil::GetAllGameObjects(&Self())) {
    const auto part =
        std::find_if(parts.begin(), parts.end(), [&](const Part& p) { return p.object == object->Name(); });
    const Ref<T> component = part != parts.end() ? object->Get<T>() : nullptr;
    if (component) host::Safely([&] { RagdollUtil::Fill(*component, part->text); });  // else it keeps its shape
  }
}

void MyRagdoll::AddForce(Vec3 direction, float size) const {
  const Ref<host::Node>& chest = skeleton_.bones[RagdollSkeleton::MiddleSpine];
  const Ref<host::Body> body = chest ? chest->Get<host::Body>() : nullptr;
  if (body) body->Push(Normalized(direction) * size, false);
}

bool MyRagdoll::Destroy() {
  if (!FindBones()) return false;
  skeleton_.Cleanup();
  if (const Ref<host::Animation> animation = Self().Get<host::Animation>()) {
    const int culling = std::exchange(animation->culling, 0);  // nobody may see him yet
    animation->Enabled(true);
    animation->Play();
    animation->culling = culling;
  }
  return true;
}

// --- Templates

void MyRagdoll::Build() {
  capsuleDic.clear();
  jointDic.clear();
  rigidbodyDic.clear();
  boxDic.clear();
  sphereDic.clear();
  if (!FindBones()) return;
  BuildAnew();
  for (const Ref<host::Node>& bone : skeleton_.bones) {
    Record<host::CapsuleCollider>(*bone, capsuleDic);
    Record<host::Joint>(*bone, jointDic);
    Record<host::BoxCollider>(*bone, boxDic);
    Record<host::SphereCollider>(*bone, sphereDic);
  }
  skeleton_.Cleanup();
}

template <class T>
void MyRagdoll::Record(const host::Node& bone, std::vector<Part>& parts) {
  if (const Ref<T> component = bone.Get<T>()) parts.push_back({bone.Name(), RagdollUtil::ToString(*component)});
}

// --- Bones

bool MyRagdoll::FindBones() {
  using S = RagdollSkeleton;
  auto& bones = skeleton_.bones;
  const std::pair<const std::string&, Ref<host::Node>&> wanted[] = {{rootName, bones[S::Root]},
                                                                    {leftHipsName, bones[S::LeftHips]},
                                                                    {leftKneeName, bones[S::LeftKnee]},
                                                                    {leftFootName, leftFoot_},
                                                                    {rightHipsName, bones[S::RightHips]},
                                                                    {rightKneeName, bones[S::RightKnee]},
                                                                    {rightFootName, rightFoot_},
                                                                    {leftArmName, bones[S::LeftArm]},
                                                                    {leftElbowName, bones[S::LeftElbow]},
                                                                    {rightArmName, bones[S::RightArm]},
                                                                    {rightElbowName, bones[S::RightElbow]},
                                                                    {middleSpineName, bones[S::MiddleSpine]},
                                                                    {headName, bones[S::Head]}};
  if (!bones[S::Root]) {
    for (const Ref<host::Node>& object : GameObjectUtil::GetAllGameObjects(&Self())) {
      for (const auto& [name, bone] : wanted) {
        if (object->Name().starts_with(name)) bone = object;
      }
    }
  }
  const bool complete = std::all_of(std::begin(wanted), std::end(wanted), [](const auto& w) { return bool(w.second); });
  if (!complete) host::LogError(Name() + " 's bones name is not correct.");
  return complete;
}

void MyRagdoll::BuildAnew() {
  if (!skeleton_.CheckConsistency().empty()) {
    host::LogError(
        "Drag all bones from the hierarchy into their slots.\n"
        "Make sure your character is in T-Stand.\n");
  }
  skeleton_.Cleanup();
  skeleton_.Build(totalMass);
  for (const Ref<host::Node>& bone : skeleton_.bones) {
    if (const Ref<host::Joint> joint = bone->Get<host::Joint>()) joint->projection = true;
  }
  skeleton_.flipForward = flipForward;
  skeleton_.CalculateAxes();
}

void MyRagdoll::Describe() {
  velmora::Describe<Part>("MyRagdoll.Part").Field("object", &Part::object).Field("text", &Part::text);
  velmora::Describe<MyRagdoll>("MyRagdoll")
      .Base<host::Component>()
      .Field("rootName", &MyRagdoll::rootName)
      .Field("leftHipsName", &MyRagdoll::leftHipsName)
      .Field("leftKneeName", &MyRagdoll::leftKneeName)
      .Field("leftFootName", &MyRagdoll::leftFootName)
      .Field("rightHipsName", &MyRagdoll::rightHipsName)
      .Field("rightKneeName", &MyRagdoll::rightKneeName)
      .Field("rightFootName", &MyRagdoll::rightFootName)
      .Field("leftArmName", &MyRagdoll::leftArmName)
      .Field("leftElbowName", &MyRagdoll::leftElbowName)
      .Field("rightArmName", &MyRagdoll::rightArmName)
      .Field("rightElbowName", &MyRagdoll::rightElbowName)
      .Field("middleSpineName", &MyRagdoll::middleSpineName)
      .Field("headName", &MyRagdoll::headName)
      .Field("totalMass", &MyRagdoll::totalMass)
      .Field("flipForward", &MyRagdoll::flipForward)
      .Field("addForce", &MyRagdoll::addForce)
      .Field("reset", &MyRagdoll::reset)
      .Field("force", &MyRagdoll::force)
      .Field("dir", &MyRagdoll::dir)
      .Field("capsuleDic", &MyRagdoll::capsuleDic)
      .Field("jointDic", &MyRagdoll::jointDic)
      .Field("rigidbodyDic", &MyRagdoll::rigidbodyDic)
      .Field("boxDic", &MyRagdoll::boxDic)
      .Field("sphereDic", &MyRagdoll::sphereDic);
}

}  // namespace velmora
