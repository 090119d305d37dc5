#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace velmora::host {

/// Where passwords are remembered: the system's protected store. This host has none, so they live in memory until the
/// program ends, and never in a file. Main thread only.
class Secrets {
 public:
  std::optional<std::string> Load(std::string_view key) const;
  void Save(std::string_view key, std::string value);

 private:
  std::map<std::string, std::string, std::less<>> values_;
};
Secrets& SafeStore();

}  // namespace velmora::host
