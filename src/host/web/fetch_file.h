#pragma once

#include "host/web/exchange.h"

namespace velmora::host {

/// A file to fetch, and what is known of it.
struct FileCall {
  HttpCall call;
  std::string path;            // where it is to appear
  int64_t size = -1;           // -1: not known
  std::string md5;             // empty: not known
  bool sizeMayDiffer = false;  // the size may have changed since: it only proves the goal of a redirect
};

enum class FileEnd {
  Here,
  NoAnswer,   // the server has none, or the file could not be begun
  Refused,    // the status is not 200
  BrokenOff,  // the answer, or the writing of the file
  WrongSize,
  Damaged,
  NoPlace  // the file could not take its place
};
struct FileAnswer {
  FileEnd end = FileEnd::Here;
  int status = 0;
  std::string why;  // empty when the file is there, and for a status or a size
};

/// Fetches a file on the caller's thread: for workers. It appears at its path only when it is complete and what was
/// promised. `head` is told the answer when it is a good one, `piece` what is written; that may sleep. Redirects are
/// followed only to a file whose size or digest is known, since nothing tells what another one would be.
FileAnswer FetchFile(FileCall file, const std::function<void(const HttpAnswer& head)>& head,
                     const std::function<void(std::span<const uint8_t> piece)>& piece, const std::stop_token& stop);

}  // namespace velmora::host
