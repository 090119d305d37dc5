/*
 * Tests the two timing services frame by frame. TimerMod is used as a shared instance that runs
 * plain actions after a wait, while CountdownMod belongs to the fixture and reports the time left
 * at intervals. In both, the helper first steps the host clock and then calls Update by hand.
 * Results are frame numbers for timers and a text trace for countdowns. Many cases change the
 * timers from inside a callback, where the order of removal and renewal matters.
 */
#include <gtest/gtest.h>

#include "app/common/game_state.h"
#include "base/text/format.h"
#include "core/services/countdown_mod.h"
#include "core/services/timer_mod.h"
#include "engine/root/root_core.h"
#include "host/tree/node.h"
#include "support/host_test.h"

namespace velmora {
namespace {

class TimerTest : public HostTest {
 protected:
  TimerTest() {
    RootCore::Start(host::Node::Create("Main"), {});
    Step();  // the clock's first step covers everything since the start
  }
  /// The frames in which `ran` grew, of so many.
  std::string Frames(int count, float seconds = 0.5f) {
    std::string frames;
    for (int i = 1; i <= count; ++i) {
      const int before = ran;
      Step(1, seconds);
      TimerMod::Instance()->Update();
      if (ran != before) frames += std::to_string(i) + " ";
    }
    return frames;
  }

  int ran = 0;
  // Kept as members because a timer is found again, and removed, by its delegate.
  const Delegate<void()> act = [this] { ++ran; };
  const Delegate<void()> other = [this] { ran += 100; };
};

TEST_F(TimerTest, FiresOnceOrAgainAndAgain) {
  TimerMod::SetTimeout(act, 1.25f, true);
  // Frames last 0.5 seconds, so a wait of 1.25 is over at 1.5. The next wait starts from there and
  // ends in frame 6, not in frame 5 at 2.5 seconds.
  EXPECT_EQ(Frames(7), "3 6 ") << "the overshoot is dropped";
  // A single long frame fires once, however many waits fit into it.
  EXPECT_EQ(Frames(1, 10), "1 ");
  EXPECT_EQ(ran, 3);
  TimerMod::RemoveTimeaction(act);
  TimerMod::SetTimeout(act, 1);
  // The action is already waiting, so this call changes nothing: it still runs after one second,
  // and just once.
  TimerMod::SetTimeout(act, 5);
  EXPECT_EQ(Frames(9), "2 ");
  EXPECT_FALSE(TimerMod::Instance()->Enable()) << "nothing left to do";
}

TEST_F(TimerTest, WithoutAWaitItRunsAtOnceOrNever) {
  TimerMod::SetTimeout(act, 0, true);
  TimerMod::SetTimeInterval(act, 0);
  // Together the two calls run the action once, and neither leaves a timer behind, although the
  // first asks for repetition.
  EXPECT_EQ(ran, 1);
  EXPECT_FALSE(TimerMod::HasAction(act));
}

TEST_F(TimerTest, NoneOutlivesTheModules) {
  struct Widget {
    ~Widget() { TimerMod::RemoveTimeaction(own); }
    Delegate<void()> own = [] {};
  };
  // The timer owns the last reference to the widget, so Dispose destroys it and its destructor
  // calls back into TimerMod while the timers are being cleared.
  TimerMod::SetTimeout([widget = std::make_shared<Widget>()] {}, 30);
  TimerMod::SetTimeout(act, 30);
  TimerMod::Instance()->Dispose();
  EXPECT_TRUE(TimerMod::Functions().empty());
}

TEST_F(TimerTest, ActionsMayChangeTheTimers) {
  int again = 0;
  Delegate<void()> self;
  self = [&] {
    if (++again == 1) TimerMod::SetTimeout(self, 0.5f);
  };
  const Delegate<void()> cancel = [&] {
    TimerMod::RemoveTimeaction(act);
    TimerMod::SetTimeout(act, 0.5f);  // still held: nothing new
    TimerMod::ClearAllCanPaused();
    throw std::runtime_error("nobody hears of it");
  };
  TimerMod::SetTimeout(self, 0.5f, false, false);
  TimerMod::SetTimeout(cancel, 0.5f, false, false);
  TimerMod::SetTimeout(act, 0.5f, true, false);
  EXPECT_EQ(Frames(4), "1 ") << "due in the same frame, then gone";
  // The timer that the action set from inside its own call was kept and ran once more. The
  // exception from `cancel` did not stop the rest of the frame.
  EXPECT_EQ(again, 2);
}

TEST_F(TimerTest, PauseHoldsThoseThatAllowIt) {
  TimerMod::SetTimeout(act, 1);
  TimerMod::SetTimeout(other, 1, false, false);
  TimerMod::Pause = true;
  Frames(4);
  // The last argument of false lets `other` run during the pause.
  EXPECT_EQ(ran, 100);
  TimerMod::Pause = false;
  // The paused time did not count, so the full second is still to be waited.
  EXPECT_EQ(Frames(4), "2 ");
}

class CountdownTest : public HostTest {
 protected:
  CountdownTest() {
    Game::GameState::CurrentState = Game::States::LOGIN;
    mod.Start();
  }
  std::string Run(int frames, float seconds = 0.5f) {
    trace.clear();
    for (int i = 0; i < frames; ++i) {
      Step(1, seconds);
      mod.Update();
    }
    return trace;
  }

