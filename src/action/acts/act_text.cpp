#include "action/acts/act_text.h"

#include <algorithm>
#include <array>
#include <nlohmann/json.hpp>
#include <unordered_map>

#include "action/acts/act_component.h"
#include "base/describe.h"
#include "base/json.h"

namespace velmora::Engine::Implement {

namespace {

std::unordered_map<std::string, Json> parsedTexts;

/// Finds the classes of act components by the names that texts give them: "Engine.Implement.ActSound", with or without
/// ", " and the module where it once lived; or a short name from the text's own table "$types".
class ActReader : public Reader {
 public:
  explicit ActReader(const Json& act) {
    if (const auto names = act.find("$types"); names != act.end() && names->is_object()) shortNames = *names;
  }

  const Type* TypeNamed(std::string_view name) override {
    for (const auto& [fullName, shortName] : shortNames.items()) {
      if (shortName == name) return ByFullName(fullName);
    }
    return ByFullName(name);
  }

 private:
  static const Type* ByFullName(std::string_view name) {
    // These need their module.
    static constexpr std::array<std::string_view, 6> unregistered = {
        "Engine.Implement.ActActorScale",    "Engine.Implement.ActCameraAttach",   "Engine.Implement.ActCameraPath",
        "Engine.Implement.ActDetachBinding", "Engine.Implement.ActRelativeEffect", "Engine.Implement.EffectAct"};
    if (std::find(unregistered.begin(), unregistered.end(), name) != unregistered.end()) return nullptr;
    const Type* type = Types::Named(name.substr(0, name.find(',')));
    return type && type->Is(*Types::Of(typeid(ActComponent))) ? type : nullptr;
  }

  Json shortNames = Json::object();
};

}  // namespace

void ActText::Read(const std::string& text) {
  auto parsed = parsedTexts.find(text);
  if (parsed == parsedTexts.end()) parsed = parsedTexts.emplace(text, json::Parse(text)).first;
  const Json& act = parsed->second;
  if (!act.is_object()) return;
  ActReader reader(act);
  Types::Of(typeid(ActText))->Fill(this, act, reader);
}

void ActText::ForgetParsed() {
  parsedTexts.clear();
}

void ActText::Describe() {
  velmora::Describe<ActText>("Engine.Implement.EntityAct")
      .Field("ListComponent", &ActText::ListComponent)
      .Field("LiftTime", &ActText::LiftTime)
      .Field("TargetPos", &ActText::TargetPos)
      .Field("DistanceTowardsCamera", &ActText::DistanceTowardsCamera)
      .Field("AudioVolumeMultiplier", &ActText::AudioVolumeMultiplier)
      .Field("UseStraightY", &ActText::UseStraightY)
      .Field("StraightY", &ActText::StraightY);
}

}  // namespace velmora::Engine::Implement
