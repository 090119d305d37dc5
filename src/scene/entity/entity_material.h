#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "scene/entity/entity_component.h"
#include "scene/entity/material_effect.h"

namespace velmora {

/// Tints an entity, or shows it with other shaders for a while. Its own look are copies of the model's materials, made
/// before the first change.
class EntityMaterial : public EntityComponent {
 public:
  /// Colours its own look; a `nodeName` means only the renderer on that object.
  void SetColor(const std::string& name, Rgba color, const std::string& nodeName);
  /// Nothing while the entity has no model. An effect of the same name is used again.
  void ReplaceShader(const MaterialEffectInfo& info);
  /// What is shown now becomes its own look.
  void ChangeSharedMaterials();
  /// Takes in renderers that have come since. The effects, by name, show on them when they are shown again.
  void UpdateSharedMaterials(const std::vector<std::string>& repalceShaderName);
  /// Shows its own look.
  void OriginalShader();
  /// The same when there is such an effect. `destory`: it won't be used again.
  void StopShader(const std::string& name, bool destory);
  /// Lets go of all materials: the renderers get back those that they came with.
  void ClearEffect();

  /// The present effect; one without a name and a shader for its own look.
  MaterialEffectInfo Shown() const;
  bool IsOriginalshader() const { return showsOwnLook_; }
  /// "GOE" for its own look.
  const std::string& CurShaderName() const { return currentShaderName_; }

  void OnDestroy() override { ClearEffect(); }
  void OnDisabled() override { OriginalShader(); }

 private:
  using Materials = std::vector<Ref<host::Material>>;
  /// Copies the materials of renderers that it doesn't know yet.
  void Capture();

  std::map<std::string, MaterialEffect> effects_;
  std::map<uint64_t, Materials> ownMaterials_;                                // its own look, by the id of the renderer
  std::vector<std::pair<Ref<host::Renderer>, Materials>> originalMaterials_;  // what they came with
  std::string shownEffect_;               // the name of the present effect; empty: its own look
  std::set<std::string> adoptedEffects_;  // effects that have become its own look
  bool showsOwnLook_ = true;
  std::string currentShaderName_ = "GOE";
};

}  // namespace velmora
