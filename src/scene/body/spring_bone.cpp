#include "scene/body/spring_bone.h"

#include <algorithm>

#include "base/describe.h"
#include "host/app/time.h"
#include "host/motion/animation.h"

namespace velmora {

// --- Bones

void SpringBone::Created() {
  localRotation_ = Self().LocalRotation();
}

void SpringBone::Start() {
  if (!child) return;
  tipPos_ = lastTipPos_ = child->Position();
  springLength_ = glm::distance(Self().Position(), tipPos_);
}

void SpringBone::UpdateSpring(float deltaTime) {
  if (deltaTime <= 0 || springLength_ == 0) return;
  host::Node& bone = Self();
  bone.LocalRotation(localRotation_);
  const Vec3 force = bone.TurnToWorld(boneAxis) * stiffnessForce + (lastTipPos_ - tipPos_) * dragForce + springForce;
  lastTipPos_ = std::exchange(tipPos_, tipPos_ + (tipPos_ - lastTipPos_) + force);
  KeepLength();
  for (const Ref<SpringCollider>& collider : colliders) {
    if (!collider) continue;
    const Vec3 centre = collider->Self().Position(), away = tipPos_ - centre;
    const float nearest = radius + collider->radius;
    if (glm::dot(away, away) > nearest * nearest) continue;
    tipPos_ = centre + Normalized(away) * nearest;
    KeepLength();
  }
  bone.Rotation(FromTo(bone.TurnToWorld(boneAxis), tipPos_ - bone.Position()) * bone.Rotation());
}

void SpringBone::KeepLength() {
  const Vec3 place = Self().Position();
  tipPos_ = place + Normalized(tipPos_ - place) * springLength_;
}

// --- All of a character

void SpringManager::Created() {
  animation_ = Self().Get<host::Animation>();
}

void SpringManager::LateUpdate() {
  FrameLateUpdate(host::Time().Delta());
}

void SpringManager::FrameLateUpdate(float time) {
  for (const Ref<SpringBone>& bone : springBones) {
    if (bone) bone->UpdateSpring(time);
  }
}

void SpringManager::AddMix(const std::string& name) {
  host::Animation::State* state = animation_ ? animation_->Named(name) : nullptr;
  if (!state || std::find(mixedClips_.begin(), mixedClips_.end(), name) != mixedClips_.end()) return;
  for (const Ref<host::Node>& node : mAddSelf) state->mixed.emplace_back(node, false);
  for (const Ref<host::Node>& node : mAddAll) state->mixed.emplace_back(node, true);
  mixedClips_.push_back(name);
}

void SpringManager::RemoveMix(const std::string& name) {
  if (std::erase(mixedClips_, name) == 0) return;
  host::Animation::State* state = animation_ ? animation_->Named(name) : nullptr;
  if (!state) return;
  std::erase_if(state->mixed, [this](const auto& part) {
    const std::vector<Ref<host::Node>>& ours = part.second ? mAddAll : mAddSelf;
    return std::find(ours.begin(), ours.end(), part.first) != ours.end();
  });
}

// --- Wind

void RandomWind::Start() {
  if (const Ref<SpringManager> manager = Self().Get<SpringManager>()) springBones_ = manager->springBones;
}

void RandomWind::Update() {
  FrameUpdate(host::Time().Now());
}

void RandomWind::FrameUpdate(float time) {
  const Vec3 force = isChecked ? windDir * (Noise(time, 0) * 0.005f) : Vec3();
  for (const Ref<SpringBone>& bone : springBones_) {
    if (bone) bone->springForce = force;
  }
}

// --- Descriptions

void SpringCollider::Describe() {
  velmora::Describe<SpringCollider>("SpringCollider").Base<host::Component>().Field("radius", &SpringCollider::radius);
}

void SpringBone::Describe() {
  velmora::Describe<SpringBone>("SpringBone")
      .Base<host::Component>()
      .Field("child", &SpringBone::child)
      .Field("boneAxis", &SpringBone::boneAxis)
      .Field("radius", &SpringBone::radius)
      .Field("stiffnessForce", &SpringBone::stiffnessForce)
      .Field("dragForce", &SpringBone::dragForce)
      .Field("springForce", &SpringBone::springForce)
      .Field("colliders", &SpringBone::colliders);
}

void SpringManager::Describe() {
  velmora::Describe<SpringManager>("SpringManager")
      .Base<host::Component>()
      .Field("springBones", &SpringManager::springBones)
      .Field("mAddSelf", &SpringManager::mAddSelf)
      .Field("mAddAll", &SpringManager::mAddAll);
}

void RandomWind::Describe() {
  velmora::Describe<RandomWind>("RandomWind")
      .Base<host::Component>()
      .Field("windDir", &RandomWind::windDir)
      .Field("isChecked", &RandomWind::isChecked);
}

}  // namespace velmora
