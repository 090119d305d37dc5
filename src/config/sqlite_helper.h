#pragma once

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "base/value.h"
#include "config/sqlite_database.h"
#include "engine/assets/i_project_resource.h"

namespace velmora {

/// The one connection to the configuration database. A query that fails is logged and answers none. Main thread only.
class SQLiteHelper {
 public:
  static SQLiteHelper& Instance();

  /// Opens the file at `SQLiteLoad::DBPath`.
  bool Init();
  bool Loaded() const { return database_ && database_->IsConnectionOpen(); }
  void CloseSql() { database_.reset(); }

  /// All rows.
  std::optional<Game::DataTable> GetReadFullTable(const std::string& name);
  /// The rows whose key column `sn` is `sn`, a text or a whole number.
  std::optional<Game::DataTable> GetSelectWhere(const std::string& name, const Value& sn);
  /// The same with another column.
  std::optional<Game::DataTable> GetSelectWhereCondition(const std::string& name, const std::string& fieldName,
                                                         const Value& fieldValue);
  /// `fieldName` lists columns ("a, b" or "*"); each condition is a column with its comparison ("level >=") and a text.
  std::optional<Game::DataTable> GetSelectFieldWhereCondition(
      const std::string& name, const std::string& fieldName,
      const std::vector<std::pair<std::string, std::string>>& conditions);

 private:
  std::optional<Game::DataTable> _ExecuteQuery(const std::string& name, const std::string& fieldName,
                                               const std::vector<std::pair<std::string, Value>>& conditions);

  std::unique_ptr<Game::SqliteDatabase> database_;
};

/// Brings the database from the packaged resources into a file of its own and opens it, once per run.
class SQLiteLoad {
 public:
  /// Asks for the packaged database. It is there when `SQLiteHelper::Instance().Loaded()` says so.
  static void LoadSQLite();
  static void OnLoadFile(const std::string& name, Ref<host::Object> asset);

  /// For developers: takes the database as the packer has left it beside the project, of the regional edition that this
  /// build is.
  static void LoadForEditor();
  /// The same, always of the main edition.
  static void LoadForStandaloneWin();

  static inline std::string ConfigPath;  // where these two took it from
  static inline std::string DBPath;      // the file that is open

 private:
  /// Puts the database into its file and opens it.
  static bool Install(std::span<const uint8_t> database);
  static void LoadPacked(const std::string& edition);

  static inline bool isLoaded_ = false;
};

}  // namespace velmora
