#pragma once

#include "host/draw/material.h"
#include "host/tree/node.h"

namespace velmora {

class LightFaceEffect;

/// A glare that stands in front of the main camera, the brighter the more that looks into the sun.
class SunShine : public host::Component {
 public:
  float BloomScale() const { return bloomScale; }
  void BloomScale(float value) { bloomScale = value; }

  void Start() override;
  static void Describe();

 private:
  void Update() override;

  float bloomScale = 1;
  Ref<host::Node> _sun, _camera;
  Ref<host::Material> _material;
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

  float curTime = -1;  // until the glare is complete
  bool IsInArea = false;
  float fadeoutTime = 1, curSunFactor = 0;
  Ref<LightFaceEffect> _lighting;
  Ref<SunShine> _sunShine;
};

}  // namespace velmora
