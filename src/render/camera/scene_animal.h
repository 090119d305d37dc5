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

  Ref<host::Node> go;
  Ref<host::Animation> _animation;
  std::string runAnimName, standAnimName, scareAnimName;
  std::vector<std::string> standbyAnimNames;
  float scareTime = 0;
  Ref<CameraControl> cameraCtrl;  // none: it never startles
  std::vector<Vec3> points;
  AnimalStates state = AnimalStates::Idle;
  int currentIdx = 0;
  Vec3 startPos, endPos;
  float lastThinkTime = 0, startTime = 0, scareStartTime = 0;
};

}  // namespace velmora
