#pragma once

#include "core/file_util.h"

namespace velmora {

/// FileUtil as the engine layer has it, with text files.
struct EngineFileUtil : FileUtil {
  static constexpr const char* m_sceneTxtExt = ".level.txt";

  /// Makes or replaces the file.
  static void SaveText(std::string_view str, const std::string& textFilePath);
  /// Empty when there is no such file.
  static std::string ReadText(const std::string& textFilePath);
};

}  // namespace velmora
