#include "base/clock.h"

#include <array>
#include <chrono>
#include <cmath>
#include <ctime>

#include "base/text/format.h"

namespace velmora {

namespace {

using std::chrono::days;
using std::chrono::sys_days;
using std::chrono::year;
using std::chrono::year_month_day;

constexpr int64_t ticksPerSecond = 10'000'000;
constexpr int64_t ticksPerDay = 86'400 * ticksPerSecond;
const sys_days yearOne{year(1) / 1 / 1};
const int64_t unixEpoch = -yearOne.time_since_epoch().count() * ticksPerDay;

year_month_day DateOf(int64_t ticks) {
  return year_month_day(yearOne + days(ticks / ticksPerDay));
}

/// A run of one letter of a date pattern, or a single other character.
struct Piece {
  char letter;
  size_t count;
};
Piece TakePiece(std::string_view& pattern) {
  const char letter = pattern.front();
  size_t count = 1;
  if (std::string_view("yMdHhmsf").find(letter) != std::string_view::npos) {
    count = std::min(pattern.find_first_not_of(letter), pattern.size());
  }
  pattern.remove_prefix(count);
  return {letter, count};
}

std::string Padded(int number, size_t digits) {
  std::string text = std::to_string(number);
  return text.size() < digits ? std::string(digits - text.size(), '0') + text : text;
}

}  // namespace

TimeSpan TimeSpan::OfSeconds(double seconds) {
  return {std::llround(std::clamp(seconds * ticksPerSecond, -1. * longest, 1. * longest))};
}

DateTime DateTime::Of(int y, int month, int day, int hour, int minute, int second, int millisecond) {
  const sys_days date = year(y) / month / day;
  const int64_t seconds = hour * 3600LL + minute * 60LL + second;
  return DateTime((date - yearOne).count() * ticksPerDay + seconds * ticksPerSecond + millisecond * 10'000LL);
}

std::optional<DateTime> DateTime::Parse(std::string_view text, std::string_view pattern) {
  constexpr std::string_view letters = "yMdHmsf";
  std::array<int, 7> fields = {1, 1, 1, 0, 0, 0, 0};  // by their letters
  while (!pattern.empty()) {
    const Piece piece = TakePiece(pattern);
    if (piece.letter == '%') continue;
    const size_t field = letters.find(piece.letter);
    if (field == std::string_view::npos) {
      if (!text.starts_with(piece.letter)) return std::nullopt;
      text.remove_prefix(1);
      continue;
    }
    // A single letter takes one or two digits, a longer run exactly its own count.
    const size_t digits = std::min(text.find_first_not_of("0123456789"), text.size());
    const size_t taken = piece.count == 1 ? std::min<size_t>(digits, 2) : piece.count;
    const std::optional<int32_t> number = ParseInt(text.substr(0, taken));
    if (digits < taken || !number) return std::nullopt;
    fields[field] = *number;
    text.remove_prefix(taken);
  }
  const auto [y, month, day, hour, minute, second, millisecond] = fields;
  const bool exists = (year(y) / month / day).ok() && y >= 1 && hour < 24 && minute < 60 && second < 60;
  if (!text.empty() || !exists) return std::nullopt;
  return Of(y, month, day, hour, minute, second, millisecond);
}

std::string DateTime::Text(std::string_view pattern) const {
  std::string text;
  while (!pattern.empty()) {
    const Piece piece = TakePiece(pattern);
    switch (piece.letter) {
      case 'y':
        text += piece.count == 2 ? Padded(Year() % 100, 2) : Padded(Year(), piece.count);
        break;
      case 'M':
        text += Padded(Month(), piece.count);
        break;
      case 'd':
        text += Padded(Day(), piece.count);
        break;
      case 'H':
        text += Padded(Hour(), piece.count);
        break;
      case 'h':
        text += Padded((Hour() + 11) % 12 + 1, piece.count);
        break;
      case 'm':
        text += Padded(Minute(), piece.count);
        break;
      case 's':
        text += Padded(Second(), piece.count);
        break;
      case 'f':
        text += Padded(Millisecond(), 3).substr(0, piece.count);
        break;
      case '%':
        break;
      default:
        text += piece.letter;
    }
  }
  return text;
}

int DateTime::Year() const {
  return static_cast<int>(DateOf(ticks_).year());
}
int DateTime::Month() const {
  return static_cast<int>(static_cast<unsigned>(DateOf(ticks_).month()));
}
int DateTime::Day() const {
  return static_cast<int>(static_cast<unsigned>(DateOf(ticks_).day()));
}

Clock& Clock::Main() {
  static Clock clock;
  return clock;
}

int64_t Clock::Elapsed() const {
  static const auto start = std::chrono::steady_clock::now();
  if (held_) return heldElapsed_;
  return std::chrono::duration_cast<std::chrono::nanoseconds>(std::chrono::steady_clock::now() - start).count() / 100;
}

double Clock::SecondsWithSleep() const {
  if (held_) return Seconds();
  timespec now{};
  clock_gettime(CLOCK_BOOTTIME, &now);
  return static_cast<double>(now.tv_sec) + 1e-9 * static_cast<double>(now.tv_nsec);
}

DateTime Clock::Utc() const {
  if (held_) return DateTime(heldUtc_);
  const auto now = std::chrono::system_clock::now().time_since_epoch();
  return DateTime(unixEpoch + std::chrono::duration_cast<std::chrono::nanoseconds>(now).count() / 100);
}

DateTime Clock::ToLocal(DateTime utc) const {
  if (held_) return DateTime(utc.Ticks() + heldEast_);
  const std::time_t seconds = (utc.Ticks() - unixEpoch) / ticksPerSecond;
  std::tm local{};
  localtime_r(&seconds, &local);
  return DateTime(utc.Ticks() + local.tm_gmtoff * ticksPerSecond);
}

void Clock::Hold(DateTime utc, int minutesEast) {
  heldElapsed_ = Elapsed();
  heldUtc_ = utc.Ticks();
  heldEast_ = minutesEast * 60 * ticksPerSecond;
  held_ = true;
}

void Clock::Advance(double seconds) {
  const int64_t ticks = TimeSpan::OfSeconds(seconds).ticks;
  heldElapsed_ += ticks;
  heldUtc_ += ticks;
}

}  // namespace velmora
