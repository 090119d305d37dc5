#pragma once

#include <string_view>
#include <vector>

#include "host/tree/node.h"

namespace velmora {

enum class TerrainQualityLevel { None = -1, High = 0, Mid = 1, Low = 2 };
/// The presets of a project for the level of detail.
enum class ELodProj { NONE = -1, Zorvik = 0, Reserve0 = 1, Reserve1 = 2 };

enum class ELod { LOD_0, LOD_1, LOD_2, LOD_3 };
/// "LOD_2"
std::string_view NameOf(ELod lod);

/// One layer of details.
struct XLod {
  ELod mLod = ELod::LOD_0;
  Ref<host::Node> mLodObj;
};
/// The children that are named like levels, in their order; those above the base level are hidden. With `othersToo`
/// children of any other name belong to the base level.
std::vector<XLod> FindLayers(const host::Node& parent, bool othersToo);
/// Whether a layer shows at the level `lod`: all up to it, or with `only` none but its own.
inline bool Shows(const XLod& layer, ELod lod, bool only) {
  return only ? layer.mLod == lod : layer.mLod <= lod;
}

}  // namespace velmora
