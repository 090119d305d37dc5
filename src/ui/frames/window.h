#pragma once

#include <memory>
#include <stack>
#include <string>
#include <string_view>
#include <vector>

#include "base/value.h"
#include "host/tree/node.h"

namespace velmora::Game::UI {

/// A UI object that came from a layout, with windows inside it. Main thread only.
class Window : public Tracked {
 public:
  Window() { ++mDebugCount; }
  Window(const Window&) = delete;
  ~Window() override { --mDebugCount; }

  std::string ResName;  // the layout that the object came from
  Ref<host::Node> GameObject() const { return mGameObject; }
  void GameObject(Ref<host::Node> object) { mGameObject = std::move(object); }
  /// The same: a node is object and transform in one.
  Ref<host::Node> Transform() const { return mGameObject; }
  /// The object's name, kept from the first time it is asked for. Setting it renames the object only.
  std::string Name() const;
  void Name(const std::string& value);
  Value Data() const { return data_; }
  void Data(const Value& value) { SetData(value); }
  void EventReceiver(Ref<Window> window) { eventReceiver_ = std::move(window); }

  /// Active, with all above it.
  bool Visible() const;
  void Visible(bool value) { HandleVisible(value); }
  /// Active itself.
  bool LocalVisible() const;
  /// Whether its colliders can be hit; setting it switches all of them.
  bool Enable() const { return GetEnable(); }
  void Enable(bool value) { SetEnable(value); }

  /// Adds it also when another child has its name, which an assertion tells.
  void AddChild(std::shared_ptr<Window> child);
  size_t ChildCount() const { return childWindows_.size(); }
  std::shared_ptr<Window> GetChildWindow(const std::string& name) const;
  std::shared_ptr<Window> GetChildWindow(int index) const;
  const std::vector<std::shared_ptr<Window>>& GetAllChildren() const { return childWindows_; }
  Ref<Window> ParentWindow() const { return parentWindow_; }
  void ParentWindow(Ref<Window> window) { parentWindow_ = std::move(window); }
  // Each destroys the child; nothing happens when there is none.
  void RemoveChild(const std::string& name);
  void RemoveChild(int index);
  void RemoveChild(std::shared_ptr<Window> child);

  /// The first object of that name, this one and inactive ones included; of `parentWindow` when that is given.
  Ref<host::Node> GetCtrl(std::string_view name, const Window* parentWindow = nullptr) const;
  /// Follows names that are separated by commas, each searched for below the one before.
  static Ref<host::Node> GetCtrl(Ref<host::Node> obj, std::string_view names);

  /// Through its parent, where there is one.
  static void Destroy(const std::shared_ptr<Window>& window);
  static bool HasFocusWindow();
  static Ref<Window> FocusWindow();

  virtual void HandleVisible(bool isVisible) { SetVisible(isVisible); }
  /// False when there is nothing to change.
  virtual bool SetVisible(bool bVisible);
  virtual void SetEnable(bool bEnable);
  virtual bool GetEnable() const { return isEnabled_; }
  /// Gives the object back to the resource service and destroys it, then the windows inside.
  virtual void OnDestroy();
  virtual void Reset() {}
  virtual void SetData(const Value& data) { data_ = data; }
  virtual void ClearAllChildren();
  virtual void PostInit() {}

  static inline std::stack<Ref<Window>> mFocusWindowStack;
  static inline int mDebugCount = 0;  // living windows

 protected:
  Ref<host::Node> mGameObject;

 private:
  bool isEnabled_ = true;
  Ref<Window> parentWindow_, eventReceiver_ = this;
  std::vector<std::shared_ptr<Window>> childWindows_;
  Value data_;
  mutable std::string name_;
};

}  // namespace velmora::Game::UI
