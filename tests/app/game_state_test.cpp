#include "app/game_state.h"

#include <gtest/gtest.h>

#include "app/base_module.h"
#include "core/hub.h"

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

}  // namespace
}  // namespace velmora::Game
