#pragma once

#include <map>
#include <memory>
#include <string>

#include "ui/ui_logic_base.h"

namespace velmora {

namespace host {
class Domain;
}

namespace Game::UI {

/// A note on a logic class: the layout asset whose frames it drives.
struct UILogicHandler {
  std::string prefabName;
};

/// Knows which logic class drives the frames of a layout. The first class that names a layout has it.
class UILogicFact {
 public:
  /// Finds the classes of the program itself.
  static void VettoInitialize();
  /// Finds the loaded script classes; their objects are made by `scripts`, which stays.
  static void VettoInitializeScriptRuntime(const host::Domain& scripts);
  /// None when no class names the layout.
  static std::shared_ptr<UILogicBase> MakeUILogic(const std::string& prefabName);

 private:
  static void Add(const Type& type, const host::Domain* scripts);

  struct Maker {
    const Type* type;
    const host::Domain* scripts;  // none: a native class
  };
  static inline std::map<std::string, Maker> makers;
};

}  // namespace Game::UI
}  // namespace velmora
