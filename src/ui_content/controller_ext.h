#pragma once

#include <utility>
#include <vector>

#include "base/value.h"
#include "host/tree/component.h"

namespace velmora {

/// Whatever scripts want to know about an object later on: a few values, each under any key.
class ControllerExt : public host::Component {
 public:
  /// Takes the place of what stood under that key. Throws BadValue without a key.
  void addParam(const Value& key, Value param);
  /// None for a key that was never given.
  Value getParam(const Value& key) const;

  static void Describe();

 private:
  std::vector<std::pair<Value, Value>> parameters_;
};

}  // namespace velmora
