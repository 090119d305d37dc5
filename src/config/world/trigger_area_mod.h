#pragma once

#include <memory>
#include <string>

#include "app/base_module.h"
#include "config/world/trigger_area.h"

namespace velmora::Game {

/// The areas of the stage that do something when somebody comes or goes. Some know by themselves what; for the others
/// the scripts say it, by `Game::Functions::TriggerArea`.
class TriggerAreaMod : public BaseModule {
 public:
  void Start() override;
  void Update() override;
  void Dispose() override;

  /// None when the stage has no such area.
  std::shared_ptr<TriggerAreaDef> GetAreaDef(int areaId) const;
  void SetAreaDef(int areaId, std::shared_ptr<TriggerParam> param);
  void ClearData() { areaDefList.clear(); }
  /// Plays the clip on the object of that name.
  static void TriggerAnimation(const std::string& objName, const std::string& aniName);

 private:
  void OnEnterStage(int newSn, int oldSn);

  std::vector<std::shared_ptr<TriggerAreaDef>> areaDefList;
};

}  // namespace velmora::Game
