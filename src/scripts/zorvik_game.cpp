#include "scripts/zorvik_game.h"

#include "app/common/base_module.h"
#include "app/main.h"
#include "base/describe.h"
#include "config/world/main_mod.h"
#include "config/world/npc_mod.h"
#include "config/world/quest_mod.h"
#include "config/world/trigger_area_mod.h"
#include "core/module.h"
#include "core/services/countdown_mod.h"
#include "host/script/domain.h"

namespace velmora::Game {

void ZorvikGame::Initialize(Value modules) {
  const host::Domain& scripts = *Main::Inst->AppDomain();
  auto& manager = *modules.As<Utils::ModuleMgr>();
  for (const Type* type : scripts.Loaded()) {
    if (!type->Is(*Types::Of(typeid(BaseModule)))) continue;
    manager.AddModule(std::dynamic_pointer_cast<Utils::IModule>(scripts.Create(*type)), true);
  }
  manager.AddModule(std::make_shared<MainMod>());
  manager.AddModule(std::make_shared<NPCMod>(), true);
  manager.AddModule(std::make_shared<QuestMod>(), true);
  manager.AddModule(std::make_shared<TriggerAreaMod>(), true);
  manager.AddModule(std::make_shared<CountdownMod>(), true);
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
