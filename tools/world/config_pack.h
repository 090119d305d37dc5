#pragma once

#include <string>

#include "base/bytes.h"

namespace velmora {

/// Makes the configuration database ("ConfData.bytes") from a folder with one JSON file for each table:
/// "ConfParam.json" holds a list of rows like {"sn": "LoopSleepMS", "value": "100"}. Columns that a row leaves out are
/// 0 or empty; tables without a file are empty. Throws std::runtime_error for an unknown table or column, a value that
/// doesn't fit its column, and a key that stands twice.
Bytes PackConfig(const std::string& folder);

}  // namespace velmora
