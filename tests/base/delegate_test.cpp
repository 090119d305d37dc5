#include "base/delegate.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>

namespace velmora {
namespace {

struct Listener : Tracked {
  explicit Listener(std::string n, std::string& t) : name(std::move(n)), trace(&t) {}
  int Hear(int n) {
    *trace += name + std::to_string(n) + " ";
    return n;
  }
  int HearTwice(int n) { return 2 * n; }
  std::string name;
  std::string* trace;
};

int Free(int n) {
  return -n;
}

using Handler = Delegate<int(int)>;

TEST(DelegateTest, HandlersAreEqualByMethodAndObject) {
  std::string trace;
  Listener a("a", trace), b("b", trace);
  const Handler hearA = Handler::Bind<&Listener::Hear>(&a);
  EXPECT_EQ(hearA, Handler::Bind<&Listener::Hear>(&a));
  EXPECT_EQ(hearA, Handler(Bind<&Listener::Hear>(&a)));
  EXPECT_NE(hearA, Handler::Bind<&Listener::Hear>(&b));
  EXPECT_NE(hearA, Handler::Bind<&Listener::HearTwice>(&a));
  EXPECT_EQ(Handler::To<&Free>(), Handler::To<&Free>());

  const auto closure = [](int n) { return n; };
  const Handler first(closure);
  const Handler copy = first;
  EXPECT_EQ(first, copy);
  EXPECT_NE(first, Handler(closure));
}

TEST(DelegateTest, TakesOutTheLastEqualRun) {
  std::string trace;
  Listener a("a", trace), b("b", trace), c("c", trace);
  const auto hear = [](Listener& l) { return Handler::Bind<&Listener::Hear>(&l); };
  const Handler pair = hear(a) + hear(b);
  const Handler all = pair + pair + hear(c);
  EXPECT_EQ(all - pair, pair + hear(c));
  EXPECT_EQ(all - (hear(b) + hear(b)), all);
  EXPECT_EQ(pair - pair, Handler());
  EXPECT_FALSE(pair - pair);
}

TEST(DelegateTest, CallsInOrderAndAnswersTheLastResult) {
  std::string trace;
  Listener a("a", trace), b("b", trace);
  Handler slot = Handler::Bind<&Listener::Hear>(&b) + Handler::Bind<&Listener::Hear>(&a);
  slot += Handler::To<&Free>();
  EXPECT_EQ(slot(3), -3);
  EXPECT_EQ(trace, "b3 a3 ");
  EXPECT_EQ(Handler()(3), 0);
}

TEST(DelegateTest, SkipsHandlersOfDeadObjects) {
  std::string trace;
  Listener a("a", trace);
  auto b = std::make_unique<Listener>("b", trace);
  Handler slot = Handler::Bind<&Listener::Hear>(b.get()) + Handler::Bind<&Listener::Hear>(&a);
  slot += Handler::While(b.get(), [&b](int) { return b->HearTwice(1); });
  b.reset();
  EXPECT_EQ(slot(1), 1);
  EXPECT_EQ(trace, "a1 ");
}

TEST(DelegateTest, WalksTheListOfTheCallWhileHandlersChangeIt) {
  int late = 0;
  Delegate<void()> slot;
  const Delegate<void()> other([&late] { ++late; });
  slot += [&slot, &other] { slot = other; };
  slot += [&late] { late += 10; };
  slot();
  EXPECT_EQ(late, 10);
  slot();
  EXPECT_EQ(late, 11);
}

}  // namespace
}  // namespace velmora
