#include "scene/entity/entity_material.h"

#include <algorithm>

#include "host/app/log.h"
#include "host/draw/renderers.h"
#include "host/tree/node.h"
#include "scene/entity/entity.h"

namespace velmora {

void EntityMaterial::Capture() {
  for (const Ref<host::Renderer>& renderer : Entity()->Renderers()) {
    if (!MaterialEffect::IsBody(renderer) || ownMaterials_.contains(renderer->Id())) continue;
    originalMaterials_.emplace_back(renderer, renderer->Shared());
    ownMaterials_[renderer->Id()] = renderer->Own();
  }
}

void EntityMaterial::SetColor(const std::string& name, Rgba color, const std::string& nodeName) {
  if (ownMaterials_.empty()) Capture();
  for (const Ref<host::Renderer>& renderer : Entity()->Renderers()) {
    const auto own = renderer ? ownMaterials_.find(renderer->Id()) : ownMaterials_.end();
    if (own == ownMaterials_.end() || (!nodeName.empty() && renderer->Name() != nodeName)) continue;
    for (const Ref<host::Material>& material : own->second) {
      if (material && material->Has(std::string_view(name))) material->Set(std::string_view(name), color);
    }
  }
}

// --- Other looks

void EntityMaterial::ReplaceShader(const MaterialEffectInfo& info) {
  if (Entity()->ResStatus() != ResStatus::OK) return;
  if (ownMaterials_.empty()) Capture();
  showsOwnLook_ = false;
  currentShaderName_ = info.shaderName;
  shownEffect_ = info.name;
  const auto [effect, isNew] = effects_.try_emplace(info.name, *Entity(), info);
  if (!isNew) effect->second.Update(info);
  effect->second.ReplaceMaterial();
}

void EntityMaterial::ChangeSharedMaterials() {
  Capture();
  for (const Ref<host::Renderer>& renderer : Entity()->Renderers()) {
    if (!MaterialEffect::IsBody(renderer)) continue;
    const Materials& now = renderer->Own();
    for (const Ref<host::Material>& before : std::exchange(ownMaterials_[renderer->Id()], now)) {
      if (std::find(now.begin(), now.end(), before) == now.end()) host::Destroy(before);
    }
  }
  const auto effect = effects_.find(shownEffect_);
  if (effect == effects_.end()) return;
  effect->second.LeaveMaterials();
  effects_.erase(effect);
  adoptedEffects_.insert(shownEffect_);
}

void EntityMaterial::UpdateSharedMaterials(const std::vector<std::string>& repalceShaderName) {
  Entity()->UpdateRenderers();
  Capture();
  for (const std::string& name : repalceShaderName) {
    if (const auto effect = effects_.find(name); effect != effects_.end()) effect->second.UpdateNewMatDic();
  }
}

void EntityMaterial::OriginalShader() {
  const velmora::Entity* entity = Entity();
  if (ownMaterials_.empty() || !entity || entity->ResStatus() != ResStatus::OK) return;
  showsOwnLook_ = true;
  currentShaderName_ = "GOE";
  shownEffect_.clear();
  for (size_t i = 0; i < entity->Renderers().size(); ++i) {
    const Ref<host::Renderer>& renderer = entity->Renderers()[i];
    if (!renderer) {
      host::LogError("EntityMaterial:RecoverMaterial rendererArray is null!idx=" + std::to_string(i));
      continue;
    }
    const auto own = ownMaterials_.find(renderer->Id());
    if (own != ownMaterials_.end() && MaterialEffect::IsBody(renderer)) renderer->Own(own->second);
  }
}

MaterialEffectInfo EntityMaterial::Shown() const {
  const auto effect = showsOwnLook_ ? effects_.end() : effects_.find(shownEffect_);
  return effect != effects_.end() ? effect->second.Info() : MaterialEffectInfo();
}

void EntityMaterial::StopShader(const std::string& name, bool destory) {
  if (!effects_.contains(name) && !adoptedEffects_.contains(name)) return;
  OriginalShader();
  if (!destory) return;
  effects_.erase(name);
  adoptedEffects_.erase(name);
}

void EntityMaterial::ClearEffect() {
  effects_.clear();
  adoptedEffects_.clear();
  for (const auto& [renderer, materials] : ownMaterials_) {
    std::for_each(materials.begin(), materials.end(), host::Destroy);
  }
  ownMaterials_.clear();
  for (const auto& [renderer, materials] : std::exchange(originalMaterials_, {})) {
    if (renderer) renderer->Shared(materials);
  }
}

}  // namespace velmora
