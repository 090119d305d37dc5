#pragma once

#include <deque>

#include "core/thread_safe_queue.h"

namespace velmora {

namespace Utils {

/// Keeps idle objects for reuse, the one freed first at the head. It makes none and resets none. `T` is a pointer type.
template <class T>
class MemoryPool {
 public:
  explicit MemoryPool(int maxSize = 10000) : maxSize_(maxSize) {}

  /// None when no object is idle: the caller makes one.
  T Alloc() {
    if (objects_.empty()) return T();
    T oldest = std::move(objects_.front());
    objects_.pop_front();
    return oldest;
  }
  /// False when it is full: the object is not kept.
  bool Free(T t) {
    if (Count() >= maxSize_) return false;
    objects_.push_back(std::move(t));
    return true;
  }
  void Dispose() { objects_.clear(); }
  int Count() const { return static_cast<int>(objects_.size()); }

 private:
  std::deque<T> objects_;
  int maxSize_;
};

/// The same for several threads. Frees at the same moment may leave a few more than `maxSize`.
template <class T>
class MemoryPoolSafe {
 public:
  explicit MemoryPoolSafe(int maxSize = 10) : maxSize_(maxSize) {}

  T Alloc() {
    T oldest;
    objects_.Dequeue(oldest);
    return oldest;
  }
  void Free(T t) {
    if (Count() < maxSize_) objects_.Enqueue(std::move(t));
  }
  void Dispose() { objects_.Clear(); }
  int Count() const { return objects_.Count(); }

 private:
  ThreadSafeQueue<T> objects_;
  int maxSize_;
};

}  // namespace Utils

namespace Engine::Implement {
using Utils::MemoryPool;
}

}  // namespace velmora
