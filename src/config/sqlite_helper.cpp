#include "config/sqlite_helper.h"

#include <algorithm>

#include "app/common/game_config.h"
#include "base/text/split.h"
#include "config/config_util.h"
#include "core/debug_log.h"
#include "host/assets/bundle.h"
#include "host/device/device.h"
#include "host/device/files.h"

namespace velmora {

using Game::Cell;
using Game::DataTable;
using Game::Quoted;
using Game::SqliteException;

namespace {

constexpr const char* loadName = "ConfData.bytes";
constexpr const char* writeName = "ConfData.db";

Cell CellOf(const Value& value) {
  if (value.IsNone()) return {};
  if (const auto* text = value.If<std::string>()) return *text;
  if (const auto* whole = value.If<int32_t>()) return int64_t{*whole};
  if (const auto* whole = value.If<int64_t>()) return *whole;
  if (const auto* flag = value.If<bool>()) return int64_t{*flag};
  if (const auto* real = value.If<float>()) return double{*real};
  if (const auto* real = value.If<double>()) return *real;
  throw SqliteException("No value for a database: " + std::string(value.KindName()));
}

std::string ColumnList(const std::string& fields) {
  if (Trim(fields) == "*") return "*";
  std::string list;
  for (const std::string_view field : Split(fields, ",")) {
    list += (list.empty() ? "" : ", ") + Quoted(std::string(Trim(field)));
  }
  return list;
}

/// "level >=": a column, then one of the comparisons.
std::string Comparison(const std::string& condition) {
  const std::string_view text = Trim(condition);
  for (const std::string comparison : {">=", "<=", "<>", "!=", "=", ">", "<", " LIKE", " like"}) {
    if (text.ends_with(comparison))
      return Quoted(std::string(Trim(text.substr(0, text.size() - comparison.size())))) + comparison;
  }
  throw SqliteException("No comparison: " + condition);
}

/// Whether the bytes are a database file of the length that its header tells: SQLite takes a cut one for an empty one.
bool IsWholeDatabase(std::span<const uint8_t> file) {
  if (file.size() < 100 || !AsText(file).starts_with(std::string_view("SQLite format 3\0", 16))) return false;
  const size_t pageSize = file[16] << 8 | file[17];
  const size_t pages = size_t{file[28]} << 24 | file[29] << 16 | file[30] << 8 | file[31];
  return file.size() >= pages * (pageSize == 1 ? 65536 : pageSize);
}

/// Whether the file has just that in it.
bool Holds(const std::string& path, std::span<const uint8_t> content) {
  try {
    const std::optional<Bytes> present = host::ReadFile(path);
    return present && std::equal(present->begin(), present->end(), content.begin(), content.end());
  } catch (const host::FileError&) {
    return false;
  }
}

}  // namespace

SQLiteHelper& SQLiteHelper::Instance() {
  static SQLiteHelper instance;
  return instance;
}

bool SQLiteHelper::Init() {
  database_ = std::make_unique<Game::SqliteDatabase>(SQLiteLoad::DBPath);
  try {
    database_->Open();
  } catch (const SqliteException&) {
    database_.reset();
  }
  return Loaded();
}

std::optional<DataTable> SQLiteHelper::_ExecuteQuery(const std::string& name, const std::string& fieldName,
                                                     const std::vector<std::pair<std::string, Value>>& conditions) {
  std::string sqlQuery;
  try {
    sqlQuery = "SELECT " + ColumnList(fieldName) + " FROM " + Quoted(name);
    std::vector<Cell> cells;
    for (const auto& [column, value] : conditions) {
      sqlQuery += (cells.empty() ? " WHERE " : " AND ") + Comparison(column) + " ?";
      cells.push_back(CellOf(value));
    }
    if (!database_) throw SqliteException("SQLite database is not open.");
    return database_->ExecuteQuery(sqlQuery, cells);
  } catch (const std::exception& error) {
    D::error("sqlQuery:" + sqlQuery + "    sqlCommand.ExecuteReader -> Exception:" + error.what());
    return std::nullopt;
  }
}

std::optional<DataTable> SQLiteHelper::GetReadFullTable(const std::string& name) {
  return _ExecuteQuery(name, "*", {});
}

std::optional<DataTable> SQLiteHelper::GetSelectWhere(const std::string& name, const Value& sn) {
  return GetSelectWhereCondition(name, "sn", sn);
}

std::optional<DataTable> SQLiteHelper::GetSelectWhereCondition(const std::string& name, const std::string& fieldName,
                                                               const Value& fieldValue) {
  return _ExecuteQuery(name, "*", {{fieldName + " =", fieldValue}});
}

std::optional<DataTable> SQLiteHelper::GetSelectFieldWhereCondition(
    const std::string& name, const std::string& fieldName,
    const std::vector<std::pair<std::string, std::string>>& conditions) {
  return _ExecuteQuery(name, fieldName, {conditions.begin(), conditions.end()});
}

void SQLiteLoad::LoadSQLite() {
  if (!isLoaded_) Game::ConfigUtil::LoadRes(loadName, Bind<&SQLiteLoad::OnLoadFile>());
}

void SQLiteLoad::OnLoadFile(const std::string& name, Ref<host::Object> asset) {
  if (name != loadName) return Game::ConfigUtil::LogWarning("invalid file: " + name + ", need: " + writeName);
  const Ref<host::TextAsset> content = asset.As<host::TextAsset>();
  if (!content) return Game::ConfigUtil::LogError("text asset is null");

  const host::System system = host::Device().system;
  const bool phone = system == host::System::Android || system == host::System::IPhone;
  if (phone) {
    DBPath = host::Places().persistent + "/" + writeName;
  } else {
    DBPath = host::Places().temporary + "/velmora-" + std::to_string(content->Id()) + "/" + writeName;
    host::LogError("dbpath is:" + DBPath);
  }
  if (Install(content->Bytes())) Game::ConfigUtil::ReleaseAsset(name, asset);
}

bool SQLiteLoad::Install(std::span<const uint8_t> database) {
  SQLiteHelper::Instance().CloseSql();  // it may still hold the old file
  const bool isWhole = IsWholeDatabase(database);
  if (!isWhole || !Holds(DBPath, database)) {  // the last run has mostly left the same
    host::DeleteFile(DBPath);                  // first, since the device may have room for one of them only
    if (isWhole) host::WriteFile(DBPath, database);
  }
  isLoaded_ = host::FileSize(DBPath) >= 0 && SQLiteHelper::Instance().Init();
  if (!isLoaded_) D::error("SQLiteHelper init failed {0}", DBPath);
  return isLoaded_;
}

// --- Without the packaged resources

void SQLiteLoad::LoadForEditor() {
  const std::string& rule = GameConfig::ExamineRule;
  LoadPacked(rule == Game::ExamineRule::TaiwanChina || rule == Game::ExamineRule::Korea ? rule : "");
}

void SQLiteLoad::LoadForStandaloneWin() {
  D::log("LoadForStandaloneWin");
  LoadPacked("");
}

void SQLiteLoad::LoadPacked(const std::string& edition) {
  const std::string path = host::Places().data + "/../../Tools/ConfData" + edition;
  ConfigPath = path + ".bytes";
  DBPath = path + ".db";
  Install(host::ReadFile(ConfigPath).value_or(Bytes()));
}

}  // namespace velmora
