#pragma once

#include <string>
#include <vector>

#include "host/motion/animation.h"
#include "host/tree/node.h"

namespace velmora {

class CameraControl;

/// An animal that decorates a scene: it stands about, walks from one waypoint to the next, and startles. Without its
/// model, or the ways to stand and run, it does nothing.
class SceneAnimal : public host::Component {
 public:
  Ref<host::Node> Model;  // a template
  std::vector<Ref<host::AnimationClip>> StandbyAnimations;
  Ref<host::AnimationClip> StandAnimation, RunAnimation, ScareAnimation;  // by their names in the model
  float ScareRadius = 10;  // startles while whom the camera looks at is farther away
  std::vector<Ref<host::Node>> WayPoints;
  float PathWidth = 0;  // how far beside a waypoint it may go
  float WalkSpeed = 0;  // units a second
  // It thinks once a second, unless it is walking. So many of 99 thoughts play a standby animation; of the others so
  // many of 99 let it walk.
  int StandByRate = 10, WalkRate = 30;

  void StateUpdate();
  void Think();
  bool CheckShouldScare();

  void Start() override;
  static void Describe();

 private:
  enum class AnimalStates { Idle, Run, Scare };

  void Update() override;
  void Walk();

  Ref<host::Node> model_;
  Ref<host::Animation> animation_;
  std::string runAnimName_, standAnimName_, scareAnimName_;
  std::vector<std::string> standbyAnimNames_;
  float scareDuration_ = 0;
  Ref<CameraControl> cameraControl_;  // none: it never startles
  std::vector<Vec3> points_;
  AnimalStates state_ = AnimalStates::Idle;
  int currentPoint_ = 0;
  Vec3 startPos_, endPos_;
  float lastThinkTime_ = 0, startTime_ = 0, scareStartTime_ = 0;
};

}  // namespace velmora
