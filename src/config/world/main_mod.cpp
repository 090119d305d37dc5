#include "config/world/main_mod.h"

#include "app/game_state.h"
#include "config/conf.h"
#include "core/hub.h"

namespace velmora::Game {

bool MainMod::EnableInCurrentState() {
  return GameState::CurrentState == States::NORMAL;
}

void MainMod::Start() {
  Instance = this;
  Functions::Common::ClearData += Delegate<void()>::Bind<&MainMod::ClearData>(this);
  Functions::Common::SetLevel += Delegate<void(int)>::Bind<&MainMod::SetLevel>(this);
  Events::Scene::OnEnterStage += Delegate<void(int, int)>::Bind<&MainMod::OnEnterStage>(this);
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
