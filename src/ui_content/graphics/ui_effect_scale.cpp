/*
 * Fits the renderers below an effect to size, mask and order, and puts them back when switched
 * off. The setters only raise `isDirty_`; `Update` then runs `ForceUpdate`, which fills `parts_`
 * the first time and applies all three settings to each part. `parts_` keeps the values found at
 * that time, and both applying and undoing start from them.
 */
#include "ui_content/graphics/ui_effect_scale.h"

#include <utility>

#include "base/describe.h"
#include "host/tree/node.h"
#include "host/ui/mask.h"
#include "scene/entity/i_entity.h"
#include "ui/frames/frame_mgr.h"
#include "ui/frames/ui_tools.h"

namespace velmora {

void UIEffectScale::BaseSortingOrder(int value) {
  // The old flag is kept by the or, so setting the same value again doesn't cancel a change that
  // still waits.
  isDirty_ |= std::exchange(baseSortingOrder_, value) != value;
}

void UIEffectScale::Scale(float value) {
  // The factor is multiplied in here, so a later change of it counts only from the next call.
  const float size = Game::UI::FrameMgr::Instance()->UIEffectScaleFactor() * value;
  isDirty_ |= std::exchange(size_, size) != size;
}

void UIEffectScale::Maskable(bool value) {
  isDirty_ |= std::exchange(maskable_, value) != value;
}

void UIEffectScale::SwitchedOn() {
  isDirty_ = true;
  if (isCollected_) ForceUpdate();  // else it would stand there in its own size for a frame
}

void UIEffectScale::SwitchedOff() {
  for (ScaleInfo& part : parts_) {
    if (!part.renderer) continue;
    Resize(part, 1);
    Mask(part, 0);
    part.renderer->Order(part.order);
  }
}

void UIEffectScale::Update() {
  if (isDirty_) ForceUpdate();
}

void UIEffectScale::ForceUpdate() {
  if (actor) actor->Scale({1, 1, 1});
  // Done once: renderers that are added below the effect later are not among the parts.
  if (!std::exchange(isCollected_, true)) Collect();
  isDirty_ = false;
  const int depth = maskable_ ? host::MaskDepth(Self()) : 0;
  for (ScaleInfo& part : parts_) {
    if (!part.renderer) continue;
    Resize(part, size_);
    Mask(part, depth);
    // Started afresh, so that no particles of the former size remain.
    if (part.ps) {
      part.ps->Clear();
      part.ps->Play();
    }
    // A base of 100 and an own order of 3 give 103 with `mAddSoringOrder`, else 100.
    if (baseSortingOrder_ >= 0) part.renderer->Order(baseSortingOrder_ + (mAddSoringOrder ? part.order : 0));
  }
}

void UIEffectScale::Collect() {
  for (const Ref<host::ParticleSystem>& system : Self().GetAllBelow<host::ParticleSystem>()) {
    const auto renderer = UITools::AddMissingComponent<host::ParticleRenderer>(&system->Self());
    parts_.push_back({renderer, system, system->startSize, {}, renderer->Order()});
  }
  for (const Ref<host::Renderer>& renderer : Self().GetAllBelow<host::Renderer>()) {
    // Other renderers, unless they belong to a particle system, are neither scaled, masked nor
    // ordered.
    const bool isScaled =
        renderer.As<host::MeshRenderer>() || renderer.As<host::SkinnedRenderer>() || renderer.As<host::TrailRenderer>();
    if (isScaled) parts_.push_back({renderer, {}, 1, renderer->Self().Scale(), renderer->Order()});
  }
}

void UIEffectScale::Resize(const ScaleInfo& part, float size) {
  // Computed from the noted scale, not the present one: 2 at a size of 0.5 gives 1 however often
  // it is called, and a size of 1 restores it.
  if (!part.ps) return part.renderer->Self().Scale(part.scale * size);
  part.ps->startSize = part.startSize * size;
}

void UIEffectScale::Mask(ScaleInfo& part, int depth) {
  const auto before = std::exchange(part.masked, {});  // kept until the new ones are taken: mostly they are the same
  // The own materials must be back before they are noted again below, else the masked copies would
  // be taken for them. A depth of 0 ends with this, which is how masking is undone.
  if (!before.empty()) part.renderer->Shared(std::exchange(part.materials, {}));
  if (depth == 0) return;
  part.materials = part.renderer->Shared();
  std::vector<Ref<host::Material>> shown = part.materials;
  for (Ref<host::Material>& material : shown) {
    // An empty slot stays in `shown`, so the other materials keep their positions.
    if (!material) continue;
    part.masked.push_back(host::WithStencil(*material, host::InsideMasks(depth)));
    material = part.masked.back().get();
  }
  part.renderer->Shared(std::move(shown));
}

void UIEffectScale::Describe() {
  velmora::Describe<UIEffectScale>("UIEffectScale")
      .Base<host::Component>()
      .Field("mAddSoringOrder", &UIEffectScale::mAddSoringOrder)
      .Field("maskable", &UIEffectScale::maskable_);
}

}  // namespace velmora
