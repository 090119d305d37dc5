#pragma once

#include "host/ui/graphic.h"

namespace velmora {

/// For the guides of the scripts.
struct GuideMaskType {
  static constexpr int None = 0;
  static constexpr int Circle = 1;
  static constexpr int Rectangle = 2;
};

/// Darkens its rectangle but for a hole, which the guide of the scripts lays over what the player shall touch next.
class GuideHightLightMask : public host::Graphic {
 public:
  /// On: takes all pointers, those in the hole too. Off: lets them all pass.
  bool RayCastTarget() const { return raycastTarget_; }
  void RayCastTarget(bool value);
  /// 0: a round hole, 1: a square one. This is no `GuideMaskType`; other values change nothing.
  void SetTexture(int maskType);

  /// Lays the hole over `arrow`, which hangs in the middle of the same parent. Happens in every frame.
  void DoUpdate();

  Ref<host::Texture> mainTexture() const override { return texture; }
  static void Describe();

  Ref<host::Texture> texture;  // fills the hole; all around has the colour of its lower left corner
  Ref<host::UIRect> arrow;     // none: the hole stays as it is
  Vec2 center, size{100, 100};

 protected:
  void FillMesh(host::MeshBuilder& mesh) override;

 private:
  void Update() override { DoUpdate(); }

  bool raycastTarget_ = false;
};

}  // namespace velmora
