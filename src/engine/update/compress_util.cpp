#include "engine/update/compress_util.h"

#include <algorithm>
#include <filesystem>
#include <stdexcept>

#include "host/app/log.h"
#include "host/device/files.h"
#include "host/threads.h"

namespace velmora {

namespace fs = std::filesystem;

namespace {

constexpr int64_t smallestToCompress = 10241;

void CheckStop(const std::stop_token& stop) {
  if (stop.stop_requested()) throw std::runtime_error("The job was stopped");
}

std::string LowerPath(const std::string& path) {
  std::string full = fs::absolute(path).lexically_normal();
  std::transform(full.begin(), full.end(), full.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? c + 32 : c; });
  if (full.ends_with('/')) full.pop_back();
  return full;
}

/// Sorted, so that every device reports alike.
std::vector<fs::path> EntriesOf(const fs::path& folder) {
  std::vector<fs::path> entries;
  for (const fs::directory_entry& entry : fs::directory_iterator(folder)) entries.push_back(entry.path());
  std::sort(entries.begin(), entries.end());
  return entries;
}

void ChangeFile(const fs::path& file, bool isCompress) {
  const std::string extension = file.extension();
  fs::path changed = file;
  if (isCompress && (extension == ".lua" || extension == ".bundle")) {
    CompressUtil::CompressFileLZMA(file, changed.replace_extension(".zip"));
  } else if (!isCompress && extension == ".zip") {
    CompressUtil::DecompressFileLZMA(file, changed.replace_extension(".bundle"));
  }
  if (changed != file) host::DeleteFile(file);
}

}  // namespace

void DeCompress::DeCompressFolderAsync(std::string inpath, std::string outpath, ProgressDelegate progress) {
  thread_ = {};
  info = {std::move(inpath), std::move(outpath), false, std::move(progress)};
  host::LogInfo("DeCompressFolderAsync");
  thread_ = host::Thread("unpack", [this](const std::stop_token& stop) { CompressFolder(stop); });
  host::LogInfo("线程是否启动??????");
}

void DeCompress::CompressFolder(const std::stop_token& stop) {
  try {
    CompressUtil::CopyAll(info.inpath, info.outpath, {}, stop);
    CompressUtil::ListFiles(info.outpath, info.isCompress, info.progressDelegate, stop);
  } catch (...) {
    host::LogCaught();
    if (info.progressDelegate) info.progressDelegate(-1, -1);
  }
}

DeCompress& CompressUtil::Job() {
  static DeCompress job;
  return job;
}

void CompressUtil::DeCompressFolderAsync(std::string inpath, std::string outpath, ProgressDelegate progress) {
  Job().DeCompressFolderAsync(std::move(inpath), std::move(outpath), std::move(progress));
}

void CompressUtil::CompressFolder() {
  Job().CompressFolder();
}

void CompressUtil::CopyAll(const std::string& source, const std::string& target,
                           const std::vector<std::string>& extensions, const std::stop_token& stop) {
  if (LowerPath(source) == LowerPath(target)) {
    return host::LogError("路径相同，不处理");
  }
  fs::create_directories(target);
  for (const fs::path& entry : EntriesOf(source)) {
    CheckStop(stop);
    const fs::path copy = target / entry.filename();
    const std::string extension = entry.extension();
    if (fs::is_directory(entry)) {
      CopyAll(entry, copy, extensions, stop);
    } else if (extensions.empty() ? extension != ".meta" : std::ranges::count(extensions, extension) > 0) {
      host::CopyFile(entry, copy);
    }
  }
}

void CompressUtil::ListFiles(const std::string& folder, bool isCompress, const ProgressDelegate& progressDelegate,
                             const std::stop_token& stop) {
  if (!fs::is_directory(folder)) {
    return host::LogError(fs::exists(folder) ? "不是目录" : "路径不存在");
  }
  CodeProgress progress(progressDelegate);
  const std::vector<fs::path> entries = EntriesOf(folder);
  const auto count = static_cast<int64_t>(entries.size());
  for (int64_t i = 0; i < count; ++i) {
    CheckStop(stop);
    if (fs::is_directory(entries[i])) {
      ListFiles(entries[i], isCompress, {}, stop);
    } else if (!isCompress || host::FileSize(entries[i]) >= smallestToCompress) {
      ChangeFile(entries[i], isCompress);
      progress.SetProgressPercent(count, i);
    }
  }
  progress.SetProgressPercent(count, count);
}

}  // namespace velmora
