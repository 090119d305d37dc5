#include "ui/frames/ui_extensions.h"

#include <utility>

#include "host/app/log.h"
#include "ui/frames/ui_logic_base.h"

namespace velmora {

using Game::UI::EventTriggerListener;
using Game::UI::GameUIComponent;
using Game::UI::UILogicBase;

Ref<host::Node> UIExtensions::GetGameObjectByID(Ref<host::Node> root, std::string_view id) {
  return !root || root->Name() == id ? root : root->Find(id);
}

bool UIExtensions::checkPathMatch(Ref<host::Node> t, std::string_view path) {
  while (true) {
    const size_t cut = path.rfind(':');
    if (!t || t->Name() != path.substr(cut == path.npos ? 0 : cut + 1)) return false;
    if (cut == path.npos) return true;
    path = path.substr(0, cut);
    t = t->Parent();
  }
}

std::shared_ptr<GameUIComponent> UIExtensions::ToGameUIComponent(const Ref<host::Node>& go) {
  const Ref<EventTriggerListener> listener = go ? go->Get<EventTriggerListener>() : nullptr;
  return listener ? listener->parameter.Shared<GameUIComponent>() : nullptr;
}

bool UIExtensions::_LM_OK(const std::shared_ptr<GameUIComponent>& ui) {
  return ui && ui->gameObject;
}

bool UIExtensions::Resolve(const std::shared_ptr<GameUIComponent>& ui) {
  if (!ui || ui->gameObject) return static_cast<bool>(ui);
  const Ref<UILogicBase> logic = ui->LogicHandler;
  const UILogicBase::LazyWidget* waiting = logic ? logic->LazyMakePool().Find(ui) : nullptr;
  if (!waiting) return false;
  const UILogicBase::LazyWidget place = *waiting;
  logic->LazyMakePool().Remove(ui);
  host::Safely([&] { ui->Init(place.id, place.root); });  // bound all the same, it hears what the others hear
  if (!ui->gameObject) return false;
  logic->AddComponent(ui);
  if (ui->VisibleInHierarchy()) host::Safely([&] { ui->OnShow({}); });
  return true;
}

void UIExtensions::SetActiveIf(const Ref<host::Node>& go, bool value) {
  if (go && go->Active() != value) go->Active(value);
}

velmora::LoadPriority UIExtensions::LoadPriority(const Ref<host::Node>& go) {
  const bool first = go && go->Tag().find("MostPrior") != std::string::npos;
  return first ? velmora::LoadPriority::MostPrior : velmora::LoadPriority::Prior;
}

}  // namespace velmora
