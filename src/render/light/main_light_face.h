#pragma once

#include "host/draw/material.h"
#include "host/draw/mesh.h"
#include "host/tree/node.h"

namespace velmora {

/// Two quads for the light-face picture: a mask, and at night a probe.
class MainLightFace : public host::Component {
 public:
  // Made on first use; none without their shader.
  Ref<host::Material> ProbeLightFaceMat();
  Ref<host::Material> MaskLightFaceMat();
  static Ref<host::Mesh> MainLightFaceMesh();

  Vec2 ProbeSize() const { return probeSize_; }
  /// How dark it is around the probe and how light inside, each in 0..1.
  void ProbeSize(Vec2 value);
  void IsNight(bool value);

  void SwitchedOn() override;
  static void Describe();

 private:
  Ref<host::Node> ShowQuad(Ref<host::Node> quad, const char* name, Ref<host::Material> material);

  bool isNight_ = false;
  Vec2 probeSize_{0, 1};
  Ref<host::Node> probe_, mask_;
  Ref<host::Material> probeMaterial_, maskMaterial_;
};

/// Marks a group of lights as one of the night.
class LightFaceGroup : public host::Component {
 public:
  bool night = true;
  static void Describe();
};

}  // namespace velmora
