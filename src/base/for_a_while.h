#pragma once

#include <algorithm>
#include <cstdint>
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "base/tracked.h"

// For those who change something for a while. Several may change the same thing, and end in any order.
namespace velmora {

/// One such change. Its end puts the thing back: to what the last of the others wants that still goes on, and in the
/// end to what it was before them all, or what somebody else has set since.
///
/// A `Thing` tells whose it is (`Owner`), its `Value`, and how to `Get` and `Set` it. What is equal isn't set again, so
/// values that look different must differ.
///
/// With an `Over`, which answers what a change makes of the value below it, all changes show at the same time. It takes
/// a `Since` as well: when others have made `now` out of what was `shown`, it answers what becomes of the `ground`, the
/// value without all changes.
template <class Thing>
class ForAWhile {
 public:
  using Owner = typename Thing::Owner;
  using Value = typename Thing::Value;

  ForAWhile() = default;
  ForAWhile(const ForAWhile&) = delete;
  /// No end: nothing is put back, since the owner may be half gone by now. The others don't wait for it.
  ~ForAWhile() { Leave(); }

  /// It begins, or wants another value from now on.
  void Set(Owner& whose, Value value) {
    if (owner_ != &whose) End();
    owner_ = &whose;
    id_ = TrackedPart(&whose)->Id();
    Changes& now = Look();
    if (!mine_) now.all.push_back(this);
    mine_ = std::move(value);
    Show(now);
  }
  /// Also when it has never begun, and when the owner is gone.
  void End() {
    if (mine_ && owner_) {
      Changes& now = Look();
      std::erase(now.all, this);
      Show(now);
    }
    Leave();
  }
  /// It ends, and its value stays. What began before it counts no more.
  void Keep() {
    if (mine_ && owner_) {
      Changes& now = Look();
      const auto me = std::find(now.all.begin(), now.all.end(), this);
      if (me != now.all.end()) Settle(now, me + 1, *mine_);
    }
    Leave();
  }

  /// How it would be without all changes.
  static Value Without(const Owner& whose) {
    const auto now = known_.find(TrackedPart(&whose)->Id());
    return now != known_.end() ? Ground(now->second, Thing::Get(whose)) : Thing::Get(whose);
  }

 private:
  using All = std::vector<ForAWhile*>;  // in the order of their beginnings
  struct Changes {
    All all;
    Value ground{}, shown{};  // without them, and with them
  };
  static constexpr bool allShow_ = requires(Value value) { Thing::Over(value, value); };

  /// What is below all changes when one sees `value`, which others may have set since.
  static Value Ground(const Changes& now, Value value) {
    if (now.all.empty()) return value;
    if (value == now.shown) return now.ground;
    if constexpr (allShow_) value = Thing::Since(now.ground, now.shown, std::move(value));
    return value;
  }
  /// Takes in what others have set since.
  Changes& Look() {
    Changes& now = known_[id_];
    const Value value = Thing::Get(*owner_);
    Settle(now, allShow_ || value == now.shown ? now.all.begin() : now.all.end(), Ground(now, value));
    return now;
  }
  /// `value` is what all come back to, and those before `end` count no more.
  static void Settle(Changes& now, typename All::iterator end, Value value) {
    now.ground = std::move(value);
    std::for_each(now.all.begin(), end, [](ForAWhile* one) { one->mine_.reset(); });
    now.all.erase(now.all.begin(), end);
  }
  void Show(Changes& now) {
    Value value = now.ground;
    for (const ForAWhile* one : now.all) {
      if constexpr (allShow_) value = Thing::Over(value, *one->mine_);
      if constexpr (!allShow_) value = *one->mine_;
    }
    if (value != Thing::Get(*owner_)) Thing::Set(*owner_, std::move(value));
    now.shown = Thing::Get(*owner_);
  }
  void Leave() {
    mine_.reset();
    const auto now = known_.find(id_);
    if (now == known_.end()) return;
    std::erase(now->second.all, this);
    if (now->second.all.empty()) known_.erase(now);
  }

  static inline std::map<uint64_t, Changes> known_;  // by the id of the owner

  std::optional<Value> mine_;
  Ref<Owner> owner_;
  uint64_t id_ = 0;
};

/// A pair of overloads as a `Thing`.
template <class Whose, class What, What (Whose::*get)() const, void (Whose::*set)(What)>
struct Property {
  using Owner = Whose;
  using Value = What;
  static What Get(const Whose& owner) { return (owner.*get)(); }
  static void Set(Whose& owner, What value) { (owner.*set)(std::move(value)); }
};

/// A number of which each change is a part. Whoever uses it adds it to what it belongs to.
template <class Whose, float Whose::*number>
struct Sum {
  using Owner = Whose;
  using Value = float;
  static float Get(const Whose& owner) { return owner.*number; }
  static void Set(Whose& owner, float value) { owner.*number = value; }
  static float Over(float below, float part) { return below + part; }
  static float Since(float, float, float now) { return now; }
};

/// How somebody has found something that he changes or lets others change, and puts back in a way of his own. Whoever
/// ends puts back what he has found. Has another one of them changed it since, he gets it instead, to put it back in
/// his turn. `What` tells the things of an object apart.
template <class T, class What>
class Before {
 public:
  Before() = default;
  Before(const Before&) = delete;
  ~Before() { GiveBack(); }

  /// He will put back what is there `now`, whoever changes it. What he has noted before counts, unless others have
  /// changed it since and he `changes` it himself: they put that back.
  void Note(uint64_t object, T now, bool changes) {
    if (found_ && object == owner_ && !changes) return;
    if (std::optional<T> mine = GiveBack(); mine && object == owner_) now = std::move(*mine);
    found_ = std::move(now);
    owner_ = object;
    changesIt_ = changes;
    all_[owner_].push_back(this);
  }
  /// He ends. Answers what is to be put back, if anything.
  std::optional<T> GiveBack() {
    if (!found_) return {};
    std::optional<T> mine = std::exchange(found_, std::nullopt);
    std::vector<Before*>& here = all_[owner_];
    for (auto later = here.erase(std::find(here.begin(), here.end(), this)); later != here.end(); ++later) {
      (*later)->found_ = mine;
      if ((*later)->changesIt_) return {};
    }
    if (here.empty()) all_.erase(owner_);
    return mine;
  }
  /// It has been changed for good: nobody puts anything back any more.
  static void Forget(uint64_t object) {
    const auto here = all_.find(object);
    if (here == all_.end()) return;
    for (Before* one : here->second) one->found_.reset();
    all_.erase(here);
  }

 private:
  static inline std::map<uint64_t, std::vector<Before*>> all_;  // in the order of their changes

  std::optional<T> found_;
  uint64_t owner_ = 0;
  bool changesIt_ = false;
};

}  // namespace velmora
