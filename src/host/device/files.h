#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "base/bytes.h"

// Files and folders, from any thread. Paths are UTF-8 with "/".
namespace velmora::host {

struct FileError : std::runtime_error {
  using runtime_error::runtime_error;
  bool denied = false;  // the file is there, but not for us
};

/// `folder` + "/" + `name` for a name that came from outside. None when it would leave the folder: an absolute path,
/// a "..", a backslash, a NUL, or no name at all.
std::optional<std::string> SafeJoin(std::string_view folder, std::string_view name);

/// None when there is no such file; FileError when it cannot be read.
std::optional<Bytes> ReadFile(const std::string& path);
/// The same as text, without a leading byte-order mark.
std::optional<std::string> ReadTextFile(const std::string& path);

/// Hands out a file that must be there, in pieces of at most `size` bytes which `take` may change.
void ReadPieces(const std::string& path, size_t size, const std::function<void(std::span<uint8_t> piece)>& take);

/// Writes the whole file or leaves it as it was, even when the power fails. Makes the folder.
void WriteFile(const std::string& path, std::span<const uint8_t> data);
/// The same with what is in another file, but for the power.
void CopyFile(const std::string& from, const std::string& to);
/// Adds to the end. Makes folder and file.
void AppendFile(const std::string& path, std::string_view text);
/// False when there was none.
bool DeleteFile(const std::string& path);
/// -1 when there is no such file.
int64_t FileSize(const std::string& path);
/// Paths of the files in `folder` whose name fits `pattern` (with * and ?), sorted. `deep`: of all folders below, too.
std::vector<std::string> ListFiles(const std::string& folder, std::string_view pattern = "*", bool deep = false);

/// A file that comes in pieces and appears at its path only when it is complete: until `Finish` it is written beside
/// it, as path + "_tmpfile", and it is deleted when it is dropped before. Makes the folder.
class NewFile {
 public:
  /// `md5`: of what is going to be written, when it is known.
  explicit NewFile(std::string path, std::string md5 = {});
  NewFile(const NewFile&) = delete;
  ~NewFile();

  void Write(std::span<const uint8_t> data);
  /// False when something else was written than the digest says. Asked once, at the end.
  bool Fits();
  /// Waits until the disk has it all.
  void Sync();
  /// Takes the place of a file that stood there.
  void Finish();

 private:
  bool Named() const;  // the temporary name is still this file's

  std::string path_, temporary_, md5_;
  Md5Sum sum_;
  int handle_;
};

/// The folders that the client lives in, from the root on: what it keeps, what was packaged with it, the program's
/// data, and what may vanish between two runs.
struct Folders {
  std::string persistent, packaged, data, temporary;
};
const Folders& Places();
/// Set by the App before anything else runs.
void Places(Folders folders);

}  // namespace velmora::host
