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
    std::lock_guard lock(mutex_);
    return static_cast<int>(queue_.size());
  }
  /// Throws when it is empty.
  T Peek() const {
    std::lock_guard lock(mutex_);
    if (queue_.empty()) throw std::out_of_range("The queue is empty");
    return queue_.front();
  }
  void Enqueue(T obj) {
    std::lock_guard lock(mutex_);
    queue_.push_back(std::move(obj));
  }
  /// False, and `t` its default value, when it is empty.
  bool Dequeue(T& t) {
    std::lock_guard lock(mutex_);
    const bool any = !queue_.empty();
    t = any ? std::move(queue_.front()) : T();
    if (any) queue_.pop_front();
    return any;
  }
  void Clear() {
    std::lock_guard lock(mutex_);
    queue_.clear();
  }
  std::vector<T> CopyToArray() const {
    std::lock_guard lock(mutex_);
    return {queue_.begin(), queue_.end()};
  }
  /// Removes what `filterFunc` accepts; answers how many. It runs under the lock and must not come back here. When it
  /// throws, nothing is removed.
  int Filter(const std::function<bool(const T&)>& filterFunc) {
    std::lock_guard lock(mutex_);
    std::vector<bool> accepted;
    for (const T& item : queue_) accepted.push_back(filterFunc(item));
    auto mark = accepted.begin();
    return static_cast<int>(std::erase_if(queue_, [&mark](const T&) -> bool { return *mark++; }));
  }

 private:
  explicit ThreadSafeQueue(std::vector<T> values)
      : queue_(std::move_iterator(values.begin()), std::move_iterator(values.end())) {}

  mutable std::mutex mutex_;
  std::deque<T> queue_;
};

}  // namespace velmora::Utils
