#include "platform/input_manager.h"

#include <gmock/gmock.h>

#include "core/hub.h"
#include "host/input/input.h"
#include "host/tree/node.h"
#include "host/ui/canvas.h"
#include "host/ui/rect.h"
#include "platform/types.h"
#include "support/host_test.h"
#include "ui/types.h"

namespace velmora {
namespace {

using host::Input;
using host::UIRect;
using testing::ElementsAre;
using testing::IsEmpty;

/// The main joystick has a radius of 100 and its home at (220, 127); the left half of the screen calls it.
class JoystickTest : public HostTest {
 protected:
  JoystickTest() {
    DescribeUi();
    DescribePlatform();
    manager.Initialize();
    joystick = manager.CreateJoystick("Main");
    joystick->Visible(true);
    stick = joystick->EJoystick();
    stick->TouchStart = [this] { heard.emplace_back("touch"); };
    stick->TouchUp = [this] { heard.emplace_back("up"); };
    joystick->OnJoystickMoveStart = [this] { heard.emplace_back("start"); };
    joystick->OnJoystickMove = [this](Vec2 axis) {
      heard.push_back(std::to_string(axis.x) + " " + std::to_string(axis.y)), moved = axis;
    };
    joystick->OnJoystickMoveEnd = [this] { heard.emplace_back("end"); };
    Game::Functions::Ride::ClickRideBtn += [this] { heard.emplace_back("ride"); };
    Step();
  }
  ~JoystickTest() override { manager.Destroy(); }

  std::vector<std::string> Take() { return std::exchange(heard, {}); }
  void Press(Vec2 pixel, int id = 0) { Input().Press(pixel, id), Step(); }
  void Move(Vec2 pixel, int id = 0) { Input().Move(pixel, id), Step(); }
  void Release(int id = 0) { Input().Release(id), Step(); }
  Vec2 Place() const { return Vec2(stick->Self().Position()); }

