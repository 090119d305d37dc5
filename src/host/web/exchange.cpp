#include "host/web/exchange.h"

#include <curl/curl.h>

#include <algorithm>
#include <exception>
#include <map>
#include <memory>

#include "host/threads.h"
#include "host/web/url.h"

namespace velmora::host {

namespace {

bool HasControls(std::string_view text) {
  return std::any_of(text.begin(), text.end(), [](uint8_t c) { return c < ' ' || c == 0x7F; });
}

bool Sound(const HttpCall& call) {
  return !HasControls(call.url) && !HasControls(call.userAgent) &&
         std::none_of(call.headers.begin(), call.headers.end(),
                      [](const auto& header) { return HasControls(header.first) || HasControls(header.second); });
}

/// Makes one exchange at a time and keeps its connections open for the next one.
struct Client {
  std::unique_ptr<CURLM, decltype([](CURLM* loop) { curl_multi_cleanup(loop); })> loop{curl_multi_init()};
  std::unique_ptr<CURL, decltype([](CURL* request) { curl_easy_cleanup(request); })> request{curl_easy_init()};
};

/// Clients that wait for their next exchange.
Guarded<std::vector<std::unique_ptr<Client>>>& IdleClients() {
  static const CURLcode started = curl_global_init(CURL_GLOBAL_DEFAULT);  // ends after the clients
  static Guarded<std::vector<std::unique_ptr<Client>>> idle;
  return (void)started, idle;
}

std::unique_ptr<Client> TakeClient() {
  return IdleClients().With([](auto& idle) {
    if (idle.empty()) return std::make_unique<Client>();
    std::unique_ptr<Client> last = std::move(idle.back());
    idle.pop_back();
    return last;
  });
}

void KeepClient(std::unique_ptr<Client> client) {
  constexpr size_t most = 8;
  IdleClients().With([&client](auto& idle) {
    if (idle.size() < most) idle.push_back(std::move(client));
  });
}

class RunningExchange {
 public:
  RunningExchange(Client& client, const HttpCall& call, std::function<bool(const HttpAnswer&)> head,
                  std::function<bool(std::span<const uint8_t>)> body)
      : loop_(client.loop.get()), request_(client.request.get()), head_(std::move(head)), body_(std::move(body)) {
    for (const auto& [name, value] : call.headers) {
      std::string line = name;
      AddHeader(value.empty() ? line += ";" : line.append(": ").append(value));
    }
    if (!call.expectContinue) AddHeader("Expect:");

    curl_easy_reset(request_);
    Set(CURLOPT_ERRORBUFFER, why_);
    Set(CURLOPT_NOSIGNAL, 1L);
    Set(CURLOPT_PROTOCOLS_STR, "http,https");
    Set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    Set(CURLOPT_SSL_VERIFYPEER, 1L);
    Set(CURLOPT_SSL_VERIFYHOST, 2L);

    Set(CURLOPT_URL, EscapeAddress(call.url).c_str());
    if (call.url.starts_with("http://127.0.0.1")) Set(CURLOPT_PROXY, "");  // none leads back to this machine
    Set(CURLOPT_HTTP_VERSION, call.oldProtocol ? long{CURL_HTTP_VERSION_1_0} : long{CURL_HTTP_VERSION_1_1});
    Set(CURLOPT_HTTPHEADER, headers_.get());
    if (!call.userAgent.empty()) Set(CURLOPT_USERAGENT, call.userAgent.c_str());
    if (call.method == "POST") {
      Set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(call.body.size()));
      Set(CURLOPT_POSTFIELDS, call.body.data());
    }
    Set(CURLOPT_FOLLOWLOCATION, call.followRedirects ? 1L : 0L);
    Set(CURLOPT_MAXREDIRS, 10L);
    Set(CURLOPT_CONNECTTIMEOUT, static_cast<long>(call.connectSeconds));
    Set(CURLOPT_LOW_SPEED_LIMIT, 1L);
    Set(CURLOPT_LOW_SPEED_TIME, static_cast<long>(call.idleSeconds));

    const curl_write_callback receive = [](char* data, size_t, size_t size, void* self) -> size_t {
      const std::span piece(reinterpret_cast<const uint8_t*>(data), size);
      return static_cast<RunningExchange*>(self)->Receive(piece) ? size : CURL_WRITEFUNC_ERROR;
    };
    Set(CURLOPT_BUFFERSIZE, 65536L);
    Set(CURLOPT_WRITEFUNCTION, receive);
    Set(CURLOPT_WRITEDATA, this);
  }

  HttpAnswer Run(const std::stop_token& stop) {
    const CURLcode result = Perform(stop);
    if (result == CURLE_OK && !begun_) Receive({});
    if (thrown_) std::rethrow_exception(thrown_);
    if (result != CURLE_OK && !ended_) {
      answer_.error = stop.stop_requested() ? "The request was cancelled" : *why_ ? why_ : curl_easy_strerror(result);
    }
    return answer_;
  }

