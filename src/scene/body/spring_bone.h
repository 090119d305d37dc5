#pragma once

#include <string>
#include <vector>

#include "host/math.h"
#include "host/tree/component.h"
#include "host/tree/node.h"

namespace velmora {

namespace host {
class Animation;
}

/// A ball that hair and cloth do not enter.
class SpringCollider : public host::Component {
 public:
  float radius = 0.05f;
  static void Describe();
};

/// A bone that swings behind its animation: hair, tails, the hem of a coat. Its tip has weight; the bone points to it.
class SpringBone : public host::Component {
 public:
  Ref<host::Node> child;    // it begins where the tip is
  Vec3 boneAxis{-1, 0, 0};  // to the tip, in the bone's own space
  float radius = 0.05f;     // of the tip
  float stiffnessForce = 0.01f, dragForce = 0.4f;
  Vec3 springForce{0, -0.05f, 0};  // always on the tip
  std::vector<Ref<SpringCollider>> colliders;

  /// One step, whatever time it takes; none while the time stands still.
  void UpdateSpring(float deltaTime);

  void Created() override;
  void Start() override;
  static void Describe();

 private:
  void KeepLength();

  float springLength_ = 0;
  Quat localRotation_;
  Vec3 tipPos_, lastTipPos_;
};

/// Drives the bones of a character, after its animation.
class SpringManager : public host::Component {
 public:
  std::vector<Ref<SpringBone>> springBones;        // in the order of their updates
  std::vector<Ref<host::Node>> mAddSelf, mAddAll;  // what animations are restricted to; the second with all below

  void FrameLateUpdate(float time);
  /// Restricts an animation to a part of the body, lifts that again.
  void AddMix(const std::string& name);
  void RemoveMix(const std::string& name);

  void Created() override;
  static void Describe();

 private:
  void LateUpdate() override;

  Ref<host::Animation> animation_;
  std::vector<std::string> mixedClips_;
};

/// Blows through the bones of the manager beside it, in the place of their own forces.
class RandomWind : public host::Component {
 public:
  Vec3 windDir{-1, 0, 0};
  bool isChecked = true;  // it blows

  void FrameUpdate(float time);

  void Start() override;
  static void Describe();

 private:
  void Update() override;

  std::vector<Ref<SpringBone>> springBones_;
};

}  // namespace velmora
