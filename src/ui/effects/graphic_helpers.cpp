#include "ui/effects/graphic_helpers.h"

#include <algorithm>
#include <cmath>

#include "base/describe.h"
#include "core/debug_log.h"

namespace velmora {

void Gradient::ModifyMesh(host::MeshBuilder& mesh) {
  std::vector<host::UIVertex> vertices = mesh.Triangles();
  constexpr size_t quad = 6;
  const auto part = [](uint8_t a, uint8_t b) { return static_cast<uint8_t>(a * b / 255); };
  for (size_t i = 0; i < vertices.size() / quad * quad; ++i) {
    const size_t corner = i % quad;
    const Rgba8 by = corner == 0 || corner == 1 || corner == 5 ? topColor_ : bottomColor_;
    Rgba8& colour = vertices[i].colour;
    colour = {part(colour.r, by.r), part(colour.g, by.g), part(colour.b, by.b), part(colour.a, by.a)};
  }
  mesh.Triangles(vertices);
}

void UISliderColors::Start() {
  const auto slider = Self().Get<host::Slider>();
  if (!slider) return D::error("Slider null");
  if (!target) target = Self().GetBelow<host::Image>();
  slider->Changed += Bind<&UISliderColors::OnValueChanged>(this);
  OnValueChanged(slider->Value());
}

void UISliderColors::OnValueChanged(float value) {
  if (!target || colors.empty()) return;
  const float place = std::clamp(value, 0.f, 1.f) * static_cast<float>(colors.size() - 1);
  const auto index = static_cast<size_t>(place);
  target->Colour(index + 1 < colors.size() ? Lerp(colors[index], colors[index + 1], place - std::floor(place))
                                           : colors[index]);
}

void Gradient::Describe() {
  velmora::Describe<Gradient>("Gradient")
      .Base<host::Component>()
      .Field("topColor", &Gradient::topColor_)
      .Field("bottomColor", &Gradient::bottomColor_);
}
void EmptyGraphic::Describe() {
  velmora::Describe<EmptyGraphic>("EmptyGraphic").Base<host::Graphic>();
}
void UISliderColors::Describe() {
  velmora::Describe<UISliderColors>("UISliderColors")
      .Base<host::Component>()
      .Field("target", &UISliderColors::target)
      .Field("colors", &UISliderColors::colors);
}

}  // namespace velmora
