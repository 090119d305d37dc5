#pragma once

#include <vector>

#include "host/draw/texture.h"
#include "host/math.h"
#include "host/tree/component.h"

namespace velmora {

/// Remembers which light map the renderer beside it uses.
class MeshLightmapSetting : public host::Component {
 public:
  int lightmapIndex = 0;
  Vec4 lightmapScaleOffset;
  bool loadIndex = true;  // false: the renderer keeps its index

  /// For those who make levels: takes over the renderer's values.
  void SaveSettings();
  void LoadSettings(int indexOffset = 0);

  void Created() override;
  static void Describe();
};

/// Light maps that levels carry as data.
class SceneLightmapSetting : public host::Component {
 public:
  std::vector<Ref<host::Texture>> lightmapDateArray;
  int lightmapIndexOffset = 0;

  static void Describe();
};

}  // namespace velmora
