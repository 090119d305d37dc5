/*
 * Binds a widget to an object of a layout, shows and hides it, places it and connects callbacks to
 * what pointers do to it. The Make functions first hand the widget to its parent and logic and
 * then call Init, which finds the object, fills the bound fields and ends in OnInit. Showing and
 * hiding run through SetVisible, which switches the object and calls OnShow or OnHide; a hide with
 * tweens gets there later, by way of an alarm. isHiding_ and closing_ describe that pending hide
 * and have to change together. Dispose undoes the ties to children and logic, but leaves the
 * object alone.
 */
#include "ui/widgets/game_ui_component.h"

#include <algorithm>

#include "app/script/clr_redirections.h"
#include "base/text/format.h"
#include "config/world/main_mod.h"
#include "core/debug_log.h"
#include "core/hub.h"
#include "core/services/anim_util.h"
#include "host/app/app.h"
#include "host/app/log.h"
#include "host/assets/bundle.h"
#include "host/draw/material.h"
#include "host/ui/rect.h"
#include "ui/frames/frame.h"
#include "ui/frames/lazy_load_image.h"
#include "ui/frames/lazy_res_loader.h"
#include "ui/frames/ui_extensions.h"
#include "ui/frames/ui_logic_base.h"
#include "ui/frames/ui_logic_fact.h"
#include "ui/widgets/drag_event_trigger_listener.h"

