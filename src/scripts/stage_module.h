#pragma once

#include <vector>

#include "base/value.h"
#include "host/math.h"
#include "host/script/instance.h"
#include "protocol/msg/stage.h"

namespace velmora {

class GuideHightLightMask;
class IActorEntity;
class IEntity;

namespace Game::Stage {

/// Brings the player onto his stage: loads its level, puts all who are there into it under their names, and sends the
/// hero for a walk around the house, where he greets. From then on the player steers him. Tells the server each leg of
/// a way.
class StageModule : public host::Instance {
 public:
  void Start();

  void OnStageEnter(Value message);
  void OnLevelLoaded();
  void OnSteer(Vec2 axis);
  void OnLetGo();
  void OnActEvent(Ref<IEntity> entity, std::string name, std::string param, bool fired);
  // For the hub.
  int GetCurStageSN() { return stage_; }
  Vec3 GetHeroPos();
  bool IsHeroMoving();

  static void Describe();

 private:
  static Ref<IActorEntity> Enter(const msg::DStageObject& who);
  void Walk(size_t leg);
  void ShowJoystick();
  static void Tell(Vec3 from, Vec3 to);

  int stage_ = 0;
  std::vector<msg::DStageObject> people_;  // the hero first
  Vec3 start_;
  Ref<IActorEntity> hero_;
  Ref<GuideHightLightMask> guide_;
};

}  // namespace Game::Stage
}  // namespace velmora
