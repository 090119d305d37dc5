#pragma once

#include <memory>
#include <vector>

#include "host/draw/renderers.h"
#include "host/math.h"
#include "host/tree/component.h"

namespace velmora {

class IEntity;

/// Makes an effect of the scene fit in among the graphics of a frame: its size follows the screen's shape, its
/// renderers take the order of their widget, and masks cut them. What changes here shows with the next frame. Off, the
/// effect is again what it was.
class UIEffectScale : public host::Component {
 public:
  /// Of all its renderers; below 0 they keep their own.
  int BaseSortingOrder() const { return baseSortingOrder_; }
  void BaseSortingOrder(int value);
  /// Their own orders count on top of that.
  bool mAddSoringOrder = false;

  /// Reads smaller than it was set on screens that are narrower than the layouts.
  float Scale() const { return size_; }
  void Scale(float value);

  bool Maskable() const { return maskable_; }
  void Maskable(bool value);

  /// Everything is done anew in the next frame.
  bool Dirty() const { return isDirty_; }
  void Dirty(bool value) { isDirty_ = value; }
  /// Everything is done anew now.
  void ForceUpdate();

  /// The effect. A scale of 0 hides it until it fits in: then it becomes 1.
  Ref<IEntity> actor;

  void SwitchedOn() override;
  void SwitchedOff() override;
  static void Describe();

 private:
  /// One thing that is scaled, with what it was like before.
  struct ScaleInfo {
    Ref<host::Renderer> renderer;
    Ref<host::ParticleSystem> ps;  // none: the renderer's object is scaled
    float startSize = 1;
    Vec3 scale{1, 1, 1};
    int order = 0;
    // While it is masked: its own materials, and the copies that it shows.
    std::vector<Ref<host::Material>> materials;
    std::vector<std::shared_ptr<host::Material>> masked;
  };

  void Update() override;
  void Collect();
  static void Resize(const ScaleInfo& part, float size);
  static void Mask(ScaleInfo& part, int depth);

  std::vector<ScaleInfo> parts_;
  bool isCollected_ = false;
  int baseSortingOrder_ = -1;
  float size_ = 1;
  bool maskable_ = false, isDirty_ = true;
};

}  // namespace velmora
