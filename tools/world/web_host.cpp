/*
 * Answers HTTP requests on the loopback from prepared answers or files, and spoils the answers on
 * demand. One thread accepts connections and hands each to a worker, which reads a request, has
 * Respond choose body and fault, and lets SendAnswer write them, over and over until reading fails
 * or the connection is to close. Workers and callers share the answers, the faults and the record
 * of requests, so these are touched only under the mutex.
 */
#include "world/web_host.h"

#include <poll.h>
#include <strings.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <exception>
#include <optional>
#include <stop_token>
#include <string_view>
#include <utility>

#include "base/bytes.h"
#include "base/text/format.h"
#include "host/device/files.h"
#include "host/web/url.h"

namespace velmora {

namespace {

/// Slashes in a row count as one.
std::string PathOf(const std::string& target) {
  std::string path = target.substr(0, target.find_first_of("?#"));
  path.erase(std::unique(path.begin(), path.end(), [](char a, char b) { return a == '/' && b == '/'; }), path.end());
  return path;
}

const std::string* Header(const host::HttpCall& call, const char* name) {
  for (const auto& [present, value] : call.headers) {
    if (strcasecmp(present.c_str(), name) == 0) return &value;
  }
  return nullptr;
}

/// One connection of a client: requests come in, answers go out, until one side has had enough.
class Connection {
 public:
  explicit Connection(int handle) : handle_(handle) {}
  Connection(const Connection&) = delete;
  ~Connection() { close(handle_); }

  // Called while a worker may be blocked on the socket, to wake it. The handle stays open until
  // the destructor, so its number can't pass to another connection meanwhile.
  void Shut() { shutdown(handle_, SHUT_RDWR); }

  /// None when the client has closed or speaks no HTTP.
  std::optional<host::HttpCall> Read() {
    const std::optional<std::string> head = TakeUntil("\r\n\r\n");
    if (!head) return std::nullopt;

    host::HttpCall call;
    std::string_view rest = *head;
    const std::string_view first = TakeLine(rest);
    const size_t target = first.find(' '), version = first.rfind(' ');
    // "GET /a HTTP/1.1" has its spaces at 3 and 6, so the target is the 2 characters from 4 on.
    if (target == first.npos || target == version) return std::nullopt;
    call.method = first.substr(0, target);
    call.url = first.substr(target + 1, version - target - 1);
    call.oldProtocol = first.substr(version + 1) == "HTTP/1.0";
    while (!rest.empty()) {
      const std::string_view line = TakeLine(rest);
      const size_t colon = std::min(line.find(':'), line.size());
      const size_t value = std::min(line.find_first_not_of(' ', colon + 1), line.size());
      call.headers.emplace_back(line.substr(0, colon), line.substr(value));
    }
    if (const std::string* agent = Header(call, "User-Agent")) call.userAgent = *agent;
    call.expectContinue = Header(call, "Expect") != nullptr;
    // Such a client may hold its body back until it gets this, so it goes out before the body is
    // read.
    if (call.expectContinue) Send("HTTP/1.1 100 Continue\r\n\r\n");
    if (const std::string* length = Header(call, "Content-Length")) {
      std::optional<std::string> body = Take(ParseLong(*length).value_or(0));
      if (!body) return std::nullopt;
      call.body = std::move(*body);
    }
    return call;
  }

  /// Each of these is false when the client is gone.
  bool Send(std::string_view text) {
    while (!text.empty()) {
      // May take only a part of the text, hence the loop. Without MSG_NOSIGNAL a closed connection
      // would raise SIGPIPE.
      const ssize_t count = send(handle_, text.data(), text.size(), MSG_NOSIGNAL);
      if (count <= 0) return false;
      text.remove_prefix(count);
    }
    return true;
  }
  bool Send(std::string_view text, int bytesPerSecond) {
    constexpr int pause = 20;
    // 1000 bytes a second make slices of 20 bytes every 20 ms. Below 50 the division gives 0, and
    // the 1 keeps the loop moving.
    const size_t slice = std::max(bytesPerSecond * pause / 1000, 1);
    for (; !text.empty(); text.remove_prefix(std::min(slice, text.size()))) {
      if (!Send(text.substr(0, slice)) || !Wait(pause)) return false;
    }
    return true;
  }
  // True when the time has passed, false as soon as the client closes its end or Shut is called.
  // Incoming bytes don't end the wait. With -1 it has no limit.
  bool Wait(int milliseconds) {
    pollfd end{handle_, POLLRDHUP, 0};
    return poll(&end, 1, milliseconds) == 0;
  }

 private:
  static std::string_view TakeLine(std::string_view& text) {
    const size_t end = text.find("\r\n");
    const std::string_view line = text.substr(0, end);
    text.remove_prefix(end == text.npos ? text.size() : end + 2);
    return line;
  }

