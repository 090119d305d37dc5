#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "host/draw/material.h"
#include "host/tree/component.h"
#include "scene/entity/material_effect_info.h"

namespace velmora {

namespace host {
class Renderer;
}
class Entity;

/// Another look for an entity: materials with the effect's shader for each of its renderers. They come from the scene's
/// pool, and go back there with the effect.
class MaterialEffect {
 public:
  /// Without its shader it has no materials and shows nothing.
  MaterialEffect(const Entity& entity, MaterialEffectInfo info);
  MaterialEffect(const MaterialEffect&) = delete;
  ~MaterialEffect();

  /// Takes over the new colours, vectors, numbers and cube maps. New pictures only replace those that have gone.
  void Update(const MaterialEffectInfo& info);
  /// Makes materials for renderers that have come since.
  void UpdateNewMatDic();
  /// Shows them.
  void ReplaceMaterial() const;
  /// The renderers that show its materials keep them: they don't go back to the pool.
  void LeaveMaterials() { pooled_.clear(); }
  const MaterialEffectInfo& Info() const { return info_; }

  /// Effects of the model itself are never replaced.
  static bool IsEffect(const Ref<host::Material>& material);
  /// It draws a mesh, and no effect.
  static bool IsBody(const Ref<host::Renderer>& renderer);

  /// Pictures for all effects, by property.
  static inline std::map<std::string, Ref<host::Texture>> ReplaceTextureDic;

 private:
  void UpdateMaterialParamDic(host::Material& material) const;
  Ref<host::Material> Replacement(const host::Material& replaced);

  const Entity& entity_;
  MaterialEffectInfo info_;
  Ref<host::Material> original_;                                    // that the others are copies of
  std::map<uint64_t, std::vector<Ref<host::Material>>> materials_;  // by the id of the renderer
  std::vector<Ref<host::Material>> pooled_;
  Ref<host::Component> behaviour_;  // no effect brings one
};

}  // namespace velmora
