#include "scene/entity/material_effect.h"

#include "engine/root/engine_log.h"
#include "host/draw/renderers.h"
#include "host/tree/node.h"
#include "render/layer_def.h"
#include "render/shader_find.h"
#include "scene/entity/entity.h"
#include "scene/level/game_scene.h"
#include "scene/root.h"

namespace velmora {

namespace {

template <class V>
void SetAll(host::Material& material, const std::map<std::string, V>& values) {
  for (const auto& [property, value] : values) material.Set(std::string_view(property), value);
}

}  // namespace

MaterialEffect::MaterialEffect(const Entity& entity, MaterialEffectInfo info)
    : entity_(entity), info_(std::move(info)) {
  const Ref<host::Shader> shader = ShaderFind::Find(info_.shaderName);
  if (!shader) {
    Logger::GetFile(LogFile::Res).LogWarning("can not find shader render " + info_.shaderName);
    return;
  }
  original_ = Root::SceneImp()->GetMaterialFromPool(shader);
  UpdateMaterialParamDic(*original_);
  for (const auto& [property, own] : info_.materialTextureParamDic) {
    const auto shared = ReplaceTextureDic.find(property);
    const Ref<host::Texture> texture = own || shared == ReplaceTextureDic.end() ? own : shared->second;
    if (texture) original_->Set(std::string_view(property), texture);
  }
  UpdateNewMatDic();
}

MaterialEffect::~MaterialEffect() {
  GameScene* scene = Root::SceneImp();
  if (!scene) return;
  for (const Ref<host::Material>& material : pooled_) scene->FreeMaterial(material);
  scene->FreeMaterial(original_);
}

void MaterialEffect::Update(const MaterialEffectInfo& info) {
  info_ = info;
  for (const Ref<host::Material>& material : pooled_) {
    UpdateMaterialParamDic(*material);
    for (const auto& [property, texture] : info_.materialTextureParamDic) {
      if (texture && !material->Image(std::string_view(property))) material->Set(std::string_view(property), texture);
    }
  }
}

void MaterialEffect::UpdateMaterialParamDic(host::Material& material) const {
  SetAll(material, *info_.materialColorParamDic);
  SetAll(material, *info_.materialCubeMapParamDic);
  SetAll(material, *info_.materialVectorParamDic);
  SetAll(material, *info_.materialFloatParamDic);
}

void MaterialEffect::UpdateNewMatDic() {
  if (!original_) return;
  for (const Ref<host::Renderer>& renderer : entity_.Renderers()) {
    if (!IsBody(renderer) || materials_.contains(renderer->Id())) continue;
    std::vector<Ref<host::Material>>& materials = materials_[renderer->Id()] = renderer->Own();
    for (Ref<host::Material>& material : materials) {
      if (material && material->Shader() && !IsEffect(material)) material = Replacement(*material);
    }
  }
}

Ref<host::Material> MaterialEffect::Replacement(const host::Material& replaced) {
  Ref<host::Material> material = Root::SceneImp()->GetMaterialFromPool(*original_);
  const auto copy = [&](const std::vector<std::string>& properties, auto value) {
    for (const std::string_view property : properties) {
      if (replaced.Has(property)) material->Set(property, (replaced.*value)(property));
    }
  };
  material->MainTexture(replaced.MainTexture());
  copy(*info_.materialCopyTextureParamDic, &host::Material::Image);
  copy(*info_.materialCopyColorParamDic, &host::Material::Colour);
  copy(*info_.materialCopyFloatParamDic, &host::Material::Float);
  pooled_.push_back(material);
  return material;
}

void MaterialEffect::ReplaceMaterial() const {
  const int spared = 1 << LayerDef::FakeShadow | 1 << LayerDef::Shadow_Light_Face | 1 << LayerDef::LIGHT_FACE;
  for (const Ref<host::Renderer>& renderer : entity_.Renderers()) {
    if (!IsBody(renderer) || renderer->Self().IsOn(spared) || IsEffect(renderer->SharedMaterial())) continue;
    const auto materials = materials_.find(renderer->Id());
    if (materials != materials_.end()) renderer->Own(materials->second);
  }
}

bool MaterialEffect::IsEffect(const Ref<host::Material>& material) {
  return material && material->Shader() && material->Shader()->Name().find("KT/Fx") != std::string::npos;
}

bool MaterialEffect::IsBody(const Ref<host::Renderer>& renderer) {
  return renderer && !renderer->Self().IsOn(1 << LayerDef::Effect) &&
         (renderer.As<host::MeshRenderer>() || renderer.As<host::SkinnedRenderer>());
}

}  // namespace velmora
