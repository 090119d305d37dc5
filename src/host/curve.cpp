/*
 * Evaluates and edits functions of time given by keys with slopes. The constructor and Add keep
 * the keys sorted with no two at one time; At needs the order for its binary search, and Between
 * divides by the distance of two neighbours. At brings an outside time back between the keys, then
 * blends the two around it.
 */
#include "host/curve.h"

#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>

#include "base/type.h"

namespace velmora {

namespace {

bool Earlier(const Curve::Key& a, const Curve::Key& b) {
  return a.time < b.time;
}

// The cubic with a's value and slope at t = 0 and b's at t = 1. Slopes are per unit of time, so
// they are scaled by the length to fit t.
float Between(const Curve::Key& a, const Curve::Key& b, float time) {
  if (std::isinf(a.out) || std::isinf(b.in)) return a.value;
  const float length = b.time - a.time, rise = b.value - a.value;
  const float out = a.out * length, in = b.in * length;
  const float t = (time - a.time) / length;
  return a.value + t * (out + t * (3 * rise - 2 * out - in + t * (out + in - 2 * rise)));  // exact on a line
}

// `time` moved between `first` and `last` by the rule of the side on which it lies outside.
float Inside(float time, float first, float last, Wrap wrap) {
  // For keys from 0 to 2, time 3 gives 1 both ways: Loop has period 2 and leaves 1, PingPong has
  // period 4 and mirrors 3 to 4 - 3.
  const float length = last - first;
  if ((wrap != Wrap::Loop && wrap != Wrap::PingPong) || length <= 0) return std::clamp(time, first, last);
  const float period = wrap == Wrap::Loop ? length : 2 * length;
  float along = std::fmod(time - first, period);
  if (along < 0) along += period;
  return first + (along <= length ? along : period - along);
}

}  // namespace

Curve::Curve(std::vector<Key> keys) : keys_(std::move(keys)) {
  // Stable, so that of several keys at one time the first given is the one that unique keeps.
  std::stable_sort(keys_.begin(), keys_.end(), Earlier);
  const auto sameTime = [](const Key& a, const Key& b) { return a.time == b.time; };
  keys_.erase(std::unique(keys_.begin(), keys_.end(), sameTime), keys_.end());
}

Curve Curve::Line(Vec2 from, Vec2 to) {
  const float slope = from.x == to.x ? 0 : (to.y - from.y) / (to.x - from.x);
  return Curve({{from.x, from.y, slope, slope}, {to.x, to.y, slope, slope}});
}

Curve Curve::Ease(Vec2 from, Vec2 to) {
  return Curve({{from.x, from.y}, {to.x, to.y}});
}

float Curve::At(float time) const {
  if (keys_.empty()) return 0;
  const float first = keys_.front().time, last = keys_.back().time;
  if (time < first) time = Inside(time, first, last, before);
  if (time > last) time = Inside(time, first, last, after);
  const auto next = std::upper_bound(keys_.begin(), keys_.end(), Key{time}, Earlier);
  if (next == keys_.begin()) return keys_.front().value;
  if (next == keys_.end()) return keys_.back().value;
  return Between(*(next - 1), *next, time);
}

int Curve::Add(Key key) {
  const auto place = std::lower_bound(keys_.begin(), keys_.end(), key, Earlier);
  if (place != keys_.end() && place->time == key.time) return -1;
  const auto added = keys_.insert(place, key);  // moves them all: only then ask where they begin
  return static_cast<int>(added - keys_.begin());
}

int Curve::Replace(int index, Key key) {
  if (index < 0 || index >= static_cast<int>(keys_.size())) return -1;
  const Key old = keys_[static_cast<size_t>(index)];
  // The old key goes first, so that the new one may keep its time; it returns when another key
  // holds the new time.
  Remove(index);
  const int place = Add(key);
  if (place < 0) Add(old);
  return place;
}

void Curve::Remove(int index) {
  if (index >= 0 && index < static_cast<int>(keys_.size())) keys_.erase(keys_.begin() + index);
}

void ReadJson(const Json& text, Reader& reader, Curve& curve) {
  if (text.is_object()) {
    ReadJson(text.value("keys", Json::array()), reader, curve);
    // Only after the keys: reading them assigns a whole new curve, which sets both wraps back to
    // Hold.
    curve.before = static_cast<Wrap>(json::Named(text.value("before", Json(0)), namesOf<Wrap>));
    curve.after = static_cast<Wrap>(json::Named(text.value("after", Json(0)), namesOf<Wrap>));
    return;
  }
  std::vector<Curve::Key> keys;
  for (size_t i = 0; i < json::Count(text); ++i) {
    const std::vector<float> n = reader.Numbers(json::Item(text, i), 4);
    if (!n.empty()) keys.push_back({n[0], n[1], n[2], n[3]});
  }
  curve = Curve(std::move(keys));
}

}  // namespace velmora
