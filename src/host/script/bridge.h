#pragma once

#include "host/app/log.h"
#include "host/script/instance.h"

namespace velmora::host {

/// One overridable operation of an adaptor: finds the script's method of that name and calls it.
///
///   void Start() override { start_.Call(*instance, [&] { BaseModule::Start(); }); }
///   host::Bridge start_{"Start"};
///
/// `Describe::Extends` lists the names, so that script authors needn't describe their overrides.
class Bridge {
 public:
  explicit Bridge(const char* method) : name_(method) {}

  /// The script's method when its class has one and it is not running on this object already; else `native`. So an
  /// override reaches what it overrides by calling the same operation.
  template <class Native, class... A>
  auto Call(Instance& self, Native native, const A&... arguments) -> decltype(native()) {
    if (running_ || !Found(self, sizeof...(A))) return native();
    const Value result = Run(self, arguments...);
    if constexpr (!std::is_void_v<decltype(native())>) return result.To<decltype(native())>();
  }

  /// The same where things have to go on: what the script throws is logged.
  template <class Native>
  void Try(Instance& self, Native native) {
    if (running_ || !Found(self, 0)) return native();
    try {
      Run(self);
    } catch (const std::exception& error) {
      LogError(error.what());
    }
  }

  /// The script's method, which has to be there: for interfaces, whose operations do nothing by themselves.
  template <class R, class... A>
  R Demand(Instance& self, const A&... arguments) {
    if (!Found(self, sizeof...(A))) throw Missing(self.ScriptType().name + " has no " + name_);
    return Run(self, arguments...).template To<R>();
  }

 private:
  bool Found(const Instance& self, size_t arguments) {
    if (!sought_) method_ = self.ScriptType().FindMethod(name_, arguments);
    sought_ = true;
    return method_ != nullptr;
  }
  template <class... A>
  Value Run(Instance& self, const A&... arguments) {
    const Value values[] = {Value::From(arguments)..., Value()};
    struct End {
      ~End() { running = false; }
      bool& running;
    } const end{running_};
    running_ = true;
    return Invoke(self.ScriptType(), *method_, &self, std::span(values, sizeof...(A)));
  }

  const char* name_;
  const Method* method_ = nullptr;
  bool sought_ = false, running_ = false;
};

}  // namespace velmora::host
