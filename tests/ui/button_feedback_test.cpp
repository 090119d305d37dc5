#include <gtest/gtest.h>

#include "app/types.h"
#include "host/assets/build.h"
#include "host/input/input.h"
#include "support/host_test.h"
#include "support/screens.h"
#include "ui/frames/ui_logic_base.h"
#include "ui/widgets/button_feedback.h"
#include "ui/widgets/game_button.h"

namespace velmora::Game::UI {
namespace {

/// A control in the upper right corner of the screen; units are pixels.
class ButtonFeedbackTest : public HostTest {
 protected:
  ButtonFeedbackTest() {
    DescribeAll();
    logic->Init(host::Build(R"({"name": "UI-Shop", "components": [{"$type": "Canvas"}, {"$type": "Raycaster"}],
      "children": [{"name": "Buy", "components": [{"$type": "UIRect", "SizeDelta": [200, 100], "AnchorMin": [1, 1],
         "AnchorMax": [1, 1], "At": [-100, -50]}, {"$type": "Image"}, {"$type": "Button"}]}, {"name": "Hint"}]})"));
    node = logic->RootObj()->Find("Buy");
  }
  template <class T>
  Ref<T> Add() {
    const Ref<T> feedback = node->Add<T>();
    Step();
    return feedback;
  }
  void Press() {
    host::Input().Press({1820, 1030});
    Step(10);
  }
  void Release() {
    host::Input().Release();
    Step(10);
  }

  const Screens screens;
  const std::shared_ptr<UILogicBase> logic = std::make_shared<UILogicBase>();
  Ref<host::Node> node;
};

TEST_F(ButtonFeedbackTest, AControlGrowsUnderTheFinger) {
  const auto feedback = Add<UIButtonScale>();
  const auto button = logic->Make<GameButton>("Buy");
  for (const auto block : {&GameButton::GrayEnable, &GameButton::SetGray}) {
    ((*button).*block)(true);
    Press();
    EXPECT_EQ(node->Scale(), Vec3(1));
    EXPECT_FALSE(node->Get<TweenScale>());
    Release();
    ((*button).*block)(false);
  }
  Press();
  EXPECT_EQ(node->Scale(), Vec3(1.05f));
  button->GrayEnable(true);
  Release();
  EXPECT_EQ(node->Scale(), Vec3(1)) << "it comes back also when it is disabled by now";
  button->GrayEnable(false);
  Press();
  node->Active(false);
  EXPECT_EQ(node->Scale(), Vec3(1)) << "at once";
  EXPECT_FALSE(node->Get<TweenScale>()->Enabled());
}

TEST_F(ButtonFeedbackTest, AControlMovesAndTurnsUnderTheFinger) {
  const Ref<host::UIRect> rect = node->Get<host::UIRect>();
  Add<UIButtonOffset>();
  const auto turn = Add<UIButtonRotation>();
  turn->pressed = {0, 0, -10};
  host::Input().Press({1820, 1030});
  for (int i = 0; i < 10; ++i) {
    Step();
    const float angle = node->LocalAngles().z;
    EXPECT_TRUE(angle == 0 || angle > 349.9f) << "the short way, not by " << angle;
  }
  EXPECT_NEAR(node->LocalAngles().z, 350, 0.01f);
  EXPECT_EQ(rect->At(), Vec2(-98, -52));
  Release();
  EXPECT_NEAR(std::remainder(node->LocalAngles().z, 360.f), 0, 0.01f);
  EXPECT_EQ(rect->At(), Vec2(-100, -50));
}

TEST_F(ButtonFeedbackTest, AClickHidesSomething) {
  const auto feedback = Add<UIButtonActivate>();
  feedback->state = false;
  Tap({1820, 1030});
  feedback->target = logic->RootObj()->Find("Hint");
  Tap({1820, 1030});
  EXPECT_FALSE(feedback->target->Active());
}

}  // namespace
}  // namespace velmora::Game::UI
