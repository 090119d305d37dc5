#pragma once

#include "host/ui/controls.h"
#include "host/ui/graphic.h"

namespace velmora {

/// Colours each letter or picture from top to bottom.
class Gradient : public host::MeshEffect {
 public:
  // They show when the graphic is drawn anew.
  Rgba8 TopColor() const { return topColor_; }
  void TopColor(Rgba8 value) { topColor_ = value; }
  Rgba8 BottomColor() const { return bottomColor_; }
  void BottomColor(Rgba8 value) { bottomColor_ = value; }

  void ModifyMesh(host::MeshBuilder& mesh) override;
  static void Describe();

 private:
  Rgba8 topColor_{255, 255, 255, 255}, bottomColor_{0, 0, 0, 255};
};

/// Shows nothing, and takes the pointers that hit its rectangle.
class EmptyGraphic : public host::Graphic {
 public:
  static void Describe();

 protected:
  void FillMesh(host::MeshBuilder& mesh) override { mesh.Clear(); }
};

/// Colours a bar by the value of the slider on its object, from the first colour to the last.
class UISliderColors : public host::Component {
 public:
  Ref<host::Image> target;  // the first image below the slider when none is set
  std::vector<Rgba> colors = {{1, 0, 0, 1}, {1, 0.92156863f, 0.015686275f, 1}, {0, 1, 0, 1}};

  void Start() override;
  void OnValueChanged(float value);
  static void Describe();
};

}  // namespace velmora
