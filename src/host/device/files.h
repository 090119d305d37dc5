#pragma once

#include <cstdint>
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

/// Writes the whole file or leaves it as it was. Makes the folder.
void WriteFile(const std::string& path, std::span<const uint8_t> data);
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
  explicit NewFile(std::string path);
  NewFile(const NewFile&) = delete;
  ~NewFile();

  void Write(std::span<const uint8_t> data);
  /// Takes the place of a file that stood there.
  void Finish();

 private:
  bool Named() const;  // the temporary name is still this file's

  std::string path_, temporary_;
  int handle_;
};

/// The folders that the client lives in: what it keeps, what was packaged with it, the program's data, and what may
/// vanish between two runs.
struct Folders {
  std::string persistent, packaged, data, temporary;
};
const Folders& Places();
/// Set by the App before anything else runs.
void Places(Folders folders);

}  // namespace velmora::host
