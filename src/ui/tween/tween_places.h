#pragma once

#include "host/ui/rect.h"
#include "ui/tween/value_tweener.h"

// Tweeners that move, turn and scale their objects.
namespace velmora {

/// Moves the anchored position of a UI object, of others the local one.
template <class T>
class PlaceTweener : public ValueTweener<T, Vec3> {
 public:
  bool worldSpace = false;
  Vec3 value() const;
  void value(Vec3 place);

 private:
  Found<host::UIRect> rect_;
};

/// Straight on.
class TweenPosition : public PlaceTweener<TweenPosition> {
 public:
  static void Describe();
};

class TweenPosition3D : public ValueTweener<TweenPosition3D, Vec3> {
 public:
  Vec3 value() const { return Self().LocalPosition(); }
  void value(Vec3 place) { Self().LocalPosition(place); }
  static void Describe();
};

class TweenScale : public ValueTweener<TweenScale, Vec3> {
 public:
  TweenScale() { from = to = Vec3(1); }
  Vec3 value() const { return Self().Scale(); }
  void value(Vec3 scale) { Self().Scale(scale); }
  static void Describe();
};

/// By local angles, in degrees; it doesn't swing beyond its ends.
class TweenRotation : public ValueTweener<TweenRotation, Vec3> {
 public:
  Vec3 value() const { return Self().LocalAngles(); }
  void value(Vec3 degrees) { Self().LocalAngles(degrees); }
  void OnUpdate(float factor, bool isFinished) override;
  // The short way round.
  static Ref<TweenRotation> Begin(const Ref<host::Node>& go, float duration, Vec3 degrees);
  static Ref<TweenRotation> Begin(const Ref<host::Node>& go, float duration, Quat rot) {
    return Begin(go, duration, EulerAngles(rot));
  }
  static void Describe();
};

/// Position, rotation and scale from one scene object to another; without `from` from where it is.
class TweenTransform : public UITweener {
 public:
  Ref<host::Node> from, to;
  bool parentWhenFinished = false;  // `to` carries it from then on

  void OnUpdate(float factor, bool isFinished) override;
  static Ref<TweenTransform> Begin(const Ref<host::Node>& go, float duration, Ref<host::Node> to) {
    return Begin(go, duration, {}, std::move(to));
  }
  static Ref<TweenTransform> Begin(const Ref<host::Node>& go, float duration, Ref<host::Node> from, Ref<host::Node> to);
  static void Describe();

 private:
  bool remembered_ = false;
  Vec3 place_, scale_;
  Quat rotation_;
};

/// Along a curve that bends towards `mid`. In the quadrants 2 and 3 it runs to the other side.
class TweenCurve : public PlaceTweener<TweenCurve> {
 public:
  Vec3 mid;

  void Started() override;
  void OnUpdate(float factor, bool isFinished) override;
  static void Describe();

 private:
  Vec3 realMid_, realTo_;
};

/// A number that pops out to a place by chance, hangs there and floats away.
class TweenHp : public PlaceTweener<TweenHp> {
 public:
  float deltaY = 100;  // how far it floats
  bool useRandomTo = true;
  Vec3 randomToMin, randomToMax;                // for the first quadrant; the others mirror them
  float lerpAmount = 0.6f, pauseAmount = 0.3f;  // the parts of its time

  void Started() override;
  void OnUpdate(float factor, bool isFinished) override;
  static Ref<TweenPosition> Begin(const Ref<host::Node>& go, float duration, Vec3 pos) {
    return TweenPosition::Begin(go, duration, pos);
  }
  static void Describe();

 private:
  Vec3 endPos_, randomTo_, lastValue_;
};

}  // namespace velmora
