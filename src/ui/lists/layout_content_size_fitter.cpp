#include "ui/lists/layout_content_size_fitter.h"

#include "base/describe.h"

namespace velmora::Game::UI {

void LayoutContentSizeFitter::SetFit(int axis, host::Fit value) {
  if (fit_[axis] == value) return;
  fit_[axis] = value;
  Mark();
}

void LayoutContentSizeFitter::Mark() const {
  host::MarkLayout(host::UIRect::Of(Self()));
}

void LayoutContentSizeFitter::Measure(int axis) {
  min_[axis] = preferred_[axis] = -1;  // it may ask its own rectangle: then it has no opinion itself
  if (fit_[axis] == host::Fit::Free) return;
  const host::UIRect& source = RectTransform ? *RectTransform : host::UIRect::Of(Self());
  const float smallest = host::MinSize(source, axis);
  preferred_[axis] = fit_[axis] == host::Fit::Min ? smallest : host::PreferredSize(source, axis);
  min_[axis] = smallest;
}

void LayoutContentSizeFitter::Describe() {
  velmora::Describe<LayoutContentSizeFitter>("Game.UI.LayoutContentSizeFitter")
      .Base<host::Component>()
      .Property<host::Fit>("HorizontalFit", &LayoutContentSizeFitter::HorizontalFit,
                           &LayoutContentSizeFitter::HorizontalFit)
      .Property<host::Fit>("VerticalFit", &LayoutContentSizeFitter::VerticalFit, &LayoutContentSizeFitter::VerticalFit)
      .Field("RectTransform", &LayoutContentSizeFitter::RectTransform);
}

}  // namespace velmora::Game::UI
