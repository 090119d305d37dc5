#include "render/light/light_area.h"

#include "base/describe.h"

namespace velmora {

namespace {
const host::Prop lColor("_LColor");
}  // namespace

bool LightArea::IsInArea(Vec3 position) const {
  if (!mIsCube) return glm::distance(position, Position()) < mRadius;
  const Vec3 away = glm::abs(position - Position()), half = Self().Scale() / 2.f;
  return away.x < half.x && away.z < half.z;
}

void LightArea::IsInArea(LightAreaObject& object) {
  if (!object.LightArea() && IsInArea(object.Self().Position())) object.LightArea(this);
}

void LightArea::Describe() {
  velmora::Describe<LightArea>("LightArea")
      .Base<host::Component>()
      .Field("mLightColor", &LightArea::mLightColor)
      .Field("mIsCube", &LightArea::mIsCube)
      .Field("mRadius", &LightArea::mRadius);
}

void LightAreaObject::Start() {
  renderers_ = Self().GetAllBelow<host::Renderer>();
  for (const Ref<host::Renderer>& renderer : renderers_) {
    for (const Ref<host::Material>& material : renderer->Shared()) {
      if (!material || !material->Has(lColor)) continue;
      lightColor_ = material->Colour(lColor);
      break;
    }
  }
  Every(0.5f, 0.02f, Bind<&LightAreaObject::Leave>(this));
}

void LightAreaObject::Leave() {
  if (!area_ || area_->IsInArea(Self().Position())) return;
  area_ = nullptr;
  ResetColor();
}

void LightAreaObject::LightArea(Ref<velmora::LightArea> area) {
  area_ = area;
  SetAreaLight();
}

void LightAreaObject::SetAreaLight() {
  if (area_) SetColor(area_->mLightColor);
}

void LightAreaObject::ResetColor() {
  SetColor(lightColor_);
}

void LightAreaObject::SetColor(Rgba color) {
  for (const Ref<host::Renderer>& renderer : renderers_) {
    if (!renderer) continue;
    for (const Ref<host::Material>& material : renderer->Shared()) {
      if (material && material->Has(lColor)) material->Set(lColor, color);
    }
  }
}

void LightAreaObject::Describe() {
  velmora::Describe<LightAreaObject>("LightAreaObject").Base<host::Component>();
}

}  // namespace velmora
