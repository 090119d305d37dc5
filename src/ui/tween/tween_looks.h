#pragma once

#include "host/draw/renderers.h"
#include "host/media/sound.h"
#include "host/ui/canvas.h"
#include "host/ui/controls.h"
#include "host/ui/layout.h"
#include "host/ui/text.h"
#include "ui/tween/value_tweener.h"

// Tweeners of colours, sizes, bars, texts and sounds. One whose component is missing shows nothing.
namespace velmora {

/// Of the object's canvas group, else of its graphic.
class TweenAlpha : public ValueTweener<TweenAlpha, float> {
 public:
  TweenAlpha() { from = to = 1; }
  float value() const;
  void value(float alpha);
  /// Applies only every `UpdateFrame`th sample, and the last one.
  void OnUpdate(float factor, bool isFinished) override;
  static void Describe();

 private:
  const Ref<host::CanvasGroup>& Group() const;

  mutable bool hasSoughtGroup_ = false;
  mutable Ref<host::CanvasGroup> group_;
  Found<host::Graphic> graphic_;
};

/// Of graphic, renderer and light, as far as the object has them.
class TweenColor : public ValueTweener<TweenColor, Rgba> {
 public:
  TweenColor() { from = to = Rgba{1, 1, 1, 1}; }
  Rgba value() const;
  void value(Rgba colour);
  void OnUpdate(float factor, bool isFinished) override;
  static void Describe();

 private:
  Found<host::Graphic> graphic_;
  Found<host::Renderer> renderer_;
  Found<host::Light> light_;
};

class TweenFillAmount : public ValueTweener<TweenFillAmount, float> {
 public:
  TweenFillAmount() { to = 1; }
  float value() const;
  void value(float part);
  static void Describe();

 private:
  Found<host::Image> image_;
};

/// Sizes in whole units: `Axis` 0 is the width.
template <class T, int Axis>
class TweenSize : public ValueTweener<T, int> {
 public:
  TweenSize() { this->from = this->to = 100; }
  int value() const;
  void value(int units);
  void OnUpdate(float factor, bool isFinished) override;

 private:
  Found<host::UIRect> rect_;
};
class TweenWidth : public TweenSize<TweenWidth, 0> {
 public:
  static void Describe();
};
class TweenHeight : public TweenSize<TweenHeight, 1> {
 public:
  static void Describe();
};

/// What a layout element asks for.
template <class T, int Axis, bool Smallest>
class TweenLayout : public ValueTweener<T, int> {
 public:
  TweenLayout() {
    this->from = Smallest ? 0 : 100;
    this->to = 100;
  }
  int value() const;
  void value(int units);
  void OnUpdate(float factor, bool isFinished) override;

 private:
  Found<host::LayoutElement> element_;
};
class TweenLayoutWidth : public TweenLayout<TweenLayoutWidth, 0, false> {
 public:
  static void Describe();
};
class TweenLayoutHeight : public TweenLayout<TweenLayoutHeight, 1, false> {
 public:
  static void Describe();
};
class TweenLayoutMinWidth : public TweenLayout<TweenLayoutMinWidth, 0, true> {
 public:
  static void Describe();
};

/// Along the direction in which the view scrolls, sideways first.
class TweenScrollRect : public ValueTweener<TweenScrollRect, float> {
 public:
  float value() const;
  void value(float place);
  static void Describe();

 private:
  Found<host::ScrollView> view_;
};

/// The slider of the object, or below it.
class TweenProgressBarValue : public ValueTweener<TweenProgressBarValue, float> {
 public:
  TweenProgressBarValue() { from = to = 1; }
  float value() const;
  void value(float part);
  void OnUpdate(float factor, bool isFinished) override;
  static Ref<TweenProgressBarValue> Begin(const Ref<host::Node>& go, float duration, float from, float to,
                                          float startDelay) {
    return UITweener::Begin<TweenProgressBarValue>(go, duration, startDelay, from, to);
  }
  static void Describe();

 private:
  Found<host::Slider> slider_;
};

/// Moves the slider of its object, and keeps the exact value, which that may not show.
template <class T>
class SliderTweener : public UITweener {
 public:
  float from = 0, to = 0;
  float value() const { return mValue; }
  void value(float v) { mValue = v; }
  static Ref<T> Begin(const Ref<host::Slider>& slider, float duration, float delay, float from, float to) {
    return UITweener::Begin<T>(&slider->Self(), duration, delay, from, to);
  }

 protected:
  void Show(float v);

  float mValue = 0;

 private:
  Found<host::Slider> slider_;
};

class TweenSlider : public SliderTweener<TweenSlider> {
 public:
  void OnUpdate(float factor, bool isFinished) override;
  static void Describe();
};

/// A bar of experience: what goes beyond full begins anew at empty.
class TweenExpSlider : public SliderTweener<TweenExpSlider> {
 public:
  bool NeedCarry = false;  // a full bar shows as an empty one
  float targetValue = 0;
  /// Hears each value that shows.
  void setAction(Delegate<void(float)> action) { updateAction_ = std::move(action); }
  /// A target below the present value lies in the next round.
  void BeginTo(float target);
  void sliderValue(float v);
  void OnUpdate(float factor, bool isFinished) override;
  static void Describe();

 private:
  Delegate<void(float)> updateAction_;
};

/// Counts in a text.
class TweenText : public UITweener {
 public:
  float from = 0, to = 0;
  int digits = 0;  // behind the point
  void OnUpdate(float factor, bool isFinished) override;
  static Ref<TweenText> Begin(const Ref<host::Text>& label, float duration, float delay, float from, float to) {
    return UITweener::Begin<TweenText>(&label->Self(), duration, delay, from, to);
  }
  static void Describe();

 private:
  Found<host::Text> text_;
};

class TweenVolume : public ValueTweener<TweenVolume, float> {
 public:
  TweenVolume() { from = to = 1; }
  float value() const;
  void value(float volume);
  static void Describe();

 private:
  Found<host::AudioSource> source_;
};

}  // namespace velmora
