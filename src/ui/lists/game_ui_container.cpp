#include "ui/lists/game_ui_container.h"

#include <algorithm>
#include <utility>

#include "core/debug_log.h"
#include "core/hub.h"
#include "engine/levels/pool_manager.h"
#include "host/app/log.h"
#include "host/ui/layout.h"
#include "ui/frames/ui_tools.h"
#include "ui/widgets/drag_event_trigger_listener.h"

namespace velmora::Game::UI {

void GameUIContainer::OnInit() {
  GameUIComponent::OnInit();
  const Ref<host::Node> first = ContainerTransform()->Child(0);
  if (first && first->Name() == TEMPLATE) {
    template_ = first;
    UIExtensions::SetActiveIf(template_, false);
  }
  UseChildPool(usePool_);
  AttachChildCache();
  childListDirty = true;
}

Ref<host::Node> GameUIContainer::Shelf(const char* kind) const {
  const Ref<host::Node> shelf = host::Node::Create(kind + ("_" + gameObject->Name()));
  shelf->Active(false);
  shelf->Parent(ContainerTransform(), false);
  return shelf;
}

void GameUIContainer::UseChildPool(bool value) {
  usePool_ = value;
  if (value && !poolNode_) poolNode_ = Shelf(POOLOBJECT);
  while (const std::shared_ptr<GameUIComponent> parked = value ? nullptr : childPool_.Alloc()) {
    host::Destroy(parked->gameObject);
    parked->Dispose(false);
    Forget(parked);
  }
}

void GameUIContainer::AttachChildCache() {
  const std::vector<Ref<host::Node>> placed = ContainerTransform()->Children();
  if (placed.size() < 3) return;  // the template and the pool are two
  cacheNode_ = Shelf(CACHEOBJECT);
  for (const Ref<host::Node>& child : placed) {
    if (IsChild(child)) child->Parent(cacheNode_, false);
  }
}

bool GameUIContainer::IsChild(const Ref<host::Node>& child) const {
  const std::string& name = child->Name();
  return child != poolNode_ && child != gameObject && name != TEMPLATE && name.find(POOLOBJECT) == name.npos &&
         name.find(CACHEOBJECT) == name.npos;
}

int GameUIContainer::ChildCount() {
  if (!gameObject) return 0;
  if (!childList.empty() && !childList.front()) childListDirty = true;
  if (std::exchange(childListDirty, false)) {
    childList = ContainerTransform()->Children();
    std::erase_if(childList, [this](const Ref<host::Node>& child) { return !IsChild(child); });
  }
  return static_cast<int>(childList.size());
}

Ref<host::Node> GameUIContainer::GetChildByIndex(int index) {
  return index >= 0 && index < ChildCount() ? childList[static_cast<size_t>(index)] : nullptr;
}

Ref<host::Node> GameUIContainer::TakeFromPool() {
  while (const std::shared_ptr<GameUIComponent> parked = usePool_ ? childPool_.Alloc() : nullptr) {
    if (!parked->gameObject) continue;  // somebody has destroyed it
    parked->FromPool = true;
    parked->gameObject->Parent(ContainerTransform(), false);
    return parked->gameObject;
  }
  return nullptr;
}

/// One that the layout has, one of the shared ones, or a copy of the template.
Ref<host::Node> GameUIContainer::MakeChild() const {
  const std::vector<Ref<host::Node>> placed = cacheNode_ ? cacheNode_->Children() : std::vector<Ref<host::Node>>();
  if (!placed.empty()) {
    placed.front()->Parent(ContainerTransform(), false);
    return placed.front();
  }
  const Ref<host::Node> shared =
      resTemplate.empty() ? nullptr : PoolManager::Instance().Spawn(resTemplate, ContainerTransform());
  return shared || !template_ ? shared : UITools::AddChild(ContainerTransform(), template_);
}

Ref<host::Node> GameUIContainer::AddChild() {
  if (!gameObject) return nullptr;
  Ref<host::Node> child = TakeFromPool();
  if (!child) {
    child = MakeChild();
    if (!child) {
      D::error(PlaceOf(*gameObject) + " has no template for its children");
      return nullptr;
    }
    child->Active(true);
  }
  child->LocalRotation(Quat(1, 0, 0, 0));
  if (template_) child->Scale(template_->Scale());
  childListDirty = true;
  return child;
}

void GameUIContainer::UnSpawn() {
  if (resTemplate.empty() || !gameObject) return;
  ChildCount();
  for (const Ref<host::Node>& child : std::exchange(childList, {})) {
    if (!child) continue;  // somebody has destroyed it
    if (const std::shared_ptr<GameUIComponent> widget = UIExtensions::ToGameUIComponent(child)) {
      widget->Dispose(false);
      widget->gameObject = nullptr;
      Forget(widget);
      if (!child) continue;
    }
    // Whoever gets it next wants none of the callbacks that were registered here.
    for (const auto& listener : child->GetAllBelow<EventTriggerListener>()) host::DestroyNow(listener);
    for (const auto& listener : child->GetAllBelow<DragEventTriggerListener>()) host::DestroyNow(listener);
    PoolManager::Instance().UnSpawn(resTemplate, child);
  }
}

std::shared_ptr<GameUIComponent> GameUIContainer::RemoveChildByIndex(int index) {
  const Ref<host::Node> child = GetChildByIndex(index);
  return child ? DisposeChild(child) : nullptr;
}

std::shared_ptr<GameUIComponent> GameUIContainer::DisposeChild(const Ref<host::Node>& child) {
  const auto isHere = [&] { return child && child->Parent() == ContainerTransform(); };
  const std::shared_ptr<GameUIComponent> widget = isHere() ? UIExtensions::ToGameUIComponent(child) : nullptr;
  if (widget) widget->Dispose(usePool_);
  childListDirty = true;         // it is gone in any case
  if (!isHere()) return widget;  // others have taken it, or its own `Dispose` has removed it or closed the screen
  if (widget && usePool_ && childPool_.Free(widget)) {
    child->Parent(poolNode_, false);
    return widget;
  }
  if (widget) {
    widget->Dispose(false);
    Forget(widget);
  }
  host::Destroy(child);
  return widget;
}

void GameUIContainer::Clear() {
  while (const int count = ChildCount()) RemoveFirst(count);
}

void GameUIContainer::RemoveFirst(int count) {
  for (const Ref<host::Node>& child : std::vector(childList.begin(), childList.begin() + count)) DisposeChild(child);
}

void GameUIContainer::AddOrRemove(int count, const Delegate<void()>& addOne) {
  const int have = ChildCount();
  for (int i = have; i < count && gameObject; ++i) host::Safely(addOne);  // one that fails costs nobody the others
  if (have > count) RemoveFirst(have - std::max(count, 0));
}

void GameUIContainer::Resize(int count, const Delegate<void()>& addOne) {
  const bool wasVisible = Visible();
  isResizing = true;
  if (ChildCount() != count) Visible(false);
  AddOrRemove(count, addOne);
  if (wasVisible) Visible(true);
  isResizing = false;
}

void GameTile::OnInit() {
  if (const Ref<host::LayoutGroup> group = GetComponent<host::LayoutGroup>()) layoutNode_ = &group->Self();
  GameUIContainer::OnInit();
}

Ref<host::Node> GameTile::ContainerTransform() const {
  return layoutNode_ ? layoutNode_ : gameObject;
}

void GameTile::OnShow(const Value& param) {
  GameUIContainer::OnShow(param);
  if (ClearChildWhenShow && !isResizing) Clear();
}

void GameTilePerUpdate::OnHide() {
  GameTile::OnHide();
  PauseUpdate();
}

void GameTilePerUpdate::Clear() {
  PauseUpdate();
  totalCount_ = 0;
  GameTile::Clear();
}

void GameTilePerUpdate::PauseUpdate() {
  Events::Common::NextFrameExecute -= Bind<&GameTilePerUpdate::NextFrameExecute>(this);
  hasMoreToAdd_ = false;
}

void GameTilePerUpdate::Resize(int count, const Delegate<void()>& addOne) {
  PauseUpdate();
  isResizing = true;
  const int have = ChildCount();
  if (have != count) Visible(false);
  AddOrRemove(std::min(count, have + 1), addOne);
  currentCount_ = ChildCount();
  totalCount_ = count;
  for (int i = 0; i < currentCount_; ++i) {
    if (const Ref<host::Node> item = GetChildByIndex(i)) host::Safely(onUpdateItem, item, i);
  }
  if (have != count || !Visible()) Visible(true);  // it may still be about to hide
  isResizing = false;
  if (!gameObject) return;

  hasMoreToAdd_ = currentCount_ < totalCount_;  // whoever fills an item may have asked for another number
  if (hasMoreToAdd_) {
    Events::Common::NextFrameExecute += Bind<&GameTilePerUpdate::NextFrameExecute>(this);
  } else {
    OnAddEnd();
  }
}

void GameTilePerUpdate::NextFrameExecute() {
  if (!hasMoreToAdd_) return;
  if (currentCount_ < totalCount_) {
    host::Safely(onAddItem, currentCount_++);
    if (!hasMoreToAdd_ || !gameObject) return;  // it was called off
    Events::Common::NextFrameExecute += Bind<&GameTilePerUpdate::NextFrameExecute>(this);
  } else {
    hasMoreToAdd_ = false;
    host::Safely(OnAddEnd);
  }
}

}  // namespace velmora::Game::UI
