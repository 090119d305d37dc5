#pragma once

#include "base/value.h"
#include "host/math.h"
#include "host/script/instance.h"

namespace velmora {

class GuideHightLightMask;
class IActorEntity;
class IEntity;

namespace Game::Stage {

/// Brings the player onto his stage: loads its level, puts his hero there, and sends him for a walk around the house,
/// where he greets. From then on the player steers him. Tells the server each leg of a way.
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
  void Walk(size_t leg);
  void ShowJoystick();
  static void Tell(Vec3 from, Vec3 to);

  int stage_ = 0;
  int64_t heroId_ = 0;
  Vec3 start_;
  Ref<IActorEntity> hero_;
  Ref<GuideHightLightMask> guide_;
};

}  // namespace Game::Stage
}  // namespace velmora
