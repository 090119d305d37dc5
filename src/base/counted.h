#pragma once

#include <cstddef>
#include <utility>

namespace velmora {

/// A pointer that shares one heap object with its copies. Unlike std::shared_ptr it counts without atomics, so
/// calling a delegate or copying a reference costs an addition: all copies must stay on one thread at a time.
/// `T` has a public `size_t uses = 0` member.
template <class T>
class Counted {
 public:
  Counted() = default;
  explicit Counted(T* target) : target_(target) { Take(); }
  Counted(const Counted& other) : target_(other.target_) { Take(); }
  Counted(Counted&& other) noexcept : target_(std::exchange(other.target_, nullptr)) {}
  Counted& operator=(Counted other) noexcept {
    std::swap(target_, other.target_);
    return *this;
  }
  ~Counted() {
    if (target_ && --target_->uses == 0) delete target_;  // NOLINT(clang-analyzer-cplusplus.NewDelete): it miscounts
  }

  T* operator->() const { return target_; }
  T& operator*() const { return *target_; }
  explicit operator bool() const { return target_ != nullptr; }
  friend bool operator==(const Counted& a, const Counted& b) { return a.target_ == b.target_; }

 private:
  void Take() {
    if (target_) ++target_->uses;
  }

  T* target_ = nullptr;
};

}  // namespace velmora
