/*
 * Gives masks, and what they cut, their stencil settings. `MaskDepth` counts the cutting masks
 * above a node; `Mask::Modified` turns that depth into one material that sets the mask's bit and
 * one that takes it back after the nodes below, while `InsideMasks` gives the test for what is
 * drawn between the two. Depths follow from the tree, so a mask that switches on or off marks the
 * graphics below it again.
 */
#include "host/ui/mask.h"

#include <algorithm>
#include <map>

#include "base/describe.h"
#include "host/app/log.h"
#include "host/draw/material.h"
#include "host/tree/node.h"
#include "host/ui/canvas.h"
#include "host/ui/graphic.h"

namespace velmora::host {

namespace {

/// Sets the bit of a mask below `depth` others.
Stencil Marking(int depth, bool colours) {
  if (depth == 0) return {1, StencilStep::Replace, StencilTest::Always, colours, 255, 255};
  // At depth 2 `above` is 3 and `all` is 7: where both outer bits are set, 7 is written.
  const int above = (1 << depth) - 1, all = above | 1 << depth;
  return {all, StencilStep::Replace, StencilTest::Equal, colours, above, all};
}

/// Takes it back.
Stencil Clearing(int depth) {
  if (depth == 0) return {1, StencilStep::Zero, StencilTest::Always, false, 255, 255};
  // Depth 2 writes 3 through the write mask 7, so only this mask's own bit goes.
  const int above = (1 << depth) - 1, all = above | 1 << depth;
  return {above, StencilStep::Replace, StencilTest::Equal, false, above, all};
}

}  // namespace

std::shared_ptr<Material> WithStencil(const Material& base, const Stencil& stencil) {
  // Weak entries don't keep a copy alive; the caller's pointer does.
  static std::map<std::pair<uint64_t, Stencil>, std::weak_ptr<Material>> shared;
  const std::pair key(base.Id(), stencil);
  if (const auto known = shared.find(key); known != shared.end()) {
    if (std::shared_ptr<Material> present = known->second.lock()) return present;
  }
  std::erase_if(shared, [](const auto& entry) { return entry.second.expired(); });

  auto material = std::make_shared<Material>(base);
  const auto set = [&](const char* name, int value) { material->Set(name, static_cast<float>(value)); };
  set("_Stencil", stencil.reference);
  set("_StencilOp", static_cast<int>(stencil.operation));
  set("_StencilComp", static_cast<int>(stencil.comparison));
  set("_StencilReadMask", stencil.readMask);
  set("_StencilWriteMask", stencil.writeMask);
  set("_ColorMask", stencil.colours ? 0b1111 : 0);
  shared[key] = material;
  return material;
}

int MaskDepth(const Node& node) {
  const auto standsAlone = [](const Node& at) {
    const Ref<Canvas> canvas = at.Get<Canvas>();
    return canvas && canvas->OwnOrder();
  };
  int depth = 0;
  for (const Node* at = &node; !standsAlone(*at);) {
    // Moves up before it counts: a mask on the node itself is left out, one on the canvas that
    // ends the walk is included.
    at = at->Parent().Get();
    if (!at) break;
    const Ref<Mask> mask = at->Get<Mask>();
    if (mask && mask->Cuts()) ++depth;
  }
  return depth;
}

Stencil InsideMasks(int depth) {
  // Depth 2 tests for 3; at depth 0 the read mask is 0 and every pixel passes.
  const int bits = (1 << std::min(depth, deepestMask)) - 1;
  return {bits, StencilStep::Keep, StencilTest::Equal, true, bits, 0};
}

void MasksChanged(const Node& node) {
  for (const Ref<Graphic>& graphic : node.GetAllBelow<Graphic>(false)) graphic->MarkMaterial();
}

void Mask::ShowsGraphic(bool on) {
  if (showsGraphic_ == on) return;
  showsGraphic_ = on;
  if (const Ref<Graphic> graphic = Self().Get<Graphic>()) graphic->MarkMaterial();
}

bool Mask::Cuts() const {
  // Without a graphic its bit would never be set and nothing below would show, so such a mask
  // doesn't count.
  return Running() && Self().Get<Graphic>();
}

Ref<Material> Mask::Modified(Ref<Material> base, std::vector<Ref<Material>>& after) {
  const int depth = MaskDepth(Self());
  if (depth >= deepestMask) {
    LogError("Attempting to use a stencil mask with depth > 8");
    return base;
  }
  // The old material is still held while the new one is asked for, so an unchanged request finds
  // the same copy.
  if (Marks(depth)) marking_ = WithStencil(*base, Marking(depth, showsGraphic_));
  if (Clears(depth)) {
    clearing_ = WithStencil(*base, Clearing(depth));
    after = {clearing_.get()};
  }
  return marking_.get();
}

void Mask::SwitchedOn() {
  MasksChanged(Self());
}

void Mask::SwitchedOff() {
  marking_.reset();
  clearing_.reset();
  MasksChanged(Self());
}

void Mask::Describe() {
  velmora::Describe<Mask>("Mask").Base<Component>().Field("ShowsGraphic", &Mask::showsGraphic_);
}

}  // namespace velmora::host
