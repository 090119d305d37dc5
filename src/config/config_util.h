#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/bytes.h"
#include "base/value.h"
#include "config/sqlite_database.h"
#include "engine/assets/i_project_resource.h"

namespace velmora::Game {

/// What the configuration uses of the resource service and the log, and the format of array cells.
struct ConfigUtil {
  static void LoadRes(const std::string& name, AssetCallback callback);
  static void ReleaseAsset(const std::string& name, Ref<host::Object> asset);
  static void RemoveAsset(const std::string& name);
  static void LogError(const std::string& text);
  static void LogWarning(const std::string& text);

  // Cells hold little-endian values; an array is its count as int32 and then its elements. The type codes: 1 int,
  // 2 text, 3 float, 4 bool, 5 short, 6 byte, 7 long, 8 double; 10 more for an array of them, whose shorts and bytes
  // take 4 bytes each. Damaged cells throw EndOfData.

  static Value GetIntermData(ByteReader& reader, int type);
  static Value GetArrayData(const DataTable& reader, int columnIdx, int type);

  static void ReadArray(ByteReader& reader, std::vector<int>& array);
  static void ReadArray(ByteReader& reader, std::vector<std::string>& array);
  static void ReadArray(ByteReader& reader, std::vector<float>& array);

  /// A table that carries its own columns: pairs of name and type name.
  static void ReadColumnData(ByteReader& reader, int col_cnt, std::vector<int>& dic_type,
                             std::vector<std::string>& field_list);
  static void GetRowIntermData(ByteReader& reader, int col_cnt, std::map<std::string, Value>& dic_interm_val,
                               const std::vector<int>& dic_type, const std::vector<std::string>& field_list);
};

}  // namespace velmora::Game
