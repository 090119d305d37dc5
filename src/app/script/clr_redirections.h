#pragma once

#include <memory>
#include <string>

#include "host/script/domain.h"
#include "host/tree/node.h"

namespace velmora::Game {

namespace UI {
class GameUIComponent;
class UILogicBase;
}  // namespace UI

/// Native methods that scripts cannot call as they are, since they take a widget class that may be a script's own, and
/// the logger's. The scripts' calls come here instead.
struct CLRRedirections {
  /// Puts all of them into the domain.
  static void Register(host::Domain& domain);

  // For native code that makes widgets of a class given at run time, native or script. All answer the native side.
  static std::shared_ptr<UI::GameUIComponent> DoGameUIComponentMake(const std::string& id, UI::GameUIComponent& parent,
                                                                    const Type& type);
  static std::shared_ptr<UI::GameUIComponent> DoGameUIComponentMake(Ref<host::Node> root, const Type& type,
                                                                    Ref<UI::UILogicBase> logic);
  static std::shared_ptr<UI::GameUIComponent> DoUILogicMake(const std::string& id, UI::UILogicBase& parent,
                                                            const Type& type);
  /// Throws BadValue when the scripts have no class of that name.
  static const Type& LoadedType(const std::string& typeName);
  /// The one type argument of a generic call; throws BadValue when it has none or several.
  static const Type& TypeArgument(const host::CallFrame& call);

  // The redirections; the table in `Register` tells which method each stands for.
  static void Make(host::CallFrame& call);
  static void LazyMake(host::CallFrame& call);
  static void UILogicMake(host::CallFrame& call);
  static void UILogicLazyMake(host::CallFrame& call);
  static void EnsureSize(host::CallFrame& call);
  static void GetChild(host::CallFrame& call);
  static void EnsureSizeLoop(host::CallFrame& call);
  static void AddChild(host::CallFrame& call);
  static void DLog(host::CallFrame& call);
  static void DWarn(host::CallFrame& call);
  static void DError(host::CallFrame& call);
  static void DExcept(host::CallFrame& call);
};

}  // namespace velmora::Game
