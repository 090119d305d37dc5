#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/value.h"
#include "host/tree/node.h"

namespace velmora::Game::UI {

class UILogicBase;

/// The base of every widget: a plain object that wraps one UI object of a layout. Scripts derive their own from it.
class GameUIComponent : public Tracked {
 public:
  /// Binds the widget to the control `id` of `root`; false, and unbound, when there is none.
  bool Init(const std::string& id, Ref<host::Node> root);
  void Init(Ref<host::Node> object);

  // Each gives `widget` to `parent` and `logic`, where there are such, and binds it: to `root`, or to its control `id`.
  // The lazy one leaves the binding to the first use.
  static void Make(const std::shared_ptr<GameUIComponent>& widget, Ref<host::Node> root, Ref<UILogicBase> logic,
                   GameUIComponent* parent = nullptr);
  static void Make(const std::shared_ptr<GameUIComponent>& widget, const std::string& id, Ref<host::Node> root,
                   Ref<UILogicBase> logic, GameUIComponent* parent);
  static void LazyMake(const std::shared_ptr<GameUIComponent>& widget, const std::string& id, Ref<host::Node> root,
                       Ref<UILogicBase> logic, GameUIComponent* parent);

  // A child on the control `id`, of a class that is known at run time only.
  std::shared_ptr<GameUIComponent> Make(const std::string& id, const Type& type);
  /// Throws BadValue when the scripts have no such class.
  std::shared_ptr<GameUIComponent> Make(const std::string& id, const std::string& typeName);

  virtual void OnInit() {}
  virtual void Dispose() {}
  virtual void OnShow(const Value&) {}
  virtual void OnHide() {}
  virtual void OnUpdate() {}

  std::string BindName;
  Ref<host::Node> gameObject;
  std::vector<std::shared_ptr<GameUIComponent>> children;
  Ref<UILogicBase> LogicHandler;
};

}  // namespace velmora::Game::UI
