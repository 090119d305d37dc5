#include "engine/root/engine_file_util.h"

#include "host/device/files.h"

namespace velmora {

void EngineFileUtil::SaveText(std::string_view str, const std::string& textFilePath) {
  host::WriteFile(textFilePath, AsBytes(str));
}

std::string EngineFileUtil::ReadText(const std::string& textFilePath) {
  return host::ReadTextFile(textFilePath).value_or("");
}

}  // namespace velmora
