#include "host/draw/material.h"

#include "base/describe.h"

namespace velmora::host {

namespace {
const Prop mainTexture("_MainTex");
}  // namespace

Ref<Material> Material::Create(Ref<host::Shader> shader) {
  auto material = std::make_shared<Material>();
  if (shader) material->Name(shader->Name());
  material->Shader(std::move(shader));
  return Held(material);
}

Ref<Material> Material::Copy() const {
  return Held(std::make_shared<Material>(*this));
}

void Material::CopyFrom(const Material& other) {
  std::string name = Name();
  *this = other;
  Name(std::move(name));
}

void Material::Shader(Ref<host::Shader> s) {
  shader_ = std::move(s);
  first_ = shader_ ? shader_->Properties() : ShaderProperties();
}

bool Material::Has(Prop p) const {
  return own_.all.contains(p) || (shader_ && shader_->Has(p));
}

Ref<Texture> Material::MainTexture() const {
  return Image(mainTexture);
}

void Material::MainTexture(Ref<Texture> t) {
  Set(mainTexture, std::move(t));
}

int Material::Queue() const {
  if (queue_) return *queue_;
  return shader_ ? shader_->Queue() : 2000;
}

void Material::Describe() {
  velmora::Describe<Material>("Material")
      .Property<Ref<host::Shader>>("Shader", &Material::Shader, &Material::Shader)
      .Field("Values", &Material::own_)
      .Property<Vec2>("Tiling", &Material::Tiling, &Material::Tiling)
      .Property<Vec2>("Offset", &Material::Offset, &Material::Offset)
      .Property<int>("Queue", &Material::Queue, &Material::Queue);
}

}  // namespace velmora::host
