#pragma once

#include <map>

#include "config/conf_table.h"

// The rows of the configuration database: one class for each table, with a public field for each column.
namespace velmora {

namespace Game::Config {

#define CONF_TABLE(name, key)                       \
  struct name final : ConfTable<name, key> {        \
    static constexpr const char* TableName = #name; \
    void ReadRow(const DataTable& reader);          \
    static void Describe();                         \
    key sn{};
#define CONF_COLUMN(type, name) type name{};
#define CONF_END \
  }              \
  ;
#include "config/conf_tables.inc"
#undef CONF_TABLE
#undef CONF_COLUMN
#undef CONF_END

template <>
inline constexpr const char* emptyKeyError<ConfResPool> = "读取数据异常 ResPool GetConfig id is 0 or null string ";
template <>
inline constexpr const char* emptyKeyError<ConfUIFadeout> = "读取数据异常 UIFadeout GetConfig id is 0 or null string ";
template <>
inline constexpr const char* emptyKeyError<ConfCharacterModel> =
    "读取数据异常 CharacterModel GetConfig id is 0 or null string ";

/// Describes all tables to the type registry, as "Game.Config." and the table's name.
void DescribeTables();

}  // namespace Game::Config

/// A record of a feature that only the scripts use.
struct SanjieDesc {
  std::string scoreRewards, orginPos;
  std::map<std::string, int> rankRewards;
};

}  // namespace velmora
