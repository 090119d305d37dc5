#pragma once

#include <memory>
#include <utility>

#include "protocol/msg_base.h"

namespace velmora::MsgUtils {

/// What every `Nested` is, whatever its class.
class AnyNested {
 public:
  explicit operator bool() const { return held_ != nullptr; }

 protected:
  AnyNested() = default;
  explicit AnyNested(std::unique_ptr<msg_base> held) : held_(std::move(held)) {}
  /// Throws `Missing` when there is none.
  msg_base& Held() const;

 private:
  friend msg_base& HeldOrMade(AnyNested& nested, const MessageType& type);  // the codec's
  std::unique_ptr<msg_base> held_;
};

/// A record inside a message, or nothing. Copies copy the record. The peer may leave any record out, so ask before
/// you use it: reaching into nothing throws `Missing`.
template <class T>
class Nested : public AnyNested {
 public:
  Nested() = default;
  Nested(T record) : AnyNested(std::make_unique<T>(std::move(record))) {}
  Nested(const Nested& other) : AnyNested(other ? std::make_unique<T>(*other) : nullptr) {}
  Nested(Nested&&) noexcept = default;
  Nested& operator=(const Nested& other) { return *this = Nested(other); }
  Nested& operator=(Nested&&) noexcept = default;

  T& operator*() { return static_cast<T&>(Held()); }
  const T& operator*() const { return static_cast<const T&>(Held()); }
  T* operator->() { return &**this; }
  const T* operator->() const { return &**this; }
};

}  // namespace velmora::MsgUtils
