#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/memory_pool.h"
#include "ui/frames/ui_extensions.h"
#include "ui/widgets/game_ui_component.h"

namespace velmora::Game::UI {

/// A widget whose children are copies of one template: the first object below it, named "Template". Removed children
/// wait in a pool and come back first; those that the layout has already come before all copies. Objects with "pool" or
/// "cache" in their names are no children.
class GameUIContainer : public GameUIComponent {
 public:
  static constexpr const char* TEMPLATE = "Template";
  static constexpr const char* POOLOBJECT = "pool";
  static constexpr const char* CACHEOBJECT = "cache";

  void OnInit() override;

  virtual int ChildCount();
  /// None when there is no such child.
  virtual Ref<host::Node> GetChildByIndex(int index);
  /// The widget on it, when that is a `T`.
  template <class T>
  std::shared_ptr<T> GetChild(int index) {
    return UIExtensions::ToGameUIComponent<T>(GetChildByIndex(index));
  }

  /// A new child without a widget, or one that was used before with its widget.
  Ref<host::Node> AddChild();
  template <class T>
  std::shared_ptr<T> AddChild() {
    const Ref<host::Node> child = AddChild();
    const auto present = UIExtensions::ToGameUIComponent<T>(child);
    return present ? present : MakeOn<T>(child);
  }
  using GameUIComponent::Make;
  /// A new widget on the child, in place of the one that it has.
  template <class T>
  std::shared_ptr<T> Make(int index) {
    return MakeOn<T>(GetChildByIndex(index));
  }

  /// Answers its widget.
  virtual std::shared_ptr<GameUIComponent> RemoveChildByIndex(int index);
  template <class T>
  std::shared_ptr<T> RemoveChild(int index) {
    return std::dynamic_pointer_cast<T>(RemoveChildByIndex(index));
  }
  virtual void Clear();
  /// Makes it so many children: new ones at the end, or the first ones go.
  template <class T>
  void EnsureSize(int count) {
    Resize(count, Adding<T>());
  }
  // The same for items that are made in another way: `addOne` adds one. The second leaves alone whether it is visible.
  virtual void Resize(int count, const Delegate<void()>& addOne);
  void AddOrRemove(int count, const Delegate<void()>& addOne);

  /// Off: removed children are destroyed, those that wait too.
  bool UseChildPool() const { return usePool_; }
  void UseChildPool(bool value);
  /// When set, children are copies of that resource, which all containers share; `UnSpawn` gives them back.
  std::string resTemplate;
  virtual void UnSpawn();
  void Dispose() override { UnSpawn(); }
  using GameUIComponent::Dispose;

  /// Where the children stand.
  virtual Ref<host::Node> ContainerTransform() const { return gameObject; }
  Ref<host::Node> Template() const { return template_; }

 protected:
  template <class T>
  Delegate<void()> Adding() {
    return While(this, [this] { AddChild<T>(); });
  }

  std::vector<Ref<host::Node>> childList;  // in their order
  bool childListDirty = false;
  bool isResizing = false;  // it is hidden and shown because of that

 private:
  template <class T>
  std::shared_ptr<T> MakeOn(const Ref<host::Node>& child) {
    if (!child) return nullptr;
    const auto widget = std::make_shared<T>();
    EventTriggerListener::Get(child).parameter = widget;  // also when its `OnInit` fails
    GameUIComponent::Make(widget, child, LogicHandler, LogicHandler ? this : nullptr);
    return widget;
  }
  bool IsChild(const Ref<host::Node>& child) const;
  /// A hidden object for children that are not in use.
  Ref<host::Node> Shelf(const char* kind) const;
  void AttachChildCache();
  Ref<host::Node> TakeFromPool();
  Ref<host::Node> MakeChild() const;
  /// Answers its widget; nothing happens when it isn't here any more.
  std::shared_ptr<GameUIComponent> DisposeChild(const Ref<host::Node>& child);
  void RemoveFirst(int count);

  Ref<host::Node> template_, poolNode_, cacheNode_;
  bool usePool_ = true;
  Utils::MemoryPool<std::shared_ptr<GameUIComponent>> childPool_{200};
};

/// A container whose children are arranged by a layout group, on its object or below it.
class GameTile : public GameUIContainer {
 public:
  void OnInit() override;
  void OnShow(const Value& param) override;
  Ref<host::Node> ContainerTransform() const override;

  bool ClearChildWhenShow = false;

 private:
  Ref<host::Node> layoutNode_;  // of the layout group
};

/// A tile that adds its items one by one, a frame each, so that a long list does not hold up the game.
class GameTilePerUpdate : public GameTile {
 public:
  using OnupdateItem = Delegate<void(Ref<host::Node> obj, int currentDataIndex)>;
  using AddItem = Delegate<void(int currentDataIndex)>;

  OnupdateItem onUpdateItem;  // fills an item that is there
  AddItem onAddItem;          // adds the next one and fills it
  Delegate<void()> OnAddEnd;  // all are there

  void OnHide() override;
  void Clear() override;
  void Resize(int count, const Delegate<void()>& addOne) override;

 private:
  void PauseUpdate();
  void NextFrameExecute();

  int currentCount_ = 0, totalCount_ = 0;
  bool hasMoreToAdd_ = false;
};

}  // namespace velmora::Game::UI
