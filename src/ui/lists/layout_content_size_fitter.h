#pragma once

#include "host/ui/layout.h"

namespace velmora::Game::UI {

/// Makes its rectangle ask the layout for the size that another one asks for.
class LayoutContentSizeFitter : public host::Component, public host::LayoutSource, public host::LayoutDriver {
 public:
  host::Fit HorizontalFit() const { return fit_[0]; }
  void HorizontalFit(host::Fit value) { SetFit(0, value); }
  host::Fit VerticalFit() const { return fit_[1]; }
  void VerticalFit(host::Fit value) { SetFit(1, value); }
  /// The other one; its own when none is set.
  Ref<host::UIRect> RectTransform;

  float minWidth() const override { return min_.x; }
  float minHeight() const override { return min_.y; }
  float preferredWidth() const override { return preferred_.x; }
  float preferredHeight() const override { return preferred_.y; }
  int layoutPriority() const override { return 1; }
  void Measure(int axis) override;
  void Arrange(int axis) override { Measure(axis); }

  void SwitchedOn() override { Mark(); }
  void SwitchedOff() override { Mark(); }
  void RectChanged() override { Mark(); }
  void ParentChanged(bool) override { Mark(); }
  static void Describe();

 private:
  void SetFit(int axis, host::Fit value);
  void Mark() const;

  host::Fit fit_[2] = {host::Fit::Free, host::Fit::Free};
  Vec2 min_{-1, -1}, preferred_{-1, -1};
};

}  // namespace velmora::Game::UI
