#pragma once

#include <map>
#include <string>
#include <string_view>
#include <variant>

namespace velmora::host {

/// Small values that outlive a run, in one JSON file. Main thread only.
class Preferences {
 public:
  /// Reads the file and forgets all else; done by the App. A damaged file is logged, moved aside and counts as empty.
  void Open(std::string path);

  bool Has(std::string_view key) const;
  /// `otherwise` also when the value is of the other kind.
  int Int(std::string_view key, int otherwise = 0) const;
  std::string Text(std::string_view key, std::string otherwise = {}) const;

  void Set(std::string_view key, int value);
  void Set(std::string_view key, std::string value);
  void Remove(std::string_view key);
  /// The App does it too, at pause and at its end.
  void Save();

 private:
  std::string path_;
  std::map<std::string, std::variant<int, std::string>, std::less<>> values_;
  bool changed_ = false;
};
Preferences& Prefs();

}  // namespace velmora::host
