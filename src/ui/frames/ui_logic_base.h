#pragma once

#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "base/ordered.h"
#include "core/safe_action.h"
#include "ui/widgets/game_ui_component.h"

namespace velmora {

namespace host {
class Canvas;
class CanvasScaler;
}  // namespace host

namespace Game::UI {

class Frame;
class LazyLoadReference;

/// What drives one screen: makes the widgets of its layout, keeps them, and hands on to them what happens to the frame.
/// Most are script classes. The class says by a `UILogicHandler` which layout it drives; it lives as long as the
/// frame's object. Any of its operations may close the screen for good: then the rest of the call still finds it there,
/// without widgets that show anything.
class UILogicBase : public Tracked {
 public:
  /// Takes the frame's root object, then `OnInit`.
  void Init(Ref<host::Node> object);

  // Widgets on the controls of the layout, by their id. One whose control is missing stays unbound and is not kept.
  void Make(const std::string& name, const std::shared_ptr<GameUIComponent>& ui);
  template <class T>
  std::shared_ptr<T> Make(const std::string& name) {
    return Make<T>(name, root_);
  }
  template <class T>
  std::shared_ptr<T> Make(const std::string& name, Ref<host::Node> object) {
    const auto ui = std::make_shared<T>();
    Make(name, std::move(object), ui);
    return ui;
  }
  std::shared_ptr<GameUIComponent> ILMake(const std::string& id) { return Make<GameUIComponent>(id); }
  // Of a class that is known at run time only.
  std::shared_ptr<GameUIComponent> Make(const std::string& id, const Type& type);
  /// Throws BadValue when the scripts have no such class.
  std::shared_ptr<GameUIComponent> Make(const std::string& id, const std::string& typeName);

  // These are bound at their first use, which goes through `UIExtensions::_LM`. Once for a widget: the second time
  // throws BadValue.
  void LazyMake(const std::string& name, const std::shared_ptr<GameUIComponent>& ui) { LazyMake(name, root_, ui); }
  void LazyMake(const std::string& name, Ref<host::Node> object, const std::shared_ptr<GameUIComponent>& ui);
  template <class T>
  std::shared_ptr<T> LazyMake(const std::string& name) {
    const auto ui = std::make_shared<T>();
    LazyMake(name, ui);
    return ui;
  }
  struct LazyWidget {
    std::string id;
    Ref<host::Node> root;
  };
  using LazyWidgets = OrderedMap<std::shared_ptr<GameUIComponent>, LazyWidget>;
  LazyWidgets& LazyMakePool() { return lazyMakePool_; }

  // The widgets that hear of the frame. Both only for widgets of this logic.
  void AddComponent(const std::shared_ptr<GameUIComponent>& comp);
  void RemoveComponent(const std::shared_ptr<GameUIComponent>& comp);
  using Widgets = std::vector<std::shared_ptr<GameUIComponent>>;
  /// As they are now: what is added or removed during a walk counts from the next one on. Hold it during the walk.
  std::shared_ptr<const Widgets> GetCopiedComonents();
  /// Those that want updates.
  std::shared_ptr<const Widgets> GetCopiedNeedUpdateComonents();
  /// None when no widget wraps the object.
  std::shared_ptr<GameUIComponent> getCompByObject(const Ref<host::Node>& obj);

  /// Shows the widget and hides those on its siblings.
  void ShowPanelExclusively(const std::shared_ptr<GameUIComponent>& comp);
  /// The frame stays out of sight until the images and effects of these objects have arrived.
  void InitLazyLoadReference(std::vector<Ref<host::Node>> objArray);
  /// The root's, added when missing.
  Ref<LazyLoadReference> lazyLoadReference();

  // The life of a screen. Scripts override the first six; native classes call the inherited one.
  virtual void OnInit();
  /// The frame was hidden, and shows now. `param`: what it was opened with.
  virtual void OnShow(const Value& param);
  /// The frame is opened again, while it is visible.
  virtual void OnShowRefresh(const Value&) {}
  virtual void OnHide();
  /// Every `UpdateInterval` seconds while the frame is visible, when `NeedUpdateByFrame` is set.
  virtual void Update();
  /// The frame's object goes.
  virtual void Dispose();
  /// After every show, once the essential images are there.
  virtual void OnFrameOpen();
  /// Every frame while the frame is visible, when `NeedLateUpdateByFrame` is set.
  virtual void LateUpdate() {}

  /// Makes the close button.
  virtual void SetCloseBtnID(const std::string& str);
  /// Keeps both, for subclasses.
  virtual void SetTipUI(const std::shared_ptr<GameUIComponent>& tip, const std::string& source);
  virtual void onClickClose(Ref<host::Node>) { CloseFrame(); }
  virtual void onClickBack(Ref<host::Node>) { CloseFrame(); }
  /// The screen that opened this one is shown again and gets `returnValue`, unless `clearOpenBy`.
  virtual void CloseFrame(const Value& returnValue = {}, bool destroy = false, bool clearOpenBy = false);
  /// Opens another screen; this one is shown again when that closes.
  virtual void ShowFrameByPanel(const std::string& name, const Value& param = {}, bool withbg = true);

  Utils::SafeAction<> HideAction;  // at the end of every `OnHide`
  Delegate<void()> OnShowTweenFinished;
  bool NeedUpdateByFrame = false, NeedLateUpdateByFrame = false;
  float UpdateInterval() const { return updateInterval; }
  float LastUpdateTime = 0;      // real time; the frame manager's
  bool AutoDestroy = false;      // when hidden, on devices that keep nothing
  bool SetToStaticTime = false;  // for subclasses
  Ref<UI::Frame> Frame;

  Ref<host::Node> RootObj() const { return root_; }
  // Of the root object.
  Ref<host::Canvas> Canvas() const { return canvas_; }
  Ref<host::CanvasScaler> CanvasScaler() const { return canvasScaler_; }
  Ref<host::UIRect> Transform() const { return transform_; }
  /// "UI-Bag.prefab.Update"
  const std::string& UpdateName();

 protected:
  std::shared_ptr<GameUIComponent> tipUI;
  std::string sourceID;
  float updateInterval = 0.1f;  // 0: every frame

 private:
  friend class UI::Frame;  // ends its life
  void Make(const std::string& name, Ref<host::Node> object, const std::shared_ptr<GameUIComponent>& ui);

  Ref<host::Node> root_;
  Ref<host::Canvas> canvas_;
  Ref<host::CanvasScaler> canvasScaler_;
  Ref<host::UIRect> transform_;
  Ref<LazyLoadReference> lazyReference_;
  OrderedSet<std::shared_ptr<GameUIComponent>> components_;
  std::shared_ptr<const Widgets> copiedComponents_, copiedUpdateComponents_;  // none: the set has changed since
  LazyWidgets lazyMakePool_;
  std::string updateName_;
};

}  // namespace Game::UI
}  // namespace velmora
