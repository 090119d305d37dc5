#include "config/world/main_mod.h"

#include "app/common/game_state.h"
#include "config/conf.h"
#include "core/hub.h"

namespace velmora::Game {

bool MainMod::EnableInCurrentState() {
  return GameState::CurrentState == States::NORMAL;
}

void MainMod::Start() {
  Instance = this;
  Functions::Common::ClearData += Bind<&MainMod::ClearData>(this);
  Functions::Common::SetLevel += Bind<&MainMod::SetLevel>(this);
  Events::Scene::OnEnterStage += Bind<&MainMod::OnEnterStage>(this);
  for (const auto& row : Config::ConfUIFadeout::array()) {
    if (row->isopen) UIFadeoutDic.emplace(row->sn, row->child);
  }
}

void MainMod::OnEnterStage(int curSN, int) {
  Enable(true);
  CurStageSN = curSN;
  const auto stage = Config::ConfScene::Get(curSN);
  CurStageType = stage ? stage->scene_type : 0;
}

}  // namespace velmora::Game
