#include "scene/navigation/client_height_map.h"

#include "base/text/format.h"
#include "base/text/split.h"
#include "base/type.h"

namespace velmora {

void ClientHeightMap::ReadData(std::string_view content) {
  std::vector<std::string_view> lines = Split(content, "\n");
  std::erase(lines, "");
  const auto fields = [&](size_t line, size_t count) {
    std::vector<std::string_view> all = line < lines.size() ? Split(lines[line], ",") : std::vector<std::string_view>();
    if (all.size() < count) throw BadValue("The height map is incomplete");
    return all;
  };
  const auto origin = fields(0, 3), size = fields(2, 2), heights = fields(3, 1);
  _offX = NumberIn<float>(origin[0]);
  _offY = NumberIn<float>(origin[2]);
  _mapW = NumberIn<int32_t>(size[0]);
  _sceneH.clear();
  for (const std::string_view height : heights) _sceneH.push_back(NumberIn<float>(height));
}

float ClientHeightMap::GetHeight(float x, float z) const {
  const double column = RoundEven(x - _offX), row = RoundEven(z - _offY), index = row * _mapW + column;
  const bool isInside = column >= 0 && column < _mapW && row >= 0 && index < static_cast<double>(_sceneH.size());
  return isInside ? _sceneH[static_cast<size_t>(index)] : 0;
}

}  // namespace velmora
