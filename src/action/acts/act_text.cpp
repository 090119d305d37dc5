/*
 * Turns the text of an act into an `ActText` with its components. `Read` parses the text, or takes
 * the parsed form from `parsedTexts`, and lets the type description fill the fields. An
 * `ActReader` made from the same JSON finds the component classes during this, through the text's
 * own short names first.
 */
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

const Type* ByFullName(std::string_view name) {
  // These need their module.
  static constexpr std::array<std::string_view, 6> unregistered = {
      "Engine.Implement.ActActorScale",    "Engine.Implement.ActCameraAttach",   "Engine.Implement.ActCameraPath",
      "Engine.Implement.ActDetachBinding", "Engine.Implement.ActRelativeEffect", "Engine.Implement.EffectAct"};
  // The whole name is compared, before the module is cut off: "Engine.Implement.ActCameraPath"
  // alone finds nothing, while the same name with a comma and a module behind it is looked up.
  if (std::find(unregistered.begin(), unregistered.end(), name) != unregistered.end()) return nullptr;
  const Type* type = Types::Named(name.substr(0, name.find(',')));
  // Other described types are refused, as the list holds only act components.
  return type && type->Is(*Types::Of(typeid(ActComponent))) ? type : nullptr;
}

}  // namespace

ActReader::ActReader(const Json& act) {
  const auto names = act.find("$types");
  if (names == act.end() || !names->is_object()) return;
  for (const auto& [fullName, shortName] : names->items()) {
    if (shortName.is_string()) shortNames_.emplace_back(fullName, shortName);
  }
}

const Type* ActReader::TypeNamed(std::string_view name) {
  const auto known =
      std::find_if(shortNames_.begin(), shortNames_.end(), [name](const auto& names) { return names.second == name; });
  // A name that is not in the table is taken as a full one.
  return ByFullName(known == shortNames_.end() ? name : known->first);
}

void ActText::Read(const std::string& text) {
  auto parsed = parsedTexts.find(text);
  // The text itself is the key, so acts with equal texts share one entry. If parsing throws,
  // nothing is stored.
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
