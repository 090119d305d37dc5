/*
 * Converts between UTF-8 and UTF-16 and counts or cuts UTF-8 text in UTF-16 units. TakeCharacter
 * is the one decoder: the others call it until the view is empty, so they agree on what counts as
 * broken. AppendUtf8 is its counterpart for writing.
 */
#include "base/text/utf16.h"

#include <cstdint>

namespace velmora {

namespace {

constexpr char32_t broken = 0xFFFD;

bool IsLead(char32_t unit) {
  return unit >= 0xD800 && unit < 0xDC00;
}
bool IsTrail(char32_t unit) {
  return unit >= 0xDC00 && unit < 0xE000;
}
size_t Units(char32_t character) {
  return character > 0xFFFF ? 2 : 1;
}

}  // namespace

char32_t TakeCharacter(std::string_view& utf8) {
  // Reads 0 past the end, which is no continuation byte, so a sequence cut short counts as broken.
  const auto byte = [&utf8](size_t i) -> char32_t { return i < utf8.size() ? static_cast<uint8_t>(utf8[i]) : 0; };
  const char32_t first = byte(0);
  const size_t size = first < 0x80                    ? 1
                      : first >= 0xC2 && first < 0xE0 ? 2
                      : first >= 0xE0 && first < 0xF0 ? 3
                      : first >= 0xF0 && first < 0xF5 ? 4
                                                      : 0;
  // The mask leaves the payload of the first byte: for E2 82 AC it keeps 2, and the loop builds
  // 0x20AC.
  char32_t character = size < 2 ? first : first & (0x7F >> size);
  bool sound = size > 0;
  for (size_t i = 1; i < size; ++i) {
    sound = sound && (byte(i) & 0xC0) == 0x80;
    character = character << 6 | (byte(i) & 0x3F);
  }
  // Longer forms of short characters, halves of pairs and numbers beyond the last character are broken too.
  sound = sound && !(size == 3 && character < 0x800) && !(size == 4 && (character < 0x10000 || character > 0x10FFFF)) &&
          !IsLead(character) && !IsTrail(character);
  // A broken sequence gives up one byte only, so a sound character right after it is still found.
  // The view must not be empty.
  utf8.remove_prefix(sound ? size : 1);
  return sound ? character : broken;
}

void AppendUtf8(std::string& text, char32_t c) {
  const auto add = [&text](char32_t byte) { text += static_cast<char>(byte); };
  if (c < 0x80) {
    add(c);
  } else if (c < 0x800) {
    add(0xC0 | c >> 6);
    add(0x80 | (c & 0x3F));
  } else if (c < 0x10000) {
    add(0xE0 | c >> 12);
    add(0x80 | (c >> 6 & 0x3F));
    add(0x80 | (c & 0x3F));
  } else {
    add(0xF0 | c >> 18);
    add(0x80 | (c >> 12 & 0x3F));
    add(0x80 | (c >> 6 & 0x3F));
    add(0x80 | (c & 0x3F));
  }
}

std::u16string ToUtf16(std::string_view utf8) {
  std::u16string text;
  // Enough in any case: no character takes more units than it has bytes.
  text.reserve(utf8.size());
  while (!utf8.empty()) {
    const char32_t character = TakeCharacter(utf8);
    if (Units(character) == 1) {
      text += static_cast<char16_t>(character);
    } else {
      // 0xD7C0 is 0xD800 less 0x10000 >> 10, which saves a subtraction: U+1F600 becomes D83D DE00.
      text += static_cast<char16_t>(0xD7C0 + (character >> 10));
      text += static_cast<char16_t>(0xDC00 | (character & 0x3FF));
    }
  }
  return text;
}

std::string ToUtf8(std::u16string_view text) {
  std::string utf8;
  utf8.reserve(text.size());
  for (size_t i = 0; i < text.size(); ++i) {
    const char32_t unit = text[i];
    if (IsLead(unit) && i + 1 < text.size() && IsTrail(text[i + 1])) {
      AppendUtf8(utf8, 0x10000 + ((unit & 0x3FF) << 10 | (text[++i] & 0x3FF)));
    } else {
      AppendUtf8(utf8, IsLead(unit) || IsTrail(unit) ? broken : unit);
    }
  }
  return utf8;
}

size_t Utf16Length(std::string_view utf8) {
  size_t units = 0;
  while (!utf8.empty()) units += Units(TakeCharacter(utf8));
  return units;
}

std::string Utf16Cut(std::string_view utf8, size_t start, size_t count) {
  std::string cut;
  // `at - start` is compared, not `start + count`, which could overflow for a very large count.
  for (size_t at = 0; !utf8.empty() && (at < start || at - start < count);) {
    const char32_t character = TakeCharacter(utf8);
    const size_t next = at + Units(character);
    // Both ends must lie inside, which drops a pair cut by either border.
    if (at >= start && next - start <= count) AppendUtf8(cut, character);
    at = next;
  }
  return cut;
}

}  // namespace velmora
