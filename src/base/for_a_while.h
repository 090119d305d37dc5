#pragma once

#include <algorithm>
#include <cstdint>
#include <map>
#include <optional>
#include <utility>
#include <vector>

// Several may change the same thing for a while, and end in any order. `What` names the thing; whose it is tells the id
// of an object, or 0 for the scene's.
namespace velmora {

/// How one of them has found the thing. He puts that back at his end. When others have changed it since, the first of
/// them gets it instead, to put it back in his turn.
template <class T, class What = T>
class Before {
 public:
  Before() = default;
  Before(const Before&) = delete;
  ~Before() { GiveBack(); }

  /// He will put back what is there `now`, whoever changes it. What he has noted before counts.
  void Note(uint64_t object, T now) {
    if (found && object == owner) return;
    GiveBack();
    found = std::move(now);
    owner = object;
    changes = false;
    all[owner].push_back(this);
  }
  /// The same, and he changes it himself.
  void Change(uint64_t object, T now) {
    Note(object, std::move(now));
    changes = true;
    std::vector<Before*>& here = all[owner];
    here.erase(std::find(here.begin(), here.end(), this));
    here.push_back(this);
  }
  /// He ends. Answers what is to be put back, if anything.
  std::optional<T> GiveBack() {
    if (!found) return {};
    std::optional<T> mine = std::exchange(found, std::nullopt);
    std::vector<Before*>& here = all[owner];
    for (auto later = here.erase(std::find(here.begin(), here.end(), this)); later != here.end(); ++later) {
      (*later)->found = mine;
      if ((*later)->changes) return {};
    }
    if (here.empty()) all.erase(owner);
    return mine;
  }

  static bool IsNoted(uint64_t object) { return all.contains(object); }
  /// It has been changed for good: nobody puts anything back any more.
  static void Forget(uint64_t object) {
    const auto here = all.find(object);
    if (here == all.end()) return;
    for (Before* one : here->second) one->found.reset();
    all.erase(here);
  }

 private:
  static inline std::map<uint64_t, std::vector<Before*>> all;  // in the order of their changes

  std::optional<T> found;
  uint64_t owner = 0;
  bool changes = false;
};

/// What one of them adds to a number.
template <class What>
class Part {
 public:
  Part() = default;
  Part(const Part&) = delete;
  ~Part() { Set(owner, 0); }

  float Value() const { return mine; }
  /// For a number that stays as it is: whoever uses it adds the `Sum`.
  void Set(uint64_t object, float value) {
    if (object != owner) Set(owner, 0);
    owner = object;
    if (value == mine) return;
    Total& total = all[owner];
    total.parts += (value != 0) - (mine != 0);
    total.sum += value - std::exchange(mine, value);
    if (total.parts == 0) all.erase(owner);  // with what rounding has left
  }
  static float Sum(uint64_t object) {
    const auto total = all.find(object);
    return total != all.end() ? total->second.sum : 0;
  }

  /// For a number that shows the sum. It is `now`; `put` gives it another value, and answers what it has become. Others
  /// may set it at any time: the sum is added to what they have set.
  template <class Put>
  void Set(uint64_t object, float value, float now, Put put) {
    const float ground = Without(object, now);
    Set(object, value);
    const float shown = put(ground + Sum(object));
    const auto total = all.find(object);
    if (total == all.end()) return;
    total->second.ground = ground;
    total->second.shown = shown;
  }
  /// What such a number would be without them, when it is `now`.
  static float Without(uint64_t object, float now) {
    const auto total = all.find(object);
    return total != all.end() && now == total->second.shown ? total->second.ground : now;
  }

 private:
  struct Total {
    int parts = 0;
    float sum = 0, ground = 0, shown = 0;
  };
  static inline std::map<uint64_t, Total> all;

  uint64_t owner = 0;
  float mine = 0;
};

}  // namespace velmora
