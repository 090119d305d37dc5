#include "support/temp_folder.h"

#include <cstdlib>
#include <stdexcept>

namespace velmora {

TempFolder::TempFolder() : path_(std::filesystem::temp_directory_path() / "velmora-XXXXXX") {
  if (!mkdtemp(path_.data())) throw std::runtime_error("Cannot make a temporary folder");
}

TempFolder::~TempFolder() {
  std::error_code ignored;
  std::filesystem::remove_all(path_, ignored);
}

}  // namespace velmora