  // Drops the mark and leaves what follows it in `received_`, where the body or the next request
  // starts.
  std::optional<std::string> TakeUntil(std::string_view mark) {
    size_t end;
    while ((end = received_.find(mark)) == received_.npos) {
      if (received_.size() > 65536 || !Receive()) return std::nullopt;
    }
    std::string taken = received_.substr(0, end);
    received_.erase(0, end + mark.size());
    return taken;
  }
  std::optional<std::string> Take(size_t size) {
    while (received_.size() < size) {
      if (!Receive()) return std::nullopt;
    }
    std::string taken = received_.substr(0, size);
    received_.erase(0, size);
    return taken;
  }
  bool Receive() {
    char piece[16384];
    const ssize_t count = recv(handle_, piece, sizeof(piece), 0);
    if (count > 0) received_.append(piece, count);
    return count > 0;
  }

  int handle_;
  std::string received_;
};

/// Sends the answer as the fault has it; false when the connection is to be closed.
bool SendAnswer(Connection& client, const host::HttpCall& call, const std::string& body, const Fault& fault) {
  if (fault.silent) return client.Wait(-1);
  if (fault.delay > 0 && !client.Wait(fault.delay)) return false;

  std::string head = "HTTP/1.1 " + std::to_string(fault.status) + " " + std::string(host::StatusText(fault.status));
  if (fault.status / 100 == 3) head += "\r\nLocation: " + body;
  if (fault.chunked) {
    head += "\r\nTransfer-Encoding: chunked";
  } else if (!fault.noLength) {
    head += "\r\nContent-Length: " + std::to_string(body.size());
  }
  // Without a length or chunks, only closing the connection shows where the body ends.
  const bool last = call.oldProtocol || fault.noLength || fault.cutAfter >= 0;
  head += last ? "\r\nConnection: close\r\n\r\n" : "\r\n\r\n";

  std::string sent = body;
  if (fault.chunked) {
    char size[24];
    std::snprintf(size, sizeof(size), "%zx\r\n", body.size());
    // "hello" becomes "5\r\nhello\r\n0\r\n\r\n". A chunk of size 0 marks the end, so an empty body
    // is that mark alone.
    sent = body.empty() ? "0\r\n\r\n" : size + body + "\r\n0\r\n\r\n";
  }
  // The head still promises the full length: of 10 bytes cut after 4, the client misses 6. The
  // minimum keeps resize from padding a shorter body.
  if (fault.cutAfter >= 0) sent.resize(std::min<size_t>(sent.size(), fault.cutAfter));
  const bool whole =
      client.Send(head) && (fault.bytesPerSecond > 0 ? client.Send(sent, fault.bytesPerSecond) : client.Send(sent));
  return whole && !last;
}

}  // namespace

WebHost::WebHost(std::string folder) : folder_(std::move(folder)) {
  accepting_ = host::Thread("web host", [this](const std::stop_token&) {
    for (int handle; (handle = listener_.Accept()) >= 0;) {
      connections_.Do([this, client = std::make_shared<Connection>(handle)](const std::stop_token& stop) {
        // Read can block without limit, so a stop request has to shut the socket to end this loop.
        const std::stop_callback end(stop, [&client] { client->Shut(); });
        while (const std::optional<host::HttpCall> call = client->Read()) {
          const auto [body, fault] = Respond(*call);
          if (!SendAnswer(*client, *call, body, fault)) break;
        }
      });
    }
  });
}

WebHost::~WebHost() {
  // The accepting loop ignores its stop token and ends only on a negative handle; the thread is
  // joined right after this, when the members are destroyed.
  listener_.Shut();
}

std::string WebHost::Url() const {
  return "http://127.0.0.1:" + std::to_string(listener_.Port());
}

// Goes before a file of the same path. Requests are looked up with repeated slashes merged, so
// `path` must have none.
void WebHost::Answer(std::string path, std::function<std::string(const host::HttpCall&)> body) {
  std::lock_guard lock(mutex_);
  answers_[std::move(path)] = std::move(body);
}

void WebHost::Break(std::string path, Fault fault) {
  std::lock_guard lock(mutex_);
  faults_[std::move(path)] = fault;
}

std::vector<host::HttpCall> WebHost::Requests() const {
  std::lock_guard lock(mutex_);
  return requests_;
}

std::pair<std::string, Fault> WebHost::Respond(const host::HttpCall& call) {
  const std::string path = PathOf(call.url);
  std::function<std::string(const host::HttpCall&)> answer;
  Fault fault;
  {
    std::lock_guard lock(mutex_);
    requests_.push_back(call);
    if (const auto known = answers_.find(path); known != answers_.end()) answer = known->second;
    if (const auto known = faults_.find(path); known != faults_.end()) fault = known->second;
  }
  // Runs a copy outside the lock, so it may call Answer, Break or Requests itself without a
  // deadlock.
  if (answer) return {answer(call), fault};

  std::optional<std::string> file;
  if (!folder_.empty() && path.starts_with('/')) file = host::SafeJoin(folder_, host::UnescapeUrl(path).substr(1));
  if (file && host::FileSize(*file) >= 0) return {std::string(AsText(*host::ReadFile(*file))), fault};
  // A status set through Break stays; only the default 200 becomes 404.
  if (fault.status == 200) fault.status = 404;
  return {"", fault};
}

}  // namespace velmora
