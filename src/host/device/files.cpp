/*
 * Reads, writes, lists and deletes files through the calls of the system. Whole files are written
 * by NewFile, beside their place and then renamed over it, so that a reader meets the old content
 * or the new, not a half. Most failures end in Fail, which turns the system's error number into a
 * FileError; calls broken off by a signal are repeated.
 */
#include "host/device/files.h"

#include <fcntl.h>
#include <fnmatch.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <system_error>
#include <utility>

namespace velmora::host {

namespace fs = std::filesystem;

namespace {

Folders folders;

// The default for `error` is read at the call, before building the message can change errno.
[[noreturn]] void Fail(const char* what, const std::string& path, int error = errno) {
  FileError failure(std::string(what) + " " + path + ": " + std::generic_category().message(error));
  failure.denied = error == EACCES || error == EPERM;
  throw failure;
}

/// An open file of the system.
struct Handle {
  explicit Handle(int number) : number(number) {}
  // A copy would close the same number twice.
  Handle(const Handle&) = delete;
  ~Handle() {
    if (number >= 0) close(number);
  }
  int number;
};

/// 0 at the end of the file, and when nothing fits.
size_t ReadSome(const Handle& file, std::span<uint8_t> into, const std::string& path) {
  ssize_t count = -1;
  while ((count = read(file.number, into.data(), into.size())) < 0) {
    if (errno != EINTR) Fail("Cannot read", path);
  }
  return count;
}

int OpenToWrite(const std::string& path, int flags) {
  std::error_code ignored;  // opening tells what is wrong
  fs::create_directories(fs::path(path).parent_path(), ignored);
  const int handle = open(path.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC | flags, 0644);
  if (handle < 0) Fail("Cannot write", path);
  return handle;
}

void WriteAll(int handle, std::span<const uint8_t> data, const std::string& path) {
  // One write may take only a part: of 100 bytes with 60 taken, the next round offers the other
  // 40.
  while (!data.empty()) {
    const ssize_t count = write(handle, data.data(), data.size());
    if (count >= 0) {
      data = data.subspan(count);
    } else if (errno != EINTR) {
      Fail("Cannot write", path);
    }
  }
}

}  // namespace

std::optional<std::string> SafeJoin(std::string_view folder, std::string_view name) {
  // The length 2 is given because the set holds a NUL, at which a plain literal would end.
  if (name.empty() || name.front() == '/' || name.find_first_of(std::string_view("\\\0", 2)) != name.npos) return {};
  for (std::string_view rest = name; !rest.empty();) {
    const size_t end = std::min(rest.find('/'), rest.size());
    // Only a whole part counts: "a/../b" is refused, "a..b" passes.
    if (rest.substr(0, end) == "..") return {};
    rest.remove_prefix(std::min(end + 1, rest.size()));
  }
  return std::string(folder) + "/" + std::string(name);
}

std::optional<Bytes> ReadFile(const std::string& path) {
  const Handle file(open(path.c_str(), O_RDONLY | O_CLOEXEC));
  if (file.number < 0 && (errno == ENOENT || errno == ENOTDIR)) return std::nullopt;
  struct stat about;
  if (file.number < 0 || fstat(file.number, &about) != 0) Fail("Cannot read", path);

  Bytes data(about.st_size);
  // The size was only true when asked. A file that shrank since is trimmed by the resize; one that
  // grew is cut at the old size, as a full buffer leaves an empty span, which reads 0.
  size_t size = 0;
  while (const size_t count = ReadSome(file, std::span(data).subspan(size), path)) size += count;
  data.resize(size);
  return data;
}

std::optional<std::string> ReadTextFile(const std::string& path) {
  const std::optional<Bytes> data = ReadFile(path);
  if (!data) return std::nullopt;
  return std::string(TextOf(*data));
}

void ReadPieces(const std::string& path, size_t size, const std::function<void(std::span<uint8_t> piece)>& take) {
  const Handle file(open(path.c_str(), O_RDONLY | O_CLOEXEC));
  if (file.number < 0) Fail("Cannot read", path);
  Bytes buffer(size);
  while (const size_t count = ReadSome(file, buffer, path)) take(std::span(buffer).first(count));
}

void WriteFile(const std::string& path, std::span<const uint8_t> data) {
  NewFile file(path);
  file.Write(data);
  // Before the rename, or after a power failure the path could name a file whose content never
  // reached the disk.
  file.Sync();
  file.Finish();
}

void CopyFile(const std::string& from, const std::string& to) {
  // When `from` is missing, ReadPieces throws, the destructor deletes the temporary file, and what
  // stood at `to` stays.
  NewFile file(to);
  ReadPieces(from, 65536, [&file](std::span<uint8_t> piece) { file.Write(piece); });
  file.Finish();
}

void AppendFile(const std::string& path, std::string_view text) {
  const Handle file(OpenToWrite(path, O_APPEND));
  WriteAll(file.number, AsBytes(text), path);
}

bool DeleteFile(const std::string& path) {
  if (unlink(path.c_str()) == 0) return true;
  if (errno == ENOENT || errno == ENOTDIR) return false;
  Fail("Cannot delete", path);
}

int64_t FileSize(const std::string& path) {
  struct stat about;
  // Anything but a regular file, such as a folder, also gives -1.
  return stat(path.c_str(), &about) == 0 && S_ISREG(about.st_mode) ? about.st_size : -1;
}

std::vector<std::string> ListFiles(const std::string& folder, std::string_view pattern, bool deep) {
  std::vector<std::string> found;
  const std::string wanted(pattern);
  std::error_code failed;
  fs::recursive_directory_iterator at(folder, fs::directory_options::skip_permission_denied, failed);
  // An error ends the walk without throwing: a missing folder gives an empty list, a later failure
  // what was found so far.
  for (const fs::recursive_directory_iterator end; !failed && at != end; at.increment(failed)) {
    if (!deep) at.disable_recursion_pending();
    std::error_code unknown;
    const std::string name = at->path().filename();
    if (at->is_regular_file(unknown) && fnmatch(wanted.c_str(), name.c_str(), 0) == 0) found.push_back(at->path());
  }
  std::sort(found.begin(), found.end());
  return found;
}

NewFile::NewFile(std::string path, std::string md5)
    : path_(std::move(path)), temporary_(path_ + "_tmpfile"), md5_(std::move(md5)) {
  // Digests may come in capitals; only A to F are moved, as 'A' (65) + 32 is 'a' (97).
  std::transform(md5_.begin(), md5_.end(), md5_.begin(), [](char c) { return c >= 'A' && c <= 'F' ? c + 32 : c; });
  DeleteFile(temporary_);  // one that is still being written goes on without its name, and finds out in the end
  // O_EXCL fails if somebody made the name again since the delete, so two writers never share one
  // file.
  handle_ = OpenToWrite(temporary_, O_EXCL);
}

NewFile::~NewFile() {
  // After Finish the temporary name is gone, and after a takeover it is another writer's; neither
  // may be deleted. Named needs the open handle, so closing comes last.
  if (Named()) unlink(temporary_.c_str());
  close(handle_);
}

void NewFile::Write(std::span<const uint8_t> data) {
  WriteAll(handle_, data, path_);
  if (!md5_.empty()) sum_.Add(data);
}

bool NewFile::Fits() {
  return md5_.empty() || sum_.Take() == md5_;
}

void NewFile::Sync() {
  if (fdatasync(handle_) != 0) Fail("Cannot write", path_);
}

void NewFile::Finish() {
  // Without this check, the rename would put another writer's unfinished file at the path.
  if (!Named()) Fail("Somebody else writes", path_, EBUSY);
  if (rename(temporary_.c_str(), path_.c_str()) != 0) Fail("Cannot write", path_);
}

// Compares the inode behind the handle with the one behind the name. The open handle keeps its
// inode from being reused, so a new file under this name has another number.
bool NewFile::Named() const {
  struct stat ours, there;
  return fstat(handle_, &ours) == 0 && stat(temporary_.c_str(), &there) == 0 && ours.st_ino == there.st_ino;
}

const Folders& Places() {
  return folders;
}
void Places(Folders places) {
  folders = std::move(places);
}

}  // namespace velmora::host
