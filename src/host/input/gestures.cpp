#include "host/input/gestures.h"

#include <cmath>
#include <utility>

#include "host/app/time.h"
#include "host/draw/camera.h"
#include "host/input/input.h"
#include "host/physics/physics.h"
#include "host/tree/node.h"
#include "host/ui/pointers.h"

namespace velmora::host {

namespace {

// How far a finger may wander before it moves, and two of them before they pinch or twist.
constexpr float slack = 10, twistSlack = 5;  // pixels, degrees
constexpr float holdTime = 0.5f, doubleTapTime = 0.3f, doubleTapReach = 50;

void Follow(Gesture& gesture, Vec2 position) {
  gesture.delta = position - gesture.position;
  gesture.position = position;
  gesture.length = glm::distance(gesture.start, position);
  gesture.time += Time().RealDelta();
}

Ref<Node> ObjectUnder(const std::vector<Ref<Camera>>& cameras, Vec2 position, int layers) {
  for (const Ref<Camera>& camera : cameras) {
    RayHit hit;
    if (camera && CastRay(camera->ScreenRay(position), camera->Far(), layers, {&hit, 1}) > 0) {
      return &hit.collider->Self();
    }
  }
  return {};
}

/// From `a` to `b`, the short way.
float Degrees(Vec2 a, Vec2 b) {
  return glm::degrees(std::atan2(a.x * b.y - a.y * b.x, glm::dot(a, b)));
}

}  // namespace

const Gestures::Course Gestures::holding_{&Gestures::LongTapStart, &Gestures::LongTap, &Gestures::LongTapEnd};
const Gestures::Course Gestures::dragging_{&Gestures::DragStart, &Gestures::Drag, &Gestures::DragEnd};
const Gestures::Course Gestures::swiping_{&Gestures::SwipeStart, &Gestures::Swipe, &Gestures::SwipeEnd};

void Gestures::Update() {
  std::vector<Finger> free;  // of the user interface
  for (const Touch& touch : Input().Touches()) {
    const bool lands = touch.phase == Touch::Began, lifts = touch.phase == Touch::Ended;
    if (lands) fingers_[touch.id] = Land(touch.position);
    const auto known = fingers_.find(touch.id);
    if (known == fingers_.end()) continue;
    if (!lands) Follow(known->second, touch.position * ratio);
    const Finger finger{known->second, lands, lifts};
    if (lifts) fingers_.erase(known);
    if (!finger.gesture.overUI) {
      free.push_back(finger);
    } else if (lifts) {
      UIElementTouchUp(finger.gesture);
    }
  }
  if (free.size() == 1) OneFinger(free[0]);
  if (free.size() > 1) TwoFingers(free[0], free[1]);
}

Gesture Gestures::Land(Vec2 pixel) const {
  Gesture gesture;
  gesture.start = gesture.position = pixel * ratio;
  gesture.picked = NodeUnder(pixel);
  if (!gesture.picked) gesture.picked = ObjectUnder(uiCameras, pixel, uiLayers);
  gesture.overUI = static_cast<bool>(gesture.picked);
  if (picks && !gesture.overUI) {
    gesture.picked = ObjectUnder(cameras.empty() ? std::vector{Camera::Main()} : cameras, gesture.position, pickLayers);
  }
  return gesture;
}

void Gestures::OneFinger(const Finger& finger) {
  if (finger.lands) {
    End();
    hand_ = 1;
  }
  if (hand_ != 1) return;  // the other one of two has gone
  now_ = finger.gesture;

  const bool moves = course_ == &dragging_ || course_ == &swiping_;
  if (!moves && now_.length > slack) {
    Begin(now_.picked ? dragging_ : swiping_);
  } else if (!course_ && now_.time >= holdTime) {
    Begin(holding_);
  } else if (course_ && (!moves || now_.delta != Vec2())) {
    (this->*course_->during)(now_);
  }
  if (!finger.lifts) return;
  if (hand_ == 1 && !course_) Tap();
  End();
}

void Gestures::TwoFingers(const Finger& first, const Finger& second) {
  const Vec2 middle = (first.gesture.position + second.gesture.position) / 2.f;
  const Vec2 apart = second.gesture.position - first.gesture.position;
  if (first.lands || second.lands) {
    End();
    hand_ = 2;
    now_ = {};
    now_.fingers = 2;
    now_.start = now_.position = middle;
    apart_ = firstApart_ = apart;
  }
  if (hand_ != 2) return;  // one of three has gone

  Follow(now_, middle);
  now_.pinch = glm::length(apart) - glm::length(apart_);
  now_.twist = Degrees(apart_, apart);
  apart_ = apart;
  pinches_ = pinches_ || std::abs(glm::length(apart) - glm::length(firstApart_)) > slack;
  twists_ = twists_ || std::abs(Degrees(firstApart_, apart)) > twistSlack;
  if (pinches_ && now_.pinch != 0) (now_.pinch < 0 ? PinchIn : PinchOut)(now_);
  if (twists_ && now_.twist != 0) Twist(now_);
  if (first.lifts || second.lifts) End();
}

void Gestures::Begin(const Course& course) {
  End();
  hand_ = 1;
  course_ = &course;
  (this->*course.start)(now_);
}

void Gestures::Tap() {
  const float now = Time().Real();
  const bool again = now - lastTap_ < doubleTapTime && glm::distance(now_.position, lastTapAt_) < doubleTapReach;
  lastTap_ = again ? -1 : now;
  lastTapAt_ = now_.position;
  (again ? DoubleTap : SimpleTap)(now_);
}

void Gestures::End() {
  hand_ = 0;
  if (const Course* course = std::exchange(course_, nullptr)) (this->*course->end)(now_);
  if (std::exchange(pinches_, false)) PinchEnd(now_);
  if (std::exchange(twists_, false)) TwistEnd(now_);
}

void Gestures::SwitchedOff() {
  fingers_.clear();
  End();
}

}  // namespace velmora::host
