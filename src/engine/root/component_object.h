#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/root/base_component.h"

namespace velmora::Engine::Implement {

/// Owns an ordered list of components and updates them in that order. Components may add and remove components, and
/// end themselves, while the list is being walked.
class ComponentObject : public Tracked {
 public:
  ComponentObject();

  /// Updates every enabled component, those added meanwhile included; removes the ones whose life is over.
  virtual void Update();
  virtual void Start();
  virtual void OnDestroy();
  virtual void ClearList();

  /// Counts from 1 over all component objects of the process.
  int64_t GUID() const { return guid_; }

  template <class T>
  T& AddComponent() {
    auto component = std::make_shared<T>();
    T& added = *component;
    AddComponent(std::move(component));
    return added;
  }
  void AddComponent(std::shared_ptr<BaseComponent> component);
  /// The object's `T`, made when it has none.
  template <class T>
  static T& Add(ComponentObject& object) {
    T* present = object.GetComponent<T>();
    return present ? *present : object.AddComponent<T>();
  }
  /// The first one that is a `T`, or none.
  template <class T>
  T* GetComponent() const {
    for (const auto& component : mListComponent) {
      if (T* match = dynamic_cast<T*>(component.get())) return match;
    }
    return nullptr;
  }
  template <class T>
  std::vector<T*> GetComponents() const {
    std::vector<T*> matches;
    for (const auto& component : mListComponent) {
      if (T* match = dynamic_cast<T*>(component.get())) matches.push_back(match);
    }
    return matches;
  }
  /// Switches the object's `T` on, made when it has none, or off.
  template <class T>
  void EnableComponent(bool enable) {
    EnableComponent<T>(*this, enable);
  }
  template <class T>
  static void EnableComponent(ComponentObject& object, bool enable) {
    T* component = enable ? &Add<T>(object) : object.GetComponent<T>();
    if (component) component->Enable(enable);
  }

  /// Both remove without calling `OnDestroy`.
  void DelComponentByIndex(int index);
  void DelComponent(const BaseComponent& component);
  BaseComponent* GetComponentByIndex(int index) const;
  int GetComponentCount() const { return static_cast<int>(mListComponent.size()); }

 protected:
  std::vector<std::shared_ptr<BaseComponent>> mListComponent;

 private:
  bool Take(const BaseComponent& component);

  int64_t guid_;
  int updatedIndex_ = 0;  // the place of the one whose update runs
};

}  // namespace velmora::Engine::Implement
