#pragma once

#include <string>
#include <vector>

#include "host/tree/component.h"
#include "scene/body/ragdoll_skeleton.h"

namespace velmora {

namespace host {
class BoxCollider;
class CapsuleCollider;
class Joint;
class SphereCollider;
}  // namespace host

/// Texts for what a ragdoll is made of, as templates carry them: "1:(0.0, 0.4, 0.0):0.8:0.2". Vectors keep one digit
/// behind the point. `Fill` throws, and changes nothing, when a number is missing.
struct RagdollUtil {
  static std::string ToString(const host::CapsuleCollider& capsule);
  static std::string ToString(const host::Joint& joint);
  static std::string ToString(const host::BoxCollider& box);
  static std::string ToString(const host::SphereCollider& sphere);
  static void Fill(host::CapsuleCollider& capsule, std::string_view text);
  static void Fill(host::Joint& joint, std::string_view text);
  static void Fill(host::BoxCollider& box, std::string_view text);
  static void Fill(host::SphereCollider& sphere, std::string_view text);
  /// Zero when there are fewer than three numbers.
  static Vec3 Str2Vec3(std::string_view text);
};

/// Stands beside the animation of a humanoid model, and lets it fall. Templates may carry shapes that were made for it:
/// they take the place of those that its bones give.
class MyRagdoll : public host::Component {
 public:
  /// A shape or joint of the object of that name, as `RagdollUtil` writes it.
  struct Part {
    std::string object, text;
  };

  // What the names of its bones begin with.
  std::string rootName = "Bip01 Pelvis", leftHipsName = "Bip01 L Thigh", leftKneeName = "Bip01 L Calf",
              leftFootName = "Bip01 L Foot", rightHipsName = "Bip01 R Thigh", rightKneeName = "Bip01 R Calf",
              rightFootName = "Bip01 R Foot", leftArmName = "Bip01 L UpperArm", leftElbowName = "Bip01 L Forearm",
              rightArmName = "Bip01 R UpperArm", rightElbowName = "Bip01 R Forearm", middleSpineName = "Bip01 Spine1",
              headName = "Bip01 Head";
  float totalMass = 20;
  bool flipForward = false;  // its front is its back
  std::vector<Part> capsuleDic, jointDic, boxDic, sphereDic;
  std::vector<Part> rigidbodyDic;  // kept; bodies have no shape

  // Requests for the next frame: it falls, pushed with `force` towards `dir` as seen from its back; it stands up.
  bool addForce = false, reset = false;
  float force = 10000;
  Vec3 dir{0, 0, 1};

  /// Lets it fall. False when it lacks bones.
  bool Init(float mass);
  /// Pushes the chest of one that has fallen.
  void AddForce(Vec3 direction, float force) const;
  /// Stands up again and plays its default animation.
  bool Destroy();
  /// For those who make templates: fills the lists above with the shapes that its bones give.
  void Build();

  static void Describe();

 private:
  void Update() override;

  bool FindBones();
  void BuildAnew();
  template <class T>
  static void Record(const host::Node& bone, std::vector<Part>& parts);
  template <class T>
  void Restore(const std::vector<Part>& parts) const;

  RagdollSkeleton skeleton_;
  Ref<host::Node> leftFoot_, rightFoot_;  // they have to be there, nothing more
};

}  // namespace velmora