  InputManager& manager = InputManager::Inst();
  std::shared_ptr<Joystick> joystick;
  Ref<VirtualJoystick> stick;
  std::vector<std::string> heard;
  Vec2 moved;
};

TEST_F(JoystickTest, ADynamicOneFollowsTheFingerAndGoesHome) {
  EXPECT_EQ(Place(), Vec2(220, 127));
  Press({500, 600});
  EXPECT_EQ(Place(), Vec2(500, 600));
  EXPECT_TRUE(stick->isDynamicActif && stick->touchedDoTest && !stick->tCircle->Self().Active());
  EXPECT_THAT(Take(), ElementsAre("touch"));

  Move({800, 600});
  EXPECT_EQ(stick->thumb->At(), Vec2(100, 0));
  EXPECT_THAT(Take(), ElementsAre("start", "1.000000 0.000000"));
  EXPECT_TRUE(stick->tCircle->Self().Active());
  joystick->EnableXAxis(false);
  Move({801, 600});
  EXPECT_EQ(stick->thumb->At(), Vec2(0, 0));
  EXPECT_THAT(Take(), ElementsAre("end"));
  joystick->EnableXAxis(true);

  // Beyond the side of the screen, over the right half and back.
  Move({-300, 600});
  Move({1900, 600});
  Move({500, 500});
  EXPECT_EQ(joystick->Axis(), Vec2(0, -1));
  Take();
  Release();
  EXPECT_THAT(Take(), ElementsAre("up", "end"));
  Step(3);
  EXPECT_THAT(Take(), IsEmpty());
  EXPECT_EQ(joystick->Axis(), Vec2());
  EXPECT_EQ(Place(), Vec2(220, 127));
  EXPECT_FALSE(stick->isDynamicActif || stick->tCircle->Self().Active());
}

TEST_F(JoystickTest, AxesAreExactAtTheirEdges) {
  struct Case {
    Vec2 way, axis;
  };
  const Case cases[] = {
      {{6, 7}, {0, 0}},                  // within the dead zone of 10
      {{6, 8}, {0.06f, 0.08f}},          // on its edge
      {{-6.5f, 8.5f}, {-0.07f, 0.08f}},  // whole pixels, rounded down
      {{60, -80}, {0.6f, -0.8f}},        // the full radius
      {{300, -400}, {0.6f, -0.8f}},      // beyond
      {{0, 100}, {0, 1}},
      {{0, 99}, {0, 0.99f}},
  };
  Press({500, 500});
  Move({500, 600});
  for (const Case& c : cases) {
    Move(Vec2(500, 500) + c.way);
    EXPECT_EQ(joystick->Axis(), c.axis) << c.way.x << ", " << c.way.y;
  }
}

TEST_F(JoystickTest, ItFollowsOneFingerOfSeveral) {
  Press({500, 500}, 1);
  Move({550, 500}, 1);
  Press({800, 900}, 2);   // on its area too
  Press({1500, 500}, 3);  // in the world
  Move({800, 700}, 2);
  Move({1000, 500}, 3);
  Move({900, 500}, 3);  // slides onto the area
  EXPECT_EQ(Place(), Vec2(500, 500));
  EXPECT_EQ(joystick->Axis(), Vec2(0.5f, 0));
  Release(2);
  Release(3);
  EXPECT_EQ(joystick->Axis(), Vec2(0.5f, 0));
  Take();
  Release(1);
  EXPECT_THAT(Take(), ElementsAre("up", "end"));
  Press({800, 900}, 2);
  EXPECT_EQ(Place(), Vec2(800, 900));
}

TEST_F(JoystickTest, SwitchedOffInTheMiddleItStopsAndLetsGo) {
  const std::function<void(bool)> switches[] = {
      [this](bool on) { manager.SetMainJoyStickEnable(on); },
      [this](bool on) { joystick->RootObject->Active(on); },
  };
  for (const auto& turn : switches) {
    Press({500, 500});
    Move({550, 500});
    Take();
    turn(false);
    EXPECT_THAT(Take(), ElementsAre("end"));
    EXPECT_EQ(joystick->Axis(), Vec2());
    Move({560, 500});
    turn(true);
    EXPECT_EQ(Place(), Vec2(220, 127));
    Move({600, 500});
    Release();
    EXPECT_THAT(Take(), IsEmpty()) << "that finger has nothing to say any more";
    Press({500, 500});
    Move({600, 500});
    EXPECT_EQ(joystick->Axis(), Vec2(1, 0));
    Release();
    Take();
  }

  // A call comes in: the phone never tells of that finger again.
  Press({500, 500});
  Move({550, 500});
  app.Pause(true);
  app.Pause(false);
  Step();
  EXPECT_EQ(heard.back(), "end");

  Press({500, 500});
  Move({550, 500});
  manager.SetActivated(false);
  Step();
  EXPECT_EQ(heard.back(), "end");
  EXPECT_EQ(joystick->Axis(), Vec2());
}

TEST_F(JoystickTest, ATapOnTheThumbRides) {
  struct Case {
    Vec2 from, to;
    bool rides;
  };
  const Case cases[] = {
      {{220, 127}, {220, 127}, true},  {{220, 127}, {225, 130}, true},  {{220, 127}, {320, 127}, false},
      {{300, 127}, {300, 127}, false}, {{300, 127}, {220, 127}, false},
  };
  for (const Case& c : cases) {
    Take();
    Drag(c.from, c.to, 2);
    EXPECT_EQ(std::count(heard.begin(), heard.end(), "ride"), c.rides) << c.from.x << " to " << c.to.x;
  }
}

TEST_F(JoystickTest, AStaticOneStays) {
  joystick->JoystickType(JoystickType::Static);
  Press({500, 500});
  EXPECT_EQ(Place(), Vec2(220, 127));
  Move({500, 550});
  EXPECT_EQ(joystick->Axis(), Vec2(0, 0.5f));
  Release();
  EXPECT_EQ(heard.back(), "end");
  EXPECT_EQ(joystick->Axis(), Vec2());
}

TEST_F(JoystickTest, WithInertiaItGlidesToItsEnd) {
  stick->axisX.inertia = true;
  Press({500, 500});
  Move({600, 500});
  Take();
  Release();
  EXPECT_GT(joystick->Axis().x, 0.5f);
  Step(32);
  EXPECT_EQ(std::count(heard.begin(), heard.end(), "end"), 1);
  EXPECT_EQ(heard.back(), "end");
  EXPECT_EQ(joystick->Axis(), Vec2());
}

TEST_F(JoystickTest, AnchorsAndAreas) {
  stick->thumb->Self().Active(false);
  joystick->AnchorOffset({30, 20});
  EXPECT_EQ(Place(), Vec2(130, 120));
  joystick->Anchor(host::JoystickAnchor::TopRight);
  EXPECT_EQ(Place(), Vec2(1920 - 130, 1080 - 120));
  joystick->Anchor(host::JoystickAnchor::BottomCenter);
  EXPECT_EQ(Place(), Vec2(960 + 30, 120));
  joystick->Anchor(host::JoystickAnchor::Center);
  joystick->AnchorOffset({});
  Press({500, 500});
  Release();
  EXPECT_EQ(Place(), Vec2(960, 540)) << "it goes home";
  Take();

  joystick->DynamicArea(JoystickArea::TopRight);
  Press({500, 500});
  Release();
  EXPECT_THAT(Take(), IsEmpty());
  Press({1000, 600});
  EXPECT_THAT(Take(), ElementsAre("touch"));
}

TEST_F(JoystickTest, NamesAreNeededAndTakenOnce) {
  EXPECT_EQ(manager.CreateJoystick("Main"), nullptr);
  EXPECT_EQ(manager.Joysticks().at("Main"), joystick);
  EXPECT_THROW(manager.CreateJoystick(""), std::invalid_argument);
  EXPECT_TRUE(manager.IsJoyStickEnable());

  Press({500, 500});
  Move({600, 500});
  Take();
  manager.Destroy();
  EXPECT_THAT(Take(), ElementsAre("end"));
  EXPECT_FALSE(host::FindOne<VirtualJoystickDriver>()) << "the touch area would go on catching fingers";
  EXPECT_TRUE(manager.Joysticks().empty());
  EXPECT_FALSE(manager.IsJoyStickEnable());
  EXPECT_THROW(manager.CreateJoystick("Main"), std::logic_error);
}

TEST_F(JoystickTest, OneThatSomebodyElseMadeCanBeDestroyed) {
  const Ref<host::Node> parent = joystick->RootObject->Copy();
  const Ref<VirtualJoystick> made = parent->GetBelow<VirtualJoystick>();
  Joystick(made).Destroy();
  EXPECT_FALSE(made);
  EXPECT_TRUE(parent);
}

TEST_F(JoystickTest, GesturesAreRepublishedOnceAndOnlyInTheWorld) {
  manager.Initialize();
  manager.Destroy();
  manager.Initialize();
  manager.CreateJoystick("Main");
  int taps = 0, onUI = 0;
  manager.OnSimpleTap = [&taps](const host::Gesture&) { ++taps; };
  manager.OnUIElementTouchUp = [&onUI](const host::Gesture&) { ++onUI; };
  Tap({1500, 500});
  Tap({500, 500});
  EXPECT_EQ(taps, 1);
  EXPECT_EQ(onUI, 1);
  manager.OnSimpleTap = manager.OnUIElementTouchUp = nullptr;
}

}  // namespace
}  // namespace velmora
