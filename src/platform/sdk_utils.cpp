#include "platform/sdk_utils.h"

#include "base/text/utf16.h"

namespace velmora {

std::string SDKUtils::GetUtf8String(const std::string& unicodeString) {
  return ToUtf8(ToUtf16(unicodeString));
}

std::string SDKUtils::Convert10To32(int64_t n) {
  std::string digits = ConvertToAsc(static_cast<int>(n & 31));
  while ((n >>= 5) >= 1) digits += ConvertToAsc(static_cast<int>(n & 31));
  return digits;
}

std::string SDKUtils::ConvertToAsc(int a) {
  return std::string(1, static_cast<char>(a < 10 ? '0' + a : 'A' + a - 10));
}

}  // namespace velmora
