#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <stop_token>
#include <thread>
#include <utility>
#include <vector>

namespace velmora::host {

/// A value that several threads share, with its lock.
template <class T>
class Guarded {
 public:
  Guarded() = default;
  explicit Guarded(T value) : value_(std::move(value)) {}

  T Get() const {
    std::lock_guard lock(mutex_);
    return value_;
  }
  void Set(T value) {
    std::lock_guard lock(mutex_);
    std::swap(value_, value);  // the old value ends outside the lock
  }
  /// Runs `use(value)` under the lock and gives its result. `use` must not come back here.
  template <class F>
  auto With(F use) {
    std::lock_guard lock(mutex_);
    return use(value_);
  }

 private:
  mutable std::mutex mutex_;
  T value_{};
};

/// A thread with a name that tools show (15 characters of it). A higher `niceness` gives way to others; best effort.
/// What `body` throws ends the thread and goes to the log.
std::jthread Thread(const char* name, std::function<void(std::stop_token)> body, int niceness = 0);

/// Waits on a thread that may be asked to end meanwhile; false when it was.
bool Sleep(int milliseconds, const std::stop_token& stop);

/// Threads that take jobs in the order of their coming. They start as they are needed and then wait for more.
class Workers {
 public:
  /// A higher `niceness` gives way to other threads.
  explicit Workers(int threads, int niceness = 0);
  ~Workers() { Stop(); }

  /// The pool of the whole client: large enough for jobs that wait for disk or network.
  static Workers& Shared();
  /// For what may take its time: the same, but all other threads come first.
  static Workers& Background();
  /// For what the game loads: the shared ones, or with `GiveWay` those in the background. Main thread only.
  static Workers& Loading() { return GiveWay ? Background() : Shared(); }
  static inline bool GiveWay = false;
  /// For the files of an update: a few at a time, so that they hold up nobody else. Whoever orders them sets the limit.
  static Workers& Downloads();

  /// From any thread. What a job throws goes to the log.
  void Do(std::function<void(std::stop_token)> job);
  /// At most so many jobs run at once from here on; running ones are left alone. 0: a pause.
  void Limit(int threads);
  /// Drops the waiting jobs, asks the running ones to stop and waits for them. The pool can be used again afterwards.
  void Stop();

 private:
  void Work(const std::stop_token& stop);
  void Grow();

  std::mutex mutex_;
  std::condition_variable_any changed_;
  std::deque<std::function<void(std::stop_token)>> waiting_;
  std::vector<std::jthread> threads_;
  size_t running_ = 0;
  int limit_;
  const int niceness_;
};

}  // namespace velmora::host
