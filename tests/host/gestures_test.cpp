#include "host/input/gestures.h"

#include <gmock/gmock.h>

#include "host/draw/camera.h"
#include "host/draw/texture.h"
#include "host/input/input.h"
#include "host/physics/physics.h"
#include "host/tree/node.h"
#include "host/ui/canvas.h"
#include "host/ui/graphic.h"
#include "host/ui/rect.h"
#include "support/host_test.h"

namespace velmora::host {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

/// A box lies in the middle of the main camera's view, and a button in the lower left 100 x 100 pixels.
class GesturesTest : public HostTest {
 protected:
  GesturesTest() {
    const Ref<Node> eye = Node::Create("eye");
    eye->Tag("MainCamera");
    eye->Add<Camera>();
    box->Position({0, 0, 10});
    box->Add<BoxCollider>();

    const Ref<Node> canvas = Node::Create("canvas");
    canvas->Add<Canvas>();
    canvas->Add<Raycaster>();
    button = Node::Create("button", canvas);
    button->Add<Image>();
    UIRect& rect = UIRect::Of(*button);
    rect.AnchorMin({0, 0});
    rect.AnchorMax({0, 0});
    rect.At({50, 50});

    gestures->picks = true;
    gestures->pickLayers = 1;
    const std::pair<const char*, Gestures::Event Gestures::*> events[] = {
        {"tap", &Gestures::SimpleTap},   {"double", &Gestures::DoubleTap},    {"hold+", &Gestures::LongTapStart},
        {"hold", &Gestures::LongTap},    {"hold-", &Gestures::LongTapEnd},    {"drag+", &Gestures::DragStart},
        {"drag", &Gestures::Drag},       {"drag-", &Gestures::DragEnd},       {"swipe+", &Gestures::SwipeStart},
        {"swipe", &Gestures::Swipe},     {"swipe-", &Gestures::SwipeEnd},     {"twist", &Gestures::Twist},
        {"twist-", &Gestures::TwistEnd}, {"in", &Gestures::PinchIn},          {"out", &Gestures::PinchOut},
        {"pinch-", &Gestures::PinchEnd}, {"ui", &Gestures::UIElementTouchUp},
    };
    for (const auto& [name, event] : events) {
      (*gestures).*event = [this, name = name](const Gesture& gesture) {
        heard.emplace_back(name);
        last = gesture;
      };
    }
    Step();
  }
  std::vector<std::string> Take() { return std::exchange(heard, {}); }
  /// One frame in which the fingers move there.
  void Move(Vec2 first, std::optional<Vec2> second = {}) {
    Input().Move(first, 1);
    if (second) Input().Move(*second, 2);
    Step();
  }

  const Vec2 middle{960, 540}, aside{300, 900};
  Ref<Node> box = Node::Create("box"), button;
  Ref<Gestures> gestures = Node::Create("gestures")->Add<Gestures>();
  std::vector<std::string> heard;
  Gesture last;
};

TEST_F(GesturesTest, OneFingerTapsHoldsDragsAndSwipes) {
  Tap(middle);
  EXPECT_THAT(Take(), ElementsAre("tap"));
  EXPECT_EQ(last.picked, box);
  Tap(middle + Vec2(5, 5));
  EXPECT_THAT(Take(), ElementsAre("double"));
  Tap(middle);
  Tap(aside);
  EXPECT_THAT(Take(), ElementsAre("tap", "tap")) << "a double tap stays in its place";
  EXPECT_FALSE(last.picked);

  Input().Press(middle);
  Step(17);  // half a second after the frame of the press
  EXPECT_THAT(Take(), ElementsAre("hold+"));
  Input().Move(middle + Vec2(0, 10));
  Step();
  EXPECT_THAT(Take(), ElementsAre("hold"));
  Input().Move(middle + Vec2(0, 11));
  Step();
  EXPECT_THAT(Take(), ElementsAre("hold-", "drag+"));
  Input().Release();
  Step();
  EXPECT_THAT(Take(), ElementsAre("drag-"));

  Drag(aside, aside + Vec2(30, 40), 2);
  EXPECT_THAT(Take(), ElementsAre("swipe+", "swipe", "swipe-"));
  EXPECT_EQ(last.length, 50);
  EXPECT_EQ(last.start, aside);

  // A flick that the window tells within one frame.
  Input().Press(aside);
  Step();
  Input().Move(aside + Vec2(99, 0));
  Input().Release();
  Step();
  EXPECT_THAT(Take(), ElementsAre("swipe+", "swipe-"));
}

TEST_F(GesturesTest, TwoFingersPinchAndTwist) {
  Input().Press({900, 500}, 1);
  Step();
  Move({930, 500});
  EXPECT_THAT(Take(), ElementsAre("swipe+"));
  Input().Press({1030, 500}, 2);
  Step();
  EXPECT_THAT(Take(), ElementsAre("swipe-")) << "the second finger ends what the first one did";

  Move({930, 500}, Vec2(1040, 500));
  EXPECT_THAT(Take(), IsEmpty());
  Move({910, 500}, Vec2(1050, 500));
  EXPECT_THAT(Take(), ElementsAre("out"));
  EXPECT_EQ(last.pinch, 30);
  EXPECT_EQ(last.fingers, 2);
  EXPECT_EQ(last.position, Vec2(980, 500));
  Move({930, 500}, Vec2(1030, 500));
  EXPECT_THAT(Take(), ElementsAre("in"));
  Move({980, 450}, Vec2(980, 550));
  EXPECT_THAT(Take(), ElementsAre("twist"));
  EXPECT_FLOAT_EQ(last.twist, 90);

  Input().Release(2);
  Step();
  EXPECT_THAT(Take(), ElementsAre("pinch-", "twist-"));
  Move({600, 300});
  Input().Release(1);
  Step();
  EXPECT_THAT(Take(), IsEmpty()) << "the finger that is left does nothing more";
}

TEST_F(GesturesTest, AFingerOnTheUserInterfaceLeavesTheOthersAlone) {
  Input().Press({50, 50}, 1);
  Step();
  Move({500, 500});  // off the button, which keeps it all the same
  Input().Press(aside, 2);
  Step();
  Move({520, 500}, aside + Vec2(50, 0));
  Input().Release(2);
  Step();
  EXPECT_THAT(Take(), ElementsAre("swipe+", "swipe-"));
  Input().Release(1);
  Step();
  EXPECT_THAT(Take(), ElementsAre("ui"));
  EXPECT_TRUE(last.overUI);
  EXPECT_EQ(last.picked, button);
}

TEST_F(GesturesTest, WhatGoesOnEndsWhenItIsSwitchedOff) {
  Input().Press(aside, 1);
  Step();
  Move(aside + Vec2(50, 0));
  gestures->Enabled(false);
  EXPECT_THAT(Take(), ElementsAre("swipe+", "swipe-"));
  gestures->Enabled(true);
  Move(aside);
  Input().Release(1);
  Step();
  EXPECT_THAT(Take(), IsEmpty()) << "the finger has to come down anew";
}

TEST_F(GesturesTest, PlacesFollowTheSizeOfThePicture) {
  gestures->cameras = {Camera::Main()};
  Camera::Main()->Target(RenderTarget::Create(960, 540, 0));
  Gestures::ratio = 0.5f;
  Tap(middle);
  Gestures::ratio = 1;
  EXPECT_EQ(last.position, Vec2(480, 270));
  EXPECT_EQ(last.picked, box);
}

}  // namespace
}  // namespace velmora::host
