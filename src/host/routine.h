#pragma once

#include <concepts>
#include <coroutine>
#include <cstdint>
#include <exception>
#include <utility>

namespace velmora {

/// The next frame, after its updates.
struct NextFrame {};
/// So much game time, at least until the next frame.
struct Seconds {
  float count = 0;
};
/// After everything is drawn.
struct EndOfFrame {};
/// Requests and loads: whatever can say that it is done.
template <class R>
concept Awaited = requires(const R& r) {
  { r.Done() } -> std::convertible_to<bool>;
};

/// Names a routine that was started; never reused. 0: none.
using RoutineId = uint64_t;

/// Work over several frames: a coroutine that belongs to the component which runs it (`Component::Run`).
///
///   Routine Door::Open(float wait) {
///     co_await Seconds{wait};
///     WebRequest answer = co_await Web().Get(url);
///     co_await Slide(2.f);                            // another routine: runs inside and throws here what it threw
///   }
///
/// Every wait lasts at least until the next frame, also for what is done already. Take parameters by value, capture
/// nothing. A line with `co_await` must hold no braced or `?:` temporary of a class that frees something and no
/// capturing lambda: make them on the line before (g++ 12 frees them twice).
class [[nodiscard]] Routine {
 public:
  struct promise_type;
  using Handle = std::coroutine_handle<promise_type>;

  /// What a routine waits for.
  struct Wait {
    enum Kind { Frame, Time, End, Request } kind = Frame;
    float seconds = 0;
    const void* request = nullptr;
    bool (*done)(const void* request) = nullptr;
  };

  Routine(Routine&& other) noexcept : handle_(std::exchange(other.handle_, nullptr)) {}
  Routine& operator=(Routine&& other) noexcept {
    std::swap(handle_, other.handle_);
    return *this;
  }
  /// Drops a routine that has not ended, with its locals in order.
  ~Routine() {
    if (handle_) handle_.destroy();
  }

  // For the scheduler: goes on until the next wait or the end, and throws what the routine threw.
  void Resume();
  bool Ended() const { return handle_.done(); }
  const Wait& Waiting() const;

 private:
  explicit Routine(Handle handle) : handle_(handle) {}

  Handle handle_;
};

struct Routine::promise_type {
  promise_type* outermost = this;  // keeps `innermost` and `wait` for all that run inside it
  Handle innermost = Handle::from_promise(*this);
  Wait wait;
  Handle outer;  // goes on when this one ends
  std::exception_ptr thrown;

  template <class R>
  struct Pause {
    promise_type& self;
    Wait wait;
    R request;

    bool await_ready() const noexcept { return false; }
    void await_suspend(Handle) noexcept {
      wait.request = &request;
      self.outermost->wait = wait;
    }
    R await_resume() { return std::move(request); }
  };
  struct Nested {
    Routine inner;

    bool await_ready() const noexcept { return false; }
    Handle await_suspend(Handle outer) noexcept {
      promise_type& promise = inner.handle_.promise();
      promise.outer = outer;
      promise.outermost = outer.promise().outermost;
      return promise.outermost->innermost = inner.handle_;
    }
    void await_resume() const {
      if (inner.handle_.promise().thrown) std::rethrow_exception(inner.handle_.promise().thrown);
    }
  };
  struct Return {
    bool await_ready() const noexcept { return false; }
    std::coroutine_handle<> await_suspend(Handle ended) const noexcept {
      promise_type& promise = ended.promise();
      if (!promise.outer) return std::noop_coroutine();
      return promise.outermost->innermost = promise.outer;
    }
    void await_resume() const noexcept {}
  };

  Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
  std::suspend_always initial_suspend() const noexcept { return {}; }
  Return final_suspend() const noexcept { return {}; }
  void return_void() const {}
  void unhandled_exception() { thrown = std::current_exception(); }

  Pause<NextFrame> await_transform(NextFrame next) { return {*this, {}, next}; }
  Pause<Seconds> await_transform(Seconds time) { return {*this, {Wait::Time, time.count}, time}; }
  Pause<EndOfFrame> await_transform(EndOfFrame end) { return {*this, {Wait::End}, end}; }
  /// Gives the request back: `WebRequest answer = co_await Web().Get(url);`
  template <Awaited R>
  Pause<R> await_transform(R request) {
    const auto done = [](const void* r) -> bool { return static_cast<const R*>(r)->Done(); };
    return {*this, {Wait::Request, 0, nullptr, done}, std::move(request)};
  }
  Nested await_transform(Routine inner) { return {std::move(inner)}; }
};

inline void Routine::Resume() {
  promise_type& promise = handle_.promise();
  promise.innermost.resume();
  if (handle_.done() && promise.thrown) std::rethrow_exception(promise.thrown);
}

inline const Routine::Wait& Routine::Waiting() const {
  return handle_.promise().wait;
}

}  // namespace velmora
