#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/value.h"
#include "host/tree/node.h"
#include "ui/frames/alarm.h"
#include "ui/frames/show_tweens.h"
#include "ui/tween/ui_tweener.h"
#include "ui/widgets/event_trigger_listener.h"

namespace velmora {

namespace host {
class Material;
class UIRect;
}  // namespace host

namespace Game::UI {

class UILogicBase;

/// The base of every widget: a plain object that wraps one UI object of a layout and belongs to the logic of its frame.
/// Scripts derive their own from it. A widget whose control is missing stays unbound: then it does nothing, and says so
/// in the log when somebody registers a callback. Callbacks may close the screen: a widget that was given up lasts
/// until the end of the frame.
///
/// `Make<T>(id)` in a subclass or from outside gives a child on the control `id`; see the others below.
class GameUIComponent : public Tracked, public std::enable_shared_from_this<GameUIComponent> {
 public:
  GameUIComponent();
  ~GameUIComponent() override;

  /// Binds the widget to the control `id` of `root`; false, and unbound, when there is none.
  bool Init(const std::string& id, Ref<host::Node> root);
  /// Binds it to the object itself: first its fields that are described with a `UIController`, then `OnInit`.
  void Init(Ref<host::Node> object);

  // Each gives `widget` to `parent` and `logic`, where there are such, and binds it: to `root`, or to its control `id`.
  // The lazy one leaves the binding to the first use.
  static void Make(const std::shared_ptr<GameUIComponent>& widget, Ref<host::Node> root, Ref<UILogicBase> logic,
                   GameUIComponent* parent = nullptr);
  static void Make(const std::shared_ptr<GameUIComponent>& widget, const std::string& id, Ref<host::Node> root,
                   Ref<UILogicBase> logic, GameUIComponent* parent);
  static void LazyMake(const std::shared_ptr<GameUIComponent>& widget, const std::string& id, Ref<host::Node> root,
                       Ref<UILogicBase> logic, GameUIComponent* parent);

  // New widgets of class `T`. By id the widget is there in any case, unbound when its control is missing; on an object
  // the answer is none when that is missing. Without a logic and a parent among the arguments it is a child of this
  // one.
  template <class T>
  static std::shared_ptr<T> Make(const std::string& id, Ref<host::Node> root, Ref<UILogicBase> logic,
                                 GameUIComponent* parent = nullptr) {
    const auto widget = std::make_shared<T>();
    Make(widget, id, std::move(root), std::move(logic), parent);
    return widget;
  }
  template <class T>
  std::shared_ptr<T> Make(const std::string& id, Ref<host::Node> root) {
    return Make<T>(id, std::move(root), LogicHandler, this);
  }
  template <class T>
  std::shared_ptr<T> Make(const std::string& id) {
    return Make<T>(id, gameObject);
  }
  template <class T>
  static std::shared_ptr<T> Make(Ref<host::Node> root, Ref<UILogicBase> logic, GameUIComponent* parent = nullptr) {
    const auto widget = std::make_shared<T>();
    Make(widget, std::move(root), std::move(logic), parent);
    return widget->gameObject ? widget : nullptr;
  }
  template <class T>
  std::shared_ptr<T> Make(Ref<host::Node> root) {
    return Make<T>(std::move(root), LogicHandler, LogicHandler ? this : nullptr);
  }
  template <class T>
  std::shared_ptr<T> LazyMake(const std::string& id) {
    const auto widget = std::make_shared<T>();
    LazyMake(widget, id, gameObject, LogicHandler, this);
    return widget;
  }
  // A child on the control `id`, of a class that is known at run time only.
  std::shared_ptr<GameUIComponent> Make(const std::string& id, const Type& type);
  /// Throws BadValue when the scripts have no such class.
  std::shared_ptr<GameUIComponent> Make(const std::string& id, const std::string& typeName);
  /// On a fresh copy of a layout that ships with the program; neither initialised nor of any logic.
  template <class T>
  static std::shared_ptr<T> CreateInstance(const std::string& path) {
    const auto widget = std::make_shared<T>();
    widget->gameObject = BuiltInCopy(path);
    return widget;
  }