namespace velmora::Game::UI {

namespace {

// `shared` is the caller's static, so each shader gets one material, made at the first call and
// handed to everybody who asks. A change to it shows on all its users.
Ref<host::Material> MaterialOf(const char* shader, Ref<host::Material>& shared) {
  if (!shared) shared = host::Material::Create(host::Shader::Find(shader));
  return shared;
}

}  // namespace

GameUIComponent::GameUIComponent() {
  // The initialiser of a local static runs once, with the first widget that is constructed.
  // Subscribing directly in the constructor would send the event once per widget for a single
  // click.
  static const bool once = [] {
    EventTriggerListener::GlobalClickCallback +=
        [](const Ref<host::Node>&) { Events::UI::OnOneUIComponentClicked.SafeInvoke(); };
    return true;
  }();
  static_cast<void>(once);
}

GameUIComponent::~GameUIComponent() = default;

bool GameUIComponent::Init(const std::string& id, Ref<host::Node> root) {
  // The id is kept even when the control is missing, because the later log messages of Placed and
  // IsBound name the widget by it.
  BindName = id;
  const Ref<host::Node> object = UIExtensions::GetGameObjectByID(root, id);
  if (object) {
    Init(object);
  } else if (root) {
    D::error("{0} has no control \"{1}\". Controls below others are named by their path: \"Scroll/List\"",
             PlaceOf(*root), id);
  }
  return static_cast<bool>(object);
}

std::string GameUIComponent::PlaceOf(const host::Node& object) const {
  const Ref<host::Node> screen = LogicHandler ? LogicHandler->RootObj() : nullptr;
  // For the screen's own root the name is given once, not as "UI-Shop, UI-Shop".
  return screen && screen.Get() != &object ? screen->Name() + ", " + object.Name() : object.Name();
}

// LogicHandler has to be set before this, since both the automatic binding and OnInit read it.
// cachedVisible_ is taken before OnInit, so that an OnInit that calls Visible(false) has the last
// word.
void GameUIComponent::Init(Ref<host::Node> object) {
  gameObject = std::move(object);
  if (!gameObject) return;
  widget_ = gameObject->GetBelow<host::UIRect>();
  if (LogicHandler) UILogicFact::AutoBindUIAndLisenter(*this, *LogicHandler, gameObject);
  cachedVisible_ = Visible();
  OnInit();
}

// Comes before Init in both Make functions, so that OnInit already finds its logic. Without a
// logic the widget still becomes a child of `parent`, and its LogicHandler stays as it was.
void GameUIComponent::Join(const std::shared_ptr<GameUIComponent>& widget, const Ref<UILogicBase>& logic,
                           GameUIComponent* parent) {
  if (parent) parent->children_.push_back(widget);
  if (!logic) return;
  widget->LogicHandler = logic;
  logic->AddComponent(widget);
}

void GameUIComponent::Make(const std::shared_ptr<GameUIComponent>& widget, Ref<host::Node> root, Ref<UILogicBase> logic,
                           GameUIComponent* parent) {
  Join(widget, logic, parent);
  widget->Init(std::move(root));
}

void GameUIComponent::Make(const std::shared_ptr<GameUIComponent>& widget, const std::string& id, Ref<host::Node> root,
                           Ref<UILogicBase> logic, GameUIComponent* parent) {
  Join(widget, logic, parent);
  widget->Init(id, std::move(root));
}

void GameUIComponent::LazyMake(const std::shared_ptr<GameUIComponent>& widget, const std::string& id,
                               Ref<host::Node> root, Ref<UILogicBase> logic, GameUIComponent* parent) {
  // The child is in the list at once, still unbound. LogicHandler is not set here, and without a
  // logic nothing is left that would bind the widget.
  if (parent) parent->children_.push_back(widget);
  if (logic) logic->LazyMake(id, std::move(root), widget);
}

std::shared_ptr<GameUIComponent> GameUIComponent::Make(const std::string& id, const Type& type) {
  return CLRRedirections::DoGameUIComponentMake(id, *this, type);
}

std::shared_ptr<GameUIComponent> GameUIComponent::Make(const std::string& id, const std::string& typeName) {
  return Make(id, CLRRedirections::LoadedType(typeName));
}

Ref<host::Node> GameUIComponent::BuiltInCopy(const std::string& path) {
  const Ref<host::Node> layout = host::BuiltIn(path).As<host::Node>();
  // A copy, so that changes to the widget do not reach the built-in layout itself.
  return layout ? layout->Copy() : nullptr;
}

void GameUIComponent::SetCloseBtnID(const std::string& id) {
  // Make by id always gives a widget, so the result needs no check; when the control is missing,
  // AddClickCallBack logs it. The new widget lives on in children_.
  Make<GameUIComponent>(id)->AddClickCallBack(While(this, [this](const Ref<host::Node>&) { Visible(false); }));
}

void GameUIComponent::SetRedPointID(const std::string& id) {
  redPointComp = Make<GameUIComponent>(id);
}

void GameUIComponent::ShowOrHideRedPoint(bool show) {
  if (redPointComp) redPointComp->Visible(show);
}

/// The lazy pictures of the screens and widgets in the fade-in table fade in.
void GameUIComponent::OnInit() {
  const Ref<host::Node> screen = LogicHandler ? LogicHandler->RootObj() : nullptr;
  if (!screen || !MainMod::Instance) return;
  // The table goes from the name of a screen to names of objects. An empty list means every widget
  // of that screen; otherwise only those whose object is listed. With the list {"List"}, the
  // widget on "List" gets the fade-in and the one on "Title" does not.
  const auto row = MainMod::Instance->UIFadeoutDic.find(screen->Name());
  if (row == MainMod::Instance->UIFadeoutDic.end()) return;
  const std::vector<std::string>& names = row->second;
  const bool isNamed = widget_ && std::find(names.begin(), names.end(), widget_->Name()) != names.end();
  if (!names.empty() && !isNamed) return;
  for (const Ref<LazyLoadImage>& image : GetComponents<LazyLoadImage>()) image->isAppear = true;
  for (const Ref<LazyResLoader>& loader : GetComponents<LazyResLoader>()) loader->isAppear = true;
}

void GameUIComponent::OnHide() {
  // Ends a hide that still waits for its tweens, so that the alarm does not come later. isHiding_
  // must be false before SetVisible: if the object is still active, SetVisible calls OnHide once
  // more, and that call has to return here. If the object is already inactive, SetVisible does
  // nothing.
  if (!isHiding_) return;
  closing_.Cancel();
  tweens_.Stop();
  isHiding_ = false;
  SetVisible(false);
}

bool GameUIComponent::Visible() const {
  return gameObject && gameObject->Active();
}

void GameUIComponent::Visible(bool value) {
  if (!gameObject) return;
  // The wish is noted before any early return. During a hide with tweens CachedVisible() is
  // therefore already false while Visible() is still true.
  cachedVisible_ = value;
  const bool active = gameObject->Active();
  if (!value && !active) return;
  // The object is active but something above it is not, so nobody would see the tweens: it is
  // switched off without delay.
  if (!value && !gameObject->ActiveInTree()) return SetVisible(false);
  value ? ShowEffect() : HideEffect();
}

void GameUIComponent::ShowEffect() {
  // The alarm of an earlier hide goes first, or it would switch off the widget that is being
  // shown. If the object is still active, SetVisible returns at once: the tweens play again, but
  // OnShow does not come a second time.
  closing_.Cancel();
  isHiding_ = false;
  SetVisible(true);
  if (!cachedVisible_ || !gameObject) return;  // its own `OnShow` has hidden it, or closed the screen
  tweens_.Collect(gameObject);
  tweens_.PlayShow(0.01f);
}

void GameUIComponent::HideEffect() {
  tweens_.Collect(gameObject);
  // The object stays active for as long as PlayHide says. With 0.3 the alarm calls FinishHiding
  // after 0.3 seconds, and only then does OnHide run.
  const float seconds = tweens_.PlayHide();
  isHiding_ = true;
  closing_.Set(Bind<&GameUIComponent::FinishHiding>(this), seconds, false);
}

void GameUIComponent::FinishHiding() {
  // Cleared first, so that the OnHide called from SetVisible does not take this for a hide that is
  // still pending.
  isHiding_ = false;
  SetVisible(false);
}

void GameUIComponent::PlayTweenFowrard(Delegate<void()> onFinish) {
  PlayOwnTweens({std::move(onFinish)});
}

void GameUIComponent::PlayTweenAndHide(Delegate<void()> onFinish) {
  // Both stay at the tween: they come again whenever it ends.
  const Delegate<void()> hide = While(this, [this] { Visible(false); });
  // onFinish runs first, while the widget is still visible. The hide goes through Visible(false),
  // so the layout's hide tweens may still follow.
  PlayOwnTweens({onFinish + hide});
}

void GameUIComponent::PlayOwnTweens(const UITweener::FinishCallback& atEnd) {
  const std::vector<Ref<UITweener>> own = gameObject ? gameObject->GetAll<UITweener>() : std::vector<Ref<UITweener>>();
  // The callback hangs on the last tweener in the list, whichever of them runs longest; without a
  // tweener it does not come. It is added before any of them starts, so that even one that ends at
  // once reports it.
  if (!own.empty() && atEnd.callback) own.back()->AddOnFinished(atEnd);
  for (const Ref<UITweener>& tweener : own) AnimUtil::ResetAndPlayForward(tweener);
}

void GameUIComponent::SetVisible(bool value) {
  // Without a real change neither OnShow nor OnHide nor the guide is called, so a repeated call
  // does no harm.
  if (!gameObject || Visible() == value) return;
  gameObject->Active(value);
  // The object is switched before the callback, so OnShow already finds it active. Each call has
  // its own Safely, so a failing OnShow does not keep the guide from being told.
  host::Safely([&] { value ? OnShow(Parameter) : OnHide(); });
  const Ref<UI::Frame> frame = LogicHandler ? LogicHandler->Frame : nullptr;
  if (frame) host::Safely(Functions::Guide::OnGameUIVisibleChange, frame->ResName, value);
}

void GameUIComponent::SetActive(bool value) {
  UIExtensions::SetActiveIf(gameObject, value);
}

bool GameUIComponent::VisibleInHierarchy() const {
  return gameObject && gameObject->ActiveInTree();
}

void GameUIComponent::Dispose(bool keepChildren) {
  // Keeps the widget alive to the end of this method, even when its parent or logic drops the last
  // other reference on the way. lock() gives an empty pointer, and does not throw, for a widget
  // that no shared_ptr owns.
  const auto self = weak_from_this().lock();
  host::Safely([this] { Dispose(); });  // whatever fails there, all the others go, too
  // Goes through a copy, because a child's Dispose may change children_, for instance through
  // Forget.
  for (const std::shared_ptr<GameUIComponent>& child : std::vector(children_)) child->Dispose(keepChildren);
  // Up to here the widgets have only run their own Dispose; the ties to children and logic remain
  // for the next use.
  if (keepChildren) return;
  children_.clear();
  if (LogicHandler) LogicHandler->RemoveComponent(self);
  host::App::FreeAfterFrame(self);  // it may have called whoever gives it up
}

Ref<host::Material> GameUIComponent::GrayMaterial() {
  static Ref<host::Material> shared;
  return MaterialOf("UI/Gray", shared);
}

Ref<host::Material> GameUIComponent::FadeOutLineMaterial() {
  static Ref<host::Material> shared;
  return MaterialOf("UI/FadeOutLine", shared);
}

// Position.

Ref<host::UIRect> GameUIComponent::Placed(const char* operation) const {
  // Shared by the four position methods. An empty answer makes the getters return 0 and the
  // setters do nothing, after one line in the log.
  if (widget_ && gameObject) return widget_;
  D::error(ToText(Value(this)) + operation + " gameObject is null or Destroyed " + BindName);
  return nullptr;
}

float GameUIComponent::X() const {
  const Ref<host::UIRect> rect = Placed("GetX");
  return rect ? rect->At().x : 0;
}

void GameUIComponent::X(float value) {
  if (const Ref<host::UIRect> rect = Placed("SetX")) rect->At({value, rect->At().y});
}

float GameUIComponent::Y() const {
  const Ref<host::UIRect> rect = Placed("GetY");
  return rect ? rect->At().y : 0;
}

void GameUIComponent::Y(float value) {
  if (const Ref<host::UIRect> rect = Placed("SetY")) rect->At({rect->At().x, value});
}

bool GameUIComponent::MoveVisible() const {
  if (!gameObject) return false;
  SaveX();
  // Being parked at awayX_ counts as hidden although the object is active. The exact comparison
  // works because a float holds 100000 without rounding.
  return X() != awayX_ && gameObject->Active();
}

// Parks the object at awayX_ and brings it back to savedX_. A widget that stood at 120 on the
// first call goes to 100000 and returns to 120. Without effects it stays active while it is away,
// so moving it out and back calls neither OnHide nor OnShow.
void GameUIComponent::MoveVisible(bool value) {
  if (!gameObject) return;
  cachedVisible_ = value;
  SaveX();
  const bool away = X() == awayX_;
  if (value) {
    if (away) X(savedX_);
    // The object may also have been switched off by Visible(false), so bringing it back to its
    // place is not enough.
    needEffectByMoveVisible_ ? ShowEffect() : SetVisible(true);
  } else if (!away) {
    X(awayX_);
    if (needEffectByMoveVisible_) HideEffect();
  }
}

void GameUIComponent::SaveX() const {
  // exchange gives the old flag, so X is read at the first call only. A later call, perhaps while
  // the object is away, cannot overwrite the place with awayX_. The fields are mutable because the
  // const MoveVisible saves, too.
  if (!std::exchange(hasSavedX_, true)) savedX_ = X();
}

// Pointers.

bool GameUIComponent::IsBound(const char* operation) const {
  if (gameObject) return true;
  D::error(ToText(Value(this)) + "." + operation + " GameObject is null or Destroyed " + BindName);
  return false;
}

bool GameUIComponent::Listen(const char* operation) {
  if (!IsBound(operation)) return false;
  // The click and double-click callbacks go through here, so that the listener knows the widget
  // before one of them can come. The callbacks added with Change alone leave `parameter` as it is.
  EventTriggerListener::Get(gameObject).parameter = weak_from_this().lock();
  return true;
}

// The listener type is deduced from the member pointer. If A and B are held, adding A with Last
// gives B, A; with Again it gives A, B, A; with Not only B is left. Callers that have already
// checked the object pass "" as `operation`, since it cannot reach the log then.
template <class Listener, class D>
void GameUIComponent::Change(const char* operation, D Listener::*callback, const D& func, Hold hold) const {
  if (!IsBound(operation)) return;
  D& held = Listener::Get(gameObject).*callback;
  if (hold != Hold::Again) held -= func;
  if (hold != Hold::Not) held += func;
}

void GameUIComponent::PrepareEventListener() {
  Listen("PrepareEventListener");
}

void GameUIComponent::AddClickCallBack(const VoidDelegate& func) {
  if (Listen("AddClickCallBack")) Change("", &EventTriggerListener::onClick, func, Hold::Last);
}

void GameUIComponent::RemoveClickCallBack(const VoidDelegate& func) {
  Change("RemoveClickCallBack", &EventTriggerListener::onClick, func, Hold::Not);
}

void GameUIComponent::AddDoubleClickCallBack(const VoidDelegate& func) {
  if (Listen("AddDoubleClickCallBack")) Change("", &EventTriggerListener::onDoubleClick, func, Hold::Last);
}

void GameUIComponent::RemoveDoubleClickCallBack(const VoidDelegate& func) {
  Change("RemoveDoubleClickCallBack", &EventTriggerListener::onDoubleClick, func, Hold::Not);
}

void GameUIComponent::AddOverCallBack(const VoidDelegate& func) {
  Change("AddOverCallBack", &EventTriggerListener::onEnter, func, Hold::Again);
}

void GameUIComponent::RemoveOverCallBack(const VoidDelegate& func) {
  Change("RemoveOverCallBack", &EventTriggerListener::onEnter, func, Hold::Not);
}

void GameUIComponent::AddPressDownCallBack(const VoidDelegate& func) {
  Change("AddPressDownCallBack", &EventTriggerListener::onDown, func, Hold::Again);
}

void GameUIComponent::RemovePressDownCallBack(const VoidDelegate& func) {
  Change("RemovePressDownCallBack", &EventTriggerListener::onDown, func, Hold::Not);
}

void GameUIComponent::AddPressUpCallBack(const VoidDelegate& func) {
  Change("AddPressUpCallBack", &EventTriggerListener::onUp, func, Hold::Again);
}

void GameUIComponent::RemovePressUpCallBack(const VoidDelegate& func) {
  Change("RemovePressUpCallBack", &EventTriggerListener::onUp, func, Hold::Not);
}

void GameUIComponent::AddLongPressCallBack(const VoidDelegate& func) {
  Change("AddLongPressCallBack", &EventTriggerListener::onLongPress, func, Hold::Last);
}

void GameUIComponent::RemoveLongPressCallBack(const VoidDelegate& func) {
  Change("RemoveLongPressCallBack", &EventTriggerListener::onLongPress, func, Hold::Not);
  // Ends the press that is under way, even if other callbacks for it are left. The object is
  // checked again because Change only logs and returns when there is none.
  if (gameObject) EventTriggerListener::Get(gameObject).OnLongPress(false);
}

void GameUIComponent::AddLongPressTimeCallBack(const BoolDelegate& func) {
  Change("AddLongPressTimeCallBack", &EventTriggerListener::onLongPressTime, func, Hold::Again);
}

void GameUIComponent::RemoveLongPressTimeCallBack(const BoolDelegate& func) {
  Change("RemoveLongPressTimeCallBack", &EventTriggerListener::onLongPressTime, func, Hold::Not);
}

void GameUIComponent::CancelLongPress() {
  if (!IsBound("CancelLongPress")) return;
  EventTriggerListener& listener = EventTriggerListener::Get(gameObject);
  // Both the long press and its timed form are ended; RemoveLongPressCallBack ends only the first.
  listener.OnLongPress(false);
  listener.OnLongPressTimeFuc(false, true);
}

void GameUIComponent::AddDragCallBack(const PointerEventDelegate& func) {
  Change("AddDragCallBack", &DragEventTriggerListener::onDrag, func, Hold::Again);
}

void GameUIComponent::RemoveDragCallBack(const PointerEventDelegate& func) {
  Change("RemoveDragCallBack", &DragEventTriggerListener::onDrag, func, Hold::Not);
}

void GameUIComponent::AddDragStartCallBack(const PointerEventDelegate& func) {
  Change("AddDragStartCallBack", &DragEventTriggerListener::onDragStart, func, Hold::Again);
}

void GameUIComponent::RemoveDragStartCallBack(const PointerEventDelegate& func) {
  Change("RemoveDragStartCallBack", &DragEventTriggerListener::onDragStart, func, Hold::Not);
}

void GameUIComponent::AddDragEndCallBack(const PointerEventDelegate& func) {
  Change("AddDragEndCallBack", &DragEventTriggerListener::onDragEnd, func, Hold::Again);
}

void GameUIComponent::RemoveDragEndCallBack(const PointerEventDelegate& func) {
  Change("RemoveDragEndCallBack", &DragEventTriggerListener::onDragEnd, func, Hold::Not);
}

void GameUIComponent::AddDragToDropClickCallBack(const ObjectGameObjectDelegate& start,
                                                 const ObjectGameObjectBoolDelegate& end, Ref<host::Node> targetMoveObj,
                                                 bool isHaveCoverParentScrollRect, bool isHaveCoverDragEventListener) {
  if (!IsBound("AddDragToDropClickCallBack")) return;
  // Sets up the dragging before the callbacks are attached. These are held with Last, so a second
  // call with the same ones does not make them come twice.
  DragEventTriggerListener::GetDragToDrop(gameObject, std::move(targetMoveObj), isHaveCoverParentScrollRect,
                                          isHaveCoverDragEventListener);
  Change("", &DragEventTriggerListener::onDragToDropStart, start, Hold::Last);
  Change("", &DragEventTriggerListener::onDragToDropEnd, end, Hold::Last);
}

void GameUIComponent::RemoveDragToDropClickCallBack(const ObjectGameObjectDelegate& start,
                                                    const ObjectGameObjectBoolDelegate& end) {
  if (!IsBound("RemoveDragToDropClickCallBack")) return;
  // The callbacks come off before the dragging is taken down, so they hear nothing of that.
  Change("", &DragEventTriggerListener::onDragToDropStart, start, Hold::Not);
  Change("", &DragEventTriggerListener::onDragToDropEnd, end, Hold::Not);
  DragEventTriggerListener::Get(gameObject).HandleRemoveDragToDrop();
}

void GameUIComponent::ChangeDrops(const char* operation, const ObjectVoidDelegate& drop,
                                  const ObjectVoidDelegate& dropEnter, const ObjectVoidDelegate& dropExit,
                                  Hold hold) const {
  // One check for all three, so that a missing object is logged once and under the name of the
  // public method.
  if (!IsBound(operation)) return;
  Change("", &EventTriggerListener::onDrop, drop, hold);
  Change("", &EventTriggerListener::onDropEnter, dropEnter, hold);
  Change("", &EventTriggerListener::onDropExit, dropExit, hold);
}

void GameUIComponent::AddDropEnterExitClickCallBack(const ObjectVoidDelegate& drop, const ObjectVoidDelegate& dropEnter,
                                                    const ObjectVoidDelegate& dropExit) {
  ChangeDrops("AddDropEnterExitClickCallBack", drop, dropEnter, dropExit, Hold::Last);
}

void GameUIComponent::RemoveDropEnterExitClickCallBack(const ObjectVoidDelegate& drop,
                                                       const ObjectVoidDelegate& dropEnter,
                                                       const ObjectVoidDelegate& dropExit) {
  ChangeDrops("RemoveDropEnterExitClickCallBack", drop, dropEnter, dropExit, Hold::Not);
}

std::shared_ptr<host::PointerEvent> GameUIComponent::PointerEventData() const {
  // Without an object the answer is null, and the log says so.
  return IsBound("PointerEventData") ? EventTriggerListener::Get(gameObject).PointerEventData : nullptr;
}

}  // namespace velmora::Game::UI
