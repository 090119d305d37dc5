/*
 * Reads a grid of heights from text into one flat list and looks up the point nearest to a place.
 * Until data is read, or after it is cleared, each lookup gives 0.
 */
#include "scene/navigation/client_height_map.h"

#include "base/text/format.h"
#include "base/text/split.h"
#include "base/type.h"

namespace velmora {

void ClientHeightMap::ReadData(std::string_view content) {
  std::vector<std::string_view> lines = Split(content, "\n");
  // Has to come before `fields`, which finds its lines by position.
  std::erase(lines, "");
  const auto fields = [&](size_t line, size_t count) {
    std::vector<std::string_view> all = line < lines.size() ? Split(lines[line], ",") : std::vector<std::string_view>();
    if (all.size() < count) throw BadValue("The height map is incomplete");
    return all;
  };
  const auto origin = fields(0, 3), size = fields(2, 2), heights = fields(3, 1);
  originX_ = NumberIn<float>(origin[0]);
  originY_ = NumberIn<float>(origin[2]);
  width_ = NumberIn<int32_t>(size[0]);
  heights_.clear();
  for (const std::string_view height : heights) heights_.push_back(NumberIn<float>(height));
}

float ClientHeightMap::GetHeight(float x, float z) const {
  // With origin 10, x = 12.4 is column 2; in row 3 of a grid 100 wide that is index 302.
  const double column = RoundEven(x - originX_), row = RoundEven(z - originY_), index = row * width_ + column;
  // Without the test against the width, a place beyond the right edge would read the next row.
  const bool isInside = column >= 0 && column < width_ && row >= 0 && index < static_cast<double>(heights_.size());
  return isInside ? heights_[static_cast<size_t>(index)] : 0;
}

}  // namespace velmora
