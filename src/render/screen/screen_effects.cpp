/*
 * Draws the picture through one material for each effect. Glow makes its material at the start and
 * Dissolve on first need, while the fixed passes take theirs from a common map. Values that may
 * change are written to the material again in `Draw` or `Update`.
 */
#include "render/screen/screen_effects.h"

#include <map>

#include "base/describe.h"
#include "core/debug_log.h"
#include "host/assets/bundle.h"
#include "host/draw/texture.h"

namespace velmora {

// --- Glow

void ScreenGlow::Start() {
  const Ref<host::Shader> shader = host::Shader::Find("Shader Forge/ScreenGlow");
  if (!shader) return;
  material_ = host::Material::Create(shader);
  // The mask is chosen only here. With any other number the material is kept, but gets no mask.
  if (maskNumber_ == 1 || maskNumber_ == 2) {
    material_->Set("_MaskTex", host::BuiltIn(maskNumber_ == 1 ? "bp_jq01" : "bp_jq02").As<host::Texture>());
  } else {
    D::error("New Glow no such Tex");
  }
}

void ScreenGlow::Draw(host::RenderTarget& source, host::RenderTarget& destination) {
  if (material_) material_->Set("_Threshold", threshold);
  host::Drawing().Copy(&source, &destination, material_);
}

void ScreenGlow::Describe() {
  velmora::Describe<ScreenGlow>("ScreenGlow")
      .Base<host::Component>()
      .Field("threshold", &ScreenGlow::threshold)
      .Field("texNum", &ScreenGlow::maskNumber_);
}

// --- Dissolving

const Ref<host::Material>& Dissolve::Mat() {
  if (material_) return material_;
  material_ = host::Material::Create(host::Shader::Find("Hidden/Dissolve"));
  // The amount is 0 until the first `Update` writes the field's value, so a material made early
  // doesn't begin half dissolved.
  material_->Set("_DissolveNoise", host::BuiltIn("tex/dissolve").As<host::Texture>());
  material_->Set("_DissolveAmount", 0.f);
  return material_;
}

void Dissolve::Update() {
  Mat()->Set("_DissolveAmount", amount);
  Mat()->Set("_DissolveColor", dissolveColor);
  Mat()->Set("_DissolveColor2", dissolveColor2);
}

void Dissolve::Draw(host::RenderTarget& source, host::RenderTarget& destination) {
  host::Drawing().Copy(&source, &destination, Mat());
}

void Dissolve::Describe() {
  velmora::Describe<Dissolve>("Dissolve")
      .Base<host::Component>()
      .Field("amount", &Dissolve::amount)
      .Field("dissolveColor", &Dissolve::dissolveColor)
      .Field("dissolveColor2", &Dissolve::dissolveColor2);
}

// --- States of the player

void FixedPass::Draw(host::RenderTarget& source, host::RenderTarget& destination) {
  // Shared by all objects of all derived classes. The keys only point to the shader names, so
  // these must live as long as the map; string literals do.
  static std::map<std::string_view, Ref<host::Material>> materials;
  Ref<host::Material>& material = materials[shaderName_];
  if (!material) material = host::Material::Create(host::Shader::Find(shaderName_));
  host::Drawing().Copy(&source, &destination, material);
}

void LowHp::Describe() {
  velmora::Describe<LowHp>("LowHp").Base<host::Component>();
}

void Soul::Describe() {
  velmora::Describe<Soul>("Soul").Base<host::Component>();
}

}  // namespace velmora
