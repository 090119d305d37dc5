#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <variant>
#include <vector>

#include "base/bytes.h"

struct sqlite3;
struct sqlite3_stmt;

namespace velmora::Game {

struct SqliteException : std::runtime_error {
  using runtime_error::runtime_error;
};

/// A database cell: none, an integer, a real number, a text or bytes.
using Cell = std::variant<std::monostate, int64_t, double, std::string, Bytes>;

/// The whole result of a query, with a read cursor. The typed getters read the cursor's row and convert nothing: a cell
/// of another kind throws SqliteException.
class DataTable {
 public:
  std::vector<std::string> Columns;
  std::vector<std::vector<Cell>> Rows;

  /// One value for each column; another count throws.
  void AddRow(std::vector<Cell> values);
  const std::vector<Cell>& operator[](int row) const { return Rows.at(static_cast<size_t>(row)); }
  /// Moves to the next row; false after the last one.
  bool Read();
  /// Whether the cursor stands on a row.
  bool HasRows() const { return isOnRow_; }

  std::optional<std::string> GetString(int i) const;  // none for an empty cell
  int GetInt32(int i) const;                          // the low 32 bits
  int64_t GetInt64(int i) const;
  bool GetBoolean(int i) const;  // exactly 1
  float GetFloat(int i) const;
  double GetDouble(int i) const;
  const Bytes& GetBytes(int i) const;
  /// Copies as much as fits, from the cell's first byte on; answers how much.
  size_t GetBytes(int i, std::span<uint8_t> buffer) const;

 private:
  const Cell& At(int i) const;
  template <class T>
  const T& Get(int i) const;

  size_t index_ = 0;  // of the next row
  bool isOnRow_ = false;
};

/// One connection to a database file. Statements are prepared once and kept. Every failure throws SqliteException.
class SqliteDatabase {
 public:
  explicit SqliteDatabase(std::string path) : path_(std::move(path)) {}
  SqliteDatabase(const SqliteDatabase&) = delete;
  ~SqliteDatabase() { Close(); }

  /// Also reads a little of the file: one that is no database doesn't open.
  void Open();
  void Close() noexcept;
  bool IsConnectionOpen() const { return connection_ != nullptr; }

  /// Values stand in the query as "?" and are bound in order: they are never part of its text.
  void ExecuteNonQuery(const std::string& query, std::span<const Cell> values = {});
  DataTable ExecuteQuery(const std::string& query, std::span<const Cell> values = {});
  /// Several statements, separated by ";"; the first failure ends it.
  void ExecuteScript(const std::string& script);

 private:
  sqlite3_stmt* Prepare(const std::string& query, std::span<const Cell> values);

  std::string path_;
  sqlite3* connection_ = nullptr;
  std::map<std::string, sqlite3_stmt*> statements_;
};

/// A table or column name as it may stand in a query; throws SqliteException for anything that is no plain name.
std::string Quoted(const std::string& identifier);

}  // namespace velmora::Game
