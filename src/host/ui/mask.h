#pragma once

#include <memory>
#include <vector>

#include "host/tree/component.h"

// Masks cut what stands below them to the shape of their graphic. In each pixel the stencil buffer has a bit for each
// mask above another: a mask sets its bit wherever its graphic is drawn, what is below is drawn only where the bits of
// all masks above it are set.
namespace velmora::host {

class Material;

enum class StencilTest { Equal = 3, Always = 8 };
enum class StencilStep { Keep = 0, Zero = 1, Replace = 2 };

/// How a material reads and writes the stencil buffer.
struct Stencil {
  int reference = 0;
  StencilStep operation = StencilStep::Keep;  // where the test is passed
  StencilTest comparison = StencilTest::Always;
  bool colours = true;  // off: only the stencil buffer changes
  int readMask = 255, writeMask = 255;
  auto operator<=>(const Stencil&) const = default;
};

/// A copy of `base` that draws in this way. All who ask for the same share one; it goes with the last of them.
std::shared_ptr<Material> WithStencil(const Material& base, const Stencil& stencil);

/// As many masks may stand inside each other as the buffer has bits.
inline constexpr int deepestMask = 8;
/// The masks above the node, up to the next canvas with an order of its own.
int MaskDepth(const Node& node);
/// For what is drawn only inside that many masks.
Stencil InsideMasks(int depth);

/// Cuts what stands below its node.
class Mask : public Component {
 public:
  /// Off: its graphic only cuts.
  bool ShowsGraphic() const { return showsGraphic_; }
  void ShowsGraphic(bool on);

  /// Whether it runs, and has a graphic to cut by.
  bool Cuts() const;
  /// The material with which its graphic is drawn in the place of `base`; none: the graphic doesn't show. When the
  /// nodes below are done the graphic is drawn once more, with the materials that are added to `after`.
  Ref<Material> Modified(Ref<Material> base, std::vector<Ref<Material>>& after);

  void SwitchedOn() override;
  void SwitchedOff() override;
  static void Describe();

 protected:
  /// Whether one below `depth` others sets its bits, and whether it takes them back when the nodes below are done.
  virtual bool Marks(int) const { return true; }
  virtual bool Clears(int) const { return true; }

 private:
  bool showsGraphic_ = true;
  std::shared_ptr<Material> marking_, clearing_;  // in use
};

/// The masks above the graphics below `node`, itself included, have changed.
void MasksChanged(const Node& node);

}  // namespace velmora::host
