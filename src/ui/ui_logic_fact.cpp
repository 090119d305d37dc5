#include "ui/ui_logic_fact.h"

#include "base/type.h"
#include "host/script/domain.h"

namespace velmora::Game::UI {

void UILogicFact::Add(const Type& type, const host::Domain* scripts) {
  for (const UILogicHandler& handler : type.Notes<UILogicHandler>()) {
    makers.try_emplace(handler.prefabName, Maker{&type, scripts});
  }
}

void UILogicFact::VettoInitialize() {
  for (const Type* type : Types::All()) {
    if (!type->script) Add(*type, nullptr);
  }
}

void UILogicFact::VettoInitializeScriptRuntime(const host::Domain& scripts) {
  for (const Type* type : scripts.Loaded()) Add(*type, &scripts);
}

std::shared_ptr<UILogicBase> UILogicFact::MakeUILogic(const std::string& prefabName) {
  const auto found = makers.find(prefabName);
  if (found == makers.end()) return nullptr;
  const auto& [type, scripts] = found->second;
  return std::dynamic_pointer_cast<UILogicBase>(scripts ? scripts->Create(*type) : type->make());
}

}  // namespace velmora::Game::UI
