#include "config/sqlite_database.h"

#include <sqlite3.h>

#include <algorithm>
#include <utility>

namespace velmora::Game {

namespace {

void BindCell(sqlite3_stmt* statement, int index, const Cell& value) {
  if (const auto* whole = std::get_if<int64_t>(&value)) {
    sqlite3_bind_int64(statement, index, *whole);
  } else if (const auto* real = std::get_if<double>(&value)) {
    sqlite3_bind_double(statement, index, *real);
  } else if (const auto* text = std::get_if<std::string>(&value)) {
    sqlite3_bind_text64(statement, index, text->data(), text->size(), SQLITE_TRANSIENT, SQLITE_UTF8);
  } else if (const auto* bytes = std::get_if<Bytes>(&value)) {
    sqlite3_bind_blob64(statement, index, bytes->data(), bytes->size(), SQLITE_TRANSIENT);
  } else {
    sqlite3_bind_null(statement, index);
  }
}

Cell Column(sqlite3_stmt* statement, int i) {
  switch (sqlite3_column_type(statement, i)) {
    case SQLITE_INTEGER:
      return sqlite3_column_int64(statement, i);
    case SQLITE_FLOAT:
      return sqlite3_column_double(statement, i);
    case SQLITE_TEXT: {
      const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement, i));
      return std::string(text, static_cast<size_t>(sqlite3_column_bytes(statement, i)));
    }
    case SQLITE_BLOB: {
      const auto* bytes = static_cast<const uint8_t*>(sqlite3_column_blob(statement, i));
      return Bytes(bytes, bytes + sqlite3_column_bytes(statement, i));
    }
    default:
      return {};
  }
}

/// A kept statement in use: ready for the next one afterwards, whatever happens.
class Running {
 public:
  explicit Running(sqlite3_stmt* statement) : statement_(statement) {}
  Running(const Running&) = delete;
  ~Running() {
    sqlite3_reset(statement_);
    sqlite3_clear_bindings(statement_);
  }

 private:
  sqlite3_stmt* statement_;
};

}  // namespace

void DataTable::AddRow(std::vector<Cell> values) {
  if (values.size() != Columns.size()) {
    throw std::out_of_range("The number of values in the row must match the number of column");
  }
  Rows.push_back(std::move(values));
}

bool DataTable::Read() {
  isOnRow_ = index_ < Rows.size();
  if (isOnRow_) ++index_;
  return isOnRow_;
}

const Cell& DataTable::At(int i) const {
  const auto column = static_cast<size_t>(i);
  if (!isOnRow_ || index_ > Rows.size() || column >= Rows[index_ - 1].size()) throw SqliteException("No such cell");
  return Rows[index_ - 1][column];
}

template <class T>
const T& DataTable::Get(int i) const {
  if (const T* content = std::get_if<T>(&At(i))) return *content;
  throw SqliteException("The cell of column " + Columns[static_cast<size_t>(i)] + " is of another kind");
}

std::optional<std::string> DataTable::GetString(int i) const {
  if (std::holds_alternative<std::monostate>(At(i))) return std::nullopt;
  return Get<std::string>(i);
}

int DataTable::GetInt32(int i) const {
  return static_cast<int>(static_cast<uint32_t>(Get<int64_t>(i)));
}
int64_t DataTable::GetInt64(int i) const {
  return Get<int64_t>(i);
}
bool DataTable::GetBoolean(int i) const {
  return Get<int64_t>(i) == 1;
}
float DataTable::GetFloat(int i) const {
  return static_cast<float>(Get<double>(i));
}
double DataTable::GetDouble(int i) const {
  return Get<double>(i);
}
const Bytes& DataTable::GetBytes(int i) const {
  return Get<Bytes>(i);
}

size_t DataTable::GetBytes(int i, std::span<uint8_t> buffer) const {
  const Bytes& bytes = GetBytes(i);
  const size_t size = std::min(bytes.size(), buffer.size());
  std::copy_n(bytes.begin(), size, buffer.begin());
  return size;
}

void SqliteDatabase::Open() {
  if (connection_) throw SqliteException("There is already an open connection");
  const int result = sqlite3_open(path_.c_str(), &connection_);
  if (result == SQLITE_OK &&
      sqlite3_exec(connection_, "PRAGMA schema_version", nullptr, nullptr, nullptr) == SQLITE_OK) {
    return;
  }
  Close();  // a failed opening leaves a handle too
  throw SqliteException("Could not open database file: " + path_);
}

void SqliteDatabase::Close() noexcept {
  for (const auto& [query, statement] : statements_) sqlite3_finalize(statement);
  statements_.clear();
  sqlite3_close(std::exchange(connection_, nullptr));
}

sqlite3_stmt* SqliteDatabase::Prepare(const std::string& query, std::span<const Cell> values) {
  if (!connection_) throw SqliteException("SQLite database is not open.");
  sqlite3_stmt*& statement = statements_[query];
  if (!statement) {
    const auto size = static_cast<int>(query.size());
    if (sqlite3_prepare_v2(connection_, query.c_str(), size, &statement, nullptr) != SQLITE_OK || !statement) {
      statements_.erase(query);
      throw SqliteException(sqlite3_errmsg(connection_));
    }
  }
  for (size_t i = 0; i < values.size(); ++i) BindCell(statement, static_cast<int>(i) + 1, values[i]);
  return statement;
}

void SqliteDatabase::ExecuteNonQuery(const std::string& query, std::span<const Cell> values) {
  sqlite3_stmt* statement = Prepare(query, values);
  const Running running(statement);
  if (sqlite3_step(statement) != SQLITE_DONE) throw SqliteException("Could not execute SQL statement.");
}

DataTable SqliteDatabase::ExecuteQuery(const std::string& query, std::span<const Cell> values) {
  sqlite3_stmt* statement = Prepare(query, values);
  const Running running(statement);
  DataTable table;
  const int columns = sqlite3_column_count(statement);
  for (int i = 0; i < columns; ++i) table.Columns.emplace_back(sqlite3_column_name(statement, i));
  int result;
  while ((result = sqlite3_step(statement)) == SQLITE_ROW) {
    std::vector<Cell> row;
    row.reserve(table.Columns.size());
    for (int i = 0; i < columns; ++i) row.push_back(Column(statement, i));
    table.AddRow(std::move(row));
  }
  if (result != SQLITE_DONE) throw SqliteException("Could not finalize SQL statement.");
  return table;
}

void SqliteDatabase::ExecuteScript(const std::string& script) {
  if (!connection_) throw SqliteException("SQLite database is not open.");
  for (const char* rest = script.c_str(); *rest != '\0';) {
    sqlite3_stmt* statement = nullptr;
    if (sqlite3_prepare_v2(connection_, rest, -1, &statement, &rest) != SQLITE_OK) {
      throw SqliteException(sqlite3_errmsg(connection_));
    }
    if (!statement) continue;  // blanks, or nothing between two separators
    const int result = sqlite3_step(statement);
    sqlite3_finalize(statement);
    if (result != SQLITE_DONE) throw SqliteException("Could not execute SQL statement.");
  }
}

std::string Quoted(const std::string& identifier) {
  // In brackets an unknown name is an error; in quotes it would silently be a text.
  if (identifier.empty() || identifier.find_first_of(std::string("[]\0", 3)) != std::string::npos) {
    throw SqliteException("No name of a table or column: " + identifier);
  }
  return "[" + identifier + "]";
}

}  // namespace velmora::Game
