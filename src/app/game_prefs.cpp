#include "app/game_prefs.h"

#include <map>

#include "base/bytes.h"
#include "base/text/format.h"
#include "base/text/utf16.h"
#include "core/read_stream.h"
#include "host/app/log.h"
#include "host/device/files.h"

namespace velmora {

namespace {

// The file is the Base64 text of: the number of entries, then for each its key and its value, each as a length and
// UTF-8. All numbers take 16 bits.
constexpr size_t mostEntries = 32767, longestText = 32767;

using host::LogError;

}  // namespace

GamePrefs& GamePrefs::GetInstance(const std::string& guid) {
  static std::map<std::string, GamePrefs> gamePrefs;
  return gamePrefs.try_emplace(guid, guid).first->second;
}

GamePrefs::GamePrefs(std::string g)
    : guid_(std::move(g)), file_(host::Places().persistent + "/" + std::to_string(BKDRHash(guid_))) {
  Read();
}

void GamePrefs::Read() {
  const std::optional<std::string> text = host::ReadTextFile(file_);
  if (!text) return;
  values_.Clear();
  const std::optional<Bytes> bytes = FromBase64(*text);
  if (!bytes) return LogError("The preferences file is damaged: " + file_);
  try {
    ReadStream reader(*bytes);
    for (int left = reader.ReadShort(); left > 0; --left) {
      const std::string key = reader.ReadString();
      values_[key] = reader.ReadString();
    }
  } catch (const EndOfData&) {
    LogError("The preferences file ends early: " + file_);
  }
}

void GamePrefs::Save() const {
  bool fits = values_.Size() <= mostEntries;
  ByteWriter writer;
  const auto write = [&](const std::string& text) {
    fits = fits && text.size() <= longestText;
    writer.Number(static_cast<uint16_t>(text.size())).Add(AsBytes(text));
  };
  writer.Number(static_cast<uint16_t>(values_.Size()));
  for (const auto& [key, value] : values_) {
    write(key);
    write(value);
  }
  if (!fits) return LogError("The preferences are too large for their file: " + file_);
  try {
    host::WriteFile(file_, AsBytes(Base64(writer.Take())));
  } catch (const host::FileError& error) {
    if (!error.denied) throw;
    LogError(error.what());
  }
}

std::string GamePrefs::GetString(std::string_view key, const std::string& defaultValue) const {
  const std::string* value = values_.Find(key);
  return value ? *value : defaultValue;
}

int GamePrefs::GetInt(std::string_view key, int defaultValue) const {
  if (!HasKey(key)) return defaultValue;
  if (const auto number = ParseInt(GetString(key))) return *number;
  throw BadValue("No whole number is stored as " + std::string(key));
}

float GamePrefs::GetFloat(std::string_view key, float defaultValue) const {
  if (!HasKey(key)) return defaultValue;
  if (const auto number = ParseFloat(GetString(key))) return *number;
  throw BadValue("No number is stored as " + std::string(key));
}

void GamePrefs::SetInt(const std::string& key, int value) {
  SetString(key, ToText(value));
}

void GamePrefs::SetFloat(const std::string& key, float value) {
  SetString(key, ToText(value));
}

void GamePrefs::DeleteAll() {
  values_.Clear();
  host::DeleteFile(file_);
}

uint32_t GamePrefs::BKDRHash(std::string_view str) {
  uint32_t h = 0;
  for (const char16_t c : ToUtf16(str)) h = h * 131 + c;
  return h;
}

}  // namespace velmora