  /// A click on the control `id` hides this widget.
  virtual void SetCloseBtnID(const std::string& id);
  /// The badge that says that there is something new.
  virtual void SetRedPointID(const std::string& id);
  virtual void ShowOrHideRedPoint(bool show);
  // Looks, for the classes that have them.
  virtual void SetGray(bool) {}
  virtual void SetFadeOutLineColor(Rgba color) { fadeOutLineColor = color; }
  virtual void SetFadeOutLine(bool) {}

  // What subclasses and scripts override. Those of native classes call the inherited one first.
  virtual void OnInit();
  virtual void Dispose() {}
  virtual void OnShow(const Value&) {}
  virtual void OnHide();
  /// Every frame of the logic, when `needUpdateComponent` is set and the widget is visible.
  virtual void OnUpdate() {}

  /// Whether the object itself is active.
  virtual bool Visible() const;
  /// Plays the tweens that the layout has for it: a widget that hides is gone only when they have had their time.
  /// Showing what is visible plays them again, and keeps what is about to hide.
  virtual void Visible(bool value);
  /// Without tweens.
  void SetVisible(bool value);
  /// Only the object: nobody is told.
  void SetActive(bool value);
  bool VisibleInHierarchy() const;
  /// What was last asked for.
  bool CachedVisible() const { return cachedVisible_; }
  /// Hides by moving the object far away, which spares the canvas a rebuild.
  bool MoveVisible() const;
  void MoveVisible(bool value);
  /// Whether that plays the tweens too.
  bool NeedEffectByMoveVisible() const { return needEffectByMoveVisible_; }
  void NeedEffectByMoveVisible(bool value) { needEffectByMoveVisible_ = value; }

  /// All tweeners on the object itself; `onFinish` comes with the end of the last one, and stays for later ends.
  void PlayTweenFowrard(Delegate<void()> onFinish = {});
  void PlayTweenAndHide(Delegate<void()> onFinish = {});

  // Of the anchored position.
  float X() const;
  void X(float value);
  float Y() const;
  void Y(float value);

  // Callbacks for what pointers do to the object. A click, double click, long press or drop callback that is there
  // already moves to the end; the others are held as often as they are added.
  using VoidDelegate = EventTriggerListener::VoidDelegate;
  using BoolDelegate = EventTriggerListener::BoolDelegate;
  using PointerEventDelegate = EventTriggerListener::PointerEventDelegate;
  using ObjectVoidDelegate = EventTriggerListener::ObjectVoidDelegate;
  using ObjectGameObjectDelegate = EventTriggerListener::ObjectGameObjectDelegate;
  using ObjectGameObjectBoolDelegate = EventTriggerListener::ObjectGameObjectBoolDelegate;

  virtual void PrepareEventListener();
  virtual void AddClickCallBack(const VoidDelegate& func);
  virtual void RemoveClickCallBack(const VoidDelegate& func);
  virtual void AddDoubleClickCallBack(const VoidDelegate& func);
  virtual void RemoveDoubleClickCallBack(const VoidDelegate& func);
  virtual void AddOverCallBack(const VoidDelegate& func);
  void RemoveOverCallBack(const VoidDelegate& func);
  void AddPressDownCallBack(const VoidDelegate& func);
  void RemovePressDownCallBack(const VoidDelegate& func);
  void AddPressUpCallBack(const VoidDelegate& func);
  void RemovePressUpCallBack(const VoidDelegate& func);
  void AddLongPressCallBack(const VoidDelegate& func);
  /// Also ends a long press.
  void RemoveLongPressCallBack(const VoidDelegate& func);
  void AddLongPressTimeCallBack(const BoolDelegate& func);
  void RemoveLongPressTimeCallBack(const BoolDelegate& func);
  void CancelLongPress();
  void AddDragCallBack(const PointerEventDelegate& func);
  void RemoveDragCallBack(const PointerEventDelegate& func);
  void AddDragStartCallBack(const PointerEventDelegate& func);
  void RemoveDragStartCallBack(const PointerEventDelegate& func);
  void AddDragEndCallBack(const PointerEventDelegate& func);
  void RemoveDragEndCallBack(const PointerEventDelegate& func);
  /// A press that is held makes `targetMoveObj` follow the finger, see `DragEventTriggerListener`.
  void AddDragToDropClickCallBack(const ObjectGameObjectDelegate& start, const ObjectGameObjectBoolDelegate& end,
                                  Ref<host::Node> targetMoveObj, bool isHaveCoverParentScrollRect = true,
                                  bool isHaveCoverDragEventListener = false);
  void RemoveDragToDropClickCallBack(const ObjectGameObjectDelegate& start, const ObjectGameObjectBoolDelegate& end);
  /// What happens when a dragged item is dropped on the object, comes over it or leaves it.
  void AddDropEnterExitClickCallBack(const ObjectVoidDelegate& drop, const ObjectVoidDelegate& dropEnter = {},
                                     const ObjectVoidDelegate& dropExit = {});
  void RemoveDropEnterExitClickCallBack(const ObjectVoidDelegate& drop, const ObjectVoidDelegate& dropEnter = {},
                                        const ObjectVoidDelegate& dropExit = {});
  /// The last touch on the object; none before the first.
  std::shared_ptr<host::PointerEvent> PointerEventData() const;

