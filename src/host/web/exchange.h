#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <stop_token>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace velmora::host {

struct HttpCall {
  std::string url, method = "GET", body, userAgent;
  std::vector<std::pair<std::string, std::string>> headers;
  int connectSeconds = 100;  // for the connection to stand
  int idleSeconds = 100;     // without a byte in either direction
  bool oldProtocol = false;  // HTTP/1.0
  bool followRedirects = true, expectContinue = false;
};

struct HttpAnswer {
  int status = 0;       // 0: there was no answer
  int64_t length = -1;  // of the body as the server tells it
  bool isRedirected = false;
  std::string error;  // why there was no answer, or why it broke off
};

/// One HTTP exchange on the caller's thread: for workers. `head` is told the answer before its body, `body` gets the
/// pieces as they come and may sleep; either ends the exchange by false, which is no error. `stop` ends it at once.
/// Certificates and host names are always checked. Addresses and headers with control characters are refused; blanks
/// and other characters that an address cannot hold are escaped. Connections are kept for the next exchange.
HttpAnswer Exchange(const HttpCall& call, std::function<bool(const HttpAnswer& head)> head,
                    std::function<bool(std::span<const uint8_t>)> body, const std::stop_token& stop = {});

/// "Not Found" for 404; empty for an unknown one.
std::string_view StatusText(int status);

}  // namespace velmora::host
