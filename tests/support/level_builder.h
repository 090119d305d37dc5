#pragma once

#include <nlohmann/json.hpp>
#include <string>
#include <string_view>

#include "base/type.h"
#include "host/math.h"

namespace velmora {

/// Puts a level together: "terrain" with a "Main Camera", and whatever a test adds.
class LevelBuilder {
 public:
  explicit LevelBuilder(std::string name);

  /// Level ground that the terrain's rays hit, `area` over x and z.
  LevelBuilder& Ground(Rect area, float height = 0);
  /// A stored node tree, below the node at `path`; "" makes it a root.
  LevelBuilder& Add(std::string_view path, std::string_view json);

  /// Makes it one of the program's own levels.
  void Install() const;
  /// The content of its entry in a bundle, which is named name + ".level".
  std::string Pack() const { return stored_.dump(); }

 private:
  Json& Children(std::string_view path);

  std::string name_;
  Json stored_;
};

}  // namespace velmora
