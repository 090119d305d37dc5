#pragma once

#include <memory>
#include <string>
#include <utility>

#include "base/ordered.h"
#include "base/value.h"
#include "host/tree/node.h"

namespace velmora::Game::UI {

class GameUIComponent;

/// What drives one screen: owns the widgets of its layout. Most are script classes.
class UILogicBase : public Tracked {
 public:
  void Init(Ref<host::Node> object);
  Ref<host::Node> RootObj() const { return root; }

  /// Binds the widget to a control of the layout and registers it when that exists.
  void Make(const std::string& name, const std::shared_ptr<GameUIComponent>& ui);
  // Leave the binding to the first use.
  void LazyMake(const std::string& name, const std::shared_ptr<GameUIComponent>& ui) { LazyMake(name, root, ui); }
  void LazyMake(const std::string& name, Ref<host::Node> object, const std::shared_ptr<GameUIComponent>& ui);
  // A widget of a class that is known at run time only.
  std::shared_ptr<GameUIComponent> Make(const std::string& id, const Type& type);
  /// Throws BadValue when the scripts have no such class.
  std::shared_ptr<GameUIComponent> Make(const std::string& id, const std::string& typeName);

  /// Only for widgets of this logic.
  void AddComponent(const std::shared_ptr<GameUIComponent>& comp);

  virtual void OnShow(const Value&) {}
  virtual void OnShowRefresh(const Value&) {}
  virtual void OnHide() {}
  virtual void OnInit() {}
  virtual void Dispose() {}
  virtual void Update() {}

  OrderedSet<std::shared_ptr<GameUIComponent>> components;
  OrderedMap<std::shared_ptr<GameUIComponent>, std::pair<std::string, Ref<host::Node>>> lazyMakePool;

 private:
  Ref<host::Node> root;
};

}  // namespace velmora::Game::UI
