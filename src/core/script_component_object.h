#pragma once

#include <algorithm>
#include <memory>
#include <vector>

#include "base/tracked.h"

namespace velmora::Utils {

/// An object made of objects of its kind: it hands start, update and dispose on to them, in the order added. For the
/// scripts; the engine layer's component owner is `Engine::Implement::ComponentObject`.
class ComponentObject : public Tracked {
 public:
  virtual void Start() { ForEach(&ComponentObject::Start); }
  virtual void Update() { ForEach(&ComponentObject::Update); }
  /// Forgets the children afterwards.
  virtual void Dispose() {
    ForEach(&ComponentObject::Dispose);
    children_.clear();
  }

  /// Doesn't start it.
  template <class T>
  std::shared_ptr<T> AddComponent() {
    auto added = std::make_shared<T>();
    children_.push_back(added);
    return added;
  }
  /// The first child that is a `T`, or none.
  template <class T>
  std::shared_ptr<T> GetComponent() const {
    const auto all = GetComponents<T>();
    return all.empty() ? nullptr : all.front();
  }
  template <class T>
  std::vector<std::shared_ptr<T>> GetComponents() const {
    std::vector<std::shared_ptr<T>> all;
    for (const auto& child : children_) {
      if (auto match = std::dynamic_pointer_cast<T>(child)) all.push_back(std::move(match));
    }
    return all;
  }
  /// The first child that is a `T`; doesn't dispose it.
  template <class T>
  void RemoveComponent() {
    const auto found = std::find(children_.begin(), children_.end(), GetComponent<T>());
    if (found != children_.end()) children_.erase(found);
  }

 private:
  void ForEach(void (ComponentObject::*work)()) {
    // Children may come and go meanwhile.
    for (size_t i = 0; i < children_.size(); ++i) {
      const std::shared_ptr<ComponentObject> child = children_[i];
      (child.get()->*work)();
    }
  }

  std::vector<std::shared_ptr<ComponentObject>> children_;
};

}  // namespace velmora::Utils
