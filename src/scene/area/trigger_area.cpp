#include "scene/area/trigger_area.h"

#include "base/describe.h"
#include "config/world/trigger_area.h"
#include "engine/root/engine_delegate_core.h"
#include "host/tree/node.h"

namespace velmora {

void TriggerArea::Update() {
  const bool isInside = InArea(EngineDelegateCore::GetHeroPos());
  if (std::exchange(inited, true) && isInside == inArea) return;
  inArea = isInside;
  (inArea ? EnterAction : LeaveAction)(Param);
}

bool TriggerArea::InArea(Vec3 place) const {
  return Game::TriggerAreaDef::InShape(static_cast<int>(mShapeType), mSize, polygonPoints, Self().PointToLocal(place));
}

void TriggerArea::Describe() {
  velmora::Describe<TriggerArea>("TriggerArea")
      .Base<host::Component>()
      .Field("mShapeType", &TriggerArea::mShapeType)
      .Field("mSize", &TriggerArea::mSize)
      .Field("polygonPoints", &TriggerArea::polygonPoints)
      .Field("Param", &TriggerArea::Param);
}

}  // namespace velmora
