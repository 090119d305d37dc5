#include "ui/frames/ui_logic_base.h"

#include "app/script/clr_redirections.h"
#include "config/conf.h"
#include "core/hub.h"
#include "host/app/log.h"
#include "host/ui/canvas.h"
#include "host/ui/rect.h"
#include "ui/frames/frame.h"
#include "ui/frames/lazy_load_reference.h"
#include "ui/frames/ui_logic_fact.h"
#include "ui/frames/ui_tools.h"
#include "ui/widgets/game_button.h"

namespace velmora::Game::UI {

void UILogicBase::Init(Ref<host::Node> object) {
  root_ = std::move(object);
  canvas_ = root_->Get<host::Canvas>();
  canvasScaler_ = root_->Get<host::CanvasScaler>();
  transform_ = root_->Get<host::UIRect>();
  OnInit();
}

void UILogicBase::Make(const std::string& name, Ref<host::Node> object, const std::shared_ptr<GameUIComponent>& ui) {
  ui->LogicHandler = this;
  if (ui->Init(name, std::move(object))) AddComponent(ui);
}

void UILogicBase::Make(const std::string& name, const std::shared_ptr<GameUIComponent>& ui) {
  Make(name, root_, ui);
}

std::shared_ptr<GameUIComponent> UILogicBase::Make(const std::string& id, const Type& type) {
  return CLRRedirections::DoUILogicMake(id, *this, type);
}

std::shared_ptr<GameUIComponent> UILogicBase::Make(const std::string& id, const std::string& typeName) {
  return Make(id, CLRRedirections::LoadedType(typeName));
}

void UILogicBase::LazyMake(const std::string& name, Ref<host::Node> object,
                           const std::shared_ptr<GameUIComponent>& ui) {
  ui->LogicHandler = this;
  if (!lazyMakePool_.Add(ui, {name, std::move(object)})) throw BadValue("A widget is made lazily twice: " + name);
}

void UILogicBase::AddComponent(const std::shared_ptr<GameUIComponent>& comp) {
  if (!comp || comp->LogicHandler != this) return;
  components_.Add(comp);
  copiedComponents_ = copiedUpdateComponents_ = nullptr;
}

void UILogicBase::RemoveComponent(const std::shared_ptr<GameUIComponent>& comp) {
  if (!comp || comp->LogicHandler != this) return;
  components_.Remove(comp);
  copiedComponents_ = copiedUpdateComponents_ = nullptr;
}

std::shared_ptr<const UILogicBase::Widgets> UILogicBase::GetCopiedComonents() {
  if (!copiedComponents_) copiedComponents_ = std::make_shared<Widgets>(components_.begin(), components_.end());
  return copiedComponents_;
}

std::shared_ptr<const UILogicBase::Widgets> UILogicBase::GetCopiedNeedUpdateComonents() {
  if (!copiedUpdateComponents_) {
    const auto updated = std::make_shared<Widgets>(components_.begin(), components_.end());
    std::erase_if(*updated, [](const auto& comp) { return !comp->NeedUpdateComponent(); });
    copiedUpdateComponents_ = updated;
  }
  return copiedUpdateComponents_;
}

std::shared_ptr<GameUIComponent> UILogicBase::getCompByObject(const Ref<host::Node>& obj) {
  for (const std::shared_ptr<GameUIComponent>& comp : components_) {
    if (obj && comp->gameObject == obj) return comp;
  }
  return nullptr;
}

void UILogicBase::ShowPanelExclusively(const std::shared_ptr<GameUIComponent>& comp) {
  if (!comp || !comp->gameObject) return;
  const Ref<host::Node> parent = comp->gameObject->Parent();
  for (const Ref<host::Node>& sibling : parent ? parent->Children() : std::vector<Ref<host::Node>>()) {
    const std::shared_ptr<GameUIComponent> other = getCompByObject(sibling);
    if (other && other != comp) other->Visible(false);
  }
  comp->Visible(true);
}

void UILogicBase::OnInit() {
  UILogicFact::AutoBindUIAndLisenter(*this, *this, root_);
}

void UILogicBase::OnShow(const Value& param) {
  const auto widgets = GetCopiedComonents();  // it may be replaced under the walk
  for (const std::shared_ptr<GameUIComponent>& comp : *widgets) {
    if (comp->VisibleInHierarchy()) host::Safely([&] { comp->OnShow(param); });
  }
}

void UILogicBase::OnHide() {
  const auto widgets = GetCopiedComonents();  // it may be replaced under the walk
  for (const std::shared_ptr<GameUIComponent>& comp : *widgets) {
    if (comp->gameObject) host::Safely([&] { comp->OnHide(); });
  }
  HideAction.SafeInvoke();
}

void UILogicBase::Update() {
  static host::LogQuota failures;                       // all items of a list may fail, every time
  const auto widgets = GetCopiedNeedUpdateComonents();  // it may be replaced under the walk
  for (const std::shared_ptr<GameUIComponent>& comp : *widgets) {
    if (!comp->CachedVisible()) continue;
    try {
      comp->OnUpdate();
    } catch (...) {
      if (failures.Take()) host::LogCaught();
    }
  }
}

void UILogicBase::Dispose() {
  const auto widgets = GetCopiedComonents();  // it may be replaced under the walk
  for (const std::shared_ptr<GameUIComponent>& comp : *widgets) comp->Dispose(false);
  components_.Clear();
  copiedComponents_ = copiedUpdateComponents_ = nullptr;
  lazyMakePool_.Clear();
}

void UILogicBase::OnFrameOpen() {
  if (root_) Events::UI::OnFrameOpen.SafeInvoke(root_->Name() + ".prefab");
}

void UILogicBase::SetCloseBtnID(const std::string& str) {
  const auto button = Make<GameButton>(str);
  if (!button->gameObject) return;
  if (Frame && Config::Confmusic::Get(Frame->ResName)) button->PlaySound = false;  // the screen has a sound of its own
  button->AddClickCallBack(Bind<&UILogicBase::onClickClose>(this));
}

void UILogicBase::InitLazyLoadReference(std::vector<Ref<host::Node>> objArray) {
  lazyLoadReference()->Refs = std::move(objArray);
}

Ref<LazyLoadReference> UILogicBase::lazyLoadReference() {
  if (!lazyReference_) lazyReference_ = UITools::AddMissingComponent<LazyLoadReference>(root_);
  return lazyReference_;
}

void UILogicBase::SetTipUI(const std::shared_ptr<GameUIComponent>& tip, const std::string& source) {
  tipUI = tip;
  sourceID = source;
}

void UILogicBase::CloseFrame(const Value& returnValue, bool destroy, bool clearOpenBy) {
  if (Frame) Functions::UI::HideUI(Frame->ResName, returnValue, destroy, clearOpenBy);
}

void UILogicBase::ShowFrameByPanel(const std::string& name, const Value& param, bool withbg) {
  Functions::UI::ShowUI(name, param, withbg, Frame ? Value(Frame->ResName) : Value());
}

const std::string& UILogicBase::UpdateName() {
  if (updateName_.empty()) updateName_ = Frame->ResName + ".Update";
  return updateName_;
}

}  // namespace velmora::Game::UI
