#include "host/input/input.h"

#include <gtest/gtest.h>

namespace velmora::host {
namespace {

TEST(InputTest, AFingerGoesThroughItsPhasesOneFrameEach) {
  InputState input;
  // All of it between two frames, as a quick tap comes from a window.
  input.Press({10, 20}, 3);
  input.Move({11, 20}, 3);
  input.Move({15, 20}, 3);
  input.Release(3);
  input.Press({50, 50}, 3);
  EXPECT_TRUE(input.Touches().empty());

  std::string phases;
  for (int frame = 0; frame < 6; ++frame) {
    input.Advance();
    for (const Touch& touch : input.Touches()) phases += "BMSE"[touch.phase] + std::to_string(int(touch.position.x));
    phases += ' ';
  }
  EXPECT_EQ(phases, "B10 E15 B50 S50 S50 S50 ");
}

TEST(InputTest, TheSystemTakesAllFingersAway) {
  InputState input;
  input.Press({10, 20}, 1);
  input.Advance();
  input.Press({50, 60}, 2);  // not seen by a frame yet
  input.ReleaseAll();
  input.Advance();
  EXPECT_EQ(input.Touches().size(), 2u);
  input.Advance();
  input.Advance();
  EXPECT_TRUE(input.Touches().empty());
}

TEST(InputTest, KeysShowForOneFrame) {
  InputState input;
  const auto frame = [&input] {
    input.Advance();
    return std::string(input.AnyKeyDown() ? "any " : "") + (input.Down(escapeKey) ? "down " : "") +
           (input.Up(escapeKey) ? "up" : "");
  };
  input.Key(escapeKey, true);
  input.Key(escapeKey, true);
  EXPECT_EQ(frame(), "any down ");
  input.Key(escapeKey, true);  // the keyboard repeats it
  EXPECT_EQ(frame(), "");
  input.Key(escapeKey, false);
  EXPECT_EQ(frame(), "up");
  input.Key(escapeKey, true);
  input.Key(escapeKey, false);
  EXPECT_EQ(frame(), "any down up");

  input.Key(escapeKey, true);
  frame();
  input.ReleaseAll();
  EXPECT_EQ(frame(), "") << "he has left the program, and hasn't let go of it here";
  input.Key(escapeKey, true);
  EXPECT_EQ(frame(), "any down ");
}

}  // namespace
}  // namespace velmora::host
