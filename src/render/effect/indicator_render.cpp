#include "render/effect/indicator_render.h"

#include <cmath>

#include "base/describe.h"
#include "host/app/log.h"
#include "host/app/time.h"
#include "host/draw/renderers.h"
#include "render/shader_find.h"

namespace velmora {

void IndicatorRender::Created() {
  _instance = this;
  host::Keep(this);
}

void IndicatorRender::Removed() {
  for (const Indicator& indicator : mRenders) End(indicator);
}

void IndicatorRender::Update() {
  std::erase_if(mRenders, [](Indicator& indicator) {
    const bool over = indicator.time > indicator.duration;
    if (over) End(indicator);
    indicator.time += host::Time().Delta();
    return over;
  });
}

void IndicatorRender::DrawBound(const std::vector<Vec3>& vertexs, Rgba color, float duration) {
  std::vector<Vec3> strip;
  if (vertexs.size() == 8) {
    for (const int corner : {0, 1, 2, 3, 0, 4, 5, 6, 7, 4, 7, 3, 3, 2, 6, 5, 1}) strip.push_back(vertexs[corner]);
  } else {
    host::Log().Write(host::LogKind::Error, "data format error");
  }
  DrawIndicator(std::move(strip), color, duration);
}

void IndicatorRender::DrawCircle(Vec3 center, float radius, Rgba color, float duration) {
  std::vector<Vec3> strip;
  for (int degrees = 0; degrees <= 360; degrees += 15) {
    const float angle = glm::radians(static_cast<float>(degrees));
    strip.push_back(center + Vec3(std::cos(angle), 0, std::sin(angle)) * radius);
  }
  DrawIndicator(std::move(strip), color, duration);
}

void IndicatorRender::DrawLine(Vec3 first, Vec3 second, Rgba color, float duration) {
  DrawIndicator({first, second}, color, duration);
}

void IndicatorRender::DrawIndicator(std::vector<Vec3> strip, Rgba color, float duration) {
  const Indicator indicator{host::Node::Create("Indicator"), host::Material::Create(ShaderFind::Find("Unlit/Color")),
                            duration};
  indicator.material->Set("_Color", color);
  const Ref<host::LineRenderer> line = indicator.object->Add<host::LineRenderer>();
  line->startColour = line->endColour = color;
  line->startWidth = line->endWidth = 0.05f;
  line->Shared({indicator.material});
  if (!strip.empty()) line->points = std::move(strip);
  mRenders.push_back(indicator);
}

void IndicatorRender::End(const Indicator& indicator) {
  host::Destroy(indicator.object);
  host::Destroy(indicator.material);
}

void IndicatorRender::Describe() {
  velmora::Describe<IndicatorRender>("IndicatorRender").Base<host::Component>();
}

}  // namespace velmora