  CountdownMod mod;
  std::string trace;
  const CountdownAction tick = [this](TimeSpan span, bool finished) {
    // "1.5 " means 1.5 seconds left; an exclamation mark follows the final call.
    trace += ToText(Value(span.TotalSeconds())) + (finished ? "! " : " ");
    if (finished && onEnd) onEnd();
  };
  std::function<void()> onEnd;
};

TEST_F(CountdownTest, TellsTheTimeLeftAndTheEnd) {
  mod.SetCountdown(tick, 2.5f);
  // Reports come once a second, so 2.5 seconds end with the third report, at 3 seconds and thus
  // half a second late.
  EXPECT_EQ(Run(9), "1.5 0.5 -0.5! ");
  EXPECT_FALSE(mod.Enable());
  mod.SetCountdown(tick, 1, 1, true);
  EXPECT_EQ(Run(4), "0! 0! ");
  // A time of 0 ends inside this call, without any Update; the trace still holds the two rounds of
  // the loop.
  mod.SetCountdown(tick, 0);
  EXPECT_EQ(trace, "0! 0! 0! ");
}

TEST_F(CountdownTest, ACallbackMayStartItsOwnCountdownAgain) {
  const auto note = [this](const Value& param) { trace += ToText(param) + " "; };
  onEnd = [this, note] {
    onEnd = nullptr;
    mod.SetCountdown(tick, 2, 1, false, true, false, note, Value("second"));
  };
  mod.SetCountdown(tick, 1, 1, false, true, false, note, Value("first"));
  // The first countdown hands over its own parameter even though the callback has already set a
  // second one for the same action.
  EXPECT_EQ(Run(8), "0! first 1 0! second ");
}

TEST_F(CountdownTest, ACallThatFailsIsNotMadeAgain) {
  const CountdownAction fails = [](TimeSpan, bool finished) {
    if (finished) throw std::runtime_error("on purpose");
  };
  mod.SetCountdown(fails, 1);
  mod.SetCountdown(tick, 1);
  // The exception leaves Update before `tick` has had its turn, so that one reports at 1.5 seconds
  // with -0.5 left.
  EXPECT_THROW(Run(2), std::runtime_error);
  EXPECT_EQ(Run(1), "-0.5! ") << "the others lose one frame";
  EXPECT_FALSE(mod.checkDuplicate(fails));

  mod.SetCountdown(fails, 1, 1, true);
  EXPECT_THROW(Run(2), std::runtime_error);
  // The failed round is closed, and the next one takes its full second before it fails again.
  EXPECT_EQ(Run(1), "");
  EXPECT_THROW(Run(1), std::runtime_error) << "a loop goes on with its next round";
}

TEST_F(CountdownTest, SettingItCancelsAPendingRemoval) {
  mod.SetCountdown(tick, 5);
  mod.RemoveTimeaction(tick);
  mod.SetCountdown(tick, 2);
  // Setting it again withdraws the removal and brings the new time of 2 seconds, not the old 5.
  EXPECT_EQ(Run(4), "1 0! ");
  mod.SetCountdown(tick, 5);
  mod.RemoveTimeaction(tick);
  EXPECT_EQ(Run(4), "");
}

TEST_F(CountdownTest, CountsUpAndCallsBack) {
  Value given;
  mod.SetCountdown(tick, 10, 1, false, true, true);
  // Counting up starts from the given 10 and adds the time passed.
  EXPECT_EQ(Run(4), "11 12 ");
  EXPECT_TRUE(mod.RemoveTimeaction(tick, true));
  mod.SetCountdown(
      tick, 1, 1, false, true, false, [&given](const Value& v) { given = v; }, Value(7));
  EXPECT_EQ(Run(2), "0! ");
  EXPECT_EQ(given, Value(7));
  // The largest float is far more than a time span can hold and must not turn into a countdown
  // that has already ended.
  mod.SetCountdown(tick, std::numeric_limits<float>::max());
  Run(3);
  EXPECT_TRUE(mod.checkDuplicate(tick)) << "never is not at once";
}

}  // namespace
}  // namespace velmora
