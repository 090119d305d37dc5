#pragma once

#include <set>

#include "host/device/device.h"
#include "host/ui/rect.h"

// The game is played in landscape, so a cut-out of the display ("notch") lies at its left or its right edge: at the
// left while it is turned to `LandscapeLeft`. These components of the layouts keep the screens clear of it.
namespace velmora {

/// Something at an edge of the screen that moves inwards while the notch is on its side.
class NotchElement : public host::Component {
 public:
  void NeedRefresh(bool value) { _needRefresh = value; }
  void Created() override;
  static void Describe();

 protected:
  /// From where it was when it was created; back there while the notch is on the other side.
  void Place(bool notchRight, Vec2 offset);

  Ref<host::UIRect> _root;  // what moves; its own rectangle when the layout names none
  bool _needRefresh = false;

 private:
  bool isLeft_ = false;  // it stands at the left edge
  Vec2 originalPos_;
};

/// Moves as far as the player's setting says.
class NotchScreenOffset : public NotchElement {
 public:
  /// x is the setting, in units of the layouts. Asked once, until `Refresh`.
  static Vec2 GetCurrentOffset();
  /// The setting has changed.
  static void Refresh();
  /// For tests on devices without a notch: a landscape here counts beside the screen's own; the right one wins.
  static inline host::Turned testScreenOrientation = host::Turned::Portrait;

  using NotchElement::NeedRefresh;
  bool NeedRefresh() const;

  void Created() override;
  void Removed() override { visible_.erase(this); }
  static void Describe();

 private:
  void Update() override;

  static inline std::set<NotchScreenOffset*> visible_;
  static inline bool needsOffset_ = true;
  static inline Vec2 offset_;

  // At the last placing.
  Vec2 lastOffset_{-1, 0};
  host::Turned lastOrientation_ = host::Turned::Unknown, lastTestOrientation_ = host::Turned::Portrait;
};

/// Moves as far as the table of notches says for the device's model, on devices that have a notch.
class NotchScreenFit : public NotchElement {
 public:
  /// The platform's notch height when row `tableID` doesn't know the device.
  static Vec2 GetNotchOffset(int tableID);
  static void Refresh();

  using NotchElement::NeedRefresh;
  bool NeedRefresh() const;

  void Created() override;
  void Removed() override { visible_.erase(this); }
  static void Describe();

 private:
  void Update() override;

  static inline std::set<NotchScreenFit*> visible_;

  int tableID_ = -1;
  host::Turned lastOrientation_ = host::Turned::Unknown;  // of the device, at the last placing
};

/// Takes the player's setting off a box that fills the screen, on the side of the notch.
class FullScreenUIOffset : public host::Component {
 public:
  void RefreshBoxRootOffset();
  /// A preview for the layout editor, with the notch on the side `bLeft`.
  void RefreshBoxRootOffsetInEditor() { Inset(bLeft, 64); }

  Ref<host::UIRect> boxRoot;  // its own rectangle when the layout names none
  bool bLeft = false;

  void Created() override;
  void Start() override { RefreshBoxRootOffset(); }
  static void Describe();

 private:
  void Update() override;
  void Inset(bool left, float width);

  host::Turned currentOrientation_ = host::Turned::Unknown;  // at the last change
};

}  // namespace velmora
