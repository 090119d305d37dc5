#include "config/world/area_actions.h"

#include <algorithm>

#include "action/camera/i_camera.h"
#include "core/hub.h"
#include "scene/root.h"

namespace velmora::Game {

namespace {

Vec3 VectorOf(const std::vector<float>& values) {
  return values.size() < 3 ? Vec3() : Vec3(values[0], values[1], values[2]);
}

}  // namespace

void TriggerParam::addParam(const Value& key, Value param) {
  if (key.IsNone()) throw BadValue("A parameter needs a key");
  std::erase_if(parameters_, [&](const auto& entry) { return entry.first == key; });
  parameters_.emplace_back(key, std::move(param));
}

Value TriggerParam::getParam(const Value& key) const {
  const auto found =
      std::find_if(parameters_.begin(), parameters_.end(), [&](const auto& e) { return e.first == key; });
  return key.IsNone() || found == parameters_.end() ? Value() : found->second;
}

TriggerAreaDef::TriggerAreaDef(std::shared_ptr<Config::ConfTriggerArea> conf) : confArea_(std::move(conf)) {
  toArea_ =
      glm::inverse(glm::translate(Mat4(1), VectorOf(confArea_->pos)) * glm::mat4_cast(Euler(VectorOf(confArea_->rot))));
  if (confArea_->shapeType != TriggerAreaShapeConst::Polygon) return;
  const std::vector<float>& values = confArea_->polyPoints;
  isWrongArea_ = values.size() < 6 || values.size() % 2 != 0;
  if (isWrongArea_) {
    D::error("Wrong erea. {0}", confArea_->sn);
    return;
  }
  for (size_t i = 0; i < values.size(); i += 2) polygonPoints_.emplace_back(values[i], values[i + 1]);
}

void TriggerAreaDef::Param(std::shared_ptr<TriggerParam> value) {
  param_ = std::move(value);
  param_->addParam(PARAM_KEY, confArea_->param);
  param_->addParam(AREA_DEF_KEY, Value(static_cast<Tracked*>(this)));  // no ownership: the area owns the bag
}

Vec3 TriggerAreaDef::TargetPos() const {
  if (confArea_->triggerType == TriggerTypeConst::Hero) return Functions::Scene::GetHeroPos.SafeInvoke();
  if (confArea_->triggerType == TriggerTypeConst::MainCam) {
    const Engine::ICamera* camera = Root::Camera();
    return camera ? camera->Position() : Vec3();
  }
  return Target ? Target->Position() : Vec3();
}

void TriggerAreaDef::Update() {
  if (!Enable || isWrongArea_) return;
  if (IsUsedUp()) {
    Enable = false;
    return;
  }
  if (confArea_->triggerType == TriggerTypeConst::Custom && !Target) return;
  const bool inside = InArea(TargetPos());
  if (!std::exchange(hasLooked_, true)) {
    inside ? OnInitEnter() : OnInitLeave();
  } else if (inside != wasInside_) {
    inside ? OnEnter() : OnLeave();
  }
}

void TriggerAreaDef::Enter(TriggerAction action) {
  wasInside_ = true;
  if (!action) return;
  action(param_);
  if (confArea_->triggerCnt != -1) triggerCnt(triggerCount_ + 1);
}

void TriggerAreaDef::triggerCnt(int count) {
  triggerCount_ = count;
  if (IsUsedUp()) Enable = false;
}

void TriggerAreaDef::Leave(TriggerAction action) {
  wasInside_ = false;
  action(param_);
}

bool TriggerAreaDef::InArea(Vec3 point) {
  return TriggerArea::InShape(static_cast<TriggerArea::ShapeType>(confArea_->shapeType),
                              {confArea_->width, confArea_->height}, polygonPoints_, Vec3(toArea_ * Vec4(point, 1)));
}

}  // namespace velmora::Game
