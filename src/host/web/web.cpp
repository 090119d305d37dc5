/*
 * Runs web requests on worker threads and brings their answers to the main thread. A WebClient
 * call packs its work into a function, which Begin gives to a pool. The worker reports progress
 * through the shared Transfer, and its finished Answer is posted by OnMain into the State that all
 * copies of a request share. State itself is touched on the main thread and has no lock; Transfer
 * is what both threads may use at any time.
 */
#include "host/web/web.h"

#include <algorithm>
#include <atomic>
#include <limits>
#include <optional>
#include <stop_token>
#include <string_view>

#include "host/app/on_main.h"
#include "host/app/time.h"
#include "host/assets/bundle.h"
#include "host/device/files.h"
#include "host/draw/picture.h"
#include "host/threads.h"
#include "host/web/fetch_file.h"
#include "host/web/url.h"

namespace velmora::host {

namespace {

/// What the worker shares with the request while the answer is on its way.
struct Transfer {
  // Atomic because the worker writes them while the main thread asks for the progress.
  std::atomic<int64_t> received = 0, length = -1;
  std::stop_source stop;
};

struct Answer {
  int status = 0;
  std::string error;
  Bytes bytes;
};

using Work = std::function<Answer(Transfer& transfer)>;

/// The path of an address that names a file.
std::optional<std::string> LocalPath(const std::string& address) {
  constexpr std::string_view scheme = "file://";
  if (address.starts_with(scheme)) return address.substr(scheme.size());
  if (address.starts_with('/')) return address;
  return std::nullopt;
}

Answer FromFile(const std::string& path, Transfer& transfer) {
  std::optional<Bytes> bytes = ReadFile(path);
  if (!bytes) return {.error = "There is no file " + path};
  // Set together, so the progress jumps from 0 to 1; for an empty file it stays 0.
  transfer.received = transfer.length = static_cast<int64_t>(bytes->size());
  // A file has no status of its own, so success is told as 200, as from a server.
  return {200, {}, std::move(*bytes)};
}

Answer IntoMemory(const HttpCall& call, Transfer& transfer) {
  constexpr size_t most = size_t{1} << 30;
  Bytes bytes;
  bool good = false;
  HttpAnswer answer = Exchange(
      call,
      [&](const HttpAnswer& head) {
        good = head.status >= 200 && head.status < 300;
        transfer.length = head.length;
        return true;
      },
      [&](std::span<const uint8_t> piece) {
        // The body of a bad answer counts as received but isn't kept. Returning true lets the
        // exchange run to its end.
        transfer.received += static_cast<int64_t>(piece.size());
        if (!good) return true;
        // Checked before the insert, so the buffer never grows past the limit; exactly
        // 1,073,741,824 bytes still pass.
        if (bytes.size() + piece.size() > most) throw std::length_error("The answer is too long");
        bytes.insert(bytes.end(), piece.begin(), piece.end());
        return true;
      },
      transfer.stop.get_token());
  // An exchange that went well but ended with 404 gets "404 Not Found" as its error. A failure of
  // the exchange itself keeps its own text.
  if (answer.error.empty() && !good) {
    answer.error = std::to_string(answer.status) + " " + std::string(StatusText(answer.status));
  }
  return {answer.status, std::move(answer.error), std::move(bytes)};
}

Answer IntoFile(const FileCall& file, Transfer& transfer) {
  FileAnswer answer = FetchFile(
      file, [&](const HttpAnswer& head) { transfer.length = head.length; },
      [&](std::span<const uint8_t> piece) { transfer.received += static_cast<int64_t>(piece.size()); },
      transfer.stop.get_token());
  // `why` is empty for a refused status and a wrong size, so such a download ends without an
  // error; Status and Received are what tell the caller.
  return {answer.status, std::move(answer.why), {}};
}

}  // namespace

struct WebRequest::State {
  static WebRequest Begin(Work work, Workers* workers = nullptr);
  // Runs when the last copy of the request is dropped, which is how dropping it cancels the work.
  ~State() { transfer->stop.request_stop(); }
  // Setting `done` here also shuts out the worker's answer, should it still arrive: the posted
  // step in Begin leaves a finished state alone.
  void GiveUp(const char* why) {
    transfer->stop.request_stop();
    answer = {.error = why};
    done = true;
  }

