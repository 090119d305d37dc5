/*
 * Checks changes that hold for a while and then give back what was there. Several changes may lie
 * on one target at once: the latest one that still goes on shows, and when the last has ended the
 * target has its old value again. ForAWhile writes to the Tracked owner itself, through a property
 * or as parts of a sum. Before only does the bookkeeping, and its caller writes the value it
 * returns. The stacking tests end three changes in all six orders.
 */
#include "base/for_a_while.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <memory>
#include <vector>

namespace velmora {
namespace {

// Covers both ways to reach a value: colour goes through a getter and a setter, brightness is a
// bare field. The starting values 1 and 0 are the ground the tests expect to come back.
class Signal : public Tracked {
 public:
  int Colour() const { return colour_; }
  void Colour(int value) { colour_ = value; }
  float brightness = 0;

 private:
  int colour_ = 1;
};

using Colour = ForAWhile<Property<Signal, int, &Signal::Colour, &Signal::Colour>>;
using Brightness = ForAWhile<Sum<Signal, &Signal::brightness>>;

TEST(ForAWhileTest, OneSeesTheLastChangeThatGoesOn) {
  std::array<int, 3> order = {0, 1, 2};
  // next_permutation returns false once it wraps round to the sorted order, so starting from 0, 1,
  // 2 visits all six.
  do {
    Signal signal, other;
    std::array<Colour, 3> changes;
    std::vector<int> on;
    for (int i = 0; i < 3; ++i) {
      changes[i].Set(signal, 10 + i);
      on.push_back(i);
      EXPECT_EQ(signal.Colour(), 10 + i);
    }
    for (const int next : order) {
      changes[next].End();
      std::erase(on, next);
      // In the order 2, 0, 1 the colour goes from 12 to 11, stays 11 when the covered 0 ends, and
      // is 1 after the last.
      EXPECT_EQ(signal.Colour(), on.empty() ? 1 : 10 + on.back()) << order[0] << order[1] << order[2];
    }
    changes[0].End();  // once more
    EXPECT_EQ(signal.Colour(), 1);
    EXPECT_EQ(other.Colour(), 1);
  } while (std::next_permutation(order.begin(), order.end()));
}

TEST(ForAWhileTest, AMovingChangeShowsOnceItsTurnComes) {
  Signal signal;
  Colour first, second;
  first.Set(signal, 10);
  second.Set(signal, 20);
  // Setting again keeps the place in the stack, so 11 waits beneath second's 20 instead of
  // covering it.
  first.Set(signal, 11);
  EXPECT_EQ(signal.Colour(), 20);
  second.End();
  EXPECT_EQ(signal.Colour(), 11);
}

TEST(ForAWhileTest, WhatOthersSetStays) {
  Signal signal;
  Colour first, second;
  first.Set(signal, 10);
  signal.Colour(5);
  second.Set(signal, 20);
  second.End();
  EXPECT_EQ(signal.Colour(), 5) << "that is what it has found";
  // The colour is no longer the 10 that first has set, so ending it must leave the 5 alone.
  first.End();
  EXPECT_EQ(signal.Colour(), 5);

  first.Set(signal, 10);
  signal.Colour(6);
  // The 6 found here replaces the old ground of 1, and End goes back to it.
  first.Set(signal, 12);  // it moves on
  EXPECT_EQ(signal.Colour(), 12);
  first.End();
  EXPECT_EQ(signal.Colour(), 6);
}

TEST(ForAWhileTest, AChangeCanStay) {
  Signal signal;
  Colour before, forGood, after;
  before.Set(signal, 10);
  forGood.Set(signal, 20);
  after.Set(signal, 30);
  // Keeping a covered change shows nothing yet. Its 20 becomes what after gives back, and before
  // has nothing left to restore.
  forGood.Keep();
  EXPECT_EQ(signal.Colour(), 30);
  after.End();
  EXPECT_EQ(signal.Colour(), 20);
  before.End();
  EXPECT_EQ(signal.Colour(), 20);

  forGood.Set(signal, 40);
  signal.Colour(5);
  forGood.Keep();
  EXPECT_EQ(signal.Colour(), 5) << "others were later";
}

TEST(ForAWhileTest, PartsAddUp) {
  Signal signal;
  Brightness first, second;
  first.Set(signal, 0.1f);
  second.Set(signal, 0.2f);
  first.Set(signal, 0.7f);
  EXPECT_FLOAT_EQ(signal.brightness, 0.9f);
  signal.brightness = 3;  // a new ground for both
  // The outside 3 takes the place of ground and parts together. Both parts are then laid on it
  // anew: 3 + 0.5 + 0.2 = 3.7.
  first.Set(signal, 0.5f);
  EXPECT_FLOAT_EQ(signal.brightness, 3.7f);
  first.End();
  EXPECT_FLOAT_EQ(signal.brightness, 3.2f);
  second.End();
  // Compared exactly, since the ground itself has to return, without the rounding left by adding
  // and subtracting parts.
  EXPECT_EQ(signal.brightness, 3) << "nothing is left of them";
}

TEST(ForAWhileTest, OwnersAndChangesMayGoAtAnyTime) {
  Signal signal;
  auto gone = std::make_unique<Signal>();
  Colour change;
  change.Set(*gone, 10);
  gone = nullptr;
  // With the owner gone, End and Keep have nothing to write to, and the change can be used again
  // for another owner.
  change.End();
  change.Keep();
  change.Set(signal, 10);
  auto dropped = std::make_unique<Colour>();
  dropped->Set(signal, 20);
  dropped = nullptr;
  change.End();
  EXPECT_EQ(signal.Colour(), 1) << "the others don't wait for one that is destroyed";

  Signal other;
  change.Set(signal, 10);
  change.Set(other, 11);
  EXPECT_EQ(signal.Colour(), 1) << "it changes one at a time";
  EXPECT_EQ(other.Colour(), 11);
}

// --- Put back by hand

using Found = Before<int, Signal>;
constexpr uint64_t signal = 1, other = 2;

TEST(BeforeTest, TheLastOneHasWhatTheFirstHasFound) {
  std::array<int, 3> order = {0, 1, 2};
  do {
    std::array<Found, 3> changes;
    int now = 1;
    std::vector<int> on;
    for (int i = 0; i < 3; ++i) {
      // Each one notes the value it meets: 1, 10, 11. Ended from the top they return 11, 10, 1.
      // Ended from the bottom the first two return nothing and the last returns 1, which it has
      // inherited.
      changes[i].Note(signal, now, true);
      now = 10 + i;
      on.push_back(i);
    }
    for (const int next : order) {
      if (const std::optional<int> found = changes[next].GiveBack()) now = *found;
      std::erase(on, next);
      EXPECT_EQ(now, on.empty() ? 1 : 10 + on.back()) << order[0] << order[1] << order[2];
    }
    EXPECT_FALSE(changes[0].GiveBack());
  } while (std::next_permutation(order.begin(), order.end()));
}

TEST(BeforeTest, WhoOnlyNotesKeepsNobodyFromPuttingBack) {
  Found changes, notes;
  changes.Note(signal, 1, true);
  notes.Note(signal, 10, false);
  notes.Note(signal, 11, false);
  EXPECT_EQ(changes.GiveBack(), 1);
  EXPECT_EQ(notes.GiveBack(), 1);

  for (const bool endsFirst : {false, true}) {
    notes.Note(signal, 1, false);
    changes.Note(signal, 2, true);
    // Now it ranks after changes and has found 10, while the 1 it noted earlier passes down to
    // changes.
    notes.Note(signal, 10, true);  // now it changes it as well
    if (endsFirst) {
      EXPECT_EQ(notes.GiveBack(), 10);
      EXPECT_EQ(changes.GiveBack(), 1);
    } else {
      EXPECT_FALSE(changes.GiveBack());
      EXPECT_EQ(notes.GiveBack(), 1);
    }
  }
}

TEST(BeforeTest, WhatIsChangedForGoodIsNotPutBack) {
  Found one, another;
  one.Note(signal, 1, true);
  another.Note(other, 2, true);
  // Drops the notes under this key only, so another still has its 2.
  Found::Forget(signal);
  EXPECT_FALSE(one.GiveBack());
  EXPECT_EQ(another.GiveBack(), 2);
  one.Note(signal, 1, true);
  one.Note(other, 2, true);
  EXPECT_EQ(one.GiveBack(), 2) << "one at a time";
  Found::Forget(signal);
}

}  // namespace
}  // namespace velmora
