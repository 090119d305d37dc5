/*
 * Cuts text into views without copying, and changes the case of ASCII letters in fresh copies.
 */
#include "base/text/split.h"

#include <algorithm>

namespace velmora {

std::vector<std::string_view> Split(std::string_view text, std::string_view separators) {
  std::vector<std::string_view> pieces;
  for (size_t end; (end = text.find_first_of(separators)) != text.npos; text.remove_prefix(end + 1)) {
    pieces.push_back(text.substr(0, end));
  }
  // Whatever follows the last separator is a piece, so "a," ends with an empty one.
  pieces.push_back(text);
  return pieces;
}

std::string_view Trim(std::string_view text, std::string_view off) {
  text.remove_prefix(std::min(text.find_first_not_of(off), text.size()));
  // Text made up only of `off` is empty by now; npos + 1 wraps to 0 and keeps it so.
  return text.substr(0, text.find_last_not_of(off) + 1);
}

std::string LowerCase(std::string_view text) {
  std::string lower(text);
  for (char& c : lower) c = c >= 'A' && c <= 'Z' ? static_cast<char>(c + 'a' - 'A') : c;
  return lower;
}

std::string UpperCase(std::string_view text) {
  std::string upper(text);
  for (char& c : upper) c = c >= 'a' && c <= 'z' ? static_cast<char>(c + 'A' - 'a') : c;
  return upper;
}

}  // namespace velmora