  // On the object, else on the first one below it that has any, inactive ones too.
  template <class T>
  Ref<T> GetComponent() const {
    return gameObject ? gameObject->GetBelow<T>() : nullptr;
  }
  template <class T>
  std::vector<Ref<T>> GetComponents() const {
    return gameObject ? gameObject->GetAllBelow<T>() : std::vector<Ref<T>>();
  }

  /// Its own `Dispose`, then the children's. `keepChildren`: it stays in its logic with them, for later use. The object
  /// belongs to the frame.
  void Dispose(bool keepChildren);

  std::string BindName;  // the id of its control; empty when it was bound to an object
  Ref<host::Node> gameObject;
  Ref<host::UIRect> Widget() const { return widget_; }
  const std::vector<std::shared_ptr<GameUIComponent>>& Children() const { return children_; }
  bool FromPool = false;  // a container has used it before
  Value Parameter;        // for `OnShow`, whenever the widget becomes visible
  Ref<UILogicBase> LogicHandler;
  bool NeedUpdateComponent() const { return needUpdateComponent; }

  // Shared by all widgets.
  static Ref<host::Material> GrayMaterial();
  static Ref<host::Material> FadeOutLineMaterial();

 protected:
  /// Gives up a child that is gone for good.
  void Forget(const std::shared_ptr<GameUIComponent>& child) { std::erase(children_, child); }
  /// For the log: "UI-Shop, Template".
  std::string PlaceOf(const host::Node& object) const;

  Rgba fadeOutLineColor{0, 0, 0, 0};
  std::shared_ptr<GameUIComponent> redPointComp;
  bool needUpdateComponent = false;  // set it in `OnInit`

 private:
  static Ref<host::Node> BuiltInCopy(const std::string& path);
  static void Join(const std::shared_ptr<GameUIComponent>& widget, const Ref<UILogicBase>& logic,
                   GameUIComponent* parent);
  /// False, and logged, when there is no object for `operation`.
  bool IsBound(const char* operation) const;
  Ref<host::UIRect> Placed(const char* operation) const;
  void SaveX() const;

  /// Makes the object's listener know this widget; false, and logged, without an object.
  bool Listen(const char* operation);
  /// What becomes of a callback: it is held once more, once and behind all others, or not at all.
  enum class Hold { Again, Last, Not };
  template <class Listener, class D>
  void Change(const char* operation, D Listener::*callback, const D& func, Hold hold) const;
  void ChangeDrops(const char* operation, const ObjectVoidDelegate& drop, const ObjectVoidDelegate& dropEnter,
                   const ObjectVoidDelegate& dropExit, Hold hold) const;

  void PlayOwnTweens(const UITweener::FinishCallback& atEnd);
  void ShowEffect();
  void HideEffect();
  void FinishHiding();

  Ref<host::UIRect> widget_;
  std::vector<std::shared_ptr<GameUIComponent>> children_;
  bool cachedVisible_ = false;
  ShowTweens tweens_;
  bool isHiding_ = false;  // gone when `closing_` comes
  Alarm closing_;
  static constexpr float awayX_ = 100000;
  mutable bool hasSavedX_ = false;
  mutable float savedX_ = 0;
  bool needEffectByMoveVisible_ = false;
};

}  // namespace Game::UI
}  // namespace velmora
