#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/type.h"
#include "host/math.h"

namespace velmora::Engine::Implement {

class ActComponent;

/// Finds the classes of act components by the names that texts give them: "Engine.Implement.ActSound", with or without
/// ", " and the module where it once lived; or a short name from the text's own table "$types".
class ActReader : public Reader {
 public:
  explicit ActReader(const Json& act);
  const Type* TypeNamed(std::string_view name) override;

 private:
  std::vector<std::pair<std::string, std::string>> shortNames_;  // behind the full ones
};

/// What the text of an act says.
struct ActText {
  std::vector<std::shared_ptr<ActComponent>> ListComponent;
  float LiftTime = 3;  // seconds; 0 or less: until it is stopped
  Vec3 TargetPos;
  float DistanceTowardsCamera = 0;
  float AudioVolumeMultiplier = 1;
  bool UseStraightY = false;
  float StraightY = 0;

  /// Throws at what is wrong, and keeps what stands before that; of the components all or none.
  void Read(const std::string& text);
  /// Texts are parsed once, until here.
  static void ForgetParsed();

  static void Describe();
};

}  // namespace velmora::Engine::Implement
