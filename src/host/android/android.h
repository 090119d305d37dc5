#pragma once

#include <functional>
#include <map>
#include <memory>
#include <span>
#include <stdexcept>
#include <string>
#include <utility>

#include "base/value.h"

namespace velmora::host {

/// Thrown by every call that the phone doesn't know or fails to carry out.
struct AndroidFailure : std::runtime_error {
  using runtime_error::runtime_error;
};

/// An object that lives on the phone's side.
class AndroidObject : public Tracked {
 public:
  explicit AndroidObject(std::string type) : type_(std::move(type)) {}

  Value Call(const std::string& method, const ValueList& arguments = {}) const;
  /// None until it is set.
  Value Get(const std::string& field) const;
  void Set(const std::string& field, Value value) { fields_.insert_or_assign(field, std::move(value)); }

 private:
  const std::string type_;
  std::map<std::string, Value> fields_;
};

/// The way to the classes of the phone that carries the client, which go by their full names. `Send` leads back to the
/// client. This host has no such phone: the world around the client plays its classes. Main thread only.
class Android {
 public:
  Value CallStatic(const std::string& type, const std::string& method, const ValueList& arguments = {}) const;
  std::shared_ptr<AndroidObject> New(const std::string& type) const { return std::make_shared<AndroidObject>(type); }
  /// What shows the client on the screen.
  std::shared_ptr<AndroidObject> Activity() const { return New("Activity"); }
  /// Hands `call` to the thread that owns the screen; it hasn't run yet when this returns.
  void OnUIThread(std::function<void()> call) const;

  using Method = std::function<Value(std::span<const Value> arguments)>;
  /// From now on `answer` plays that method, static or not.
  void Play(const std::string& type, const std::string& method, Method answer);

 private:
  std::map<std::string, Method> methods_;  // by "type.method"
};
Android& Bridge();

}  // namespace velmora::host
