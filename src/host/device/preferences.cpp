/*
 * Keeps integers and texts by key in memory and mirrors them in a JSON object on disk. Open
 * replaces everything with what the file holds; after that, changes touch only the map and set a
 * flag. Nothing reaches the disk until Save, which writes the whole map anew, and only when the
 * flag is set.
 */
#include "host/device/preferences.h"

#include <filesystem>
#include <nlohmann/json.hpp>
#include <optional>
#include <utility>

#include "base/json.h"
#include "host/app/log.h"
#include "host/device/files.h"

namespace velmora::host {

void Preferences::Open(std::string path) {
  path_ = std::move(path);
  values_.clear();
  changed_ = false;
  const std::optional<std::string> text = ReadTextFile(path_);
  if (!text) return;

  const Json stored = json::ParseOrNull(*text);
  if (!stored.is_object()) {
    std::error_code stays;  // then the next `Save` replaces it
    // A ".damaged" file from an earlier time is replaced.
    std::filesystem::rename(path_, path_ + ".damaged", stays);
    LogError("The preferences are damaged and start empty; moved aside: " + path_);
    return;
  }
  // Values of other kinds, such as true or 1.5, are passed over, and the next Save that writes
  // drops them from the file.
  for (const auto& [key, value] : stored.items()) {
    if (value.is_number_integer()) values_[key] = value.get<int>();
    if (value.is_string()) values_[key] = value.get<std::string>();
  }
}

bool Preferences::Has(std::string_view key) const {
  return values_.contains(key);
}

int Preferences::Int(std::string_view key, int otherwise) const {
  const auto found = values_.find(key);
  const int* value = found == values_.end() ? nullptr : std::get_if<int>(&found->second);
  return value ? *value : otherwise;
}

std::string Preferences::Text(std::string_view key, std::string otherwise) const {
  const auto found = values_.find(key);
  const std::string* value = found == values_.end() ? nullptr : std::get_if<std::string>(&found->second);
  if (value) return *value;
  return otherwise;
}

void Preferences::Set(std::string_view key, int value) {
  values_.insert_or_assign(std::string(key), value);
  changed_ = true;
}

void Preferences::Set(std::string_view key, std::string value) {
  values_.insert_or_assign(std::string(key), std::move(value));
  changed_ = true;
}

void Preferences::Remove(std::string_view key) {
  const auto found = values_.find(key);
  if (found == values_.end()) return;
  values_.erase(found);
  changed_ = true;
}

void Preferences::Save() {
  if (!changed_) return;
  Json stored = Json::object();
  for (const auto& entry : values_) {
    std::visit([&](const auto& value) { stored[entry.first] = value; }, entry.second);
  }
  // With `replace`, bytes that aren't valid UTF-8 become replacement characters; by default dump
  // would throw and nothing would be saved.
  WriteFile(path_, AsBytes(stored.dump(2, ' ', false, Json::error_handler_t::replace)));
  // Only after the write: when that throws, the flag stays set and a later Save tries again.
  changed_ = false;
}

Preferences& Prefs() {
  static Preferences preferences;
  return preferences;
}

}  // namespace velmora::host
