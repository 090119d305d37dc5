#pragma once

#include <memory>
#include <string>

#include "app/common/base_module.h"
#include "config/world/area_actions.h"
#include "host/motion/animation.h"

namespace velmora::Game {

/// The areas of the stage that do something when somebody comes or goes. Some know by themselves what; for the others
/// the scripts say it, by `Game::Functions::TriggerArea`.
class TriggerAreaMod : public BaseModule {
 public:
  void Start() override;
  void Update() override;
  void Dispose() override;

  void OnEnterStage(int newSn, int oldSn);
  /// None when the stage has no such area.
  std::shared_ptr<TriggerAreaDef> GetAreaDef(int areaId) const;
  void SetAreaDef(int areaId, std::shared_ptr<TriggerParam> param);
  void ClearData() { areas_.clear(); }

  // What areas do that know it by themselves. They get the bag of their area.
  static void OnInitEnterArea(std::shared_ptr<TriggerParam> param);
  static void OnInitLeaveArea(std::shared_ptr<TriggerParam>) {}
  static void OnEnterArea(std::shared_ptr<TriggerParam> param);
  static void OnLeaveArea(std::shared_ptr<TriggerParam> param);
  /// Plays the clip on the object of that name.
  static void TriggerAnimation(const std::string& objName, const std::string& aniName);
  /// None when the object has no such clip.
  static host::Animation::State* PlayAnimation(const Ref<host::Node>& object, const std::string& aniName, float speed);

 private:
  std::vector<std::shared_ptr<TriggerAreaDef>> areas_;
};

}  // namespace velmora::Game
