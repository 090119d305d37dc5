#include "ui_content/controller_ext.h"

#include <algorithm>

#include "base/describe.h"

namespace velmora {

void ControllerExt::addParam(const Value& key, Value param) {
  if (key.IsNone()) throw BadValue("A parameter needs a key");
  // Nobody can ask any more for what stands under an object that is gone.
  std::erase_if(parameters_, [&](const auto& entry) { return entry.first.IsNone() || entry.first == key; });
  parameters_.emplace_back(key, std::move(param));
}

Value ControllerExt::getParam(const Value& key) const {
  if (key.IsNone()) return {};
  const auto found =
      std::find_if(parameters_.begin(), parameters_.end(), [&](const auto& e) { return e.first == key; });
  return found != parameters_.end() ? found->second : Value();
}

void ControllerExt::Describe() {
  velmora::Describe<ControllerExt>("ControllerExt").Base<host::Component>();
}

}  // namespace velmora
