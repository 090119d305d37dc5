#include <gmock/gmock.h>

#include "app/types.h"
#include "core/hub.h"
#include "host/assets/build.h"
#include "support/host_test.h"
#include "support/screens.h"
#include "ui/frames/ui_logic_base.h"
#include "ui/widgets/game_button.h"
#include "ui/widgets/game_progress_bar.h"

namespace velmora::Game::UI {
namespace {

/// A screen with one control of each kind; units are pixels.
class ControlsTest : public HostTest {
 protected:
  ControlsTest() {
    DescribeAll();
    logic->Init(host::Build(R"({"name": "UI-Shop", "components": [{"$type": "Canvas"}, {"$type": "Raycaster"}],
      "children": [
        {"name": "Buy", "components": [{"$type": "UIRect", "SizeDelta": [200, 100]}, {"$type": "Image"},
           {"$type": "Button"}], "children": [{"name": "Label", "components": [{"$type": "Text", "Catches": false}]},
           {"name": "numkuang", "components": [{"$type": "Image", "Catches": false}]},
           {"name": "num", "components": [{"$type": "Text", "Catches": false}]}]},
        {"name": "Auto", "components": [{"$type": "UIRect", "SizeDelta": [200, 100], "At": [0, 200]},
           {"$type": "Image"}, {"$type": "Toggle", "check": {"$node": "Auto/Checkmark"}}], "children": [
           {"name": "Background", "children": [{"name": "Hint"}]},
           {"name": "Checkmark", "components": [{"$type": "Image", "Catches": false}]}]},
        {"name": "Name", "components": [{"$type": "InputField"}]},
        {"name": "Bar", "components": [{"$type": "Slider"}]}]})"));
    Functions::Common::GameButtonPlaySound +=
        [this](const std::string& name, const std::string&, const std::string&) { heard += "sound of " + name + " "; };
    Step();
  }
  GameUIComponent::VoidDelegate Say(const std::string& what) {
    return GameUIComponent::VoidDelegate::While(logic.get(), [this, what](const auto&) { heard += what + " "; });
  }
  std::string Heard() { return std::exchange(heard, {}); }

  static constexpr Vec2 buy{960, 540}, automatic{960, 740};
  const Screens screens;
  const std::shared_ptr<UILogicBase> logic = std::make_shared<UILogicBase>();
  std::string heard;
};

TEST_F(ControlsTest, ButtonsHearClicksWhileTheyAreEnabled) {
  const auto button = logic->Make<GameIndicateButton>("Buy");
  button->PlaySound = true;
  const auto click = Say("bought");
  button->AddClickCallBack(click);
  button->AddClickCallBack(click);
  Tap(buy);
  EXPECT_EQ(Heard(), "sound of Buy bought ");
  button->GrayEnable(true);
  Tap(buy);
  EXPECT_EQ(Heard(), "sound of Buy ");
  EXPECT_TRUE(button->GrayEnable());
  const auto image = button->GetComponent<host::Image>();
  EXPECT_EQ(image->Material(), GameUIComponent::GrayMaterial());
  button->GrayEnable(false);
  EXPECT_NE(image->Material(), GameUIComponent::GrayMaterial());

  button->ShowEnable(false);
  const auto control = button->GetComponent<host::Button>();
  EXPECT_EQ(control->Palette().normal, control->Palette().disabled);
  Tap(buy);
  EXPECT_EQ(Heard(), "sound of Buy bought ") << "it only looks disabled";

  EXPECT_EQ(button->Number(), 0);
  button->ShowSign(true, 3);
  EXPECT_EQ(button->Number(), 3);
}

TEST_F(ControlsTest, TogglesShowTheirState) {
  const auto toggle = logic->Make<GameCheckBox>("Auto");
  const Ref<host::Node> hint = toggle->gameObject->Find("Background/Hint");
  EXPECT_TRUE(hint->Active());
  const auto click = Say("click");
  toggle->AddClickCallBack(click);
  Tap(automatic);
  EXPECT_TRUE(toggle->Checked());
  EXPECT_FALSE(hint->Active());
  EXPECT_EQ(Heard(), "click ");
  toggle->RemoveClickCallBack(click);
  toggle->Checked(false);
  Tap(automatic);
  EXPECT_EQ(Heard(), "");
  EXPECT_TRUE(toggle->Checked());
}

TEST_F(ControlsTest, TextsKeepTheirColourAndLength) {
  const auto button = logic->Make<GameButton>("Buy");
  button->Text("Buy");
  EXPECT_EQ(button->Text(), "Buy");
  button->Color({1, 0, 0, 1});
  button->SetGrayColor(true);
  EXPECT_EQ(button->Color(), Rgba(0.5f, 0.5f, 0.5f, 1));
  button->SetGrayColor(false);
  EXPECT_EQ(button->Color(), Rgba(1, 0, 0, 1));

  const auto field = logic->Make<GameInputField>("Name");
  std::string ended;
  field->MaxCharNum = 3;
  field->AddEndEditCallBack([&](const std::string&) { ended = field->Text(); });
  field->EngineInputField()->Type("名字abc");
  EXPECT_EQ(field->Text(), "名字abc");
  field->EngineInputField()->End();
  EXPECT_EQ(ended, "名字a");
  const auto missing = logic->Make<GameLabel>("nowhere");
  missing->Text("x");
  EXPECT_EQ(missing->Text(), "");
}

TEST_F(ControlsTest, BarsMoveQuietlyWhenAsked) {
  const auto bar = logic->Make<GameProgressBar>("Bar");
  std::vector<float> values;
  bar->OnValueChanged = [&](float value) { values.push_back(value); };
  bar->SetValue(0.25f, false);
  bar->SetValue(0.5f, true);
  bar->Value(NAN);
  EXPECT_THAT(values, testing::ElementsAre(0.5f, 0));
  EXPECT_FALSE(bar->IsValueChanging());
}

}  // namespace
}  // namespace velmora::Game::UI