 private:
  template <class V>
  void Set(CURLoption option, V value) {
    curl_easy_setopt(request_, option, value);
  }
  void AddHeader(const std::string& line) { headers_.reset(curl_slist_append(headers_.release(), line.c_str())); }

  CURLcode Perform(const std::stop_token& stop) {
    curl_multi_add_handle(loop_, request_);
    {
      const std::stop_callback wake(stop, [this] { curl_multi_wakeup(loop_); });
      for (int running = 1; running > 0 && !stop.stop_requested();) {
        curl_multi_perform(loop_, &running);
        if (running > 0) curl_multi_poll(loop_, nullptr, 0, 1000, nullptr);
      }
    }
    int left = 0;
    const CURLMsg* end = curl_multi_info_read(loop_, &left);
    const CURLcode result = end ? end->data.result : CURLE_ABORTED_BY_CALLBACK;
    if (stop.stop_requested()) Set(CURLOPT_QUICK_EXIT, 1L);  // else it would wait for the name service
    curl_multi_remove_handle(loop_, request_);
    return result;
  }

  /// Passes on a piece of the body, before the first one the answer's head. False ends the exchange.
  bool Receive(std::span<const uint8_t> piece) {
    try {
      if (!std::exchange(begun_, true)) {
        long status = 0, redirects = 0;
        curl_off_t length = -1;
        curl_easy_getinfo(request_, CURLINFO_RESPONSE_CODE, &status);
        curl_easy_getinfo(request_, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
        curl_easy_getinfo(request_, CURLINFO_REDIRECT_COUNT, &redirects);
        answer_.status = static_cast<int>(status);
        answer_.length = length;
        answer_.isRedirected = redirects > 0;
        ended_ = !head_(answer_);
      }
      if (!ended_ && !piece.empty()) ended_ = !body_(piece);
    } catch (...) {
      thrown_ = std::current_exception();
      ended_ = true;
    }
    return !ended_;
  }

  CURLM* loop_;
  CURL* request_;
  std::unique_ptr<curl_slist, decltype([](curl_slist* list) { curl_slist_free_all(list); })> headers_;
  char why_[CURL_ERROR_SIZE] = {};
  std::function<bool(const HttpAnswer&)> head_;
  std::function<bool(std::span<const uint8_t>)> body_;

  HttpAnswer answer_;
  bool begun_ = false, ended_ = false;  // ended by the receiver
  std::exception_ptr thrown_;
};

const std::map<int, std::string_view> statusTexts = {
    {100, "Continue"},
    {101, "Switching Protocols"},
    {200, "OK"},
    {201, "Created"},
    {202, "Accepted"},
    {203, "Non-Authoritative Information"},
    {204, "No Content"},
    {205, "Reset Content"},
    {206, "Partial Content"},
    {300, "Multiple Choices"},
    {301, "Moved Permanently"},
    {302, "Found"},
    {303, "See Other"},
    {304, "Not Modified"},
    {305, "Use Proxy"},
    {307, "Temporary Redirect"},
    {400, "Bad Request"},
    {401, "Unauthorized"},
    {402, "Payment Required"},
    {403, "Forbidden"},
    {404, "Not Found"},
    {405, "Method Not Allowed"},
    {406, "Not Acceptable"},
    {407, "Proxy Authentication Required"},
    {408, "Request Timeout"},
    {409, "Conflict"},
    {410, "Gone"},
    {411, "Length Required"},
    {412, "Precondition Failed"},
    {413, "Request Entity Too Large"},
    {414, "Request Uri Too Long"},
    {415, "Unsupported Media Type"},
    {416, "Requested Range Not Satisfiable"},
    {417, "Expectation Failed"},
    {426, "Upgrade Required"},
    {500, "Internal Server Error"},
    {501, "Not Implemented"},
    {502, "Bad Gateway"},
    {503, "Service Unavailable"},
    {504, "Gateway Timeout"},
    {505, "Http Version Not Supported"},
};

}  // namespace

HttpAnswer Exchange(const HttpCall& call, std::function<bool(const HttpAnswer& head)> head,
                    std::function<bool(std::span<const uint8_t>)> body, const std::stop_token& stop) {
  if (!Sound(call)) return {.error = "The request holds control characters"};
  std::unique_ptr<Client> client = TakeClient();
  HttpAnswer answer = RunningExchange(*client, call, std::move(head), std::move(body)).Run(stop);
  KeepClient(std::move(client));
  return answer;
}

std::string_view StatusText(int status) {
  const auto text = statusTexts.find(status);
  return text == statusTexts.end() ? "" : text->second;
}

}  // namespace velmora::host
