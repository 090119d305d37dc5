#pragma once

#include <vector>

#include "base/type.h"
#include "host/math.h"

namespace velmora {

enum class Wrap { Hold = 0, Once = 1, Loop = 2, PingPong = 4 };
inline constexpr std::pair<std::string_view, int64_t> wrapNames[] = {
    {"Hold", 0}, {"Once", 1}, {"Loop", 2}, {"PingPong", 4}};
template <>
inline constexpr std::span<const std::pair<std::string_view, int64_t>> namesOf<Wrap> = wrapNames;

/// A function of time through keys, cubic between them.
class Curve {
 public:
  struct Key {
    float time = 0, value = 0;
    float in = 0, out = 0;  // slopes before and after the key; an infinite one makes a step
    bool operator==(const Key&) const = default;
  };

  Curve() = default;
  /// In any order; of several keys at one time the first stays.
  explicit Curve(std::vector<Key> keys);
  static Curve Line(Vec2 from, Vec2 to);
  /// Starts and ends level.
  static Curve Ease(Vec2 from, Vec2 to);

  /// 0 without keys.
  float At(float time) const;

  /// Sorted by time.
  const std::vector<Key>& Keys() const { return keys_; }
  /// The key's index; -1, and nothing done, when its time is taken.
  int Add(Key key);
  /// The same for a key that takes another's place and may have a new time.
  int Replace(int index, Key key);
  void Remove(int index);

  /// What happens outside the keys: `Loop` and `PingPong` repeat, all else holds the end values.
  Wrap before = Wrap::Hold, after = Wrap::Hold;

  bool operator==(const Curve&) const = default;

 private:
  std::vector<Key> keys_;
};
/// Stored as its keys, each [time, value, in, out], or as {"keys": [...], "before": "Loop", "after": "Once"}.
void ReadJson(const nlohmann::ordered_json& text, Reader& reader, Curve& curve);

}  // namespace velmora
