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
  root = std::move(object);
  canvas = root->Get<host::Canvas>();
  canvasScaler = root->Get<host::CanvasScaler>();
  transform = root->Get<host::UIRect>();
  OnInit();
}

void UILogicBase::Make(const std::string& name, Ref<host::Node> object, const std::shared_ptr<GameUIComponent>& ui) {
  ui->LogicHandler = this;
  if (ui->Init(name, std::move(object))) AddComponent(ui);
}

void UILogicBase::Make(const std::string& name, const std::shared_ptr<GameUIComponent>& ui) {
  Make(name, root, ui);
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
  if (!lazyMakePool.Add(ui, {name, std::move(object)})) throw BadValue("A widget is made lazily twice: " + name);
}

void UILogicBase::AddComponent(const std::shared_ptr<GameUIComponent>& comp) {
  if (!comp || comp->LogicHandler != this) return;
  components.Add(comp);
  copiedComponents = copiedNeedUpdateComponents = nullptr;
}

void UILogicBase::RemoveComponent(const std::shared_ptr<GameUIComponent>& comp) {
  if (!comp || comp->LogicHandler != this) return;
  components.Remove(comp);
  copiedComponents = copiedNeedUpdateComponents = nullptr;
}

std::shared_ptr<const UILogicBase::Widgets> UILogicBase::GetCopiedComonents() {
  if (!copiedComponents) copiedComponents = std::make_shared<Widgets>(components.begin(), components.end());
  return copiedComponents;
}

std::shared_ptr<const UILogicBase::Widgets> UILogicBase::GetCopiedNeedUpdateComonents() {
  if (!copiedNeedUpdateComponents) {
    const auto updated = std::make_shared<Widgets>(components.begin(), components.end());
    std::erase_if(*updated, [](const auto& comp) { return !comp->NeedUpdateComponent(); });
    copiedNeedUpdateComponents = updated;
  }
  return copiedNeedUpdateComponents;
}

std::shared_ptr<GameUIComponent> UILogicBase::getCompByObject(const Ref<host::Node>& obj) {
  for (const std::shared_ptr<GameUIComponent>& comp : components) {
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
  UILogicFact::AutoBindUIAndLisenter(*this, *this, root);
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
  components.Clear();
  copiedComponents = copiedNeedUpdateComponents = nullptr;
  lazyMakePool.Clear();
}

void UILogicBase::OnFrameOpen() {
  if (root) Events::UI::OnFrameOpen.SafeInvoke(root->Name() + ".prefab");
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
  if (!llReference) llReference = UITools::AddMissingComponent<LazyLoadReference>(root);
  return llReference;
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
  if (updateName.empty()) updateName = Frame->ResName + ".Update";
  return updateName;
}

}  // namespace velmora::Game::UI
