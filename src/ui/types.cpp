#include "ui/types.h"

#include "ui/effects/graphic_helpers.h"
#include "ui/frames/flip_books.h"
#include "ui/tween/tween_looks.h"
#include "ui/tween/tween_places.h"

namespace velmora {

void DescribeLayoutComponents() {
  Gradient::Describe();
  EmptyGraphic::Describe();
  UISliderColors::Describe();
  Game::UI::AnimatedImage::Describe();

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

}  // namespace velmora
