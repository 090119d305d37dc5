/*
 * Draws four flat bands around a hole and a textured quad in it. Each frame the hole is compared
 * with `arrow`, and only a move or a new size has the graphic rebuilt. Changing the shape of the
 * hole swaps the texture and leaves the vertices alone.
 */
#include "ui_content/guide_hight_light_mask.h"

#include "base/describe.h"
#include "host/assets/bundle.h"
#include "host/draw/pixels.h"
#include "host/draw/texture.h"

namespace velmora {

void GuideHightLightMask::RayCastTarget(bool value) {
  raycastTarget_ = value;
  Catches(value);
}

void GuideHightLightMask::SetTexture(int maskType) {
  if (maskType != 0 && maskType != 1) return;
  texture = host::BuiltIn(maskType == 0 ? "Guide-Mask-Circle" : "Guide-Mask-Rectangle").As<host::Texture>();
  MarkMaterial();
}

void GuideHightLightMask::DoUpdate() {
  if (!arrow || (arrow->At() == center && arrow->SizeDelta() == size)) return;
  center = arrow->At();
  size = arrow->SizeDelta();
  MarkAll();
}

void GuideHightLightMask::FillMesh(host::MeshBuilder& mesh) {
  const Rect area = Area().Area();
  const Vec2 low(area.x, area.y), high = low + Vec2(area.width, area.height);
  // A centre of (10, 0) and a size of 100 by 100 give a hole from (-40, -50) to (60, 50).
  const Vec2 holeLow = center - size * 0.5f, holeHigh = center + size * 0.5f;
  const auto quad = [&](const Vec2(&corners)[4], const Vec2(&texels)[4]) {
    host::UIVertex vertices[4];
    for (int i = 0; i < 4; ++i) {
      vertices[i].position = Vec3(corners[i], 0);
      vertices[i].colour = host::ToRgba8(Colour());
      vertices[i].uv[0] = texels[i];
    }
    mesh.Quad(vertices);
  };
  const auto band = [&](Vec2 from, Vec2 to) {
    constexpr Vec2 edge(0.05f);
    quad({from, {from.x, to.y}, to, {to.x, from.y}}, {edge, edge, edge, edge});
  };
  // The left and right bands take the full height, the upper and lower ones just the width of the
  // hole. So none overlap, which would show as darker patches in a translucent colour.
  band(low, {holeLow.x, high.y});
  band({holeLow.x, holeHigh.y}, {holeHigh.x, high.y});
  band({holeHigh.x, low.y}, high);
  band({holeLow.x, low.y}, {holeHigh.x, holeLow.y});
  quad({holeLow, {holeHigh.x, holeLow.y}, holeHigh, {holeLow.x, holeHigh.y}}, {{0, 0}, {1, 0}, {1, 1}, {0, 1}});
}

void GuideHightLightMask::Describe() {
  velmora::Describe<GuideHightLightMask>("GuideHightLightMask")
      .Base<host::Graphic>()
      .Field("texture", &GuideHightLightMask::texture)
      .Field("arrow", &GuideHightLightMask::arrow)
      .Field("center", &GuideHightLightMask::center)
      .Field("size", &GuideHightLightMask::size);
}

}  // namespace velmora
