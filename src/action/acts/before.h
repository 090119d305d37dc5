#pragma once

#include <map>
#include <memory>
#include <optional>
#include <utility>

namespace velmora::Engine::Implement {

/// How something was before the first of several acts changed it. They may overlap as they like: the last one that ends
/// puts it back. `T` tells what is changed; a type for each kind of change.
template <class T>
class Before {
 public:
  Before() = default;
  Before(const Before&) = delete;
  ~Before() { GiveBack(); }

  /// An act begins to change `object`, which is none for the scene as a whole. `now` counts when it is the first.
  void Take(const void* object, T now) {
    GiveBack();
    std::weak_ptr<T>& known = all[object];
    value = known.lock();
    if (!value) known = value = std::make_shared<T>(std::move(now));
    changed = object;
  }
  /// The act ends. Answers what is to be put back: none while others go on, and for who has changed nothing.
  std::optional<T> GiveBack() {
    if (!value) return {};
    const std::shared_ptr<T> mine = std::exchange(value, nullptr);
    if (mine.use_count() > 1) return {};
    all.erase(changed);
    return std::move(*mine);
  }

  /// What acts that change `object` now will put back. None when there are none.
  static std::shared_ptr<T> Of(const void* object) {
    const auto known = all.find(object);
    return known != all.end() ? known->second.lock() : nullptr;
  }

 private:
  static inline std::map<const void*, std::weak_ptr<T>> all;

  std::shared_ptr<T> value;
  const void* changed = nullptr;
};

}  // namespace velmora::Engine::Implement
