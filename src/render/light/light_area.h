#pragma once

#include <vector>

#include "host/draw/renderers.h"
#include "host/tree/node.h"

namespace velmora {

class LightAreaObject;

/// A sphere, or a box over x and z, that tints the objects in it.
class LightArea : public host::Component {
 public:
  Vec3 Position() const { return Self().Position(); }
  bool IsInArea(Vec3 position) const;
  /// Takes the object in when it stands inside and belongs to no other area.
  void IsInArea(LightAreaObject& object);

  Rgba mLightColor{1, 1, 1, 1};
  bool mIsCube = false;  // as large as the object is scaled
  float mRadius = 10;

  static void Describe();
};

/// An object that takes on the colour of the area it stands in. Others that share its materials change with it.
class LightAreaObject : public host::Component {
 public:
  const Ref<velmora::LightArea>& LightArea() const { return area_; }
  void LightArea(Ref<velmora::LightArea> area);
  void SetAreaLight();
  void ResetColor();

  void Start() override;
  static void Describe();

 private:
  void Leave();
  void SetColor(Rgba color);

  Rgba lightColor_;  // without an area
  std::vector<Ref<host::Renderer>> renderers_;
  Ref<velmora::LightArea> area_;
};

}  // namespace velmora
