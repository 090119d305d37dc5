#pragma once

#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "config/sqlite_helper.h"
#include "core/debug_log.h"

namespace velmora::Game::Config {

/// What every table class offers: its rows by the key column `sn`, each asked of the database at most once per run,
/// keys that the database doesn't hold included. `T` is the row. Main thread only.
template <class T, class Key>
class ConfTable : public Tracked {
 public:
  using Row = std::shared_ptr<T>;

  /// None when there is no such row, or no database yet.
  static Row Get(Key id) {
    Row config;
    GetConfig(id, config);
    return config;
  }
  /// The same: whether there is one.
  static bool GetConfig(const Key& id, Row& config);
  /// The first row whose column `fieldName` is `fieldValue`; asked anew each time.
  static bool GetConfig(const std::string& fieldName, const Value& fieldValue, Row& config);
  /// All rows, read at the first call. A row that doesn't fit its columns throws, and none is kept.
  static const std::vector<Row>& array();
  /// Reads all rows of a table that is held whole.
  static void Init() {
    if (cacheLoaded) array();
  }
  /// Forgets what `array` has read; rows that were asked for by their keys stay.
  static void Clear() { allRows_.clear(); }
  /// Only an empty text is no key.
  static bool IsIDValid(const std::string& id) { return !id.empty(); }
  static bool IsIDValid(int) { return true; }

  /// The table is held whole in memory: after `Init` the database isn't asked any more.
  static inline bool cacheLoaded = false;
  /// `array` has read the table.
  static inline bool resLoaded = false;

 private:
  static Row FromReader(const DataTable& reader) {
    auto row = std::make_shared<T>();
    row->ReadRow(reader);
    return row;
  }

  static inline std::vector<Row> allRows_;
  static inline std::unordered_map<Key, Row> known_;  // by key; none for a key that the database doesn't hold
};

/// Texts for the log of tables that refuse an empty key; none for the others.
template <class T>
inline constexpr const char* emptyKeyError = nullptr;

template <class T, class Key>
bool ConfTable<T, Key>::GetConfig(const Key& id, Row& config) {
  config = nullptr;
  if constexpr (emptyKeyError<T> != nullptr) {
    if (!IsIDValid(id)) {
      D::error(emptyKeyError<T>);
      return false;
    }
  }
  if (const auto known = known_.find(id); known != known_.end()) {
    config = known->second;
    return config != nullptr;
  }
  if (cacheLoaded) return false;
  std::optional<DataTable> reader = SQLiteHelper::Instance().GetSelectWhere(T::TableName, Value::From(id));
  if (!reader) return false;
  try {
    if (reader->Read()) config = FromReader(*reader);
  } catch (const std::runtime_error&) {
    return false;  // cells of another kind; a better database may come
  }
  known_.emplace(id, config);
  return config != nullptr;
}

template <class T, class Key>
bool ConfTable<T, Key>::GetConfig(const std::string& fieldName, const Value& fieldValue, Row& config) {
  config = nullptr;
  std::optional<DataTable> reader =
      SQLiteHelper::Instance().GetSelectWhereCondition(T::TableName, fieldName, fieldValue);
  try {
    if (reader && reader->Read()) config = FromReader(*reader);
  } catch (const std::runtime_error&) {
  }
  return config != nullptr;
}

template <class T, class Key>
auto ConfTable<T, Key>::array() -> const std::vector<Row>& {
  if (!allRows_.empty()) return allRows_;
  std::optional<DataTable> reader = SQLiteHelper::Instance().GetReadFullTable(T::TableName);
  if (!reader) return allRows_;
  std::vector<Row> rows;
  while (reader->Read()) rows.push_back(FromReader(*reader));
  for (const Row& row : rows) known_[row->sn] = row;
  allRows_ = std::move(rows);
  resLoaded = true;
  return allRows_;
}

}  // namespace velmora::Game::Config
