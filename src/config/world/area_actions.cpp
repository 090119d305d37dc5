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
  std::erase_if(paramDic, [&](const auto& entry) { return entry.first == key; });
  paramDic.emplace_back(key, std::move(param));
}

Value TriggerParam::getParam(const Value& key) const {
  const auto found = std::find_if(paramDic.begin(), paramDic.end(), [&](const auto& e) { return e.first == key; });
  return key.IsNone() || found == paramDic.end() ? Value() : found->second;
}

TriggerAreaDef::TriggerAreaDef(std::shared_ptr<Config::ConfTriggerArea> conf) : confArea(std::move(conf)) {
  toArea =
      glm::inverse(glm::translate(Mat4(1), VectorOf(confArea->pos)) * glm::mat4_cast(Euler(VectorOf(confArea->rot))));
  if (confArea->shapeType != TriggerAreaShapeConst::Polygon) return;
  const std::vector<float>& values = confArea->polyPoints;
  isWrongArea = values.size() < 6 || values.size() % 2 != 0;
  if (isWrongArea) {
    D::error("Wrong erea. {0}", confArea->sn);
    return;
  }
  for (size_t i = 0; i < values.size(); i += 2) polygonPoints.emplace_back(values[i], values[i + 1]);
}

void TriggerAreaDef::Param(std::shared_ptr<TriggerParam> value) {
  param = std::move(value);
  param->addParam(PARAM_KEY, confArea->param);
  param->addParam(AREA_DEF_KEY, Value(static_cast<Tracked*>(this)));  // no ownership: the area owns the bag
}

Vec3 TriggerAreaDef::TargetPos() const {
  if (confArea->triggerType == TriggerTypeConst::Hero) return Functions::Scene::GetHeroPos.SafeInvoke();
  if (confArea->triggerType == TriggerTypeConst::MainCam) {
    const Engine::ICamera* camera = Root::Camera();
    return camera ? camera->Position() : Vec3();
  }
  return Target ? Target->Position() : Vec3();
}

void TriggerAreaDef::Update() {
  if (!Enable || isWrongArea) return;
  if (IsUsedUp()) {
    Enable = false;
    return;
  }
  if (confArea->triggerType == TriggerTypeConst::Custom && !Target) return;
  const bool inside = InArea(TargetPos());
  if (!std::exchange(inited, true)) {
    inside ? OnInitEnter() : OnInitLeave();
  } else if (inside != inArea) {
    inside ? OnEnter() : OnLeave();
  }
}

void TriggerAreaDef::Enter(TriggerAction action) {
  inArea = true;
  if (!action) return;
  action(param);
  if (confArea->triggerCnt != -1) triggerCnt(_triggerCnt + 1);
}

void TriggerAreaDef::triggerCnt(int count) {
  _triggerCnt = count;
  if (IsUsedUp()) Enable = false;
}

void TriggerAreaDef::Leave(TriggerAction action) {
  inArea = false;
  action(param);
}

bool TriggerAreaDef::InArea(Vec3 point) {
  return TriggerArea::InShape(static_cast<TriggerArea::ShapeType>(confArea->shapeType),
                              {confArea->width, confArea->height}, polygonPoints, Vec3(toArea * Vec4(point, 1)));
}

}  // namespace velmora::Game
