/*
 * Exercises the log, the random dice, the main loop and the stack listing. Lines enter through
 * Log().Write and leave through TakeLog, which empties what it returns, so the order of writing,
 * stepping and taking decides what a check sees. The loop test runs in real time and is ended by a
 * component of its own.
 */
#include "host/app/app.h"

#include <gmock/gmock.h>

#include <thread>

#include "host/device/device.h"
#include "host/device/files.h"
#include "host/device/preferences.h"
#include "host/tree/node.h"
#include "support/host_test.h"

namespace velmora::host {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class AppTest : public HostTest {};

TEST_F(AppTest, LinesOfOtherThreadsAreRaisedInTheNextFrame) {
  Log().Write(LogKind::Info, "here");
  // Joined before the first check, so the line is surely written by then and only the missing Step
  // holds it back.
  std::thread([] { Log().Write(LogKind::Info, "there"); }).join();
  EXPECT_THAT(TakeLog(LogKind::Info), ElementsAre("here"));
  Step();
  EXPECT_THAT(TakeLog(LogKind::Info), ElementsAre("there"));
  Log().On(false);
  Log().Write(LogKind::Info, "nobody hears it");
  Log().On(true);
  EXPECT_THAT(TakeLog(LogKind::Info), IsEmpty());
}

TEST_F(AppTest, WhatALogSubscriberWritesOrThrowsIsNotRaisedAgain) {
  // Kept under a name because unsubscribing needs the same delegate. If lines written in here were
  // raised, the handler would call itself without end.
  const Delegate<void(const std::string&, const std::string&, LogKind)> chatty = [](const std::string& text,
                                                                                    const std::string&, LogKind) {
    Log().Write(LogKind::Error, text + " again");
    throw std::runtime_error("chatty");
  };
  Log().Written += chatty;
  Log().Write(LogKind::Error, "line");
  Log().Written -= chatty;
  EXPECT_THAT(TakeLog(LogKind::Error), ElementsAre("line"));
}

TEST_F(AppTest, DiceAreFairAndRepeatable) {
  Dice a(7), b(7);
  int counts[3] = {};
  for (int i = 0; i < 3000; ++i) {
    const int roll = a.Below(-1, 2);
    ASSERT_EQ(roll, b.Below(-1, 2));
    ASSERT_TRUE(roll >= -1 && roll < 2);
    ++counts[roll + 1];
    const float between = a.Between(3, -2);
    ASSERT_TRUE(between >= -2 && between <= 3);
    // b draws here too, or the two sequences would part and the next ASSERT_EQ fail.
    b.Between(3, -2);
  }
  // 3000 rolls over three values give about 1000 each.
  EXPECT_GT(*std::min_element(counts, counts + 3), 850);
  // An empty or reversed range gives back its first bound.
  EXPECT_EQ(a.Below(5, 5), 5);
  EXPECT_EQ(a.Below(5, -5), 5);
  // This range has more values than an int can count.
  const int whole = a.Below(std::numeric_limits<int>::min(), std::numeric_limits<int>::max());
  EXPECT_NE(whole, a.Below(std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}

struct Quitter : Component {
  void Update() override {
    if (++frames == 3) App::Current().Quit();
  }
  void AppQuit() override { Prefs().Set("frames", frames); }
  void Removed() override { Node::Create("too late"); }
  static inline int frames = 0;
};

TEST_F(AppTest, RunsInRealTimeUntilQuitAndSavesThen) {
  app.Rate(100);
  EXPECT_EQ(app.Rate(), 100);
  Node::Create("a")->Add<Quitter>();
  app.Run();
  EXPECT_EQ(Quitter::frames, 3);
  // Three frames at 100 a second take 0.03 seconds.
  EXPECT_GE(Time().Now(), 0.03f);
  EXPECT_THAT(ReadTextFile(Places().persistent + "/preferences.json").value_or(""), HasSubstr("\"frames\": 3"));
  EXPECT_EQ(Screen().Width(), 1920);
}

TEST(StackTest, NamesTheRunningFunctions) {
  EXPECT_THAT(StackText(), HasSubstr("testing::Test::Run"));
}

}  // namespace
}  // namespace velmora::host
