#include <gmock/gmock.h>

#include "app/types.h"
#include "core/hub.h"
#include "host/assets/build.h"
#include "support/host_test.h"
#include "support/screens.h"
#include "ui/frames/ui_logic_base.h"
#include "ui/widgets/game_button.h"
#include "ui/widgets/game_progress_bar.h"
#include "ui/widgets/visibility_widgets.h"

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
        {"name": "Bar", "components": [{"$type": "Slider"}], "children": [
           {"name": "Background", "children": [{"name": "Effect"}]},
           {"name": "Handle Slide Area", "children": [{"name": "Handle", "children": [{"name": "Effect"}]}]}]},
        {"name": "Title", "components": [{"$type": "Text", "Catches": false}, {"$type": "Outline"}]},
        {"name": "Panel", "active": false, "components": [{"$type": "UIRect", "SizeDelta": [0, 0]}], "children": [
           {"name": "Backblackimage", "components": [{"$type": "UIRect", "SizeDelta": [1000, 1000]},
             {"$type": "Image"}]},
           {"name": "Close", "components": [{"$type": "UIRect", "SizeDelta": [100, 100], "At": [0, 400]},
             {"$type": "Image"}, {"$type": "Button"}]},
           {"name": "Area", "components": [{"$type": "UIRect", "SizeDelta": [100, 100], "At": [0, -400]},
             {"$type": "EmptyGraphic"}]}]}]})"));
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

TEST_F(ControlsTest, AClickFlipsAToggleOnce) {
  const auto button = logic->Make<GameToggleButton>("Auto");
  for (const bool hearsItself : {true, false}) {
    button->Activated(hearsItself);
    button->Checked(false);
    Tap(automatic);
    EXPECT_TRUE(button->Checked()) << hearsItself;
    Tap(automatic);
    EXPECT_FALSE(button->Checked()) << hearsItself;
  }
  button->Enabled(false);
  Tap(automatic);
  EXPECT_FALSE(button->Checked());

  const auto special = logic->Make<GameSpecialCheckBox>("Auto");
  special->Checked(true);
  EXPECT_TRUE(special->gameObject->Find("Checkmark")->Active());
  EXPECT_FALSE(special->gameObject->Find("Background")->Active());

  // A control that the layout doesn't have.
  const auto missing = logic->Make<GameSpecialCheckBox>("nowhere");
  missing->ShowSign(true, 1);
  missing->Checked(true);
  EXPECT_FALSE(missing->Checked());
}

TEST_F(ControlsTest, OneOfAGroupStaysChosen) {
  const auto tab = logic->Make<GameSpecialCheckBox>("Auto");
  const Ref<host::Toggle> other = host::Node::Create("Other")->Add<host::Toggle>();
  const Ref<host::ToggleGroup> group = other->Self().Add<host::ToggleGroup>();
  tab->SetGroupOn(group);
  other->Group(group);
  const auto looks = [&](const char* image) { return tab->gameObject->Find(image)->Active(); };
  for (const bool hearsItself : {true, false}) {
    tab->Activated(hearsItself);
    Tap(automatic);
    Tap(automatic);
    EXPECT_TRUE(tab->Checked() && looks("Checkmark") && !looks("Background")) << hearsItself;
    tab->Activated(true);
    other->On(true);
    EXPECT_TRUE(!tab->Checked() && !looks("Checkmark") && looks("Background")) << hearsItself;
  }
  tab->AddChangeCallBack([&](bool) { other->On(true); });  // not this one, not yet
  tab->Checked(true);
  EXPECT_TRUE(!looks("Checkmark") && looks("Background"));
}

