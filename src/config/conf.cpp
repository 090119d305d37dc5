/*
 * Turns the table list in conf_tables.inc into code by including it three times under different
 * macros: first the readers that fill a row from a record, then the descriptions for the type
 * registry, then the calls that run those. A column's type picks its `ReadCell` overload.
 * `ParamNumber` parses a number out of a ConfParam row.
 */
#include "config/conf.h"

#include "base/describe.h"
#include "base/text/format.h"
#include "base/text/split.h"
#include "config/config_util.h"

namespace velmora::Game::Config {

namespace {

void ReadCell(const DataTable& reader, int column, int& value) {
  value = reader.GetInt32(column);
}
void ReadCell(const DataTable& reader, int column, bool& value) {
  value = reader.GetBoolean(column);
}
void ReadCell(const DataTable& reader, int column, float& value) {
  value = reader.GetFloat(column);
}
void ReadCell(const DataTable& reader, int column, std::string& value) {
  value = reader.GetString(column).value_or("");
}
template <class T>
void ReadCell(const DataTable& reader, int column, std::vector<T>& value) {
  ByteReader cell(reader.GetBytes(column));
  ConfigUtil::ReadArray(cell, value);
}

}  // namespace

// Cells are found by position: `sn` is column 0 and the first listed column is 1, so the list must
// keep the order of the database's columns.
#define CONF_TABLE(name, key)                   \
  void name::ReadRow(const DataTable& reader) { \
    int column = 0;                             \
    ReadCell(reader, column, sn);
#define CONF_COLUMN(type, name) ReadCell(reader, ++column, name);
#define CONF_END }
#include "config/conf_tables.inc"
#undef CONF_TABLE
#undef CONF_COLUMN
#undef CONF_END

// Opens one chained statement that the columns extend and CONF_END closes. `Row` is needed because
// `name` means the column inside CONF_COLUMN.
#define CONF_TABLE(name, key) \
  void name::Describe() {     \
    using Row = name;         \
    velmora::Describe<Row>("Game.Config." #name).Static("Get", &Row::Get).Field("sn", &Row::sn)
#define CONF_COLUMN(type, name) .Field(#name, &Row::name)
#define CONF_END \
  ;              \
  }
#include "config/conf_tables.inc"
#undef CONF_TABLE
#undef CONF_COLUMN
#undef CONF_END

template <class N>
std::optional<N> ParamNumber(const std::string& key) {
  const auto row = ConfParam::Get(key);
  if (!row) return std::nullopt;
  const std::string_view text = Trim(row->value);
  if constexpr (std::is_same_v<N, float>) {
    return ParseFloat(text);
  } else {
    return ParseInt(text);
  }
}
// The body stands in this source file, so another `N` needs its own line here to link.
template std::optional<int32_t> ParamNumber(const std::string& key);
template std::optional<float> ParamNumber(const std::string& key);

void DescribeTables() {
#define CONF_TABLE(name, key) name::Describe();
#define CONF_COLUMN(type, name)
#define CONF_END
#include "config/conf_tables.inc"
#undef CONF_TABLE
#undef CONF_COLUMN
#undef CONF_END
}

}  // namespace velmora::Game::Config
