#pragma once

#include <string_view>
#include <vector>

#include "scene/level/scene_component.h"

namespace velmora {

/// Knows the heights of a level's ground from a text: a grid of whole units.
class ClientHeightMap : public SceneComponent {
 public:
  /// Lines, empty ones apart: "x,,z" of the grid's first point; one that isn't read; "width,height"; all heights, row
  /// by row. Throws when something is missing.
  void ReadData(std::string_view content);
  /// Of the nearest point; 0 outside the grid.
  float GetHeight(float x, float z) const;
  void Clear() { heights_.clear(); }

 private:
  float originX_ = 0, originY_ = 0;
  int width_ = 0;
  std::vector<float> heights_;
};

}  // namespace velmora
