#include "ui/ui_logic_base.h"

#include "app/script/clr_redirections.h"
#include "ui/game_ui_component.h"

namespace velmora::Game::UI {

void UILogicBase::Init(Ref<host::Node> object) {
  root = std::move(object);
  OnInit();
}

void UILogicBase::Make(const std::string& name, const std::shared_ptr<GameUIComponent>& ui) {
  ui->LogicHandler = this;
  if (ui->Init(name, root)) AddComponent(ui);
}

void UILogicBase::LazyMake(const std::string& name, Ref<host::Node> object,
                           const std::shared_ptr<GameUIComponent>& ui) {
  ui->LogicHandler = this;
  if (!lazyMakePool.Add(ui, {name, std::move(object)})) throw BadValue("A widget is made lazily twice: " + name);
}

std::shared_ptr<GameUIComponent> UILogicBase::Make(const std::string& id, const Type& type) {
  return CLRRedirections::DoUILogicMake(id, *this, type);
}

std::shared_ptr<GameUIComponent> UILogicBase::Make(const std::string& id, const std::string& typeName) {
  return Make(id, CLRRedirections::LoadedType(typeName));
}

void UILogicBase::AddComponent(const std::shared_ptr<GameUIComponent>& comp) {
  if (comp->LogicHandler == this) components.Add(comp);
}

}  // namespace velmora::Game::UI
