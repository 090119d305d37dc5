/*
 * Collects key and value lines into one map that every AddLanguageResource call adds to, so a key
 * keeps its first text across calls, and answers lookups from it, filling numbered placeholders on
 * request.
 */
#include "engine/assets/locale_resource.h"

#include <algorithm>

#include "host/app/log.h"

namespace velmora {

namespace {

void ReplaceAll(std::string& text, std::string_view part, std::string_view by) {
  // Going on behind the inserted text keeps the loop finite when `by` contains `part`, as in
  // replacing "a" with "aa".
  for (size_t at = 0; (at = text.find(part, at)) != std::string::npos; at += by.size()) {
    text.replace(at, part.size(), by);
  }
}

}  // namespace

void LocaleResource::AddLanguageResource(std::string_view text, char split) {
  while (!text.empty()) {
    std::string line(text.substr(0, text.find('\n')));
    // Must run before '\r' is erased, since the length has to match the source; the minimum covers
    // a last line without '\n'.
    text.remove_prefix(std::min(line.size() + 1, text.size()));
    std::erase(line, '\r');
    if (line.find('#') != std::string::npos || line.find("//") != std::string::npos) continue;
    // A line without `split`, such as a blank one, counts 0 and is left out too.
    if (std::count(line.begin(), line.end(), split) != 1) continue;

    const size_t middle = line.find(split);
    std::string value = line.substr(middle + 1);
    ReplaceAll(value, "\\n", "\n");
    const auto [entry, fresh] = localeValues_.emplace(line.substr(0, middle), std::move(value));
    if (!fresh) host::LogLine(host::LogKind::Warning, "Duplicate locale text for:{0}", entry->first);
  }
}

std::string LocaleResource::GetStringByKey(const std::string& key) const {
  const auto found = localeValues_.find(key);
  return found == localeValues_.end() ? "" : found->second;
}

std::string LocaleResource::GetStringByKey(const std::string& key, std::span<const std::string> param) const {
  std::string text = GetStringByKey(key);
  for (size_t i = 0; i < param.size(); ++i) ReplaceAll(text, "{" + std::to_string(i) + "}", param[i]);
  return text;
}

}  // namespace velmora
