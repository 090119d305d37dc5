#include "render/light/transparent_area.h"

#include "base/describe.h"
#include "render/layer_def.h"
#include "render/shader_find.h"

namespace velmora {

void TransparentArea::Start() {
  const Ref<host::Shader> shader = ShaderFind::Find("Engine/Lightmap Transparent");
  if (!shader) return;
  for (const Ref<host::Renderer>& renderer : Self().GetAllBelow<host::Renderer>()) {
    if (!renderer.As<host::MeshRenderer>() && !renderer.As<host::SkinnedRenderer>()) continue;
    if (renderer->Self().Layer() == LayerDef::LIGHT_FACE) continue;
    Look look{renderer, renderer->Shared(), renderer->Shared()};
    for (Ref<host::Material>& material : look.transparent) {
      if (!material) continue;
      const Ref<host::Texture> picture = material->MainTexture();
      material = host::Material::Create(shader);
      material->MainTexture(picture);
    }
    looks_.push_back(std::move(look));
  }
}

bool TransparentArea::IsInArea(Vec3 position) const {
  const Vec3 away = glm::abs(Self().Position() + offset - position);
  return away.x < size.x / 2 && away.z < size.z / 2;
}

void TransparentArea::UpdateTransparent(const Ref<host::Node>& hero) {
  if (hero) IsInArea(hero->Position()) ? ToTransparent() : ToSolid();
}

void TransparentArea::ToTransparent() {
  if (!isTransparent && !looks_.empty()) Show(true);
}

void TransparentArea::ToSolid() {
  if (isTransparent) Show(false);
}

void TransparentArea::Show(bool transparent) {
  isTransparent = transparent;
  for (const Look& look : looks_) {
    if (look.renderer) look.renderer->Shared(transparent ? look.transparent : look.solid);
  }
}

void TransparentArea::Describe() {
  velmora::Describe<TransparentArea>("TransparentArea")
      .Base<host::Component>()
      .Field("offset", &TransparentArea::offset)
      .Field("size", &TransparentArea::size);
}

}  // namespace velmora
