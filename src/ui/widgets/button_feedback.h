#pragma once

#include "host/ui/controls.h"
#include "ui/tween/tween_places.h"

// What controls do under a finger, set in their layouts.
namespace velmora::Game::UI {

/// Moves an object by a `Tween` while a pointer is over the control or presses it, and back to its rest afterwards.
template <class Tween>
class ButtonMotion : public host::Component, public host::PointerReceiver {
 public:
  Ref<host::Node> tweenTarget;  // the control itself when none is set
  Vec3 hover, pressed;
  float duration = 0.2f;

  void OnPointerEnter(host::PointerEvent&) override { Move(hover); }
  void OnPointerDown(host::PointerEvent&) override { Move(pressed); }
  void OnPointerUp(host::PointerEvent&) override { Return(); }
  void OnPointerExit(host::PointerEvent&) override { Return(); }

  void Start() override;
  /// Puts the object back at once.
  void SwitchedOff() override;

 protected:
  virtual bool MayMove() const { return true; }
  virtual Vec3 RestOf(const host::Node& target) const = 0;
  /// Where `by` leads from the rest.
  virtual Vec3 Goal(Vec3 rest, Vec3 by) const { return rest + by; }

 private:
  void Move(Vec3 by);
  void Return();
  void Play(Vec3 goal);
  /// None when the object has never moved.
  Ref<Tween> Present() const { return hasStarted_ && tweenTarget ? tweenTarget->template Get<Tween>() : nullptr; }

  Vec3 rest_;
  bool hasStarted_ = false;
};

/// To sizes of their own, whatever the rest. Not while the button on the control is disabled or its image gray.
class UIButtonScale : public ButtonMotion<TweenScale> {
 public:
  UIButtonScale();
  Vec3 normal{1, 1, 1};  // for those who ask

  static void Describe();

 protected:
  bool MayMove() const override;
  Vec3 RestOf(const host::Node& target) const override;
  Vec3 Goal(Vec3, Vec3 by) const override { return by; }
};

class UIButtonOffset : public ButtonMotion<TweenPosition> {
 public:
  UIButtonOffset() { pressed = {2, -2, 0}; }
  static void Describe();

 protected:
  Vec3 RestOf(const host::Node& target) const override;
};

/// By angles in degrees.
class UIButtonRotation : public ButtonMotion<TweenRotation> {
 public:
  static void Describe();

 protected:
  Vec3 RestOf(const host::Node& target) const override { return target.LocalAngles(); }
  Vec3 Goal(Vec3 rest, Vec3 by) const override { return EulerAngles(Euler(rest) * Euler(by)); }
};

/// A click shows or hides another object.
class UIButtonActivate : public host::Component, public host::PointerReceiver {
 public:
  Ref<host::Node> target;
  bool state = true;

  void OnPointerClick(host::PointerEvent&) override;
  static void Describe();
};

}  // namespace velmora::Game::UI
