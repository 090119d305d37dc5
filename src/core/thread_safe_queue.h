#pragma once

#include <deque>
#include <functional>
#include <mutex>
#include <stdexcept>
#include <vector>

namespace velmora::Utils {

/// First in, first out, between threads. Each operation is atomic for itself.
template <class T>
class ThreadSafeQueue {
 public:
  ThreadSafeQueue() = default;
  static ThreadSafeQueue InitFromArray(std::vector<T> initValues) { return ThreadSafeQueue(std::move(initValues)); }

  int Count() const {
    std::lock_guard lock(syncLock);
    return static_cast<int>(queue.size());
  }
  /// Throws when it is empty.
  T Peek() const {
    std::lock_guard lock(syncLock);
    if (queue.empty()) throw std::out_of_range("The queue is empty");
    return queue.front();
  }
  void Enqueue(T obj) {
    std::lock_guard lock(syncLock);
    queue.push_back(std::move(obj));
  }
  /// False, and `t` its default value, when it is empty.
  bool Dequeue(T& t) {
    std::lock_guard lock(syncLock);
    const bool any = !queue.empty();
    t = any ? std::move(queue.front()) : T();
    if (any) queue.pop_front();
    return any;
  }
  void Clear() {
    std::lock_guard lock(syncLock);
    queue.clear();
  }
  std::vector<T> CopyToArray() const {
    std::lock_guard lock(syncLock);
    return {queue.begin(), queue.end()};
  }
  /// Removes what `filterFunc` accepts; answers how many. It runs under the lock and must not come back here. When it
  /// throws, nothing is removed.
  int Filter(const std::function<bool(const T&)>& filterFunc) {
    std::lock_guard lock(syncLock);
    std::vector<bool> accepted;
    for (const T& item : queue) accepted.push_back(filterFunc(item));
    auto mark = accepted.begin();
    return static_cast<int>(std::erase_if(queue, [&mark](const T&) -> bool { return *mark++; }));
  }

 private:
  explicit ThreadSafeQueue(std::vector<T> values)
      : queue(std::move_iterator(values.begin()), std::move_iterator(values.end())) {}

  mutable std::mutex syncLock;
  std::deque<T> queue;
};

}  // namespace velmora::Utils
