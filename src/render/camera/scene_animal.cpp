#include "render/camera/scene_animal.h"

#include <algorithm>

#include "action/camera/camera_control.h"
#include "base/describe.h"
#include "host/app/app.h"
#include "host/app/log.h"
#include "host/draw/camera.h"

namespace velmora {

void SceneAnimal::Start() {
  for (Ref<host::Node> above = &Self(); above; above = above->Parent()) {
    if (above == Model) Model = nullptr;  // its copies would copy themselves
  }
  if (!Model || !StandAnimation || !RunAnimation) {
    return host::LogError("The animal " + Name() + " lacks its model or its animations");
  }
  go = Model->Copy(&Self());
  go->LocalPosition({});
  go->LocalRotation(Quat(1, 0, 0, 0));
  _animation = go->Get<host::Animation>();
  if (!_animation) return;

  standAnimName = StandAnimation->Name();
  runAnimName = RunAnimation->Name();
  for (const Ref<host::AnimationClip>& clip : StandbyAnimations) {
    if (clip) standbyAnimNames.push_back(clip->Name());
  }
  if (ScareAnimation) {
    scareAnimName = ScareAnimation->Name();
    scareTime = ScareAnimation->length;
    if (const Ref<host::Camera> camera = host::Camera::Main()) cameraCtrl = camera->Self().Get<CameraControl>();
  }
  _animation->PlayQueued(standAnimName);
  points = {Self().Position()};
  for (const Ref<host::Node>& point : WayPoints) {
    if (point) points.push_back(point->Position());
  }
}

void SceneAnimal::Update() {
  if (!_animation) return;
  StateUpdate();
  if (host::Time().Now() - lastThinkTime <= 1) return;
  lastThinkTime = host::Time().Now();
  Think();
}

void SceneAnimal::StateUpdate() {
  const float now = host::Time().Now();
  if (state == AnimalStates::Scare) {
    if (now - scareStartTime > scareTime) state = AnimalStates::Idle;
    return;
  }
  if (CheckShouldScare() || state == AnimalStates::Idle) return;

  const Vec3 direction = Normalized(endPos - startPos);
  const float way = std::min((now - startTime) * WalkSpeed, glm::distance(startPos, endPos));
  Self().LookAt(go->Position() + direction);
  Self().Position(startPos + direction * way);
  if (glm::distance(Self().Position(), endPos) >= 1) return;
  state = AnimalStates::Idle;
  _animation->CrossFade(standAnimName);
}

void SceneAnimal::Think() {
  if (state != AnimalStates::Idle) return;
  host::Dice& dice = host::Random();
  if (dice.Below(0, 99) < StandByRate && !standbyAnimNames.empty()) {
    const int any = dice.Below(0, static_cast<int>(standbyAnimNames.size()));
    _animation->CrossFade(standbyAnimNames[any]);
    _animation->CrossFadeQueued(standAnimName);
  } else if (dice.Below(0, 99) < WalkRate) {
    Walk();
  }
}

void SceneAnimal::Walk() {
  host::Dice& dice = host::Random();
  currentIdx = std::clamp(currentIdx + dice.Below(0, 3) - 1, 0, static_cast<int>(points.size()) - 1);
  const Vec3 beside = AngleAxis(dice.Between(0, 360), {0, 1, 0}) * Vec3(0, 0, 1);
  startPos = Self().Position();
  endPos = points[currentIdx] + beside * dice.Between(0, PathWidth);
  startTime = host::Time().Now();
  state = AnimalStates::Run;
  _animation->CrossFade(runAnimName);
}

bool SceneAnimal::CheckShouldScare() {
  if (!cameraCtrl || !cameraCtrl->LookAt()) return false;
  if (glm::distance(Self().Position(), cameraCtrl->LookAt()->Position()) <= ScareRadius) return false;
  scareStartTime = host::Time().Now();
  _animation->CrossFade(scareAnimName);
  _animation->PlayQueued(standAnimName);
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
