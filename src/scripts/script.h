#pragma once

#include <string_view>

#include "app/main.h"
#include "host/script/domain.h"

// What script classes share. Scripts reach the client through the hub, the module manager and the native classes that
// they extend; native code reaches them only by name, through the domain.
namespace velmora::Game {

/// A method of `self` as a native callback of that type.
template <class D>
D Callback(const host::Instance& self, std::string_view method) {
  const auto& owner = dynamic_cast<const host::HasInstance&>(*self.Adaptor());
  return Main::Inst->AppDomain()->Callback<D>(owner.instance, method);
}

}  // namespace velmora::Game
