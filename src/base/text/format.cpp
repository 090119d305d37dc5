/*
 * Turns values into text and text into numbers. FormatWith walks a pattern and hands each
 * placeholder to ToText, or to Pictured when a picture stands after the colon. Pictured numbers,
 * apart from hexadecimal ones, become a Decimal, a string of digits with a point, so that scaling,
 * rounding and padding work on written digits and not on binary fractions. Draw lays that Decimal
 * out by a Picture, which comes from a letter with a count or from ReadDigits. The way back goes
 * through Parse, which answers none on failure, while NumberIn throws.
 */
#include "base/text/format.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <limits>

#include "base/clock.h"
#include "base/text/split.h"
#include "base/text/utf16.h"
#include "base/type.h"

namespace velmora {

namespace {

// Few enough digits to hide the noise of the binary form: 0.1f widened to double is
// 0.10000000149..., which seven digits show as 0.1.
constexpr int floatDigits = 7;
constexpr int doubleDigits = 15;

/// A number as it is written: 0.digits × 10^point.
struct Decimal {
  bool negative = false;
  std::string digits;
  // May lie outside the digits: 1234.5 has point 4, while 0.05 is 0.5 × 10^-1 and has point -1.
  int point = 0;

  // The sign is cut from the text and the number never negated, as the lowest int64_t has no
  // positive counterpart.
  static Decimal Of(int64_t number) {
    std::string digits = std::to_string(number);
    const bool negative = digits.starts_with('-');
    if (negative) digits.erase(0, 1);
    const int point = static_cast<int>(digits.size());
    return {negative, std::move(digits), point};
  }
  // Needs a finite number, because the text of NaN or an infinity has no 'e' to split at; RealText
  // keeps those away. 1234.5 with 5 digits is written 1.2345e+03 and becomes "12345" with point 4.
  static Decimal Of(double number, int significant) {
    char text[32];
    std::snprintf(text, sizeof text, "%.*e", significant - 1, std::abs(number));  // d.ddde±xx
    const char* exponent = std::find(text, std::end(text), 'e');
    std::string digits(static_cast<const char*>(text), exponent);
    if (digits.size() > 1) digits.erase(1, 1);
    return {std::signbit(number), std::move(digits), std::atoi(exponent + 1) + 1};
  }

