#include "app/common/game_state.h"

#include "app/common/base_module.h"
#include "core/hub.h"

namespace velmora::Game {

bool GameState::EnterState(States state) {
  if (state == CurrentState) return true;
  LastState = CurrentState;
  CurrentState = state;
  for (const auto& mod : Utils::ModuleMgr::Inst().AllMods()) {
    if (auto* module = dynamic_cast<BaseModule*>(mod.get())) {
      Events::Common::NextFrameExecute += Bind<&BaseModule::HearStateChange>(module);
    }
  }
  return true;
}

}  // namespace velmora::Game
