#pragma once

#include <memory>

#include "host/ui/controls.h"
#include "ui/widgets/game_ui_component.h"

namespace velmora::Game::UI {

/// A scroll view. It can ask for more data when the player drags the list past its end, and hide arrows at the ends.
class GameScrollView : public GameUIComponent {
 public:
  void OnInit() override;

  bool Enable() const { return scrollView_ && scrollView_->Enabled(); }
  void Enable(bool value);
  // How far it is scrolled: 0 left and bottom, 1 right and top.
  float VerticalValue() const { return scrollView_ ? scrollView_->Place().y : 0; }
  void VerticalValue(float value);
  float HorizontalValue() const { return scrollView_ ? scrollView_->Place().x : 0; }
  void HorizontalValue(float value);
  // In the next frame, when new content has found its place.
  void ScrollTo(float x, float y);
  void ScrllToTop() { ScrollTo(0, 0); }
  void ScrollToBottom() { ScrollTo(1, 1); }
  void DelayScrollTo();
  void ScrollViewValueChange(const Delegate<void(Vec2 place)>& listener);
  /// The content is at least as high as the view.
  bool IsVerticalFullScreen();

  // More data, when the player pulls on at an end of the list: at the lower one, at the upper one, or at the right one
  // of a list that scrolls sideways. `action` is called once in a drag.
  void RequestDataAction(const Delegate<void()>& action) { Request(bottom_, action); }
  void RequestDataActionOpposite(const Delegate<void()>& action) { Request(top_, action); }
  void RequestHorizontalDataAction(const Delegate<void()>& action) { Request(side_, action); }
  // For each of the three: the place, from 0 to 1, where its end begins, and how many units the player has to pull the
  // content from there.
  void VerNext(float place) { bottom_.near = place; }
  void Distance(float units) { bottom_.distance = units; }
  void VerNextOpposite(float place) { top_.near = place; }
  void Distance_Opposite(float units) { top_.distance = units; }
  void VerHorinzonNext(float place) { side_.near = place; }
  void DistanceHorizontal(float units) { side_.distance = units; }

  /// Hides the arrows where there is nothing more to see; `isOverthrow`: for lists that are upside down.
  void AddVerticalAutoHide(std::shared_ptr<GameUIComponent> up, std::shared_ptr<GameUIComponent> bottom,
                           bool isOverthrow);
  bool IsOpenAutoHide = false;

 private:
  struct Paging {
    int axis;
    bool below;  // the end lies below the place `near`; else above it
    float near;
    float distance = 40;
    Delegate<void()> action;
    std::optional<float> from;  // where the content was when it came near
    bool sent = false;          // in this drag
  };
  void Request(Paging& paging, const Delegate<void()>& action);
  void OnDrag(Ref<host::Node> go, host::PointerEvent& eventData);
  void OnDragEnd(Ref<host::Node> go, host::PointerEvent& eventData);
  void HideArrows(Vec2 place);

  Ref<host::ScrollView> scrollView_;
  Paging bottom_{1, true, 0.05f}, top_{1, false, 0.95f}, side_{0, false, 0.05f};
  std::shared_ptr<GameUIComponent> upArrow_, bottomArrow_;
  bool isUpsideDown_ = false;
  Vec2 wantedPlace_;
};

}  // namespace velmora::Game::UI
