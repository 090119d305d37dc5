#include "engine/object/component_object.h"

#include <algorithm>

#include "engine/service/resource_mgr.h"

namespace velmora {

void BaseComponent::Enable(bool value) {
  if (value == mEnable) return;
  mEnable = value;
  value ? OnEnabled() : OnDisabled();
}

void BaseComponent::Owner(Engine::Implement::ComponentObject* value) {
  mOwner = value;
}

velmora::ResourceMgr* ResComponent::ResourceMgr() const {
  return dynamic_cast<velmora::ResourceMgr*>(Owner());
}

namespace Engine::Implement {

ComponentObject::ComponentObject() {
  static int64_t msGUID = 0;
  mGUID = ++msGUID;
}

void ComponentObject::Update() {
  for (size_t i = 0; i < mListComponent.size();) {
    const std::shared_ptr<BaseComponent> component = mListComponent[i];
    if (component->Enable()) component->Update();
    const bool inPlace = i < mListComponent.size() && mListComponent[i] == component;
    if (!component->LifeOver()) {
      ++i;
    } else if (inPlace) {
      mListComponent.erase(mListComponent.begin() + static_cast<std::ptrdiff_t>(i));
      component->OnDestroy();
    }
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
  if (GetComponentByIndex(index)) mListComponent.erase(mListComponent.begin() + index);
}

void ComponentObject::DelComponent(const BaseComponent& component) {
  const auto found = std::find_if(mListComponent.begin(), mListComponent.end(),
                                  [&component](const auto& held) { return held.get() == &component; });
  if (found != mListComponent.end()) mListComponent.erase(found);
}

BaseComponent* ComponentObject::GetComponentByIndex(int index) const {
  return index >= 0 && index < GetComponentCount() ? mListComponent[static_cast<size_t>(index)].get() : nullptr;
}

}  // namespace Engine::Implement
}  // namespace velmora
