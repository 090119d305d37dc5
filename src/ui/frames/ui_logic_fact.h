#pragma once

#include <map>
#include <memory>
#include <string>

#include "host/tree/node.h"

namespace velmora {

namespace host {
class Domain;
}

namespace Game::UI {

class Frame;
class GameUIComponent;
class UILogicBase;

/// A note on a logic class: the layout whose frames it drives. A class may have several.
struct UILogicHandler {
  std::string prefabName;
};

/// The first note on a described `std::shared_ptr<SomeWidget>` member of a logic or a widget: the control that it wraps
/// and, for native classes, the described method that gets its clicks (or none). The member is filled before `OnInit`.
struct UIController {
  std::string ID, Handler;
};

/// Knows which logic class drives the frames of a layout, and fills members that are described with a `UIController`.
class UILogicFact {
 public:
  // Each finds the classes with a `UILogicHandler`; the first one that names a layout has it.
  static void VettoInitialize();
  /// The loaded script classes. Their objects are made by `scripts`, which stays. They go before native ones.
  static void VettoInitializeScriptRuntime(const host::Domain& scripts);
  /// Puts a native class in the place of whatever drives the layout.
  static void RegUILogic(const std::string& name, const Type& type);
  /// The native class for the layout; none when there is none.
  static const Type* GetInfo(const std::string& prefabName);

  /// A new logic for the frame; none when no class names its layout.
  static std::shared_ptr<UILogicBase> createLogic(Frame& frame);
  /// The same, set into the frame and initialised on its object.
  static void MakeUILogic(Frame& frame);

  /// Makes and binds the marked members of `uiParent`, a logic or a widget, to controls of `root`. What is wrong with
  /// one of them is logged, and the others go on.
  static void AutoBindUIAndLisenter(Tracked& uiParent, UILogicBase& logic, const Ref<host::Node>& root);

 private:
  static void Listen(GameUIComponent& widget, Tracked& object, const Type& type, const std::string& handler);

  static inline std::map<std::string, const Type*> nativeHandlers_, scriptHandlers_;
  static inline const host::Domain* scripts_ = nullptr;
};

}  // namespace Game::UI
}  // namespace velmora
