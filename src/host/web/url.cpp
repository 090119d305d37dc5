/*
 * Escapes and unescapes text byte by byte for use in addresses and forms. EscapeUrl and
 * EscapeAddress share one loop, Append, and differ in the test that decides which bytes may stay.
 * Text beyond ASCII becomes one escape for each of its bytes.
 */
#include "host/web/url.h"

#include <algorithm>
#include <charconv>
#include <cstdint>

#include "base/bytes.h"

namespace velmora::host {

namespace {

bool Plain(uint8_t c) {
  return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') ||
         std::string_view("-_.~").find(c) != std::string_view::npos;
}

template <class Fits>
void Append(std::string& escaped, std::string_view text, Fits fits) {
  for (const uint8_t c : text) {
    if (fits(c)) {
      escaped += static_cast<char>(c);
    } else {
      escaped += "%" + Hex({&c, 1});
    }
  }
}

}  // namespace

std::string EscapeUrl(std::string_view text) {
  std::string escaped;
  Append(escaped, text, Plain);
  return escaped;
}

std::string UnescapeUrl(std::string_view text, bool form) {
  std::string plain;
  for (size_t i = 0; i < text.size(); ++i) {
    uint8_t byte = 0;
    const char* digits = text.data() + i + 1;
    // Needs two characters behind the "%" and both must be hex digits: "%41" gives "A", while "%4"
    // at the end and "%2G" stay as they are.
    if (text[i] == '%' && text.size() - i > 2 && std::from_chars(digits, digits + 2, byte, 16).ptr == digits + 2) {
      plain += static_cast<char>(byte);
      i += 2;
    } else {
      plain += form && text[i] == '+' ? ' ' : text[i];
    }
  }
  return plain;
}

std::string JoinUrl(std::string_view folder, std::string_view name) {
  while (folder.ends_with('/')) folder.remove_suffix(1);
  return std::string(folder) + "/" + std::string(name);
}

std::string EscapeAddress(std::string_view address) {
  const size_t host = address.find("://");
  const size_t path = host == address.npos ? 0 : std::min(address.find_first_of("/?#", host + 3), address.size());
  std::string escaped(address.substr(0, path));
  Append(escaped, address.substr(path), [](uint8_t c) {
    // "%" is not among the refused characters, which is why existing escapes aren't escaped twice.
    return c > ' ' && c < 0x7F && std::string_view("\"<>\\^`{|}").find(c) == std::string_view::npos;
  });
  return escaped;
}

}  // namespace velmora::host
