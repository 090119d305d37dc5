#pragma once

#include <memory>
#include <string_view>

#include "engine/assets/i_project_resource.h"
#include "host/tree/node.h"

namespace velmora {

namespace Game::UI {
class GameUIComponent;
}

struct UIExtensions {
  /// How layouts name their controls: `root` itself when that is its name, else a path below it ("Top/Icon"), inactive
  /// objects too. None when missing.
  static Ref<host::Node> GetGameObjectByID(Ref<host::Node> root, std::string_view id);
  /// Whether the object and those above it have these names, separated by ":", its own last.
  static bool checkPathMatch(Ref<host::Node> t, std::string_view path);
  /// The widget that wraps the object; none without one.
  static std::shared_ptr<Game::UI::GameUIComponent> ToGameUIComponent(const Ref<host::Node>& go);
  /// The same, when it is a `T`.
  template <class T>
  static std::shared_ptr<T> ToGameUIComponent(const Ref<host::Node>& go) {
    return std::dynamic_pointer_cast<T>(ToGameUIComponent(go));
  }

  // Widgets that were made lazily: the first binds one before its use and answers it, or none when its control is
  // missing; the second tells whether it is bound.
  template <class T>
  static std::shared_ptr<T> _LM(const std::shared_ptr<T>& ui) {  // NOLINT(bugprone-reserved-identifier)
    return Resolve(ui) ? ui : nullptr;
  }
  static bool _LM_OK(const std::shared_ptr<Game::UI::GameUIComponent>& ui);  // NOLINT(bugprone-reserved-identifier)

  /// Nothing happens when the object is missing or as it should be.
  static void SetActiveIf(const Ref<host::Node>& go, bool value);
  /// For the pictures of the object: the highest when its tag says "MostPrior".
  static velmora::LoadPriority LoadPriority(const Ref<host::Node>& go);

 private:
  static bool Resolve(const std::shared_ptr<Game::UI::GameUIComponent>& ui);
};

}  // namespace velmora
