#include "support/level_builder.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "host/assets/build.h"
#include "host/scene/levels.h"

namespace velmora {

LevelBuilder::LevelBuilder(std::string name) : name_(std::move(name)) {
  Add("", R"({"name": "terrain", "children": [
      {"name": "Main Camera", "tag": "MainCamera", "components": [{"$type": "Camera"}]}]})");
}

LevelBuilder& LevelBuilder::Ground(Rect area, float height) {
  constexpr int walkSurface = 24;
  Children("terrain").push_back({{"name", "ground"},
                                 {"layer", walkSurface},
                                 {"position", {area.x + area.width / 2, height - 0.5f, area.y + area.height / 2}},
                                 {"components", {{{"$type", "BoxCollider"}, {"Size", {area.width, 1, area.height}}}}}});
  return *this;
}

LevelBuilder& LevelBuilder::Add(std::string_view path, std::string_view json) {
  Children(path).push_back(Json::parse(json));
  return *this;
}

void LevelBuilder::Install() const {
  host::AddLevel(name_, [nodes = stored_["nodes"]] {
    for (const Json& node : nodes) host::Build(node.dump());
  });
}

Json& LevelBuilder::Children(std::string_view path) {
  Json* children = &stored_["nodes"];
  while (!path.empty()) {
    const std::string_view name = path.substr(0, path.find('/'));
    path.remove_prefix(std::min(name.size() + 1, path.size()));
    const auto node =
        std::find_if(children->begin(), children->end(), [&](const Json& n) { return n["name"] == name; });
    if (node == children->end()) throw std::logic_error("The level has no node " + std::string(name));
    children = &(*node)["children"];
  }
  return *children;
}

}  // namespace velmora
