/*
 * Turns the children of a node into layers of detail by their names, and levels back into names.
 */
#include "render/terrain/level_of_detail.h"

#include <algorithm>
#include <array>

namespace velmora {

namespace {
// The order must match `ELod`, since positions and levels are cast into each other: "LOD_2" is at
// position 2, becomes `ELod::LOD_2` and is hidden.
constexpr std::array<std::string_view, 4> names = {"LOD_0", "LOD_1", "LOD_2", "LOD_3"};
}  // namespace

std::string_view NameOf(ELod lod) {
  return names[static_cast<size_t>(lod)];
}

std::vector<XLod> FindLayers(const host::Node& parent, bool othersToo) {
  std::vector<XLod> layers;
  for (const Ref<host::Node>& child : parent.Children()) {
    const auto name = std::find(names.begin(), names.end(), child->Name());
    const bool isLevel = name != names.end();
    if (!isLevel && !othersToo) continue;
    const ELod lod = isLevel ? static_cast<ELod>(name - names.begin()) : ELod::LOD_0;
    if (lod != ELod::LOD_0) child->Active(false);
    layers.push_back({lod, child});
  }
  return layers;
}

}  // namespace velmora
