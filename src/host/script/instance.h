#pragma once

#include <memory>
#include <span>
#include <string>

#include "base/text/format.h"
#include "base/type.h"

// Script classes are C++ classes that derive from `Instance` and are described with `Describe<C>().Script()`. One that
// extends a native class has two sides: the script object, and the adaptor, a real object of the native class that
// stands for it towards native code. Each side finds the other; whoever holds one by a shared pointer holds both.
namespace velmora::host {

/// The base of every script class.
class Instance : public Tracked, public HasText {
 public:
  const Type& ScriptType() const;

  /// The native side; none without one, and while the constructor runs.
  Tracked* Adaptor() const { return adaptor_.Get(); }
  /// The native side as the class that the script extends. Inside an overriding method its operation of the same name
  /// is the inherited one: `Base<BaseModule>().Start()`. Throws `Missing` when there is none.
  template <class N>
  N& Base() const {
    return *adaptor_.As<N>();
  }

  /// What the class's own ToString() gives when it describes one, else the full name of the class.
  std::string OwnText() const override;

 private:
  friend struct HasInstance;
  mutable const Type* type_ = nullptr;
  Ref<Tracked> adaptor_;
};

/// What every adaptor is besides its native class. Owns the script object.
struct HasInstance : HasText {
  /// Joins the two sides, for good. `adaptor` is this object.
  void Join(std::shared_ptr<Instance> script, Tracked& adaptor);
  std::string OwnText() const override { return instance->OwnText(); }

  std::shared_ptr<Instance> instance;  // dies with the adaptor: to give it away use `ToScript`
};

/// What scripts see of an object: its script side when it is an adaptor, else the object itself.
Value ToScript(const Value& object);
/// What native code sees of an object: its adaptor when it is a script object that has one, else the object itself.
Value ToNative(const Value& object);

/// Calls a method of a script class on `self` (none: a static one). Until it ends it stands in `ScriptStack`.
Value Invoke(const Type& type, const Method& method, Instance* self, std::span<const Value> arguments);
/// The script methods that run on this thread, innermost first, one a line.
std::string ScriptStack();

}  // namespace velmora::host
