#include "scene/body/ragdoll_builder.h"

#include <algorithm>
#include <array>

#include "base/describe.h"
#include "host/app/log.h"
#include "host/physics/physics.h"
#include "scene/entity/game_object_util.h"

namespace velmora {

namespace {

/// By `RagdollSkeleton::Bone`.
constexpr std::array<std::string_view, RagdollSkeleton::Count> names = {
    "Bip01 Pelvis",     "Bip01 L Thigh",    "Bip01 R Thigh",   "Bip01 L Calf",    "Bip01 R Calf", "Bip01 Spine1",
    "Bip01 L UpperArm", "Bip01 R UpperArm", "Bip01 L Forearm", "Bip01 R Forearm", "Bip01 Head"};

}  // namespace

bool RagdollBuilder::RagdollBuild() {
  CollectBones();
  if (const std::string fault = skeleton_.CheckConsistency(); !fault.empty()) {
    host::LogError(Name() + ": " + fault);
    return false;
  }
  if (skeleton_.bones[RagdollSkeleton::Root]->Get<host::Body>()) {
    skeleton_.DistributeMass(totalMass);
  } else {
    skeleton_.Build(totalMass);
  }
  return true;
}

void RagdollBuilder::CalculateAxes() {
  CollectBones();
  if (!skeleton_.CheckConsistency().empty()) return;
  skeleton_.flipForward = flipForward;
  skeleton_.CalculateAxes();
}

void RagdollBuilder::CollectBones() {
  parts.clear();
  for (const Ref<host::Node>& node : GameObjectUtil::GetAllGameObjects(&Self(), false)) {
    const auto* name = std::find(names.begin(), names.end(), node->Name());
    if (name == names.end()) continue;
    skeleton_.bones[static_cast<size_t>(name - names.begin())] = node;
    parts.push_back(node);
  }
}

void RagdollBuilder::Describe() {
  velmora::Describe<RagdollBuilder>("RagdollBuilder")
      .Base<host::Component>()
      .Field("totalMass", &RagdollBuilder::totalMass)
      .Field("flipForward", &RagdollBuilder::flipForward);
}

}  // namespace velmora
