#pragma once

#include <span>
#include <string>
#include <string_view>
#include <unordered_map>

#include "engine/root/base_component.h"

namespace velmora {

/// Texts by key, from lines "key=value".
class LocaleResource : public ResComponent {
 public:
  /// Leaves out lines that hold "#" or "//", and those with more than one `split`. The first value of a key stays; in
  /// values "\n" stands for a line end.
  void AddLanguageResource(std::string_view text, char split = '=');
  /// Empty for an unknown key.
  std::string GetStringByKey(const std::string& key) const;
  /// With "{0}", "{1}" ... replaced by the parameters.
  std::string GetStringByKey(const std::string& key, std::span<const std::string> param) const;

 private:
  std::unordered_map<std::string, std::string> localeValues_;
};

}  // namespace velmora
