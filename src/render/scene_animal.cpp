/*
 * Lets an animal stand, wander between way points and take fright. Every frame `StateUpdate`
 * carries on the present state, and at intervals of more than a second `Think` rolls dice for
 * something new, but only while the state is Idle. `Walk` and `CheckShouldScare` leave Idle and
 * note their start time; `StateUpdate` leads back to it. The node itself moves, and the copied
 * model plays the clips.
 */
#include "render/scene_animal.h"

#include <algorithm>

#include "action/camera/camera_control.h"
#include "base/describe.h"
#include "host/app/app.h"
#include "host/draw/camera.h"

namespace velmora {

void SceneAnimal::Start() {
  // The starting place is point 0, so the list is never empty and the clamp in `Walk` has a valid
  // range.
  points = {Self().Position()};
  for (const Ref<host::Node>& point : WayPoints) {
    if (point) points.push_back(point->Position());
  }
  go = Model->Copy(&Self());
  go->LocalPosition({});
  go->LocalRotation(Quat(1, 0, 0, 0));
  _animation = go->Get<host::Animation>();
  _animation->PlayQueued(StandAnimation->Name());
  if (const Ref<host::Camera> camera = host::Camera::Main()) cameraCtrl = camera->Self().Get<CameraControl>();
}

void SceneAnimal::Update() {
  StateUpdate();
  if (host::Time().Now() - lastThinkTime <= 1) return;
  lastThinkTime = host::Time().Now();
  Think();
}

void SceneAnimal::StateUpdate() {
  const float now = host::Time().Now();
  // A scare runs for the length of its clip and isn't checked again meanwhile. The standing clip
  // is already queued behind it, so only the state changes here.
  if (state == AnimalStates::Scare) {
    if (now - scareStartTime > ScareAnimation->length) state = AnimalStates::Idle;
    return;
  }
  if (CheckShouldScare() || state == AnimalStates::Idle) return;

  const Vec3 direction = Normalized(endPos - startPos);
  // The way is counted from the start time, not summed up by frame. With 6 to go at speed 2 it is
  // 4 after two seconds, and from three seconds on it would stay at 6.
  const float way = std::min((now - startTime) * WalkSpeed, glm::distance(startPos, endPos));
  Self().LookAt(go->Position() + direction);
  Self().Position(startPos + direction * way);
  if (glm::distance(Self().Position(), endPos) >= 1) return;
  state = AnimalStates::Idle;
  _animation->CrossFade(StandAnimation->Name());
}

void SceneAnimal::Think() {
  if (state != AnimalStates::Idle) return;
  host::Dice& dice = host::Random();
  // The second roll happens only when the first fails: with rates of 30 and 50 a walk comes in
  // about 35 of 100 thoughts. A standby clip leaves the state Idle, so the next thought may cut it
  // short.
  if (dice.Below(0, 99) < StandByRate && !StandbyAnimations.empty()) {
    const int any = dice.Below(0, static_cast<int>(StandbyAnimations.size()));
    _animation->CrossFade(StandbyAnimations[any]->Name());
    _animation->CrossFadeQueued(StandAnimation->Name());
  } else if (dice.Below(0, 99) < WalkRate) {
    Walk();
  }
}

void SceneAnimal::Walk() {
  host::Dice& dice = host::Random();
  // One point back, the same or one on, held at the ends: from the last of three points, index 2,
  // a step on stays at 2. The target still changes, as it lies up to `PathWidth` beside the point.
  currentIdx = std::clamp(currentIdx + dice.Below(0, 3) - 1, 0, static_cast<int>(points.size()) - 1);
  const Vec3 beside = AngleAxis(dice.Between(0, 360), {0, 1, 0}) * Vec3(0, 0, 1);
  startPos = Self().Position();
  endPos = points[currentIdx] + beside * dice.Between(0, PathWidth);
  startTime = host::Time().Now();
  state = AnimalStates::Run;
  _animation->CrossFade(RunAnimation->Name());
}

bool SceneAnimal::CheckShouldScare() {
  if (!ScareAnimation || !cameraCtrl || !cameraCtrl->LookAt()) return false;
  if (glm::distance(Self().Position(), cameraCtrl->LookAt()->Position()) <= ScareRadius) return false;
  scareStartTime = host::Time().Now();
  _animation->CrossFade(ScareAnimation->Name());
  _animation->PlayQueued(StandAnimation->Name());
  state = AnimalStates::Scare;
  return true;
}

void SceneAnimal::Describe() {
  velmora::Describe<SceneAnimal>("SceneAnimal")
      .Base<host::Component>()
      .Field("Model", &SceneAnimal::Model)
      .Field("StandbyAnimations", &SceneAnimal::StandbyAnimations)
      .Field("StandAnimation", &SceneAnimal::StandAnimation)
      .Field("RunAnimation", &SceneAnimal::RunAnimation)
      .Field("ScareAnimation", &SceneAnimal::ScareAnimation)
      .Field("ScareRadius", &SceneAnimal::ScareRadius)
      .Field("WayPoints", &SceneAnimal::WayPoints)
      .Field("PathWidth", &SceneAnimal::PathWidth)
      .Field("WalkSpeed", &SceneAnimal::WalkSpeed)
      .Field("StandByRate", &SceneAnimal::StandByRate)
      .Field("WalkRate", &SceneAnimal::WalkRate);
}

}  // namespace velmora
