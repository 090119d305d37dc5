#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace velmora {

/// The pieces between the separator characters, empty ones too; an empty text is one empty piece. They look into
/// `text`.
std::vector<std::string_view> Split(std::string_view text, std::string_view separators);
/// Without the characters of `off` at both ends.
std::string_view Trim(std::string_view text, std::string_view off = " \t\r\n\v\f");

// Only the letters A to Z have a case here.
std::string LowerCase(std::string_view text);
std::string UpperCase(std::string_view text);

}  // namespace velmora
