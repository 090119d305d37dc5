/*
 * Runs two components that move bones after the animation, frame by frame, and measures where the
 * bones end up. SpringBoneTest lets a braid of length 1 swing below a head, with balls, wind and
 * mixed animations. HeadLookTest gives a controller a target and reads the angles from the head's
 * forward axis.
 */
#include <gmock/gmock.h>

#include "host/motion/animation.h"
#include "scene/body/head_look_controller.h"
#include "scene/body/spring_bone.h"
#include "support/host_test.h"

namespace velmora {
namespace {

using testing::ElementsAre;

/// A braid that sticks out along x.
class SpringBoneTest : public HostTest {
 protected:
  SpringBoneTest() {
    tip->Position({1, 0, 0});
    bone->boneAxis = {1, 0, 0};
    bone->child = tip;
    animation->Add(host::AnimationClip::Create("run", 1), "run");
    manager = head->Add<SpringManager>();
    // The empty entry has to be passed over.
    manager->springBones = {bone, {}};
  }
  Ref<host::Node> head = host::Node::Create("head"), braid = host::Node::Create("braid", head),
                  tip = host::Node::Create("tip", braid);
  Ref<host::Animation> animation = head->Add<host::Animation>();
  Ref<SpringBone> bone = braid->Add<SpringBone>();
  Ref<SpringManager> manager;
};

TEST_F(SpringBoneTest, HangsDownAndFollowsTheHead) {
  Step();
  const float first = tip->Position().y;
  EXPECT_LT(first, 0);
  Step(200);
  const Vec3 rest = tip->Position();
  EXPECT_LT(rest.y, first);
  // The braid starts at the origin, so this length is the bone's own: it turns but never
  // stretches.
  EXPECT_NEAR(glm::length(rest), 1, 1e-4);
  Step(100);
  EXPECT_LT(glm::distance(tip->Position(), rest), 0.01f);
  // Frames of no length must not divide by their time: a NaN would fail the comparison.
  Step(5, 0);
  EXPECT_LT(glm::distance(tip->Position(), rest), 0.01f) << "the time stands still";

  head->Position({0, 0, 1});
  Step();
  EXPECT_LT(tip->Position().z, 1) << "it lags behind";
  Step(300);
  EXPECT_NEAR(tip->Position().z, 1, 0.01f);
}

TEST_F(SpringBoneTest, StaysOutsideOfBalls) {
  const Ref<SpringCollider> shoulder = host::Node::Create("shoulder")->Add<SpringCollider>();
  // About 0.99 from the origin, so the ball lies right on the arc along which the tip falls. The
  // distance is checked after each step, as a tip that passes through would look fine at the end.
  shoulder->Self().Position({0.7f, -0.7f, 0});
  shoulder->radius = 0.4f;
  bone->colliders = {{}, shoulder};
  for (int i = 0; i < 200; ++i) {
    Step();
    ASSERT_GT(glm::distance(tip->Position(), shoulder->Self().Position()), 0.4f);
  }
}

TEST_F(SpringBoneTest, WindTakesThePlaceOfItsForce) {
  const Ref<RandomWind> wind = head->Add<RandomWind>();
  wind->windDir = {0, 0, 2};
  Step(2);
  EXPECT_EQ(bone->springForce.y, 0);
  EXPECT_GT(bone->springForce.z, 0);
  EXPECT_LE(bone->springForce.z, 0.01f);
  wind->isChecked = false;
  Step();
  // Without the wind the force stays zero; the earlier one isn't put back.
  EXPECT_EQ(bone->springForce, Vec3());
}

TEST_F(SpringBoneTest, AnimationsMayMoveAPartOfTheBody) {
  manager->mAddSelf = {head};
  manager->mAddAll = {braid};
  // No clip has this name, which must do no harm. Adding "run" twice still mixes each bone once;
  // the flag is true for mAddAll and false for mAddSelf.
  manager->AddMix("fly");
  manager->AddMix("run");
  manager->AddMix("run");
  EXPECT_THAT(animation->Named("run")->mixed, ElementsAre(std::pair(head, false), std::pair(braid, true)));
  manager->RemoveMix("run");
  EXPECT_TRUE(animation->Named("run")->mixed.empty());
}

class HeadLookTest : public HostTest {
 protected:
  HeadLookTest() {
    head->Position({0, 2, 0});
    animation->Add(host::AnimationClip::Create("stand", 1, Wrap::Loop), "stand");
    look->headTransform = head;
    look->switchFlag = true;
    look->responsiveness = 1000;  // at once
    Step();
    animation->Play("stand");
  }
  /// Where the head points: degrees to the right, and up.
  Vec2 Turned(Vec3 target) {
    look->SetLookAtPosition(target);
    for (int i = 0; i < 40; ++i) {
      // Without this each frame would start from the turn that the controller left in the last
      // one.
      head->LocalRotation(Quat());  // as the animation poses it
      Step();
    }
    const Vec3 forward = head->Forward();
    return {glm::degrees(std::atan2(forward.x, forward.z)), glm::degrees(std::asin(forward.y))};
  }
  Ref<host::Node> body = host::Node::Create("body"), head = host::Node::Create("head", body);
  Ref<host::Animation> animation = body->Add<host::Animation>();
  Ref<HeadLookController> look = body->Add<HeadLookController>();
};

TEST_F(HeadLookTest, TurnsAShareOfTheWay) {
  const auto near = [](Vec2 a, Vec2 b) { return glm::distance(a, b) < 0.5f; };
  EXPECT_TRUE(near(Turned({0, 2, 10}), {0, 0}));
  EXPECT_TRUE(near(Turned({10, 2, 10}), {27, 0})) << "60 of 45 degrees";
  EXPECT_TRUE(near(Turned({0, 12, 10}), {0, 27}));
  // The head turns by 0.6 of the angle or by the angle less 30, whichever is more. At 90 degrees
  // that is 60 rather than 54, at 45 it is 27 rather than 15.
  EXPECT_TRUE(near(Turned({-10, 2, 0}), {-60, 0})) << "all but 30 degrees";
  // The target is about 132 degrees away; 132 - 30 = 102 is cut to 80.
  EXPECT_TRUE(near(Turned({-10, 2, -9}), {-80, 0})) << "no farther";
  look->thresholdAngleDifference = 50;
  // 45 degrees are below the threshold, so the share falls away and 45 - 30 = 15 remains.
  EXPECT_TRUE(near(Turned({10, 2, 10}), {15, 0})) << "30 degrees are left to the eyes";
  look->effect = 0;
  EXPECT_TRUE(near(Turned({10, 2, 10}), {0, 0}));
  look->effect = 1;
  look->switchFlag = false;
  EXPECT_TRUE(near(Turned({10, 2, 10}), {0, 0}));
}

}  // namespace
}  // namespace velmora
