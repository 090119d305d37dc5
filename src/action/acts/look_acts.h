#pragma once

#include <map>
#include <string>

#include "action/acts/act_component.h"
#include "base/for_a_while.h"
#include "engine/assets/asset_loan.h"
#include "scene/entity/entity.h"
#include "scene/entity/material_effect_info.h"

// Acts that change how entities look.
namespace velmora::Engine::Implement {

/// Hides all that the entity draws until the end of the act, or shows it whoever hides it.
class ActActorVisible : public ActComponent {
 public:
  bool Visible = false;  // the act's text

  Engine::ActType ActType() const override { return Engine::ActType::ActorVisible; }
  void OnTrigger() override;
  void OnDestroy() override;
  static void Describe();

 private:
  ForAWhile<Property<velmora::Entity, bool, &velmora::Entity::Vanished, &velmora::Entity::Vanished>> vanished_;
};

/// Hides or shows what hangs on the entity, for good.
class ActAttachVisible : public ActComponent {
 public:
  // The act's text.
  std::string AttachName;  // the first whose name contains it
  bool Visible = false;

  Engine::ActType ActType() const override { return Engine::ActType::AttachVisible; }
  void OnTrigger() override;
  static void Describe();
};

/// Draws the entity with another shader until the end of the act, as soon as all pictures for it are there. Of several
/// acts that do so the last one counts.
class ActActorChangeShader : public ActComponent {
 public:
  // The act's text.
  std::string Name = "冰冻";  // the entity tells its looks apart by this
  std::string ShaderName = "Engine/Ice";
  bool IsReplaceOriginShader = false;  // from then on that is its own look
  // Shader properties with their values, all with "," between them: pictures by asset name, colours as "255|0|0|255",
  // vectors as "1|0|0.5|1".
  std::string ReplaceTextures, ReplaceColorParam, ReplaceVectorParam, ReplaceFloatParam;

  Engine::ActType ActType() const override { return Engine::ActType::ChangeShader; }
  void OnTrigger() override;
  void Update() override;
  void OnDestroy() override;
  void PreLoad() override;
  void GetResAsset(std::set<std::string>& names) override;
  static void Describe();

 private:
  struct Look {
    using Owner = velmora::Entity;
    using Value = MaterialEffectInfo;  // an empty one: the entity's own look
    static Value Get(const velmora::Entity& entity);
    static void Set(velmora::Entity& entity, const Value& value);
  };

  MaterialEffectInfo Info() const;

  std::map<std::string, AssetLoan> textures_;  // by shader property; a look that stays needs them longer
  Ref<EntityMaterial> shown_;                  // as long as the entity keeps its model
  ForAWhile<Look> look_;
};

}  // namespace velmora::Engine::Implement
