/*
 * Fetches a file by one exchange and sorts every way it can end into a FileEnd. The head handler
 * creates the NewFile, so whether `written` holds one later tells a broken download from a missing
 * answer. The checks then go from status to size to content, and Finish comes last.
 */
#include "host/web/fetch_file.h"

#include <optional>

#include "host/device/files.h"

namespace velmora::host {

FileAnswer FetchFile(FileCall file, const std::function<void(const HttpAnswer& head)>& head,
                     const std::function<void(std::span<const uint8_t> piece)>& piece, const std::stop_token& stop) {
  if (stop.stop_requested()) return {FileEnd::NoAnswer, 0, "The request was cancelled"};
  file.call.followRedirects = file.size >= 0 || !file.md5.empty();
  std::optional<NewFile> written;
  int64_t received = 0;
  int status = 0;
  try {
    const HttpAnswer answer = Exchange(
        file.call,
        [&](const HttpAnswer& begins) {
          if (begins.status != 200) return false;
          // A direct answer lifts the size limit: with 500 expected and 620 sent, size becomes -1
          // and both size checks pass.
          if (file.sizeMayDiffer && !begins.isRedirected) file.size = -1;
          written.emplace(file.path, file.md5);
          head(begins);
          return true;
        },
        [&](std::span<const uint8_t> part) {
          written->Write(part);
          received += static_cast<int64_t>(part.size());
          piece(part);
          // With a size of 10 and two pieces of 6, the second makes 12 and ends the exchange. That
          // is no error, so the size check below reports it.
          return file.size < 0 || received <= file.size;  // more than was promised is no use either
        },
        stop);
    status = answer.status;
    if (!answer.error.empty()) return {written ? FileEnd::BrokenOff : FileEnd::NoAnswer, status, answer.error};
  } catch (const std::exception& failure) {
    return {written ? FileEnd::BrokenOff : FileEnd::NoAnswer, status, failure.what()};
  }
  // Must come before Fits: the head handler made no file for such a status, so `written` is empty.
  if (status != 200) return {FileEnd::Refused, status, ""};
  if (file.size >= 0 && received != file.size) return {FileEnd::WrongSize, status, ""};
  if (!written->Fits()) return {FileEnd::Damaged, status, "The content is damaged"};
  try {
    written->Finish();
  } catch (const FileError& failure) {
    return {FileEnd::NoPlace, status, failure.what()};
  }
  return {FileEnd::Here, status, ""};
}

}  // namespace velmora::host
