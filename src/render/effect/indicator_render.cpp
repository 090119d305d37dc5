#include "render/effect/indicator_render.h"

#include <cmath>

#include "base/describe.h"
#include "host/app/log.h"
#include "host/app/time.h"
#include "host/draw/renderers.h"
#include "render/shader_find.h"

namespace velmora {

// --- One line

RenderBase::RenderBase(Rgba color, float duration)
    : indicator_(host::Node::Create("Indicator")),
      material_(host::Material::Create(ShaderFind::Find("Unlit/Color"))),
      duration_(duration) {
  material_->Set("_Color", color);
  const Ref<host::LineRenderer> line = indicator_->Add<host::LineRenderer>();
  line->startColour = line->endColour = color;
  line->startWidth = line->endWidth = 0.05f;
  line->Shared({material_});
}

void RenderBase::DoUpdate() {
  elapsedTime_ += host::Time().Delta();
}

void RenderBase::DoEnd() {
  host::Destroy(indicator_);
  host::Destroy(material_);
}

void RenderBase::Points(std::vector<Vec3> strip) {
  if (indicator_) indicator_->Get<host::LineRenderer>()->points = std::move(strip);
}

void RenderBase::Refuse() {
  host::LogError("data format error");
}

BounderRender::BounderRender(const Value& data, Rgba color, float duration) : RenderBase(color, duration) {
  const auto* corners = data.Boxed<std::vector<Vec3>>();
  corners && corners->size() == 8 ? Draw(*corners) : Refuse();
}

void BounderRender::Draw(const std::vector<Vec3>& vertexs) {
  std::vector<Vec3> strip;
  for (const size_t corner : {0, 1, 2, 3, 0, 4, 5, 6, 7, 4, 7, 3, 3, 2, 6, 5, 1}) strip.push_back(vertexs.at(corner));
  Points(std::move(strip));
}

CircleRender::CircleRender(const Value& data, Rgba color, float duration) : RenderBase(color, duration) {
  const std::shared_ptr<ValueArray> parts = data.Array();
  const bool isPair = parts && parts->items.size() == 2;
  const Vec3* center = isPair ? parts->items[0].Boxed<Vec3>() : nullptr;
  const float* radius = isPair ? parts->items[1].If<float>() : nullptr;
  if (center && radius) {
    Draw(*center, *radius);
  } else {
    Refuse();
  }
}

void CircleRender::Draw(Vec3 center, float radius) {
  std::vector<Vec3> strip;
  for (int degrees = 0; degrees <= 360; degrees += 15) {
    const float angle = glm::radians(static_cast<float>(degrees));
    strip.push_back(center + Vec3(std::cos(angle), 0, std::sin(angle)) * radius);
  }
  Points(std::move(strip));
}

LineRender::LineRender(const Value& data, Rgba color, float duration) : RenderBase(color, duration) {
  const auto* ends = data.Boxed<std::vector<Vec3>>();
  ends && ends->size() == 2 ? Draw(ends->front(), ends->back()) : Refuse();
}

void LineRender::Draw(Vec3 first, Vec3 second) {
  Points({first, second});
}

std::unique_ptr<RenderBase> IndicatorFactory::CreateIndicator(ERenderType type, const Value& data, Rgba color,
                                                              float duration) {
  switch (type) {
    case ERenderType::EBound:
      return std::make_unique<BounderRender>(data, color, duration);
    case ERenderType::ECircle:
      return std::make_unique<CircleRender>(data, color, duration);
    case ERenderType::ELine:
      return std::make_unique<LineRender>(data, color, duration);
  }
  return nullptr;
}

// --- All lines

void IndicatorRender::Created() {
  instance_ = this;
  host::Keep(this);
}

void IndicatorRender::Removed() {
  for (const std::unique_ptr<RenderBase>& render : indicators_) render->DoEnd();
}

void IndicatorRender::Update() {
  std::erase_if(indicators_, [](const std::unique_ptr<RenderBase>& render) {
    const bool over = render->TimeOut();
    over ? render->DoEnd() : render->DoUpdate();
    return over;
  });
}

void IndicatorRender::DrawBound(const std::vector<Vec3>& vertexs, Rgba color, float duration) {
  DrawIndicator(ERenderType::EBound, Value::Box(vertexs), color, duration);
}

void IndicatorRender::DrawCircle(Vec3 center, float radius, Rgba color, float duration) {
  const auto parts = std::make_shared<ValueArray>(ValueArray{{Value::Box(center), radius}});
  DrawIndicator(ERenderType::ECircle, parts, color, duration);
}

void IndicatorRender::DrawLine(Vec3 first, Vec3 second, Rgba color, float duration) {
  DrawIndicator(ERenderType::ELine, Value::Box(std::vector{first, second}), color, duration);
}

void IndicatorRender::DrawIndicator(ERenderType type, const Value& data, Rgba color, float duration) {
  if (auto render = IndicatorFactory::CreateIndicator(type, data, color, duration)) {
    indicators_.push_back(std::move(render));
  }
}

void IndicatorRender::Describe() {
  velmora::Describe<IndicatorRender>("IndicatorRender").Base<host::Component>();
}

}  // namespace velmora
