#include "core/ini_parser.h"

#include <algorithm>
#include <limits>

#include "base/text/format.h"
#include "base/text/split.h"

namespace velmora {

namespace {

/// The name in a line "[name]", of letters, digits, "_", blanks and dots.
std::optional<std::string_view> HeaderIn(std::string_view line) {
  const auto belongs = [](char c) {
    return (c >= '0' && c <= '9') || ((c | 32) >= 'a' && (c | 32) <= 'z') || (c & 0x80) || c == '_' || c == ' ' ||
           c == '\t' || c == '.';
  };
  const size_t end = line.find(']');
  if (end == line.npos || !std::all_of(line.begin() + 1, line.begin() + end, belongs)) return std::nullopt;
  return Trim(line.substr(1, end - 1));
}

template <class N>
bool Read(const std::string* text, std::optional<N> (*parse)(std::string_view), N& value) {
  const std::optional<N> number = text ? parse(Trim(*text)) : std::nullopt;
  value = number.value_or(text ? N() : std::numeric_limits<N>::lowest());
  return number.has_value();
}

}  // namespace

void INIParser::Parse(std::string_view content, bool ignoreCase) {
  Clear();
  const std::string text = ignoreCase ? LowerCase(content) : std::string(content);
  std::optional<std::string_view> section;
  for (std::string_view line : Split(text, "\n")) {
    line = Trim(line);
    if (line.starts_with('[')) {
      section = HeaderIn(line);
      continue;
    }
    line = line.substr(0, line.find(';'));
    const size_t equals = line.find('=');
    if (section && equals != line.npos)
      AddSection(*section, Trim(line.substr(0, equals)), Trim(line.substr(equals + 1)));
  }
}

void INIParser::AddSection(std::string_view section, std::string_view key, std::string_view value) {
  sections_[std::string(section)].emplace(key, value);
}

const std::string* INIParser::Find(std::string_view section, std::string_view key) const {
  const auto keys = sections_.find(section);
  if (keys == sections_.end()) return nullptr;
  const auto value = keys->second.find(key);
  return value == keys->second.end() ? nullptr : &value->second;
}

std::optional<std::string> INIParser::GetSectionValue(std::string_view section, std::string_view key) const {
  const std::string* value = Find(section, key);
  return value ? std::optional(*value) : std::nullopt;
}

int INIParser::GetInt(std::string_view section, std::string_view key) const {
  int value = 0;
  return GetInt(section, key, value) ? value : std::numeric_limits<int>::lowest();
}

float INIParser::GetSingle(std::string_view section, std::string_view key) const {
  float value = 0;
  return GetSingle(section, key, value) ? value : std::numeric_limits<float>::lowest();
}

bool INIParser::GetInt(std::string_view section, std::string_view key, int& value) const {
  return Read(Find(section, key), &ParseInt, value);
}

bool INIParser::GetSingle(std::string_view section, std::string_view key, float& value) const {
  return Read(Find(section, key), &ParseFloat, value);
}

bool INIParser::GetString(std::string_view section, std::string_view key, std::string& value) const {
  const std::string* found = Find(section, key);
  value = found ? *found : std::string();
  return found;
}

}  // namespace velmora
