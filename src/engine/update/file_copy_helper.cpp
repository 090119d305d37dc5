#include "engine/update/file_copy_helper.h"

#include <stdexcept>
#include <utility>

#include "host/app/log.h"
#include "host/device/files.h"

namespace velmora {

void Scramble(std::span<uint8_t> data, uint8_t key, uint64_t position) {
  for (uint8_t& byte : data) byte ^= static_cast<uint8_t>(key ^ position++);
}

std::unique_ptr<FileCopyHelper> FileCopyHelper::Start(OrderedMap<std::string, std::string> sourceFilePathList,
                                                      bool needDecrypt, uint8_t decryptKey, const Started& onStarted,
                                                      Finished onFinished) {
  IsStop(false);
  progress_.Set(0);
  auto copy = std::make_unique<FileCopyHelper>();
  copy->files_ = std::move(sourceFilePathList);
  copy->needDecrypt_ = needDecrypt;
  copy->decryptKey_ = decryptKey;
  copy->onFinished_ = std::move(onFinished);
  if (onStarted) onStarted();
  copy->thread_ = host::Thread("copy bundles",
                               [self = copy.get()](const std::stop_token& stop) { self->CopyFileThreadFunc(stop); });
  return copy;
}

void FileCopyHelper::CopyFileThreadFunc(const std::stop_token& stop) {
  bool finished = false;
  std::string info;
  try {
    const size_t count = files_.Size();
    if (count == 0) throw std::runtime_error("srcFilePathList is null or length < 1 .");
    size_t done = 0;
    for (const auto& [source, target] : files_) {
      CopyOne(source, target);
      progress_.Set(static_cast<float>(++done) / static_cast<float>(count));
      if (count == 1) IsStop(false);
      if (IsStop() || stop.stop_requested()) break;
    }
    finished = !IsStop() && !stop.stop_requested();
  } catch (const std::exception& failure) {
    info = failure.what();
    host::LogError(info);
  }
  if (onFinished_) onFinished_(finished, info);
}

void FileCopyHelper::CopyOne(std::string source, std::string target) const {
  for (std::string* path : {&source, &target}) {
    if (path->find(".bundle") == std::string::npos) *path += ".bundle";
  }
  if (!needDecrypt_ || decryptKey_ == 0) {
    if (host::FileSize(target) >= 0) throw std::runtime_error("There is a file already: " + target);
    host::CopyFile(source, target);
    return;
  }
  host::NewFile copy(target);
  uint64_t position = 0;
  host::ReadPieces(source, READ_BUFFER_SIZE, [&](std::span<uint8_t> piece) {
    Scramble(piece, decryptKey_, position);
    position += piece.size();
    copy.Write(piece);
  });
  copy.Finish();
}

}  // namespace velmora
