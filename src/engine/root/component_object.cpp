#include "engine/root/component_object.h"

#include <algorithm>

#include "engine/assets/resource_mgr.h"
#include "host/app/log.h"

namespace velmora {

void BaseComponent::Enable(bool value) {
  if (value == mEnable) return;
  mEnable = value;
  value ? OnEnabled() : OnDisabled();
}

void BaseComponent::Owner(Engine::Implement::ComponentObject* value) {
  owner_ = value;
}

velmora::ResourceMgr* ResComponent::ResourceMgr() const {
  return dynamic_cast<velmora::ResourceMgr*>(Owner());
}

namespace Engine::Implement {

ComponentObject::ComponentObject() {
  static int64_t msGUID = 0;
  guid_ = ++msGUID;
}

void ComponentObject::Update() {
  for (updatedIndex_ = 0; updatedIndex_ < GetComponentCount(); ++updatedIndex_) {
    const std::shared_ptr<BaseComponent> component = mListComponent[static_cast<size_t>(updatedIndex_)];
    if (component->Enable()) host::Safely([&] { component->Update(); });  // the others have their turn all the same
    if (component->LifeOver() && Take(*component)) component->OnDestroy();
  }
}

void ComponentObject::Start() {
  for (size_t i = 0; i < mListComponent.size(); ++i) std::shared_ptr(mListComponent[i])->Start();
}

void ComponentObject::OnDestroy() {
  for (size_t i = 0; i < mListComponent.size(); ++i) std::shared_ptr(mListComponent[i])->OnDestroy();
  ClearList();
}

void ComponentObject::ClearList() {
  mListComponent.clear();
}

void ComponentObject::AddComponent(std::shared_ptr<BaseComponent> component) {
  component->Owner(this);
  mListComponent.push_back(std::move(component));
}

void ComponentObject::DelComponentByIndex(int index) {
  if (!GetComponentByIndex(index)) return;
  mListComponent.erase(mListComponent.begin() + index);
  if (index <= updatedIndex_) --updatedIndex_;
}

void ComponentObject::DelComponent(const BaseComponent& component) {
  Take(component);
}

/// False when the list doesn't hold it.
bool ComponentObject::Take(const BaseComponent& component) {
  const auto found = std::find_if(mListComponent.begin(), mListComponent.end(),
                                  [&component](const auto& held) { return held.get() == &component; });
  if (found == mListComponent.end()) return false;
  DelComponentByIndex(static_cast<int>(found - mListComponent.begin()));
  return true;
}

BaseComponent* ComponentObject::GetComponentByIndex(int index) const {
  return index >= 0 && index < GetComponentCount() ? mListComponent[static_cast<size_t>(index)].get() : nullptr;
}

}  // namespace Engine::Implement
}  // namespace velmora
