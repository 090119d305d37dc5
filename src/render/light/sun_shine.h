#pragma once

#include "host/draw/material.h"
#include "host/tree/node.h"

namespace velmora {

class LightFaceEffect;

/// A glare that stands in front of the main camera, the brighter the more that looks into the sun.
class SunShine : public host::Component {
 public:
  float BloomScale() const { return bloomScale_; }
  void BloomScale(float value) { bloomScale_ = value; }

  void Start() override;
  static void Describe();

 private:
  void Update() override;

  float bloomScale_ = 1;
  Ref<host::Node> sun_, camera_;
  Ref<host::Material> material_;
};

/// A sphere in which the sun dazzles: the glare grows when the target comes in and fades when it leaves.
class SunShineArea : public host::Component {
 public:
  float radius = 1;
  float timeLong = 1;  // seconds, for the growing
  float sunFactor = 1;
  Ref<host::Node> target;

  /// Sees who comes and goes.
  void Check();
  bool InArea() const;
  Routine FadeOut();

  void Start() override;
  static void Describe();

 private:
  void Update() override;

  float timeLeft_ = -1;  // until the glare is complete
  bool isInArea_ = false;
  float fadeLeft_ = 1, currentSunFactor_ = 0;
  Ref<LightFaceEffect> lighting_;
  Ref<SunShine> sunShine_;
};

}  // namespace velmora
