#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>

#include "base/value.h"

namespace velmora {

/// Thrown for a pattern that cannot be filled and a text that is no number.
struct BadFormat : std::runtime_error {
  using runtime_error::runtime_error;
};

/// An object with a text of its own; all others read as the name of their class.
struct HasText {
  virtual ~HasText() = default;
  virtual std::string OwnText() const = 0;
};

/// Fills `{n}`, `{n,width}` and `{n:picture}`; `{{` and `}}` stand for single braces. An index beyond the arguments,
/// an open brace or an unknown picture throws BadFormat.
std::string FormatWith(std::string_view pattern, std::span<const Value> arguments);
template <class... A>
std::string Format(std::string_view pattern, const A&... a) {
  const Value values[] = {Value::From(a)..., Value()};
  return FormatWith(pattern, std::span(values, sizeof...(a)));
}

/// "2.5", "10", "True"; the empty text for none. Floats show up to 7 significant digits, doubles up to 15.
std::string ToText(const Value& value);
/// By a picture of digits ("0.00", "0.##", "00", "#,##0", "0%", with literal text before and after), or by a letter and
/// a count: "F2", "N0" with groups, "P1" for hundredths, "D3", "x2". Rounds the number's decimal digits, halves away
/// from zero.
std::string NumberText(double value, std::string_view picture);
/// Rounds halves to the even neighbour.
double RoundEven(double value, int decimals = 0);

// Each takes the whole text (one leading sign, no blanks) or answers none.
std::optional<int32_t> ParseInt(std::string_view text);
std::optional<int64_t> ParseLong(std::string_view text);
std::optional<float> ParseFloat(std::string_view text);
/// For callers that cannot go on without it: the number that stands in `text`, blanks around it aside. Throws BadFormat
/// when there is none of that kind (int32_t, int64_t, float, double).
template <class N>
N NumberIn(std::string_view text);

}  // namespace velmora
