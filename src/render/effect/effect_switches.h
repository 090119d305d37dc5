#pragma once

#include <string>
#include <vector>

#include "host/draw/renderers.h"
#include "host/tree/node.h"

// Small components that show, hide or start what belongs to an effect.
namespace velmora {

/// What is below it is only there while a camera sees this object.
class EffectAutoVisible : public host::Component {
 public:
  std::vector<Ref<host::Node>> objs;

  void Created() override { WatchView(); }
  void Start() override;
  void Seen() override { Show(true); }
  void Unseen() override { Show(false); }
  static void Describe();

 private:
  void Collect(const host::Node& node);
  void Show(bool visible);
};

/// Particles start turned as the target is.
class ParStartRotation : public host::Component {
 public:
  Ref<host::Node> target;
  Ref<host::ParticleSystem> par;

  void SwitchedOn() override;
  static void Describe();
};

/// Sets the speeds of the animations beside it.
class AnimationSpdSetter : public host::Component {
 public:
  struct SpdSetter {
    std::string animationName;
    float speed = 1;
  };
  std::vector<SpdSetter> Ary;
  void Set();

  void Start() override { Set(); }
  static void Describe();
};

/// Holds objects back for a while whenever it is switched on.
class DelayActiveChild : public host::Component {
 public:
  float delayTime = 1;
  std::vector<Ref<host::Node>> objAry;
  std::vector<Ref<host::TrailRenderer>> traills;  // begin anew with them

  void SwitchedOn() override;
  void SwitchedOff() override;
  static void Describe();

 private:
  void ShowAll();
};

/// Plays the animation beside it once, some real time after it was switched on.
class DelayAnim : public host::Component {
 public:
  float delayTime = 5;

  void SwitchedOn() override;
  void SwitchedOff() override { StopAll(); }
  static void Describe();

 private:
  Routine PlayLater();
};

/// Fades the crystal ball of the login scene. It is on while it does.
class LoginShuiingqiuFade : public host::Component {
 public:
  /// The last 0.8 seconds of the interval are without it. In a shorter one it doesn't fade.
  void PlayFade(float interval);

  void Created() override;
  static void Describe();

 private:
  void Update() override;

  Ref<host::Material> material_;
  Rgba color_;
  float step_ = 0;  // a frame; 0: no fade was ordered yet
};

}  // namespace velmora
