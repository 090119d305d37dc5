#pragma once

#include <string>
#include <vector>

#include "action/acts/act_component.h"
#include "engine/assets/asset_loan.h"

namespace velmora {
namespace host {
class Material;
}
class Ghost;
class LinkEffect;
}  // namespace velmora

// Acts that draw something with a material of their own. They begin as soon as it is there, and go on during pauses.
namespace velmora::Engine::Implement {

/// What they have in common.
class MaterialEffectAct : public ActComponent {
 public:
  std::string EffectName;  // the act's text: the asset of the material

  void OnDestroy() override;
  void PreLoad() override;
  void GetResAsset(std::set<std::string>& names) override;

 protected:
  Ref<host::Material> Material() const;

  AssetLoan loan;  // until the end of the play
};

/// Draws a ribbon from the entity to each target.
class ActLinkEffectToTarget : public MaterialEffectAct {
 public:
  ActLinkEffectToTarget() { EffectName = "LinkEffect.mat"; }

  // The act's text.
  std::string SenderAttachNode, TargetAttachNode;  // bind points
  float ScrollSpeedX = 0, ScrollSpeedY = -0.8f;    // of its picture, a second
  float TilingX = 1, TilingY = 0.1f;
  float OffsetX = 0, OffsetY = 0;
  float Width = 1;

  Engine::ActType ActType() const override { return Engine::ActType::LinkEffect; }
  void OnTrigger() override;
  /// Until the material is there.
  void Update() override;
  void OnDestroy() override;
  static void Describe();

 private:
  std::vector<Ref<LinkEffect>> effects_;
};

/// Leaves fading images of the entity behind while it moves.
class ActMotionShadow : public MaterialEffectAct {
 public:
  ActMotionShadow() { EffectName = "skill_ghost.mat"; }

  // The act's text, in seconds.
  float ClearTime = 0.5f;                    // until an image has faded
  float TimeLong = 1, TimeInterval = 0.02f;  // for how long, and how often, there are new ones
  float MaxTime = 0;                         // all go after this; 0: at the end of the act

  Engine::ActType ActType() const override { return Engine::ActType::MotionShadow; }
  void OnTrigger() override;
  void Update() override;
  void OnDestroy() override;
  static void Describe();

 private:
  Ref<Ghost> effect_;
  bool triggered_ = false;  // there are images
  float elapsedTime_ = 0;
};

}  // namespace velmora::Engine::Implement
