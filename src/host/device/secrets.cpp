/*
 * Keeps values by key in the map of one shared object; saving under a known key replaces its
 * value, and an unknown key loads none.
 */
#include "host/device/secrets.h"

#include <utility>

namespace velmora::host {

std::optional<std::string> Secrets::Load(std::string_view key) const {
  const auto found = values_.find(key);
  return found == values_.end() ? std::nullopt : std::optional(found->second);
}

void Secrets::Save(std::string_view key, std::string value) {
  values_.insert_or_assign(std::string(key), std::move(value));
}

Secrets& SafeStore() {
  static Secrets secrets;
  return secrets;
}

}  // namespace velmora::host
