#include "core/file_util.h"

#include <algorithm>
#include <filesystem>

#include "host/device/files.h"

namespace velmora {

namespace fs = std::filesystem;

std::vector<std::string> FileUtil::GetFilesFunc(const std::string& path, std::string_view searchPattern,
                                                bool includeSubDir) {
  return host::ListFiles(path, searchPattern, includeSubDir);
}

int64_t FileUtil::GetFileLength(const std::string& path) {
  return host::FileSize(path);
}

void FileUtil::copyDirectory(const std::string& sourceDirectory, const std::string& destDirectory) {
  fs::create_directories(sourceDirectory);
  // Listed before anything is made: the destination may lie inside the source.
  std::vector<std::string> folders{""};
  for (const fs::directory_entry& entry : fs::recursive_directory_iterator(sourceDirectory)) {
    if (entry.is_directory()) folders.push_back("/" + entry.path().lexically_relative(sourceDirectory).string());
  }
  for (const std::string& folder : folders) {
    fs::create_directories(destDirectory + folder);
    copyFile(sourceDirectory + folder, destDirectory + folder);
  }
}

void FileUtil::copyFile(const std::string& sourceDirectory, const std::string& destDirectory) {
  for (const std::string& file : host::ListFiles(sourceDirectory)) {
    host::CopyFile(file, destDirectory + "/" + fs::path(file).filename().string());
  }
}

void FileUtil::ClearFolder(const std::string& dst) {
  for (const std::string& file : host::ListFiles(dst)) {
    const bool stays =
        std::ranges::any_of(std::initializer_list<const char*>{"config/", "pax/", ".mp4", "config.", "skip.png"},
                            [&](const char* part) { return file.find(part) != file.npos; });
    if (!stays) host::DeleteFile(file);
  }
}

}  // namespace velmora
