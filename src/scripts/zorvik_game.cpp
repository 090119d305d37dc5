#include "scripts/zorvik_game.h"

#include "app/main.h"
#include "base/describe.h"
#include "core/module.h"
#include "host/script/domain.h"

namespace velmora::Game {

void ZorvikGame::Initialize(Value modules) {
  const host::Domain& scripts = *Main::Inst->AppDomain();
  const auto login = scripts.Create(*scripts.Named("Game.Login.LoginModule"));
  modules.As<Utils::ModuleMgr>()->AddModule(std::dynamic_pointer_cast<Utils::IModule>(login), true);
}

void ZorvikGame::EnterState(States state) {
  GameState::EnterState(state);
}

void ZorvikGame::ModuleStart() {
  Utils::ModuleMgr::Inst().Start();
}

void ZorvikGame::Describe() {
  velmora::Describe<ZorvikGame>("Game.ZorvikGame")
      .Script()
      .Static("Initialize", &ZorvikGame::Initialize)
      .Static("EnterState", &ZorvikGame::EnterState)
      .Static("ModuleStart", &ZorvikGame::ModuleStart)
      .Static("DisposeModule", &ZorvikGame::DisposeModule);
}

}  // namespace velmora::Game
