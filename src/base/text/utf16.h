#pragma once

#include <cstddef>
#include <string>
#include <string_view>

// Text is UTF-8 everywhere; positions and lengths that layouts, scripts and peers count are UTF-16 units.
namespace velmora {

/// A broken byte becomes U+FFFD.
std::u16string ToUtf16(std::string_view utf8);
/// So does half a pair.
std::string ToUtf8(std::u16string_view text);
size_t Utf16Length(std::string_view utf8);
/// The part from unit `start` on, `count` units at most; a pair that lies half inside is left out.
std::string Utf16Cut(std::string_view utf8, size_t start, size_t count);

/// Takes the next character off the front; U+FFFD for a broken byte.
char32_t TakeCharacter(std::string_view& utf8);
void AppendUtf8(std::string& text, char32_t character);

}  // namespace velmora
