/*
 * Carries out the generic widget calls and logger calls of scripts, on a frame whose stack holds
 * the arguments. A widget handler reads the type argument, pops the arguments from last to first
 * and then the receiver, and pushes its result, if it has one, in script form. `MakeWidget`
 * creates widgets and native code attaches them; container children also get theirs recorded in
 * the listener's `parameter`, from which `GetChild` and `AddChild` read their answer.
 */
#include "app/script/clr_redirections.h"

#include "app/main.h"
#include "core/debug_log.h"
#include "ui/frames/ui_extensions.h"
#include "ui/frames/ui_logic_base.h"
#include "ui/lists/game_tile_loop.h"
#include "ui/widgets/event_trigger_listener.h"

namespace velmora::Game {

using host::CallFrame;
using UI::EventTriggerListener;
using UI::GameTileLoop;
using UI::GameUIComponent;
using UI::GameUIContainer;
using UI::UILogicBase;

namespace {

// Looks the domain up anew at each call, so nothing here keeps a pointer to it; throws Missing
// while none is loaded.
const host::Domain& Scripts() {
  const host::Domain* domain = Main::Inst->AppDomain();
  if (!domain) throw Missing("The scripts are not loaded");
  return *domain;
}

// Creates the object but attaches nothing. The cast turns away a class that isn't derived from
// `GameUIComponent`, and the check also catches a null from `Create`.
std::shared_ptr<GameUIComponent> MakeWidget(const Type& type) {
  auto widget = std::dynamic_pointer_cast<GameUIComponent>(Scripts().Create(type));
  if (!widget) throw BadValue(type.name + " is no widget class");
  return widget;
}

// Call it after the arguments are popped, since the receiver lies beneath them. The reference
// doesn't own the object.
template <class N>
N& PopReceiver(CallFrame& call) {
  auto* receiver = host::ToNative(call.Pop()).As<N>();
  if (!receiver) throw BadValue("A script calls a method of a missing or foreign object");
  return *receiver;
}

void Push(CallFrame& call, const Value& result) {
  call.stack.push_back(host::ToScript(result));
}

// A child without a widget gives an empty value; otherwise the answer comes from the listener,
// where `MakeOn` put it.
Value RecordedOn(const Ref<host::Node>& child) {
  return UIExtensions::ToGameUIComponent(child) ? EventTriggerListener::Get(child).parameter : Value();
}

void MakeOn(const Ref<host::Node>& child, GameUIContainer& container, const Type& type) {
  if (!child) return;
  const auto widget = MakeWidget(type);
  EventTriggerListener::Get(child).parameter = widget;  // also when its `OnInit` fails
  GameUIComponent::Make(widget, child, container.LogicHandler, &container);
}

/// Adds a child with a widget of that class; one that was used before keeps its own.
Delegate<void()> Adding(GameUIContainer& container, const Type& type) {
  // `type` is captured by reference, so it must outlive the delegate. For a reused child the class
  // isn't compared: a widget of another class stays and just gets the container's logic handler.
  return While(&container, [&container, &type] {
    const Ref<host::Node> child = container.AddChild();
    if (const auto widget = UIExtensions::ToGameUIComponent(child)) {
      widget->LogicHandler = container.LogicHandler;
    } else {
      MakeOn(child, container, type);
    }
  });
}

/// The text of a logger call: a pattern is filled when there are arguments.
std::string PopText(CallFrame& call, const std::string& stack = {}) {
  // The argument array was pushed last and so comes off first. A pattern that can't be filled is
  // returned as it stands, so the message isn't lost.
  const auto arguments = call.Pop().To<std::shared_ptr<ValueArray>>();
  const std::string text = ToText(call.Pop()) + stack;
  if (!arguments || arguments->items.empty()) return text;
  try {
    return FormatWith(text, arguments->items);
  } catch (const BadFormat&) {
    return text;
  }
}

}  // namespace

void CLRRedirections::Register(host::Domain& domain) {
  constexpr std::pair<const char*, void (*)(CallFrame&)> rows[] = {
      {"GameUIComponent.Make<T>(string)", Make},
      {"GameUIComponent.LazyMake<T>(string)", LazyMake},
      {"UILogicBase.Make<T>(string)", UILogicMake},
      {"UILogicBase.LazyMake<T>(string)", UILogicLazyMake},
      {"GameUIContainer.EnsureSize<T>(int)", EnsureSize},
      {"GameUIContainer.GetChild<T>(int)", GetChild},
      {"GameTileLoop.EnsureSize<T>(int)", EnsureSizeLoop},
      {"GameUIContainer.AddChild<T>()", AddChild},
      {"D.log(object, object[])", DLog},
      {"D.warn(object, object[])", DWarn},
      {"D.error(object, object[])", DError},
      {"D.except(object, object[])", DExcept},
  };
  for (const auto& [method, handler] : rows) domain.Redirect(method, handler);
}

std::shared_ptr<GameUIComponent> CLRRedirections::DoGameUIComponentMake(const std::string& id, GameUIComponent& parent,
                                                                        const Type& type) {
  auto widget = MakeWidget(type);
  GameUIComponent::Make(widget, id, parent.gameObject, parent.LogicHandler, &parent);
  return widget;
}

std::shared_ptr<GameUIComponent> CLRRedirections::DoGameUIComponentMake(Ref<host::Node> root, const Type& type,
                                                                        Ref<UILogicBase> logic) {
  auto widget = MakeWidget(type);
  GameUIComponent::Make(widget, std::move(root), std::move(logic));
  return widget;
}

std::shared_ptr<GameUIComponent> CLRRedirections::DoUILogicMake(const std::string& id, UILogicBase& parent,
                                                                const Type& type) {
  auto widget = MakeWidget(type);
  parent.Make(id, widget);
  return widget;
}

const Type& CLRRedirections::LoadedType(const std::string& typeName) {
  const Type* type = Scripts().Named(typeName);
  if (!type) type = Types::Named(typeName);
  // The domain was asked first, then the native registry. A script type known just to the registry
  // counts as missing, while a native type found there is accepted.
  if (type && type->script && !Scripts().Named(typeName)) type = nullptr;  // the assembly of this run lacks it
  if (!type) throw BadValue("The scripts have no class " + typeName);
  return *type;
}

const Type& CLRRedirections::TypeArgument(const CallFrame& call) {
  if (call.types.size() != 1) throw BadValue("No such method: it takes one type argument");
  return *call.types[0];
}

void CLRRedirections::Make(CallFrame& call) {
  const Type& type = TypeArgument(call);
  // Popped in a statement of its own: as two arguments of one call, id and receiver could be
  // popped in either order. With a widget and then "hp" on the stack, "hp" comes off first.
  const auto id = call.Pop().To<std::string>();
  Push(call, DoGameUIComponentMake(id, PopReceiver<GameUIComponent>(call), type));
}

void CLRRedirections::LazyMake(CallFrame& call) {
  const auto widget = MakeWidget(TypeArgument(call));
  const auto id = call.Pop().To<std::string>();
  auto& parent = PopReceiver<GameUIComponent>(call);
  GameUIComponent::LazyMake(widget, id, parent.gameObject, parent.LogicHandler, &parent);
  // The script gets the widget object at once, whatever `GameUIComponent::LazyMake` leaves for
  // later.
  Push(call, widget);
}

void CLRRedirections::UILogicMake(CallFrame& call) {
  const Type& type = TypeArgument(call);
  const auto name = call.Pop().To<std::string>();
  Push(call, DoUILogicMake(name, PopReceiver<UILogicBase>(call), type));
}

void CLRRedirections::UILogicLazyMake(CallFrame& call) {
  const auto widget = MakeWidget(TypeArgument(call));
  const auto name = call.Pop().To<std::string>();
  PopReceiver<UILogicBase>(call).LazyMake(name, widget);
  Push(call, widget);
}

void CLRRedirections::EnsureSize(CallFrame& call) {
  const Type& type = TypeArgument(call);
  const int count = call.Pop().To<int>();
  auto& container = PopReceiver<GameUIContainer>(call);
  container.AddOrRemove(count, Adding(container, type));
}

void CLRRedirections::GetChild(CallFrame& call) {
  // Called for its check alone. The answer is whatever widget is recorded on the child, not
  // compared with the requested class.
  TypeArgument(call);
  const int idx = call.Pop().To<int>();
  Push(call, RecordedOn(PopReceiver<GameUIContainer>(call).GetChildByIndex(idx)));
}

void CLRRedirections::EnsureSizeLoop(CallFrame& call) {
  const Type& type = TypeArgument(call);
  const int realDataCount = call.Pop().To<int>();
  auto& loop = PopReceiver<GameTileLoop>(call);
  loop.Resize(realDataCount, Adding(loop, type));
}

void CLRRedirections::AddChild(CallFrame& call) {
  const Type& type = TypeArgument(call);
  auto& container = PopReceiver<GameUIContainer>(call);
  const Ref<host::Node> child = container.AddChild();
  if (!UIExtensions::ToGameUIComponent(child)) MakeOn(child, container, type);
  // Read back from the child, so a new widget and a kept one are answered in the same way.
  Push(call, RecordedOn(child));
}

// Scripts say a lot: their plain lines and warnings go nowhere.
void CLRRedirections::DLog(CallFrame& call) {
  // Both arguments still have to come off, or they would stay on the script's stack.
  call.Pop();
  call.Pop();
}
void CLRRedirections::DWarn(CallFrame& call) {
  DLog(call);
}

void CLRRedirections::DError(CallFrame& call) {
  D::error(PopText(call));
}

void CLRRedirections::DExcept(CallFrame& call) {
  // The script's call stack follows the message on a new line, so the entry shows where the script
  // was.
  D::except(PopText(call, '\n' + host::ScriptStack()));
}

}  // namespace velmora::Game
