#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/ordered.h"
#include "base/tracked.h"

namespace velmora {

/// A small store of texts in one file of the persistent folder for each owner; for scripts, beside the engine's own
/// preferences. Read when it is first asked for, written only by `Save`. Main thread only.
class GamePrefs : public Tracked {
 public:
  /// The store of that owner: one for the process.
  static GamePrefs& GetInstance(const std::string& guid);

  explicit GamePrefs(std::string guid);
  /// Replaces the entries by those of the file; without a file they stay. What a damaged file holds before the damage
  /// is kept, and the damage logged.
  void Read();
  /// Entries that the file cannot hold are logged and leave it as it was; so is a refused access. Other failures throw.
  void Save() const;

  bool HasKey(std::string_view key) const { return values_.Has(key); }
  std::string GetString(std::string_view key, const std::string& defaultValue = {}) const;
  std::string GetValue(std::string_view key) const { return GetString(key); }
  // Throw BadValue when the text is no number.
  int GetInt(std::string_view key, int defaultValue = 0) const;
  float GetFloat(std::string_view key, float defaultValue = 0) const;

  void SetString(const std::string& key, std::string value) { values_[key] = std::move(value); }
  void SetValue(const std::string& key, std::string value) { SetString(key, std::move(value)); }
  void SetInt(const std::string& key, int value);
  void SetFloat(const std::string& key, float value);
  void DeleteKey(std::string_view key) { values_.Remove(key); }
  /// Deletes the file as well.
  void DeleteAll();

  const std::string& GetFilePath() const { return file_; }
  void SaveToCloud() const { Save(); }
  void ReadFromCloud() {}
  bool AllowedUpload() const { return allowedUpload_; }
  void AllowedUpload(bool value) { allowedUpload_ = value; }

  /// Names the file: over the text's UTF-16 units.
  static uint32_t BKDRHash(std::string_view str);

 private:
  std::string guid_, file_;
  OrderedMap<std::string, std::string> values_;
  bool allowedUpload_ = true;
};

}  // namespace velmora
