#include "app/common/game_state.h"

#include <gtest/gtest.h>

#include "app/common/base_module.h"
#include "app/module_fact.h"
#include "core/hub.h"
#include "core/services/timer_mod.h"
#include "engine/levels/auto_update_mod.h"
#include "net/net_mod.h"
#include "ui/frames/frame_mgr.h"

namespace velmora::Game {
namespace {

struct WorldModule : BaseModule {
  void OnStateChange() override {
    ++changes;
    BaseModule::OnStateChange();
  }
  bool EnableInCurrentState() override { return GameState::CurrentState == States::NORMAL; }
  int changes = 0;
};

TEST(GameStateTest, ModulesFollowTheStateFromTheNextFrameOn) {
  const auto module = std::make_shared<WorldModule>();
  Utils::ModuleMgr::Inst().AddModule(module);
  module->Enable(true);
  EXPECT_FALSE(module->Enable());

  EXPECT_TRUE(GameState::EnterState(States::LOGIN));
  EXPECT_TRUE(GameState::EnterState(States::NORMAL));
  EXPECT_TRUE(GameState::EnterState(States::NORMAL));
  EXPECT_EQ(GameState::LastState, States::LOGIN);
  EXPECT_FALSE(module->Enable());
  Events::Common::NextFrameExecute.SafeInvoke();
  EXPECT_TRUE(module->Enable());
  EXPECT_EQ(module->changes, 1) << "two changes in a frame are one";
}

TEST(ModuleFactTest, TheNativeModulesFollowThoseOfTheScripts) {
  Utils::ModuleMgr& modules = Utils::ModuleMgr::Inst();
  const auto script = std::make_shared<WorldModule>();
  modules.AddModule(script, true, true);
  ModuleFact::VettoCreateModules();
  const auto frames = UI::FrameMgr::Instance();
  ASSERT_EQ(modules.UpdateMods().size(), 5u);
  EXPECT_TRUE(dynamic_cast<NetMod*>(modules.UpdateMods()[1].get()));
  EXPECT_EQ(modules.UpdateMods()[2], frames);
  EXPECT_EQ(modules.UpdateMods()[3], TimerMod::Instance());
  EXPECT_TRUE(dynamic_cast<AutoUpdateMod*>(modules.UpdateMods()[4].get()));
  EXPECT_EQ(modules.LateUpdateMods(), (std::vector<std::shared_ptr<Utils::IModule>>{script, frames}));
}

}  // namespace
}  // namespace velmora::Game
