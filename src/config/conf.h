#pragma once

#include <map>

#include "config/conf_table.h"

// The rows of the configuration database: one class for each table, with a public field for each column. A row can be
// made of all its columns in their order: `ConfParam("LoopSleepMS", "100")`.
namespace velmora {

namespace Game::Config {

#define CONF_TABLE(name, key) \
  struct name##Columns {      \
    key sn{};
#define CONF_COLUMN(type, name) type name{};
#define CONF_END \
  }              \
  ;
#include "config/conf_tables.inc"
#undef CONF_TABLE
#undef CONF_COLUMN
#undef CONF_END

#define CONF_TABLE(name, key)                                                                                        \
  struct name final : ConfTable<name, key>, name##Columns {                                                          \
    static constexpr const char* TableName = #name;                                                                  \
    name() = default;                                                                                                \
    template <class... Columns>                                                                                      \
    explicit name(key id, Columns&&... columns) : name##Columns{std::move(id), std::forward<Columns>(columns)...} {} \
    void ReadRow(const DataTable& reader);                                                                           \
    static void Describe();                                                                                          \
  };
#define CONF_COLUMN(type, name)
#define CONF_END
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

/// The number that stands in ConfParam under `key`, blanks around it aside. None when there is no such row, or no
/// database yet, or something else in it. `N`: int32_t or float.
template <class N>
std::optional<N> ParamNumber(const std::string& key);

/// Describes all tables to the type registry, as "Game.Config." and the table's name.
void DescribeTables();

}  // namespace Game::Config

/// A record of a feature that only the scripts use.
struct SanjieDesc {
  std::string scoreRewards, orginPos;
  std::map<std::string, int> rankRewards;
};

}  // namespace velmora
