#pragma once

#include <vector>

#include "host/draw/renderers.h"
#include "host/tree/node.h"

namespace velmora {

/// Fades all that is drawn at and below its object. It is on only while it does; what has faded away isn't drawn.
class AlphaFade : public host::Component {
 public:
  /// As the materials have it.
  float GetCurAlpha() const;

  void Created() override;

 protected:
  bool Arrived(float delta) const;
  void Show(float alpha);
  void EnableRenders(bool on);
  void Finish();

  float mTargetAlpha = 1, mCurAlpha = 1;

 private:
  std::vector<Ref<host::Renderer>> renderers_;
};

/// The nearer the goal, the slower.
class AlphaControl : public AlphaFade {
 public:
  float FadeSpeed = 1;  // what part of the way it goes in a second
  void TargetAlpha(float value);

  static void Describe();

 private:
  void Update() override;
};

/// In a straight line, in a fixed time.
class AlphaControlByTime : public AlphaFade {
 public:
  float FadeTime() const { return fadeTime_; }
  /// 0 or less: one second.
  void FadeTime(float value) { fadeTime_ = value > 0 ? value : 1; }
  void TargetAlpha(float value);

  static void Describe();

 private:
  void Update() override;

  float fadeTime_ = 1, elapsedTime_ = 0, beginAlpha_ = 1;
};

}  // namespace velmora
