/*
 * Keeps track of the widgets over actors' heads: which actor wears which, in which container each
 * one stands and where it goes back to. A script asks GetHeadUI for a stored widget, makes one
 * itself if it gets none, and hands it to ManageHeadUI, which finds the actor's entry and a
 * container with room. Update then drives the containers. Freeing runs the other way: Release
 * takes the widget out of its container and gives it to the pool of its kind, and Forget opens the
 * entry to another actor.
 */
#include "ui_content/head_ui_container_panel.h"

#include <algorithm>

#include "base/describe.h"
#include "core/debug_log.h"
#include "core/hub.h"
#include "host/ui/canvas.h"
#include "host/ui/rect.h"
#include "net/gm_toggles.h"
#include "render/layer_def.h"
#include "scene/entity/game_object_util.h"
#include "ui/frames/ui_def.h"
#include "ui/frames/ui_logic_fact.h"
#include "ui/lists/game_ui_container.h"
#include "ui_content/head_ui_component.h"

namespace velmora {

using namespace Game;

namespace {

// Passed by callers whose widget belongs on the ordinary UI layer.
constexpr int noLayer = -1;
constexpr Vec2 outOfSight{3000, 3000};

}  // namespace

// Life.

void HeadUIContainerPanel::OnInit() {
  UILogicBase::OnInit();
  updateInterval = 0;
  NeedUpdateByFrame = true;
}

// Offers the panel's functions on the hub, or withdraws them with `on` false. OnShow and OnHide
// call it as a pair, so a new hub function belongs here to follow both.
void HeadUIContainerPanel::Provide(bool on) {
  namespace Hub = Functions::UI;
  Wire<&HeadUIContainerPanel::GetHeadUI>(Hub::GetHeadUI, this, on);
  Wire<&HeadUIContainerPanel::ManageHeadUI>(Hub::ManageHeadUI, this, on);
  Wire<&HeadUIContainerPanel::FreeHeadUI>(Hub::FreeHeadUI, this, on);
  Wire<&HeadUIContainerPanel::FreeHeadUIComponent>(Hub::FreeHeadUIComponent, this, on);
  Wire<&HeadUIContainerPanel::ReleaseAllHeadUI>(Hub::ReleaseAllHeadUI, this, on);
  Wire<&HeadUIContainerPanel::ReleaseAllHeadUIExcept>(Hub::ReleaseAllHeadUIExcept, this, on);
  Wire<&HeadUIContainerPanel::GetTotalHeadUICount>(Hub::GetTotalHeadUICount, this, on);
  Wire<&HeadUIContainerPanel::ResetAllHeadUILayer>(Hub::ResetAllHeadUILayer, this, on);
  Wire<&HeadUIContainerPanel::HideAllHeadUI>(Hub::HideAllHeadUI, this, on);
  Wire<&HeadUIContainerPanel::OnClientGmObject>(Events::Common::OnClientGmObject, this, on);
}

void HeadUIContainerPanel::OnShow(const Value& param) {
  UILogicBase::OnShow(param);
  Provide(true);
  // These two stay while it is hidden.
  Wire<&HeadUIContainerPanel::OnScreenRatioChanged>(Events::UI::OnScreenRatioChanged, this, true);
  Wire<&HeadUIContainerPanel::OutputHeadUIParam>(Functions::Common::OutputHeadUIParam, this, true);
  // While the panel was hidden, nobody could give widgets back through the hub, so entries may
  // belong to actors that have gone. Each showing takes them back first.
  ReleaseAllHeadUI();
  if (Functions::Scenario::IsWorking.SafeInvoke()) HideAllHeadUI(true);
}

void HeadUIContainerPanel::OnHide() {
  UILogicBase::OnHide();
  Provide(false);
}

void HeadUIContainerPanel::Update() {
  // Has to come before the loop: the containers share this count against MaximalInstancePerFrame,
  // so without the reset the limit would hold for good instead of for one frame.
  Instantiated = 0;
  for (HeadUIContainer& container : containers_) container.Update();
}

// Widgets of actors.

HeadUIContainerPanel::Widget HeadUIContainerPanel::GetHeadUI(int prefabType) {
  HeadUIPool* pool = GetPool(prefabType);
  return pool ? pool->Alloc() : nullptr;
}

// Called again with a widget that the actor already wears, this renews the binding point and the
// layer, but the widget stays in its old container and the one found here goes unused.
void HeadUIContainerPanel::ManageHeadUI(int64_t actorID, Ref<host::Node> bindingPoint, int prefabType, Widget ui,
                                        int layer) {
  if (!ui) return;
  HeadUIContainer& container = GetFreeContainer(layer);
  EntryOf(actorID).Register(bindingPoint, prefabType, ui, container);
  GameObjectUtil::SetLayer(ui->gameObject, layer == noLayer ? LayerDef::UI : layer, true);
}

// The reference into the map lets one lookup both find and fill the slot. A new actor takes over
// an entry marked Free before the deque grows, and -1 can't be an actor's ID because it is that
// mark.
HeadUIInfoEntry& HeadUIContainerPanel::EntryOf(int64_t actorID) {
  HeadUIInfoEntry*& entry = headUIMapping_[actorID];
  if (entry) return *entry;
  const auto free = std::find_if(managedHeadUIs_.begin(), managedHeadUIs_.end(), [](const HeadUIInfoEntry& candidate) {
    return candidate.ActorID == HeadUIInfoEntry::Free;
  });
  entry = free == managedHeadUIs_.end() ? &managedHeadUIs_.emplace_back() : &*free;
  entry->ActorID = actorID;
  return *entry;
}

HeadUIContainer& HeadUIContainerPanel::GetFreeContainer(int layer) {
  const auto free = std::find_if(containers_.begin(), containers_.end(),
                                 [](const HeadUIContainer& container) { return !container.IsFull(); });
  HeadUIContainer& container = free == containers_.end() ? AddContainer() : *free;
  // Any layer but -1 puts the whole container on FakeArenaUI, whichever layer the widget itself
  // gets. A later call with -1 doesn't undo this; ResetAllHeadUILayer does.
  if (layer != noLayer) GameObjectUtil::SetLayer(container.Ui()->gameObject, LayerDef::FakeArenaUI);
  return container;
}

HeadUIContainer& HeadUIContainerPanel::AddContainer() {
  const auto object = headContainer_->AddChild<UI::GameUIComponent>();
  // Thrown before the deque is touched, so a failure leaves no half-made container behind.
  if (!object) throw BadValue("The layout has no template for containers of head UI");
  return containers_.emplace_back(object, Canvas(), *this);
}

void HeadUIContainerPanel::FreeHeadUI(int64_t actorID) {
  const auto worn = headUIMapping_.find(actorID);
  if (worn == headUIMapping_.end()) return;
  for (HeadUIInfoDetail& detail : worn->second->detailList) Release(detail);
  // Still valid here: Release changes details, not the map, and the entry itself lives in the
  // deque.
  Forget(*worn->second);
}

void HeadUIContainerPanel::FreeHeadUIComponent(int64_t actorID, Widget ui) {
  const auto worn = headUIMapping_.find(actorID);
  if (worn == headUIMapping_.end()) return;
  bool isLast = true;
  for (HeadUIInfoDetail& detail : worn->second->detailList) {
    if (detail.UIComponent == ui) Release(detail);
    // Looks at the detail after a possible Release, which empties it. With widgets A and B,
    // freeing A finds B still there and keeps the entry; freeing B then leaves none, and the actor
    // is forgotten.
    if (detail.UIComponent) isLast = false;
  }
  if (isLast) Forget(*worn->second);
}

// Does nothing harmful to an empty detail, which has neither container nor pool, so callers may
// pass all details of an entry. The container lets go first, while the detail still names its
// widget; the reset at the end is what marks the detail as free for Register.
void HeadUIContainerPanel::Release(HeadUIInfoDetail& detail) {
  if (detail.Container) detail.Container->UnRegisterHeadUI(detail);
  if (detail.UIPrefabType != HeadUIInfoDetail::NoPool) GetPool(detail.UIPrefabType)->Free(detail.UIComponent);
  detail = {};
}

void HeadUIContainerPanel::Forget(HeadUIInfoEntry& entry) {
  // The exchange yields the old ID for the erase and marks the entry Free in one step. Map and
  // mark must change together, or EntryOf could give one entry to two actors.
  headUIMapping_.erase(std::exchange(entry.ActorID, HeadUIInfoEntry::Free));
}

void HeadUIContainerPanel::ReleaseAllHeadUIExcept(int64_t except) {
  for (const HeadUIInfoEntry& entry : managedHeadUIs_) {
    // Freeing inside the loop is possible because FreeHeadUI erases from the map only, and the
    // deque keeps its size. Entries marked Free are skipped by the test for a positive ID.
    if (entry.ActorID > 0 && entry.ActorID != except) FreeHeadUI(entry.ActorID);
  }
}

int HeadUIContainerPanel::GetTotalHeadUICount() const {
  return static_cast<int>(std::count_if(managedHeadUIs_.begin(), managedHeadUIs_.end(),
                                        [](const HeadUIInfoEntry& entry) { return entry.ActorID > 0; }));
}

// Makes the pool of a kind at its first use. The pointer stays good when more kinds are added,
// since an unordered_map doesn't move its elements.
HeadUIPool* HeadUIContainerPanel::GetPool(int prefabType) {
  if (prefabType == HeadUIInfoDetail::NoPool) {
    D::error("HeadUIPool GetPool Error:prefabType is:" + std::to_string(prefabType));
    return nullptr;
  }
  // Looked up first because the arguments of try_emplace are evaluated even if the key exists:
  // each call would add another child to the layout.
  const auto present = pools_.find(prefabType);
  if (present != pools_.end()) return &present->second;
  return &pools_.try_emplace(prefabType, prefabType, poolContainer_->AddChild<UI::GameUIComponent>()).first->second;
}

// The screen.

void HeadUIContainerPanel::ResetAllHeadUILayer() {
  for (const HeadUIContainer& container : containers_) {
    GameObjectUtil::SetLayer(container.Ui()->gameObject, LayerDef::UI);
  }
}

void HeadUIContainerPanel::HideAllHeadUI(bool hide) {
  headContainer_->Widget()->At(hide ? outOfSight : Vec2(0));
  // Only hiding moves the place of the pools; showing leaves it out there, with the stored widgets
  // in it.
  if (hide) poolContainer_->Widget()->At(outOfSight);
  headContainer_->Visible(!hide);
}

void HeadUIContainerPanel::OnScreenRatioChanged(float matchWidthOrHeight) {
  if (CanvasScaler()) CanvasScaler()->match = matchWidthOrHeight;
  // The containers take the new scale on NextFrameExecute, not within this call.
  Wire<&HeadUIContainerPanel::UpdateContainerScaleFactor>(Events::Common::NextFrameExecute, this, true);
}

void HeadUIContainerPanel::UpdateContainerScaleFactor() {
  for (HeadUIContainer& container : containers_) container.UpdateScaleFactor();
}

void HeadUIContainerPanel::OutputHeadUIParam() {
  // Written at error level although nothing has failed; a match of 0 can also mean that there is
  // no scaler.
  D::error("HeadUIContainerPanel:OutputHeadUIParam matchWidthOrHeight={0} ",
           CanvasScaler() ? CanvasScaler()->match : 0);
  for (size_t i = 0; i < containers_.size(); ++i) {
    const Vec2 size = containers_[i].PanelSize();
    D::error("参数{0} panelSize:{1} {2} scaleFactor:{3}", static_cast<int>(i), size.x, size.y,
             containers_[i].ScaleFactor());
  }
}

void HeadUIContainerPanel::OnClientGmObject(std::shared_ptr<UI::ClientGmObject> obj) {
  const auto toggle = std::dynamic_pointer_cast<SetShowHeadUIParam>(obj);
  // Other kinds of these objects arrive through the same event and are left alone.
  if (!toggle) return;
  showParamForGM = toggle->ShouldShow;
  OutputHeadUIParam();
}

void HeadUIContainerPanel::Describe() {
  velmora::Describe<HeadUIContainerPanel>("HeadUIContainerPanel")
      .Base<UILogicBase>()
      .Note(UI::UILogicHandler{UIDef::UI_HEAD_UI_PANEL})
      .Field("headContainer", &HeadUIContainerPanel::headContainer_, UI::UIController{"PanelNode", ""})
      .Field("poolContainer", &HeadUIContainerPanel::poolContainer_, UI::UIController{"PoolContainer", ""});
}

}  // namespace velmora