TEST_F(ControlsTest, PanelsCloseByTheirDarkBack) {
  const auto panel = logic->Make<GameUIWithBlackBack>("Panel");
  panel->CloseButtonId("Close");
  const auto close = panel->gameObject->Find("Close")->Get<host::Button>();
  const auto area = panel->Make<GameEmptyGraphic>("Area");
  constexpr Vec2 closeButton{960, 940}, lowerArea{960, 140};
  const auto closes = [&](Vec2 pixel) {
    panel->Visible(true);
    Tap(pixel);
    return !panel->Visible();
  };
  EXPECT_TRUE(closes(buy));
  EXPECT_TRUE(closes(closeButton));
  close->Interactable(false);
  EXPECT_FALSE(closes(closeButton));
  area->AddClickCallBack(Say("area"));
  EXPECT_FALSE(closes(lowerArea)) << "it catches the click";
  area->Enable(false);
  EXPECT_TRUE(closes(lowerArea));
  EXPECT_EQ(Heard(), "sound of Backblackimage area sound of Backblackimage ");
}

TEST_F(ControlsTest, WidgetsComeBackFromFarAwayToTheirFirstPlace) {
  const auto widget = logic->Make<GameUIComponentMoveVisible>("Buy");
  EXPECT_TRUE(widget->MoveVisible());
  widget->X(50);
  widget->MoveVisible(false);
  EXPECT_TRUE(widget->Visible()) << "its object stays active";
  widget->MoveVisible(true);
  EXPECT_EQ(widget->X(), 0);
  widget->NeedEffectByMoveVisible(true);
  widget->MoveVisible(false);
  EXPECT_FALSE(widget->Visible());
  widget->MoveVisible(true);
  EXPECT_TRUE(widget->MoveVisible());
}

TEST_F(ControlsTest, LabelsHaveOutlinesAndGradients) {
  const auto title = logic->Make<GameColorLabel>("Title");
  title->OutlineColor({1, 0, 0, 1});
  EXPECT_EQ(title->GetComponent<host::Outline>()->Colour(), (Rgba{1, 0, 0, 1}));
  title->TopColor({1, 0, 0, 1});
  EXPECT_THAT(TakeLog(host::LogKind::Error), testing::Contains("Not Gradient"));
  title->gameObject->Add<Gradient>();
  title->OnInit();
  title->TopColor({1, 0.5f, 0, 1});
  EXPECT_EQ(title->TopColor(), (Rgba{1, 128 / 255.f, 0, 1}));
}

TEST_F(ControlsTest, TextsKeepTheirColourAndLength) {
  const auto button = logic->Make<GameButton>("Buy");
  button->Text("Buy");
  EXPECT_EQ(button->Text(), "Buy");
  button->Color({1, 0, 0, 1});
  button->SetGrayColor(true);
  EXPECT_EQ(button->Color(), (Rgba{0.5f, 0.5f, 0.5f, 1}));
  button->SetGrayColor(false);
  EXPECT_EQ(button->Color(), (Rgba{1, 0, 0, 1}));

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

TEST_F(ControlsTest, BarsRunIntoTheNextRound) {
  const auto bar = logic->Make<GameTweenProgressBar>("Bar");
  const auto light = bar->gameObject->Find("Handle Slide Area/Handle/Effect");
  const auto flash = bar->gameObject->Find("Background/Effect");
  bar->Value(0.25f);
  bar->TweenValue(0.75f);
  EXPECT_TRUE(light->Active());
  Step(4);
  EXPECT_GT(bar->Value(), 0.25f);
  EXPECT_LT(bar->Value(), 0.75f);
  Step(4);
  EXPECT_EQ(bar->Value(), 0.75f);
  EXPECT_FALSE(light->Active());
  EXPECT_FALSE(flash->Active());

  std::vector<float> values;
  bar->OnValueChanged = [&](float value) { values.push_back(value); };
  bar->TweenValue(0.5f);
  Step(8);
  EXPECT_TRUE(flash->Active());
  EXPECT_TRUE(light->Active());
  Step(8);
  EXPECT_FALSE(light->Active());
  EXPECT_EQ(bar->Value(), 0.5f);
  const auto full = std::find(values.begin(), values.end(), 1.f);
  ASSERT_NE(full, values.end());
  EXPECT_TRUE(std::is_sorted(values.begin(), full) && std::is_sorted(full + 1, values.end()));

  bar->TweenValue(1);
  bar->Value(0.125f);
  Step(8);
  EXPECT_EQ(bar->Value(), 0.125f) << "what is set stays";
}

}  // namespace
}  // namespace velmora::Game::UI
