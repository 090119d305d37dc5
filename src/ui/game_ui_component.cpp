#include "ui/game_ui_component.h"

#include "app/script/clr_redirections.h"
#include "ui/ui_extensions.h"
#include "ui/ui_logic_base.h"

namespace velmora::Game::UI {

namespace {

void Join(const std::shared_ptr<GameUIComponent>& widget, Ref<UILogicBase> logic, GameUIComponent* parent) {
  if (parent) parent->children.push_back(widget);
  if (!logic) return;
  widget->LogicHandler = logic;
  logic->AddComponent(widget);
}

}  // namespace

bool GameUIComponent::Init(const std::string& id, Ref<host::Node> root) {
  BindName = id;
  const Ref<host::Node> object = UIExtensions::GetGameObjectByID(std::move(root), id);
  if (object) Init(object);
  return static_cast<bool>(object);
}

void GameUIComponent::Init(Ref<host::Node> object) {
  gameObject = std::move(object);
  OnInit();
}

void GameUIComponent::Make(const std::shared_ptr<GameUIComponent>& widget, Ref<host::Node> root, Ref<UILogicBase> logic,
                           GameUIComponent* parent) {
  Join(widget, std::move(logic), parent);
  widget->Init(std::move(root));
}

void GameUIComponent::Make(const std::shared_ptr<GameUIComponent>& widget, const std::string& id, Ref<host::Node> root,
                           Ref<UILogicBase> logic, GameUIComponent* parent) {
  Join(widget, std::move(logic), parent);
  widget->Init(id, std::move(root));
}

void GameUIComponent::LazyMake(const std::shared_ptr<GameUIComponent>& widget, const std::string& id,
                               Ref<host::Node> root, Ref<UILogicBase> logic, GameUIComponent* parent) {
  if (parent) parent->children.push_back(widget);
  if (logic) logic->LazyMake(id, std::move(root), widget);
}

std::shared_ptr<GameUIComponent> GameUIComponent::Make(const std::string& id, const Type& type) {
  return CLRRedirections::DoGameUIComponentMake(id, *this, type);
}

std::shared_ptr<GameUIComponent> GameUIComponent::Make(const std::string& id, const std::string& typeName) {
  return Make(id, CLRRedirections::LoadedType(typeName));
}

}  // namespace velmora::Game::UI
