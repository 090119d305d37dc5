#include "ui/types.h"

#include "base/describe.h"
#include "ui/effects/graphic_helpers.h"
#include "ui/frames/flip_books.h"
#include "ui/frames/lazy_load_reference.h"
#include "ui/frames/lazy_load_text.h"
#include "ui/frames/lazy_res_loader.h"
#include "ui/frames/ui_logic_base.h"
#include "ui/lists/game_scroll_view.h"
#include "ui/lists/game_tile_item.h"
#include "ui/lists/game_tile_loop.h"
#include "ui/lists/layout_content_size_fitter.h"
#include "ui/tween/tween_looks.h"
#include "ui/tween/tween_places.h"
#include "ui/widgets/button_feedback.h"
#include "ui/widgets/drag_event_trigger_listener.h"
#include "ui/widgets/game_progress_bar.h"
#include "ui/widgets/visibility_widgets.h"
#include "ui_content/graphics/advanced_text.h"

namespace velmora {

using namespace Game::UI;

namespace {

void DescribeTweeners() {
  UITweener::Describe();
  TweenAlpha::Describe();
  TweenColor::Describe();
  TweenCurve::Describe();
  TweenFillAmount::Describe();
  TweenHeight::Describe();
  TweenHp::Describe();
  TweenLayoutHeight::Describe();
  TweenLayoutMinWidth::Describe();
  TweenLayoutWidth::Describe();
  TweenPosition::Describe();
  TweenPosition3D::Describe();
  TweenProgressBarValue::Describe();
  TweenRotation::Describe();
  TweenScale::Describe();
  TweenScrollRect::Describe();
  TweenSlider::Describe();
  TweenExpSlider::Describe();
  TweenText::Describe();
  TweenTransform::Describe();
  TweenVolume::Describe();
  TweenWidth::Describe();
}

void DescribeLayoutComponents() {
  Gradient::Describe();
  EmptyGraphic::Describe();
  UISliderColors::Describe();
  ImageFont::Describe();
  AdvancedText::Describe();
  EventTriggerListener::Describe();
  DragEventTriggerListener::Describe();
  UIButtonScale::Describe();
  UIButtonOffset::Describe();
  UIButtonRotation::Describe();
  UIButtonActivate::Describe();
  LazyLoadImage::Describe();
  LazyLoadText::Describe();
  AnimatedImage::Describe();
  SequenceImage::Describe();
  LazyResLoader::Describe();
  LazyLoadReference::Describe();
  LayoutContentSizeFitter::Describe();
}

/// What scripts make by name, and derive from.
void DescribeWidgets() {
  Describe<UILogicBase>("Game.UI.UILogicBase");
  Describe<GameUIComponent>("Game.UI.GameUIComponent")
      .Property<bool>("Visible", &GameUIComponent::Visible, &GameUIComponent::Visible)
      .Property<float>("X", &GameUIComponent::X, &GameUIComponent::X)
      .Property<float>("Y", &GameUIComponent::Y, &GameUIComponent::Y);
  Describe<GameTextComponent>("Game.UI.GameTextComponent")
      .Base<GameUIComponent>()
      .Property<std::string>("Text", &GameTextComponent::Text, &GameTextComponent::Text);
  Describe<GameButton>("Game.UI.GameButton")
      .Base<GameTextComponent>()
      .Property<bool>("Enable", &GameButton::Enable, &GameButton::Enable);
  Describe<GameIndicateButton>("Game.UI.GameIndicateButton").Base<GameButton>();
  Describe<GameCheckBox>("Game.UI.GameCheckBox")
      .Base<GameTextComponent>()
      .Property<bool>("Checked", &GameCheckBox::Checked, &GameCheckBox::Checked);
  Describe<GameIndicateCheckBox>("Game.UI.GameIndicateCheckBox").Base<GameCheckBox>();
  Describe<GameSpecialCheckBox>("Game.UI.GameSpecialCheckBox").Base<GameIndicateCheckBox>();
  Describe<GameToggleButton>("Game.UI.GameToggleButton").Base<GameCheckBox>();
  Describe<GameLabel>("Game.UI.GameLabel").Base<GameTextComponent>();
  Describe<GameColorLabel>("Game.UI.GameColorLabel").Base<GameLabel>();
  Describe<GameInputField>("Game.UI.GameInputField").Base<GameTextComponent>();
  Describe<GameRichText>("Game.UI.GameRichText").Base<GameTextComponent>();
  Describe<GameTexture>("Game.UI.GameTexture").Base<GameUIComponent>();
  Describe<GameImage>("Game.UI.GameImage").Base<GameUIComponent>();
  Describe<GameSequenceImage>("Game.UI.GameSequenceImage").Base<GameImage>();
  Describe<GameEmptyGraphic>("Game.UI.GameEmptyGraphic").Base<GameUIComponent>();
  Describe<GamePolygon>("Game.UI.GamePolygon").Base<GameUIComponent>();
  Describe<GameProgressBar>("Game.UI.GameProgressBar")
      .Base<GameUIComponent>()
      .Property<float>("Value", &GameProgressBar::Value, &GameProgressBar::Value);
  Describe<GameTweenProgressBar>("Game.UI.GameTweenProgressBar").Base<GameProgressBar>();
  Describe<GameUIComponentMoveVisible>("Game.UI.GameUIComponentMoveVisible").Base<GameUIComponent>();
  Describe<GameImageMoveVisible>("Game.UI.GameImageMoveVisible").Base<GameImage>();
  Describe<GameCheckBoxMoveVisible>("Game.UI.GameCheckBoxMoveVisible").Base<GameCheckBox>();
  Describe<GameUIWithBlackBack>("Game.UI.GameUIWithBlackBack").Base<GameUIComponent>();
  Describe<GameUIContainer>("Game.UI.GameUIContainer").Base<GameUIComponent>();
  Describe<GameTile>("Game.UI.GameTile").Base<GameUIContainer>();
  Describe<GameTilePerUpdate>("Game.UI.GameTilePerUpdate").Base<GameTile>();
  Describe<GameTileLoop>("Game.UI.GameTileLoop").Base<GameTile>();
  Describe<GameTileItem>("Game.UI.GameTileItem").Base<GameTextComponent>();
  Describe<GameScrollView>("Game.UI.GameScrollView").Base<GameUIComponent>();
}

}  // namespace

void DescribeUi() {
  DescribeTweeners();
  DescribeLayoutComponents();
  DescribeWidgets();
}

}  // namespace velmora
