#include "engine/root/recorder.h"

#include <algorithm>
#include <tuple>

#include "base/clock.h"

namespace velmora {

namespace {

std::string KeyOf(const std::string& key, int kind) {
  static constexpr const char* rt2String[] = {"asset#", " Resource#", "other#"};
  return rt2String[kind] + key;
}

int64_t Now() {
  return Clock::Main().Utc().Ticks();
}

}  // namespace

void Recorder::Begin() {
  starts_.clear();
  durations_.clear();
  isMeasuring_ = true;
}

void Recorder::Flush() {
  isMeasuring_ = false;
}

void Recorder::Push(const std::string& key, int kind) {
  if (isMeasuring_) starts_.try_emplace(KeyOf(key, kind), Now());
}

void Recorder::Pop(const std::string& key, int kind) {
  const auto start = starts_.find(KeyOf(key, kind));
  if (!isMeasuring_ || start == starts_.end()) return;
  const Duration measured{start->first, (Now() - start->second) / 10'000};
  const auto known = std::find_if(durations_.begin(), durations_.end(),
                                  [&measured](const Duration& d) { return d.key == measured.key; });
  if (known == durations_.end()) {
    durations_.push_back(measured);
  } else {
    *known = measured;
  }
}

void Recorder::SortDic() {
  std::stable_sort(durations_.begin(), durations_.end(),
                   [](const Duration& a, const Duration& b) { return a.milliseconds < b.milliseconds; });
}

void Recorder::SortAndGroupDic() {
  const auto order = [](const Duration& d) { return std::tuple(d.key.substr(0, d.key.find('_')), d.milliseconds); };
  std::stable_sort(durations_.begin(), durations_.end(),
                   [&order](const Duration& a, const Duration& b) { return order(a) < order(b); });
}

}  // namespace velmora
