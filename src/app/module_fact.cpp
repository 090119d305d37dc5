/*
 * Hands four native modules to the shared module manager in a fixed order: two are newly created
 * by this call, two are the existing instances of their classes.
 */
#include "app/module_fact.h"

#include "core/services/timer_mod.h"
#include "engine/levels/auto_update_mod.h"
#include "net/net_mod.h"
#include "ui/frames/frame_mgr.h"

namespace velmora::Game {

void ModuleFact::VettoCreateModules() {
  Utils::ModuleMgr& modules = Utils::ModuleMgr::Inst();
  modules.AddModule(std::make_shared<NetMod>(), true);
  modules.AddModule(UI::FrameMgr::Instance(), true, true);
  modules.AddModule(TimerMod::Instance(), true);
  modules.AddModule(std::make_shared<AutoUpdateMod>(), true);
}

}  // namespace velmora::Game
