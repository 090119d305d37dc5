#include "core/hub.h"

#include <gtest/gtest.h>

#include <string>

#include "support/hub_list.h"

namespace velmora {
namespace {

TEST(HubTest, ASlotWithoutProviderAnswersTheDefault) {
  EXPECT_FALSE(Game::Functions::Net::IsConnected.SafeInvoke());
  EXPECT_EQ(Game::Functions::Scene::GetHeroPos.SafeInvoke(), Vec3());
  EXPECT_EQ(Game::Functions::Quest::GetAllQuestSN.SafeInvoke(), nullptr);
  Game::Functions::Net::Send.SafeInvoke(nullptr);
}

TEST(HubTest, TheListNamesEverySlotOnce) {
  size_t all = 0;
  std::set<std::string> names;
  ForEachSlot([&](const char* owner, const char* name, auto& slot) {
    EXPECT_TRUE(slot.IsNull());
    ++all;
    names.insert(std::string(owner) + "." + name);
  });
  EXPECT_GE(all, 203u);
  EXPECT_EQ(names.size(), all);
  EXPECT_TRUE(names.contains("Game.Functions.UI.GetVisibleFrames"));
}

TEST(HubTest, HidingIsToldForAnyFrame) {
  std::string hidden;
  Game::Functions::UI::ActionHideUI += [&hidden](std::string name) { hidden = name; };
  Game::Functions::UI::HideUI("never shown");
  EXPECT_EQ(hidden, "never shown");
}

}  // namespace
}  // namespace velmora
