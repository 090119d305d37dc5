/*
 * Checks how SafeAction and SafeFunc register, order and call their handlers. The plain handlers
 * append a letter to a shared string, which Invoke clears first, so its result shows the order of
 * calls.
 */
#include "core/safe_action.h"

#include <gtest/gtest.h>

#include <string>

namespace velmora::Utils {
namespace {

std::string called;
void A() {
  called += "a";
}
void B() {
  called += "b";
}
const Delegate<void()> a = Delegate<void()>::To<&A>(), b = Delegate<void()>::To<&B>();

std::string Invoke(const SafeAction<>& slot) {
  called.clear();
  slot.SafeInvoke();
  return called;
}

TEST(SafeActionTest, HoldsAHandlerOnceAndLast) {
  SafeAction<> slot;
  EXPECT_EQ(Invoke(slot), "");
  slot += a;
  slot += b;
  const SafeAction<> old = slot;
  // Adding a again first takes out the earlier registration, also from the copy `old`, and then
  // appends it: "ab" becomes "ba".
  slot += a;
  EXPECT_EQ(Invoke(slot), "ba");
  EXPECT_EQ(Invoke(old), "b") << "the registration left the older slot";
  slot -= b;
  slot -= b;
  EXPECT_EQ(Invoke(slot), "a");
  slot -= a;
  EXPECT_TRUE(slot.IsNull());
}

TEST(SafeActionTest, KeepsADoubledHandlerThatItWasMadeWith) {
  SafeAction<> slot(a + a);
  // Just one of the two is taken out before the new one is appended, so two remain.
  slot += a;
  EXPECT_EQ(Invoke(slot), "aa");
}

TEST(SafeFuncTest, AnswersTheLastResultOrTheDefault) {
  SafeFunc<int, bool, double> slot;
  EXPECT_EQ(slot.SafeInvoke(1, true), 0.0);
  slot += [](int n, bool) { return n * 1.5; };
  slot += [](int n, bool twice) { return twice ? 2. * n : n; };
  // Both handlers run, giving 4.5 and then 6; the later result is the answer.
  EXPECT_EQ(slot.SafeInvoke(3, true), 6.0);
  EXPECT_EQ(EventsExtension::SafeInvoke(slot.Act(), 3, false), 3.0);
  EXPECT_EQ(EventsExtension::SafeInvoke(decltype(slot)::Handler(), 3, true), 0.0);
}

}  // namespace
}  // namespace velmora::Utils