  std::shared_ptr<Transfer> transfer = std::make_shared<Transfer>();
  float due = std::numeric_limits<float>::infinity();
  bool done = false;
  Answer answer;
  Ref<host::Picture> picture;  // made of the answer when somebody asks for them
  Ref<host::Bundle> bundle;
};

WebRequest WebRequest::State::Begin(Work work, Workers* workers) {
  WebRequest request;
  request.state_ = std::make_shared<State>();
  Workers& pool = workers ? *workers : Workers::Shared();
  // The worker shares the Transfer but holds the State weakly. A strong reference would keep the
  // State alive until the work ended, and dropping the request could no longer cancel it.
  pool.Do([work = std::move(work), transfer = request.state_->transfer,
           asked = std::weak_ptr(request.state_)](const std::stop_token& stop) {
    // Passes the pool's own stop on to the transfer, whose token is the one the exchanges watch.
    const std::stop_callback cancel(stop, [&transfer] { transfer->stop.request_stop(); });
    Answer answer;
    try {
      answer = work(*transfer);
    } catch (const std::exception& failure) {
      answer.error = failure.what();
    }
    // A body that broke off halfway must not pass for an answer, so an error leaves no bytes.
    if (!answer.error.empty()) answer.bytes = {};
    OnMain([asked, answer = std::move(answer)]() mutable {
      const std::shared_ptr<State> state = asked.lock();
      // The request may have been dropped, or have ended by a timeout or Dispose, whose error then
      // stands.
      if (!state || state->done) return;
      state->answer = std::move(answer);
      state->done = true;
    });
  });
  return request;
}

const WebRequest::State& WebRequest::Now() const {
  // Serves a request without a state: it is done, with status 0 and no bytes, so the getters need
  // no null check.
  static const State none{.done = true};
  return state_ ? *state_ : none;
}

WebRequest WebRequest::Within(float seconds) const {
  // Counted from this call, not from the start: Within(5) at second 12 gives 17. Copies share the
  // limit, and a later call replaces it.
  if (state_) state_->due = Time().Real() + seconds;
  return *this;
}
bool WebRequest::Done() const {
  // The time limit takes effect when somebody asks here. A request that is done already keeps its
  // answer, however late the question comes.
  if (state_ && !state_->done && Time().Real() > state_->due) state_->GiveUp("There was no whole answer in time");
  return Now().done;
}
float WebRequest::Progress() const {
  const int64_t received = Received(), length = Now().transfer->length;
  // An unknown length of -1 and an empty body both give 0, which also avoids dividing by zero; 300
  // of 1200 bytes give 0.25.
  return length > 0 ? static_cast<float>(received) / static_cast<float>(length) : 0;
}
int64_t WebRequest::Received() const {
  return Now().transfer->received;
}

int WebRequest::Status() const {
  return Now().answer.status;
}
const std::string& WebRequest::Error() const {
  return Now().answer.error;
}
std::string WebRequest::Text() const {
  return std::string(TextOf(Bytes()));
}
const Bytes& WebRequest::Bytes() const {
  return Now().answer.bytes;
}

Ref<Picture> WebRequest::Picture() const {
  // Bytes that aren't empty prove that there is a state, so state_ can be used without a check of
  // its own.
  if (!Bytes().empty() && !state_->picture) {
    const Ref<host::Picture> picture = host::Picture::Create(1, 1);
    if (picture->Load(Bytes())) {
      state_->picture = picture;
    } else {
      // A picture that failed to load isn't remembered, so the next call tries again.
      DestroyNow(picture);
    }
  }
  return Now().picture;
}
Ref<Bundle> WebRequest::Bundle() const {
  if (!Bytes().empty() && !state_->bundle) state_->bundle = host::Bundle::FromBytes(Bytes());
  return Now().bundle;
}

void WebRequest::Dispose() {
  if (state_) state_->GiveUp("The request was disposed of");
}

WebRequest WebClient::Get(std::string address, Workers* workers) {
  const auto get = [address = std::move(address)](Transfer& transfer) {
    // This is decided on the worker, so reading a local file holds up no frame either.
    const std::optional<std::string> path = LocalPath(address);
    return path ? FromFile(*path, transfer) : IntoMemory({.url = address}, transfer);
  };
  return WebRequest::State::Begin(get, workers);
}

WebRequest WebClient::Post(HttpCall call) {
  call.method = "POST";
  return WebRequest::State::Begin([call = std::move(call)](Transfer& transfer) { return IntoMemory(call, transfer); });
}

WebRequest WebClient::Post(std::string address, std::string body,
                           std::vector<std::pair<std::string, std::string>> headers) {
  return Post(HttpCall{.url = std::move(address), .body = std::move(body), .headers = std::move(headers)});
}

WebRequest WebClient::PostForm(std::string address, const std::vector<std::pair<std::string, std::string>>& fields) {
  std::string body;
  for (const auto& [name, value] : fields) {
    // Fields a = "1" and b = "x y" give "a=1&b=x%20y". Escaping both sides keeps a "&" or "="
    // inside a value from splitting the form.
    if (!body.empty()) body += '&';
    body += EscapeUrl(name) + "=" + EscapeUrl(value);
  }
  // With redirects off a 302 is the final answer, and IntoMemory makes an error of it as it lies
  // outside 200 to 299.
  return Post(HttpCall{.url = std::move(address), .body = std::move(body), .followRedirects = false});
}

WebRequest WebClient::Download(std::string address, std::string path, int64_t size, std::string md5, Workers* workers) {
  // sizeMayDiffer stays false, so a given size is binding with or without a redirect.
  FileCall file{{.url = std::move(address)}, std::move(path), size, std::move(md5)};
  return WebRequest::State::Begin([file = std::move(file)](Transfer& transfer) { return IntoFile(file, transfer); },
                                  workers);
}

WebClient& Web() {
  static WebClient web;
  return web;
}

}  // namespace velmora::host
