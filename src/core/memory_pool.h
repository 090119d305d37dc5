#pragma once

#include <deque>

#include "core/thread_safe_queue.h"

namespace velmora {

namespace Utils {

/// Keeps idle objects for reuse, the one freed first at the head. It makes none and resets none. `T` is a pointer type.
template <class T>
class MemoryPool {
 public:
  explicit MemoryPool(int maxSize = 10000) : _maxSize(maxSize) {}

  /// None when no object is idle: the caller makes one.
  T Alloc() {
    if (_objs.empty()) return T();
    T oldest = std::move(_objs.front());
    _objs.pop_front();
    return oldest;
  }
  /// False when it is full: the object is not kept.
  bool Free(T t) {
    if (Count() >= _maxSize) return false;
    _objs.push_back(std::move(t));
    return true;
  }
  void Dispose() { _objs.clear(); }
  int Count() const { return static_cast<int>(_objs.size()); }

 private:
  std::deque<T> _objs;
  int _maxSize;
};

/// The same for several threads. Frees at the same moment may leave a few more than `maxSize`.
template <class T>
class MemoryPoolSafe {
 public:
  explicit MemoryPoolSafe(int maxSize = 10) : _maxSize(maxSize) {}

  T Alloc() {
    T oldest;
    _objs.Dequeue(oldest);
    return oldest;
  }
  void Free(T t) {
    if (Count() < _maxSize) _objs.Enqueue(std::move(t));
  }
  void Dispose() { _objs.Clear(); }
  int Count() const { return _objs.Count(); }

 private:
  ThreadSafeQueue<T> _objs;
  int _maxSize;
};

}  // namespace Utils

namespace Engine::Implement {
using Utils::MemoryPool;
}

}  // namespace velmora
