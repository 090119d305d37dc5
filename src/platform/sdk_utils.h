#pragma once

#include <cstdint>
#include <string>

namespace velmora {

/// Texts for the publisher's services.
struct SDKUtils {
  /// With the replacement character for whatever is broken.
  static std::string GetUtf8String(const std::string& unicodeString);
  /// Digits 0 to 9 and A to V, the lowest one first: 100 is "43".
  static std::string Convert10To32(int64_t n);
  /// One such digit.
  static std::string ConvertToAsc(int a);
};

}  // namespace velmora
