#include "ui/frames/ui_logic_fact.h"

#include "base/type.h"
#include "core/debug_log.h"
#include "core/hub.h"
#include "host/app/log.h"
#include "host/script/domain.h"
#include "ui/frames/frame.h"
#include "ui/frames/ui_logic_base.h"

namespace velmora::Game::UI {

namespace {

void Register(const Type& type, std::map<std::string, const Type*>& handlers) {
  if (!type.Is(*Types::Of(typeid(UILogicBase)))) return;
  for (const UILogicHandler& handler : type.Notes<UILogicHandler>()) handlers.try_emplace(handler.prefabName, &type);
}

const Type* Registered(const std::map<std::string, const Type*>& handlers, const std::string& prefabName) {
  const auto found = handlers.find(prefabName);
  return found == handlers.end() ? nullptr : found->second;
}

/// The object whose members are marked: the script's own side where there is one.
Tracked* Described(Tracked& object) {
  const auto* adaptor = dynamic_cast<const host::HasInstance*>(&object);
  return adaptor ? adaptor->instance.get() : &object;
}

}  // namespace

void UILogicFact::VettoInitialize() {
  for (const Type* type : Types::All()) {
    if (!type->script) Register(*type, nativeHandlers_);
  }
}

void UILogicFact::VettoInitializeScriptRuntime(const host::Domain& scripts) {
  scripts_ = &scripts;
  for (const Type* type : scripts.Loaded()) Register(*type, scriptHandlers_);
}

void UILogicFact::RegUILogic(const std::string& name, const Type& type) {
  nativeHandlers_[name] = &type;
}

const Type* UILogicFact::GetInfo(const std::string& prefabName) {
  return Registered(nativeHandlers_, prefabName);
}

std::shared_ptr<UILogicBase> UILogicFact::createLogic(Frame& frame) {
  const Type* script = Registered(scriptHandlers_, frame.ResName);
  const Type* native = GetInfo(frame.ResName);
  if (!script && !native) return nullptr;
  const auto logic = std::dynamic_pointer_cast<UILogicBase>(script ? scripts_->Create(*script) : native->make());
  if (logic) logic->Frame = &frame;
  return logic;
}

void UILogicFact::MakeUILogic(Frame& frame) {
  const std::shared_ptr<UILogicBase> logic = createLogic(frame);
  if (!logic) return;
  frame.LogicHandler = logic;
  logic->Init(frame.GameObject());
  host::Safely(Events::UI::InitFrame, logic);
}

void UILogicFact::AutoBindUIAndLisenter(Tracked& uiParent, UILogicBase& logic, const Ref<host::Node>& root) {
  Tracked* object = Described(uiParent);
  if (!object) return D::error("uiParent == null");
  const Type* type = Types::Of(*object);
  if (!type) return;
  void* self = type->self(*object);
  for (const Member& member : type->members) {
    const auto* control = member.FirstNote<UIController>();
    if (!control) continue;
    const std::string failure = "can't assign " + control->ID + " to " + member.name;
    try {
      const std::shared_ptr<Tracked> made = member.kind->make();
      const auto script = std::dynamic_pointer_cast<host::Instance>(made);
      const auto widget = std::dynamic_pointer_cast<GameUIComponent>(script ? scripts_->Adopt(script) : made);
      if (!widget) throw BadValue(type->name + "." + member.name + " is no widget");
      widget->LogicHandler = &logic;
      logic.AddComponent(widget);
      member.Set(self, host::ToScript(widget));
      if (!widget->Init(control->ID, root)) {
        D::error(failure);
        continue;
      }
      if (!control->Handler.empty()) Listen(*widget, *object, *type, control->Handler);
    } catch (const std::exception& error) {
      D::except(error.what());
      D::error(failure);
    }
  }
}

void UILogicFact::Listen(GameUIComponent& widget, Tracked& object, const Type& type, const std::string& handler) {
  const Method* method = type.FindMethod(handler, 1);
  if (!method) {
    D::error("can't find handler " + handler);
  } else if (type.script) {
    D::error("Autobinding IL method is not supported! Method: {0}.{1}", type.name, handler);
  } else {
    void* self = type.self(object);
    widget.AddClickCallBack(While(&object, [self, method](const Ref<host::Node>& go) {
      const Value clicked = go.Get();
      method->call(self, {&clicked, 1});
    }));
  }
}

}  // namespace velmora::Game::UI
