#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/delegate.h"
#include "host/ui/graphic.h"
#include "host/ui/pointers.h"
#include "host/ui/rect.h"

namespace velmora::host {

class Sprite;
class Text;

/// Something that is operated by pointers, unless it is not interactable.
class Control : public Component, public PointerReceiver {
 public:
  struct Colours {
    Rgba normal{1, 1, 1, 1}, highlighted{0.96f, 0.96f, 0.96f, 1}, pressed{0.78f, 0.78f, 0.78f, 1};
    Rgba disabled{0.78f, 0.78f, 0.78f, 0.5f};
    bool operator==(const Colours&) const = default;

    static void Describe();
  };

  bool Interactable() const { return interactable_; }
  void Interactable(bool on) { interactable_ = on; }
  // What it shows in its states.
  Colours Palette() const { return palette_; }
  void Palette(const Colours& c) { palette_ = c; }
  Ref<Sprite> PressedSprite() const { return pressedSprite_; }
  void PressedSprite(Ref<Sprite> s) { pressedSprite_ = std::move(s); }

  static void Describe();

 private:
  bool interactable_ = true;
  Colours palette_;
  Ref<Sprite> pressedSprite_;
};

class Button : public Control {
 public:
  Delegate<void()> Clicked;

  void OnPointerClick(PointerEvent& event) override;
  static void Describe();
};

/// Of its toggles one at most is on; a click cannot switch the last one off.
class ToggleGroup : public Component {
 public:
  static void Describe();
};

/// A click flips it.
class Toggle : public Control {
 public:
  bool On() const { return on_; }
  /// Raises `Changed` when it changes. Switches the others of its group off.
  void On(bool v);
  /// As a click does.
  void Flip();
  Ref<ToggleGroup> Group() const { return group_; }
  void Group(Ref<ToggleGroup> g);
  Ref<Graphic> check;  // shown while it is on, by its alpha
  Delegate<void(bool on)> Changed;

  void OnPointerClick(PointerEvent& event) override;
  void SwitchedOn() override;
  static void Describe();

 private:
  std::vector<Ref<Toggle>> Others() const;
  void Show() const;

  bool on_ = false;
  Ref<ToggleGroup> group_;
};

/// A number in a range, shown by how far its parts reach.
class Slider : public Control, public DragReceiver {
 public:
  float Value() const { return value_; }
  /// Held inside the range, also when that moves. Raises `Changed` when it changes.
  void Value(float v);
  float Min() const { return min_; }
  void Min(float v);
  float Max() const { return max_; }
  void Max(float v);
  Ref<UIRect> fill, handle;
  Delegate<void(float value)> Changed;

  void OnPointerDown(PointerEvent& event) override { Follow(event); }
  void OnDrag(PointerEvent& event) override { Follow(event); }
  void SwitchedOn() override { Show(); }
  static void Describe();

 private:
  void Follow(const PointerEvent& event);
  void Show() const;

  float value_ = 0, min_ = 0, max_ = 1;
};

/// A text that the player can change.
class InputField : public Control {
 public:
  const std::string& Content() const { return content_; }
  /// Raises `Changed` when it changes.
  void Content(std::string t);
  bool multiLine = false;
  Ref<Text> label;  // shows the content
  Delegate<void(std::string text)> Changed;
  /// A handler may change the content; those behind it find it so.
  Delegate<void(std::string text)> Ended;

  // From a keyboard or a test. `Type` adds to the end; a line end closes a field of one line.
  void Type(std::string_view text);
  void End();

  void SwitchedOn() override;
  static void Describe();

 private:
  std::string content_;
};

/// Shows a part of its content, which can be dragged. Its node is the window when it has no viewport.
class ScrollView : public Component, public DragReceiver {
 public:
  Ref<UIRect> content, viewport;
  bool horizontal = true, vertical = true;

  /// How far it is scrolled: 0, 0 left and bottom, 1, 1 right and top. Content that fits reads 0, 1.
  Vec2 Place() const;
  void Place(Vec2 normalised);
  /// How much of the content finds no room in the window.
  Vec2 Hidden() const;
  /// The content has moved against the window, or one of them has another size. It comes in the canvas phase, which
  /// also brings the content back into its range, unless it is being dragged.
  Delegate<void(Vec2 place)> Changed;

  void OnBeginDrag(PointerEvent& event) override;
  void OnDrag(PointerEvent& event) override;
  void OnEndDrag(PointerEvent& event) override;
  void SwitchedOn() override;
  void SwitchedOff() override;
  static void Describe();

  /// Its share of the canvas phase.
  void Settle();

 private:
  struct Room {
    Vec2 window, windowSize, content, contentSize;  // lower left corners, seen from the window
    Vec2 Hidden() const { return glm::max(contentSize - windowSize, Vec2(0)); }
    bool operator==(const Room&) const = default;
  };
  const UIRect& Window() const;
  /// None without content in the window.
  std::optional<Room> Look() const;
  void Clamp();

  bool IsDragged() const { return finger_ && finger_->dragging; }

  std::optional<Room> seen_;
  std::shared_ptr<const PointerEvent> finger_;  // the one that drags it: the first of several
  Vec2 grip_;                                   // where that took the content, measured from its place
};

}  // namespace velmora::host
