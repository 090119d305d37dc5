#include "world/config_pack.h"

#include <unistd.h>

#include <filesystem>
#include <nlohmann/json.hpp>
#include <set>

#include "base/json.h"
#include "base/type.h"
#include "config/conf.h"
#include "config/sqlite_database.h"
#include "host/device/files.h"

namespace velmora {

namespace {

using namespace Game;
using namespace Game::Config;

Cell CellOf(int value) {
  return int64_t{value};
}
Cell CellOf(bool value) {
  return int64_t{value};
}
Cell CellOf(float value) {
  return double{value};
}
Cell CellOf(const std::string& value) {
  return value;
}
template <class T>
Cell CellOf(const std::vector<T>& array) {
  ByteWriter cell;
  cell.Number(static_cast<int32_t>(array.size()));
  for (const T& item : array) {
    if constexpr (std::is_same_v<T, std::string>) {
      cell.Text(item);
    } else {
      cell.Number(item);
    }
  }
  return cell.Take();
}

const char* SqlType(const Cell& cell) {
  static constexpr const char* types[] = {"TEXT", "INTEGER", "REAL", "TEXT", "BLOB"};
  return types[cell.index()];
}

struct Column {
  const char* name;
  Cell content;
};

#define CONF_TABLE(name, key)                    \
  std::vector<Column> Columns(const name& row) { \
    return {                                     \
      {"sn", CellOf(row.sn)},
#define CONF_COLUMN(type, name) {#name, CellOf(row.name)},
#define CONF_END \
  }              \
  ;              \
  }
#include "config/conf_tables.inc"
#undef CONF_TABLE
#undef CONF_COLUMN
#undef CONF_END

class RowReader : public Reader {
  void Unknown(const Type&, const std::string& key) override { throw BadValue("no column " + key); }
};

template <class T>
T ReadRow(const Json& text) {
  T row;
  RowReader reader;
  Types::Of(typeid(T))->Fill(&row, text, reader);
  return row;
}

template <class T>
void PackTable(SqliteDatabase& database, const std::string& folder) {
  const std::string table = T::TableName;
  std::string columns, marks;
  for (const Column& column : Columns(T())) {
    const std::string separator = columns.empty() ? "" : ", ";
    columns += separator + Quoted(column.name) + " " + SqlType(column.content);
    marks += separator + "?";
  }
  database.ExecuteNonQuery("CREATE TABLE " + Quoted(table) + " (" + columns + ", UNIQUE(sn))");

  const std::string path = folder + "/" + table + ".json";
  const std::optional<std::string> text = host::ReadTextFile(path);
  if (!text) return;
  int line = 0;
  std::set<Cell> keys;
  try {
    for (const Json& stored : json::Parse(*text)) {
      ++line;
      std::vector<Cell> cells;
      for (Column& column : Columns(ReadRow<T>(stored))) cells.push_back(std::move(column.content));
      if (!keys.insert(cells[0]).second)
        throw BadValue("the key " + stored.value("sn", Json()).dump() + " stands there already");
      database.ExecuteNonQuery("INSERT INTO " + Quoted(table) + " VALUES (" + marks + ")", cells);
    }
  } catch (const std::exception& error) {
    const std::string row = line == 0 ? "" : ", row " + std::to_string(line);
    throw std::runtime_error(path + row + ": " + error.what());
  }
}

}  // namespace

Bytes PackConfig(const std::string& folder) {
  if (!Types::Named("Game.Config.ConfParam")) DescribeTables();
  for (const std::string& path : host::ListFiles(folder, "*.json")) {
    const std::string table = std::filesystem::path(path).stem();
    if (!Types::Named("Game.Config." + table)) throw std::runtime_error(path + ": there is no such table");
  }
  const std::string path = std::filesystem::temp_directory_path() / ("velmora-config-" + std::to_string(getpid()));
  host::DeleteFile(path);
  SqliteDatabase database(path);
  database.Open();
  database.ExecuteNonQuery("BEGIN");
#define CONF_TABLE(name, key) PackTable<name>(database, folder);
#define CONF_COLUMN(type, name)
#define CONF_END
#include "config/conf_tables.inc"
#undef CONF_TABLE
#undef CONF_COLUMN
#undef CONF_END
  database.ExecuteNonQuery("COMMIT");
  database.Close();
  Bytes bytes = host::ReadFile(path).value();
  host::DeleteFile(path);
  return bytes;
}

}  // namespace velmora
