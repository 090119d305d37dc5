#pragma once

#include <memory>
#include <vector>

#include "base/value.h"
#include "host/math.h"
#include "host/scene/levels.h"
#include "host/script/instance.h"
#include "protocol/msg/stage.h"

namespace velmora {

class GuideHightLightMask;
class IActorEntity;
class IEntity;

namespace Game::Stage {

/// Brings the player onto the stage that the server names: loads its level, plays its music and puts all who are there
/// into it under their names. Where the hero enters an area, the server is asked to what stage it leads. A newcomer is
/// shown around first, then he greets the others; from then on the player steers him. Whoever leaves the world leaves
/// the stage empty.
class StageModule : public host::Instance {
 public:
  void Start();
  void OnStateChange();
  void Dispose();

  void OnInitData(Value message);
  void OnStageSwitch(Value message);
  void OnStageEnter(Value message);
  void OnActEvent(Ref<IEntity> entity, std::string name, std::string param, bool fired);
  // For the hub.
  int GetCurStageSN() { return stage_; }
  bool IsWaitingEnterResult() { return waits_; }
  Vec3 GetHeroPos();
  bool IsHeroMoving();

  static void Describe();

 private:
  void Register(bool on);
  void AskForStage();
  void OnWayOut(const std::string& key);
  /// A level that belongs to a later download comes onto the device first.
  void FetchLevel(const std::string& level, bool isOnHisWay);
  void LoadLevel(const std::string& level, bool isOnHisWay);
  void OnLevelLoaded();
  void OpenWays(Ref<host::Level> level, host::LoadMode mode);
  void Clear();
  Ref<IActorEntity> Enter(const msg::DStageObject& who);
  void Walk(size_t leg);
  void Greet();
  void ShowJoystick();
  void OnSteer(Vec2 axis);
  void OnLetGo();

  int64_t heroId_ = 0;
  int next_ = 0;   // the stage that the server wants him on
  int stage_ = 0;  // where he is
  bool waits_ = false;
  std::unique_ptr<Tracked> stay_;          // what was asked for the sake of that stage reaches nobody after it
  std::vector<msg::DStageObject> people_;  // the hero first
  std::vector<Ref<IActorEntity>> actors_;  // the same
  Vec3 start_;
  Ref<IActorEntity> hero_;
  Delegate<void()> tellWalkAgain_;  // to the server
  Ref<GuideHightLightMask> guide_;
};

}  // namespace Game::Stage
}  // namespace velmora
