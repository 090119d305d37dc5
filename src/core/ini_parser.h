#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace velmora {

/// Texts of the form
///   [section]
///   key = value  ; comment
/// The first value of a key stays; what stands before the first section is left out.
class INIParser {
 public:
  INIParser() = default;
  INIParser(std::string_view content, bool ignoreCase) { Parse(content, ignoreCase); }

  /// Replaces what is there. `ignoreCase`: sections, keys and values are all kept in lower case.
  void Parse(std::string_view content, bool ignoreCase);
  void Clear() { sections_.clear(); }
  void AddSection(std::string_view section, std::string_view key, std::string_view value);

  bool SectionExists(std::string_view section) const { return sections_.contains(section); }
  bool KeyExists(std::string_view section, std::string_view key) const { return Find(section, key) != nullptr; }
  std::optional<std::string> GetSectionValue(std::string_view section, std::string_view key) const;
  std::optional<std::string> GetString(std::string_view section, std::string_view key) const {
    return GetSectionValue(section, key);
  }
  // The lowest number of the kind when there is no such key or no number in it.
  int GetInt(std::string_view section, std::string_view key) const;
  float GetSingle(std::string_view section, std::string_view key) const;
  // Whether the value is there, and a number. One that is none gives 0.
  bool GetInt(std::string_view section, std::string_view key, int& value) const;
  bool GetSingle(std::string_view section, std::string_view key, float& value) const;
  bool GetString(std::string_view section, std::string_view key, std::string& value) const;

 private:
  using Section = std::map<std::string, std::string, std::less<>>;
  const std::string* Find(std::string_view section, std::string_view key) const;

  std::map<std::string, Section, std::less<>> sections_;
};

}  // namespace velmora