  // Keeps `point + decimals` digits and looks only at the first one dropped. 9.96 to one decimal
  // keeps "99", carries through both nines to "00", then gets a 1 in front and a point one higher:
  // 10.0. With keep at 0, 0.05 still rounds up to 0.1; below 0 the number is under half a unit and
  // becomes zero.
  void Round(int decimals) {
    const int keep = point + decimals;
    if (keep >= static_cast<int>(digits.size())) return;
    const bool up = keep >= 0 && digits[static_cast<size_t>(keep)] >= '5';
    digits.resize(static_cast<size_t>(std::max(keep, 0)));
    if (!up) return;
    int at = keep - 1;
    for (; at >= 0 && digits[static_cast<size_t>(at)] == '9'; --at) digits[static_cast<size_t>(at)] = '0';
    if (at >= 0) {
      ++digits[static_cast<size_t>(at)];
    } else {
      digits.insert(0, 1, '1');
      ++point;
    }
  }
  // Negative places lie after the point, -1 being the tenths. Places beyond the stored digits read
  // as '0', so nobody has to pad the string.
  char Digit(int place) const {  // 0: the one before the point
    const int at = point - 1 - place;
    return at >= 0 && at < static_cast<int>(digits.size()) ? digits[static_cast<size_t>(at)] : '0';
  }
  // Also true for no digits at all, which Round can leave behind.
  bool IsZero() const { return digits.find_first_not_of('0') == std::string::npos; }
};

struct Picture {
  // Views into the caller's picture, so that text must outlive the Picture.
  std::string_view before = {}, after = {};
  int wholeDigits = 0;  // at least
  // Decimals past the least number are drawn only up to the last one that is not zero.
  int leastDecimals = 0, mostDecimals = 0;
  bool groups = false;
};

// Rounding comes first, since it can move the point and can turn the number into zero.
std::string Draw(Decimal number, const Picture& picture) {
  number.Round(picture.mostDecimals);
  std::string text;
  // The sign is decided after rounding, so -0.001 under "0.00" is "0.00". It stands before the
  // literal text: -5 under "$0" is "-$5".
  if (number.negative && !number.IsZero()) text += '-';
  text += picture.before;
  // Starts from the larger of both counts, then drops leading zeros nobody asked for; a zero under
  // "#" thus draws no digit.
  int whole = std::max(number.point, picture.wholeDigits);
  while (whole > picture.wholeDigits && number.Digit(whole - 1) == '0') --whole;
  for (int place = whole - 1; place >= 0; --place) {
    text += number.Digit(place);
    if (picture.groups && place > 0 && place % 3 == 0) text += ',';
  }
  int decimals = picture.mostDecimals;
  while (decimals > picture.leastDecimals && number.Digit(-decimals) == '0') --decimals;
  if (decimals > 0) text += '.';
  for (int place = 1; place <= decimals; ++place) text += number.Digit(-place);
  text += picture.after;
  return text;
}

// Splits a picture into literal text, digit places and literal text. "#,##0.0#" gives groups, one
// whole digit at least, and one to two decimals.
Picture ReadDigits(std::string_view text) {
  constexpr std::string_view places = "0#,.";
  const size_t first = text.find_first_of(places);
  const size_t last = text.find_last_of(places);
  if (first == text.npos || text.find_first_of(";E\\'\"") != text.npos) {
    throw BadFormat("Unknown number picture: " + std::string(text));
  }
  Picture picture{.before = text.substr(0, first), .after = text.substr(last + 1)};
  bool inDecimals = false;
  for (const char c : text.substr(first, last + 1 - first)) {
    if (c == '.' && !inDecimals) {
      inDecimals = true;
    } else if (c == ',' && !inDecimals) {
      // One comma anywhere in the whole part groups the entire number by threes; its position does
      // not matter.
      picture.groups = true;
    } else if (places.substr(0, 2).find(c) == places.npos) {
      throw BadFormat("Unknown number picture: " + std::string(text));
    } else if (inDecimals) {
      ++picture.mostDecimals;
      // A '0' makes the decimals before it required too: ".#0" always shows two.
      if (c == '0') picture.leastDecimals = picture.mostDecimals;
    } else if (c == '0' || picture.wholeDigits > 0) {
      // After the first '0' each '#' counts as well, so "0#" asks for two digits.
      ++picture.wholeDigits;
    }
  }
  return picture;
}

/// "F2", "N0", "D3", "x2": a letter and a count.
std::optional<int> CountAfter(char letter, std::string_view picture) {
  // Setting bit 32 makes a capital letter small, so both cases match. The size limit keeps the
  // count below 100.
  if (picture.empty() || (picture[0] | 32) != letter || picture.size() > 3) return std::nullopt;
  if (picture.size() == 1) return letter == 'd' || letter == 'x' ? 0 : 2;
  // None if the rest is no number, so that "x 0" can still be read as literal text before a digit.
  return ParseInt(picture.substr(1));
}

std::string DrawAs(std::string_view picture, Decimal number) {
  for (const char letter : {'f', 'n', 'p'}) {
    const std::optional<int> decimals = CountAfter(letter, picture);
    if (!decimals) continue;
    // Moving the point multiplies by a hundred without arithmetic: 0.256 goes from point 0 to
    // point 2 and reads 25.6.
    if (letter == 'p') number.point += 2;
    return Draw(number, {.after = letter == 'p' ? "%" : "",
                         .wholeDigits = 1,
                         .leastDecimals = *decimals,
                         .mostDecimals = *decimals,
                         .groups = letter != 'f'});
  }
  // Refused here because ReadDigits would take "g0" for a literal g before a digit.
  if (CountAfter('c', picture) || CountAfter('e', picture) || CountAfter('g', picture)) {
    throw BadFormat("Unknown number picture: " + std::string(picture));
  }
  // The sign itself stays in the literal text; here it only scales, before Draw rounds, so 0.256
  // under "0%" is "26%".
  if (picture.find('%') != picture.npos) number.point += 2;
  return Draw(number, ReadDigits(picture));
}

// `digits` is the least number of digits: 255 with 4 gives 00ff, with 0 gives ff.
std::string HexText(uint64_t bits, int digits, bool upper) {
  char text[20];
  std::snprintf(text, sizeof text, upper ? "%0*lX" : "%0*lx", digits, bits);
  return text;
}

std::string WholeText(int64_t number, uint64_t bits, std::string_view picture) {
  if (const std::optional<int> digits = CountAfter('x', picture)) return HexText(bits, *digits, picture[0] == 'X');
  if (const std::optional<int> digits = CountAfter('d', picture)) {
    // At least one digit, or a zero under "D" would draw nothing.
    return Draw(Decimal::Of(number), {.wholeDigits = std::max(*digits, 1)});
  }
  return DrawAs(picture, Decimal::Of(number));
}

std::string GeneralText(double number, int significant) {
  if (std::isnan(number)) return "NaN";
  if (std::isinf(number)) return number > 0 ? "Infinity" : "-Infinity";
  // Catches negative zero too, which %G would write as "-0".
  if (number == 0) return "0";
  char text[32];
  std::snprintf(text, sizeof text, "%.*G", significant, number);
  return text;
}

std::string RealText(double number, int significant, std::string_view picture) {
  if (!std::isfinite(number)) return GeneralText(number, significant);
  return DrawAs(picture, Decimal::Of(number, significant));
}

std::string Pictured(const Value& value, std::string_view picture) {
  // Going through uint32_t first keeps the sign from spreading: -1 gives eight f's under "x", not
  // sixteen.
  if (const auto* whole = value.If<int32_t>()) return WholeText(*whole, static_cast<uint32_t>(*whole), picture);
  if (const auto* whole = value.If<int64_t>()) return WholeText(*whole, static_cast<uint64_t>(*whole), picture);
  if (const auto* real = value.If<float>()) return RealText(*real, floatDigits, picture);
  if (const auto* real = value.If<double>()) return RealText(*real, doubleDigits, picture);
  if (const auto* date = value.Boxed<DateTime>()) return date->Text(picture);
  return ToText(value);
}

template <class N>
std::optional<N> Parse(std::string_view text) {
  // from_chars knows no leading plus, so it is taken off here, and "+-5" must then be refused by
  // hand.
  if (text.starts_with('+')) {
    text.remove_prefix(1);
    if (text.starts_with('-')) return std::nullopt;
  }
  // Words like "inf" are no numbers here.
  if (text.find_first_not_of("0123456789+-.eE") != text.npos) return std::nullopt;
  N number{};
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  // The end must be reached, so "1.5" is no int32_t. Empty text and numbers out of range come back
  // as errors, hence as none.
  if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
  return number;
}

}  // namespace

std::string FormatWith(std::string_view pattern, std::span<const Value> arguments) {
  std::string text;
  for (size_t at = 0; at < pattern.size(); ++at) {
    const char c = pattern[at];
    if (c != '{' && c != '}') {
      text += c;
      continue;
    }
    if (pattern.substr(at + 1).starts_with(c)) {
      text += c;
      ++at;
      continue;
    }
    const size_t end = pattern.find('}', at);
    // For a lone closing brace the search finds that brace itself, so it needs a test of its own.
    if (c == '}' || end == pattern.npos) throw BadFormat("A brace without its partner: " + std::string(pattern));
    std::string_view item = pattern.substr(at + 1, end - at - 1);
    at = end;

    // The colon is split off before the comma is looked for; otherwise the comma in "{0:#,##0}"
    // would start a width.
    const size_t colon = std::min(item.find(':'), item.size());
    const std::string_view picture = item.substr(std::min(colon + 1, item.size()));
    item = item.substr(0, colon);
    const size_t comma = std::min(item.find(','), item.size());
    const std::optional<int32_t> index = ParseInt(item.substr(0, comma));
    const std::optional<int32_t> width = comma < item.size() ? ParseInt(item.substr(comma + 1)) : 0;
    if (!index || *index < 0 || static_cast<size_t>(*index) >= arguments.size() || !width || std::abs(*width) > 1000) {
      throw BadFormat("Nothing to fill in: " + std::string(pattern));
    }
    const Value& value = arguments[static_cast<size_t>(*index)];
    const std::string filled = picture.empty() ? ToText(value) : Pictured(value, picture);
    const auto wanted = static_cast<size_t>(std::abs(*width));
    // The inner minimum keeps the unsigned subtraction from wrapping when the text is longer than
    // its width.
    const std::string blanks(wanted - std::min(wanted, Utf16Length(filled)), ' ');
    // A positive width puts the blanks in front, a negative one behind: "ab" under {0,-5} is
    // followed by three blanks.
    text += *width > 0 ? blanks + filled : filled + blanks;
  }
  return text;
}

std::string ToText(const Value& value) {
  if (const auto* text = value.If<std::string>()) return *text;
  if (const auto* flag = value.If<bool>()) return *flag ? "True" : "False";
  if (const auto* whole = value.If<int32_t>()) return std::to_string(*whole);
  if (const auto* whole = value.If<int64_t>()) return std::to_string(*whole);
  if (const auto* real = value.If<float>()) return GeneralText(*real, floatDigits);
  if (const auto* real = value.If<double>()) return GeneralText(*real, doubleDigits);
  if (const auto* date = value.Boxed<DateTime>()) return date->Text("yyyy/M/d H:mm:ss");
  if (const auto* object = value.As<HasText>()) return object->OwnText();
  // A class that is not registered gives the empty text, as does a value that matched nothing
  // above.
  const auto* object = value.As<Tracked>();
  const Type* type = object ? Types::Of(*object) : nullptr;
  return type ? type->name : std::string();
}

std::string NumberText(double value, std::string_view picture) {
  return RealText(value, doubleDigits, picture);
}

double RoundEven(double value, int decimals) {
  const double scale = std::pow(10., decimals);
  // nearbyint follows the current rounding mode, by default halves to even: 2.5 gives 2 and 3.5
  // gives 4.
  return std::nearbyint(value * scale) / scale;
}

std::optional<int32_t> ParseInt(std::string_view text) {
  return Parse<int32_t>(text);
}
std::optional<int64_t> ParseLong(std::string_view text) {
  return Parse<int64_t>(text);
}
std::optional<float> ParseFloat(std::string_view text) {
  return Parse<float>(text);
}

template <class N>
N NumberIn(std::string_view text) {
  if (const std::optional<N> number = Parse<N>(Trim(text))) return *number;
  throw BadFormat("No number: " + std::string(text));
}
// The template's body is visible only here, so callers in other sources can link to just these
// four kinds.
template int32_t NumberIn(std::string_view text);
template int64_t NumberIn(std::string_view text);
template float NumberIn(std::string_view text);
template double NumberIn(std::string_view text);

}  // namespace velmora
