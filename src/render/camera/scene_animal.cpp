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
  model_ = Model->Copy(&Self());
  model_->LocalPosition({});
  model_->LocalRotation(Quat(1, 0, 0, 0));
  animation_ = model_->Get<host::Animation>();
  if (!animation_) return;

  standAnimName_ = StandAnimation->Name();
  runAnimName_ = RunAnimation->Name();
  for (const Ref<host::AnimationClip>& clip : StandbyAnimations) {
    if (clip) standbyAnimNames_.push_back(clip->Name());
  }
  if (ScareAnimation) {
    scareAnimName_ = ScareAnimation->Name();
    scareDuration_ = ScareAnimation->length;
    if (const Ref<host::Camera> camera = host::Camera::Main()) cameraControl_ = camera->Self().Get<CameraControl>();
  }
  animation_->PlayQueued(standAnimName_);
  points_ = {Self().Position()};
  for (const Ref<host::Node>& point : WayPoints) {
    if (point) points_.push_back(point->Position());
  }
}

void SceneAnimal::Update() {
  if (!animation_) return;
  StateUpdate();
  if (host::Time().Now() - lastThinkTime_ <= 1) return;
  lastThinkTime_ = host::Time().Now();
  Think();
}

void SceneAnimal::StateUpdate() {
  const float now = host::Time().Now();
  if (state_ == AnimalStates::Scare) {
    if (now - scareStartTime_ > scareDuration_) state_ = AnimalStates::Idle;
    return;
  }
  if (CheckShouldScare() || state_ == AnimalStates::Idle) return;

  const Vec3 direction = Normalized(endPos_ - startPos_);
  const float way = std::min((now - startTime_) * WalkSpeed, glm::distance(startPos_, endPos_));
  Self().LookAt(model_->Position() + direction);
  Self().Position(startPos_ + direction * way);
  if (glm::distance(Self().Position(), endPos_) >= 1) return;
  state_ = AnimalStates::Idle;
  animation_->CrossFade(standAnimName_);
}

void SceneAnimal::Think() {
  if (state_ != AnimalStates::Idle) return;
  host::Dice& dice = host::Random();
  if (dice.Below(0, 99) < StandByRate && !standbyAnimNames_.empty()) {
    const int any = dice.Below(0, static_cast<int>(standbyAnimNames_.size()));
    animation_->CrossFade(standbyAnimNames_[any]);
    animation_->CrossFadeQueued(standAnimName_);
  } else if (dice.Below(0, 99) < WalkRate) {
    Walk();
  }
}

void SceneAnimal::Walk() {
  host::Dice& dice = host::Random();
  currentPoint_ = std::clamp(currentPoint_ + dice.Below(0, 3) - 1, 0, static_cast<int>(points_.size()) - 1);
  const Vec3 beside = AngleAxis(dice.Between(0, 360), {0, 1, 0}) * Vec3(0, 0, 1);
  startPos_ = Self().Position();
  endPos_ = points_[currentPoint_] + beside * dice.Between(0, PathWidth);
  startTime_ = host::Time().Now();
  state_ = AnimalStates::Run;
  animation_->CrossFade(runAnimName_);
}

bool SceneAnimal::CheckShouldScare() {
  if (!cameraControl_ || !cameraControl_->LookAt()) return false;
  if (glm::distance(Self().Position(), cameraControl_->LookAt()->Position()) <= ScareRadius) return false;
  scareStartTime_ = host::Time().Now();
  animation_->CrossFade(scareAnimName_);
  animation_->PlayQueued(standAnimName_);
  state_ = AnimalStates::Scare;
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
