#pragma once

#include <string>
#include <string_view>

#include "base/type.h"

namespace velmora::json {

/// Reads a text from outside. Throws BadValue when it is damaged, or nested so deeply that copying or writing it could
/// exhaust the stack.
Json Parse(std::string_view text);
/// The same, with null for what it refuses.
Json ParseOrNull(std::string_view text);
/// On one line. Bytes that are no text become the sign for unknown characters.
std::string Write(const Json& value);

}  // namespace velmora::json
