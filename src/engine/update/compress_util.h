#pragma once

#include <cstdint>
#include <functional>
#include <stop_token>
#include <string>
#include <thread>
#include <utility>
#include <vector>

namespace velmora {

/// Told the number of entries and how many are done, on the thread of the job. All done: the job has ended well.
/// Both -1: it has failed, and the log says why.
using ProgressDelegate = std::function<void(int64_t fileSize, int64_t processSize)>;

/// Passes a coder's progress on.
class CodeProgress {
 public:
  explicit CodeProgress(ProgressDelegate progress) : onProgress_(std::move(progress)) {}

  /// The sizes within one file interest nobody.
  void SetProgress(int64_t /*inSize*/, int64_t /*outSize*/) {}
  void SetProgressPercent(int64_t fileSize, int64_t processSize) {
    if (onProgress_) onProgress_(fileSize, processSize);
  }

 private:
  ProgressDelegate onProgress_;
};

/// A folder to copy, and then to unpack or to compress at its new place.
struct FileChangeInfo {
  std::string inpath, outpath;
  bool isCompress = false;
  ProgressDelegate progressDelegate;
};

/// One such job at a time, on a thread of its own. It ends with its owner, between two files.
class DeCompress {
 public:
  /// Copies and unpacks a folder. Waits for a job that still runs.
  void DeCompressFolderAsync(std::string inpath, std::string outpath, ProgressDelegate progress);
  /// The job itself, on the caller's thread.
  void CompressFolder(const std::stop_token& stop = {});

  FileChangeInfo info;

 private:
  std::jthread thread_;
};

/// LZMA files, singly and by the folder: ".zip" when packed, ".bundle" when unpacked. From any thread; what goes wrong
/// is thrown, and so is `stop`.
class CompressUtil {
 public:
  /// The folder job of `DeCompress`, one for the process.
  static void DeCompressFolderAsync(std::string inpath, std::string outpath, ProgressDelegate progress);
  static void CompressFolder();

  /// Copies the files with one of the extensions, or all but ".meta", with all folders below.
  static void CopyAll(const std::string& source, const std::string& target,
                      const std::vector<std::string>& extensions = {}, const std::stop_token& stop = {});
  /// Unpacks or compresses the files of a folder, and of all below; reports each file of the first, and the end.
  static void ListFiles(const std::string& folder, bool isCompress, const ProgressDelegate& progressDelegate = {},
                        const std::stop_token& stop = {});
  static void CompressFileLZMA(const std::string& inFile, const std::string& outFile);
  static void DecompressFileLZMA(const std::string& inFile, const std::string& outFile);

 private:
  static DeCompress& Job();
};

}  // namespace velmora
