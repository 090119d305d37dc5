#include "scene/entity/entity_material.h"

#include <algorithm>

#include "host/app/log.h"
#include "host/draw/renderers.h"
#include "host/tree/node.h"
#include "scene/entity/entity.h"

namespace velmora {

void EntityMaterial::Capture() {
  for (const Ref<host::Renderer>& renderer : Entity()->Renderers()) {
    if (!MaterialEffect::IsBody(renderer) || mNewMatDic.contains(renderer->Id())) continue;
    before.emplace_back(renderer, renderer->Shared());
    mNewMatDic[renderer->Id()] = renderer->Own();
  }
}

void EntityMaterial::SetColor(const std::string& name, Rgba color, const std::string& nodeName) {
  if (mNewMatDic.empty()) Capture();
  for (const Ref<host::Renderer>& renderer : Entity()->Renderers()) {
    const auto own = renderer ? mNewMatDic.find(renderer->Id()) : mNewMatDic.end();
    if (own == mNewMatDic.end() || (!nodeName.empty() && renderer->Name() != nodeName)) continue;
    for (const Ref<host::Material>& material : own->second) {
      if (material && material->Has(std::string_view(name))) material->Set(std::string_view(name), color);
    }
  }
}

// --- Other looks

void EntityMaterial::ReplaceShader(const MaterialEffectInfo& info) {
  if (Entity()->ResStatus() != ResStatus::OK) return;
  if (mNewMatDic.empty()) Capture();
  mIsOriginalshader = false;
  mCurShaderName = info.shaderName;
  shown = info.name;
  const auto [effect, isNew] = mMatEffectDic.try_emplace(info.name, *Entity(), info);
  if (!isNew) effect->second.Update(info);
  effect->second.ReplaceMaterial();
}

void EntityMaterial::ChangeSharedMaterials() {
  Capture();
  for (const Ref<host::Renderer>& renderer : Entity()->Renderers()) {
    if (!MaterialEffect::IsBody(renderer)) continue;
    const Materials& now = renderer->Own();
    for (const Ref<host::Material>& before : std::exchange(mNewMatDic[renderer->Id()], now)) {
      if (std::find(now.begin(), now.end(), before) == now.end()) host::Destroy(before);
    }
  }
  const auto effect = mMatEffectDic.find(shown);
  if (effect == mMatEffectDic.end()) return;
  effect->second.LeaveMaterials();
  mMatEffectDic.erase(effect);
  adopted.insert(shown);
}

void EntityMaterial::UpdateSharedMaterials(const std::vector<std::string>& repalceShaderName) {
  Entity()->UpdateRenderers();
  Capture();
  for (const std::string& name : repalceShaderName) {
    if (const auto effect = mMatEffectDic.find(name); effect != mMatEffectDic.end()) effect->second.UpdateNewMatDic();
  }
}

void EntityMaterial::OriginalShader() {
  const velmora::Entity* entity = Entity();
  if (mNewMatDic.empty() || !entity || entity->ResStatus() != ResStatus::OK) return;
  mIsOriginalshader = true;
  mCurShaderName = "GOE";
  shown.clear();
  for (size_t i = 0; i < entity->Renderers().size(); ++i) {
    const Ref<host::Renderer>& renderer = entity->Renderers()[i];
    if (!renderer) {
      host::LogError("EntityMaterial:RecoverMaterial rendererArray is null!idx=" + std::to_string(i));
      continue;
    }
    const auto own = mNewMatDic.find(renderer->Id());
    if (own != mNewMatDic.end() && MaterialEffect::IsBody(renderer)) renderer->Own(own->second);
  }
}

MaterialEffectInfo EntityMaterial::Shown() const {
  const auto effect = mIsOriginalshader ? mMatEffectDic.end() : mMatEffectDic.find(shown);
  return effect != mMatEffectDic.end() ? effect->second.Info() : MaterialEffectInfo();
}

void EntityMaterial::StopShader(const std::string& name, bool destory) {
  if (!mMatEffectDic.contains(name) && !adopted.contains(name)) return;
  OriginalShader();
  if (!destory) return;
  mMatEffectDic.erase(name);
  adopted.erase(name);
}

void EntityMaterial::ClearEffect() {
  mMatEffectDic.clear();
  adopted.clear();
  for (const auto& [renderer, materials] : mNewMatDic) {
    std::for_each(materials.begin(), materials.end(), host::Destroy);
  }
  mNewMatDic.clear();
  for (const auto& [renderer, materials] : std::exchange(before, {})) {
    if (renderer) renderer->Shared(materials);
  }
}

}  // namespace velmora
