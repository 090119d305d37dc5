#pragma once

#include <algorithm>
#include <atomic>
#include <compare>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace velmora {

/// A span of time, in ticks of 100 ns.
struct TimeSpan {
  int64_t ticks = 0;

  static constexpr int64_t longest = 3'155'378'975'999'999'999;  // from the year 1 to the end of 9999
  /// So many times `unit` ticks, held to `longest`: counts come from outside.
  static constexpr TimeSpan Of(int64_t count, int64_t unit) {
    return {std::clamp(count, -longest / unit, longest / unit) * unit};
  }
  static TimeSpan OfSeconds(double seconds);
  double TotalSeconds() const { return static_cast<double>(ticks) / 1e7; }
  // The parts of the span as a clock shows them.
  int Days() const { return static_cast<int>(ticks / 864'000'000'000); }
  int Hours() const { return static_cast<int>(ticks / 36'000'000'000 % 24); }
  int Minutes() const { return static_cast<int>(ticks / 600'000'000 % 60); }
  int Seconds() const { return static_cast<int>(ticks / 10'000'000 % 60); }
  auto operator<=>(const TimeSpan&) const = default;
};

/// A date with its time of day, in ticks of 100 ns since the year 1. It knows no zone. What would lie before the year 1
/// or after 9999 is held to these.
class DateTime {
 public:
  DateTime() = default;
  explicit DateTime(int64_t ticks) : ticks_(std::clamp(ticks, int64_t{0}, TimeSpan::longest)) {}
  static DateTime Of(int year, int month, int day, int hour = 0, int minute = 0, int second = 0, int millisecond = 0);
  /// None unless the whole text follows the pattern and names a date that exists. Patterns as for `Text`.
  static std::optional<DateTime> Parse(std::string_view text, std::string_view pattern);

  /// `yyyy M MM d dd H HH h hh m mm s ss fff`; "%" is left out, other characters stand.
  std::string Text(std::string_view pattern) const;

  int64_t Ticks() const { return ticks_; }
  int Year() const, Month() const, Day() const;
  int Hour() const { return TimeSpan{ticks_}.Hours(); }
  int Minute() const { return TimeSpan{ticks_}.Minutes(); }
  int Second() const { return TimeSpan{ticks_}.Seconds(); }
  int Millisecond() const { return static_cast<int>(ticks_ / 10'000 % 1000); }

  friend TimeSpan operator-(DateTime a, DateTime b) { return {a.ticks_ - b.ticks_}; }
  friend DateTime operator+(DateTime a, TimeSpan b) {
    return DateTime(a.ticks_ + std::clamp(b.ticks, -TimeSpan::longest, TimeSpan::longest));
  }
  auto operator<=>(const DateTime&) const = default;

 private:
  int64_t ticks_ = 0;
};

/// All time that the client sees. Any thread may ask.
class Clock {
 public:
  static Clock& Main();

  /// Real time since start-up; it never goes back.
  double Seconds() const { return TimeSpan{Elapsed()}.TotalSeconds(); }
  /// The same from another beginning; it also counts while the device sleeps.
  double SecondsWithSleep() const;
  /// Differences are taken in `Utc`; `Local` is for showing.
  DateTime Utc() const;
  DateTime Local() const { return ToLocal(Utc()); }
  DateTime ToLocal(DateTime utc) const;

  /// For tests: the clock stands still from here on, in a fixed zone, and moves by `Advance` only.
  void Hold(DateTime utc, int minutesEast);
  void Advance(double seconds);
  bool Held() const { return held_; }

 private:
  Clock() = default;
  int64_t Elapsed() const;  // ticks since start-up

  std::atomic<bool> held_ = false;
  std::atomic<int64_t> heldUtc_ = 0;
  std::atomic<int64_t> heldElapsed_ = 0;
  std::atomic<int64_t> heldEast_ = 0;  // ticks
};

}  // namespace velmora
