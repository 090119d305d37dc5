#pragma once

#include <string>
#include <vector>

#include "host/math.h"
#include "host/tree/component.h"

namespace velmora {

// Values that levels and templates carry.

/// On a level's object "terrain".
class SceneConfig : public host::Component {
 public:
  /// Where new arrivals stand.
  Vec3 BornPoint;

  static void Describe();
};

class PrefabConfig : public host::Component {
 public:
  /// The object's own when nothing else is given.
  std::string PrefabName;

  void Created() override;
  static void Describe();
};

class ScriptConfig : public host::Component {
 public:
  std::vector<std::string> scripts;

  static void Describe();
};

}  // namespace velmora
