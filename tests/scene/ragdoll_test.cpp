/*
 * Puts up a small human skeleton and checks what happens when a force makes it fall. The tests go
 * through Entity::ApplyForce or drive a MyRagdoll themselves, then count the colliders, bodies and
 * joints below the model. The shapes are worked out from the distances between the bones, or
 * written to texts by Build and read back by a copy. Parts and animation take turns: it is
 * disabled while they are in place and plays again after a reset.
 */
#include "host/physics/physics.h"
#include "scene/body/my_ragdoll.h"
#include "scene/body/ragdoll_builder.h"
#include "scene/entity/game_object_util.h"
#include "support/scene_test.h"

namespace velmora {
namespace {

using testing::ElementsAre;

/// A man who stands with his arms stretched out, and looks along z.
class RagdollTest : public SceneTest {
 protected:
  // Places are absolute although the bones are nested: a thigh at height 0.9 and its calf at 0.5
  // give a length of 0.4, which the tests rely on.
  RagdollTest() {
    const Ref<host::Node> pelvis = Bone("Bip01 Pelvis", man, {0, 1, 0}),
                          spine = Bone("Bip01 Spine1", pelvis, {0, 1.2f, 0});
    Bone("Bip01 Head", spine, {0, 1.6f, 0});
    for (const auto& [side, x] : {std::pair("L", -1.f), std::pair("R", 1.f)}) {
      // A structured binding can't be captured by name in C++17, so side gets a capture of its
      // own.
      const auto name = [side = side](const char* part) { return std::string("Bip01 ") + side + " " + part; };
      const Ref<host::Node> calf =
          Bone(name("Calf"), Bone(name("Thigh"), pelvis, {0.1f * x, 0.9f, 0}), {0.1f * x, 0.5f, 0});
      Bone(name("Toe"), Bone(name("Foot"), calf, {0.1f * x, 0.1f, 0}), {0.1f * x, 0, 0.1f});
      Bone(name("Forearm"), Bone(name("UpperArm"), spine, {0.2f * x, 1.4f, 0}), {0.5f * x, 1.4f, 0});
    }
    animation->Default(host::AnimationClip::Create("stand", 1, Wrap::Loop));
  }
  static Ref<host::Node> Bone(const std::string& name, const Ref<host::Node>& parent, Vec3 place) {
    const Ref<host::Node> bone = host::Node::Create(name, parent);
    bone->Position(place);
    return bone;
  }
  // Searches below the current man, so it follows when a test puts a copy there. The bone has to
  // exist, as the result is dereferenced at once.
  host::Node& Find(const char* name) const { return *GameObjectUtil::GetGameObjectByName(man, name); }
  /// Capsules, boxes, balls, bodies and joints.
  std::vector<size_t> Count() const {
    return {man->GetAllBelow<host::CapsuleCollider>().size(), man->GetAllBelow<host::BoxCollider>().size(),
            man->GetAllBelow<host::SphereCollider>().size(), man->GetAllBelow<host::Body>().size(),
            man->GetAllBelow<host::Joint>().size()};
  }
  Ref<host::Node> man = host::Node::Create("man");
  Ref<host::Animation> animation = man->Add<host::Animation>();
};

MATCHER_P(Near, place, "") {
  return glm::distance(arg, place) < 0.001f;
}

TEST_F(RagdollTest, ForceMakesTheModelFall) {
  const Ref<Entity> entity = NewEntity();
  entity->GameObject(man);
  man->Rotation(Euler({0, 90, 0}));
  // The model has turned by 90 degrees, so its own z points along x. The direction counts in the
  // model's frame and with length 1: strength 3 along {0, 0, 2} pushes by {3, 0, 0}, not by 6.
  entity->ApplyForce(3, {0, 0, 2});
  EXPECT_THAT(Count(), ElementsAre(8, 2, 1, 11, 10));
  EXPECT_FALSE(animation->Enabled());
  for (const Ref<host::Body>& body : man->GetAllBelow<host::Body>()) {
    EXPECT_THAT(body->pushes, ElementsAre(testing::Pair(Near(Vec3(3, 0, 0)), true)));
  }
  EXPECT_EQ(Find("Bip01 Pelvis").Get<host::Body>()->mass, 3.125f);
  EXPECT_EQ(Find("Bip01 L Calf").Get<host::Body>()->mass, 1.875f);

  const auto thigh = Find("Bip01 R Thigh").Get<host::CapsuleCollider>(),
             calf = Find("Bip01 R Calf").Get<host::CapsuleCollider>();
  EXPECT_EQ(thigh->direction, 1);
  // Half way to the calf is 0.2 down, the height is 0.9 - 0.5 = 0.4, and the radius is 0.3 of
  // that, 0.12.
  EXPECT_THAT(thigh->centre, Near(Vec3(0, -0.2f, 0)));
  EXPECT_FLOAT_EQ(thigh->height, 0.4f);
  EXPECT_FLOAT_EQ(thigh->radius, 0.12f);
  EXPECT_FLOAT_EQ(calf->height, 0.5f) << "down to the toes";
  const auto hips = Find("Bip01 Pelvis").Get<host::BoxCollider>(),
             chest = Find("Bip01 Spine1").Get<host::BoxCollider>();
  // Both boxes meet at the spine, at height 1.2: the lower one ends 0.2 above the pelvis, the
  // upper one begins right there.
  EXPECT_FLOAT_EQ(hips->centre.y + hips->size.y / 2, 0.2f) << "below the spine";
  EXPECT_NEAR(chest->centre.y - chest->size.y / 2, 0, 1e-6) << "above it";
  EXPECT_THAT(Find("Bip01 Head").Get<host::SphereCollider>()->centre, Near(Vec3(0, 0.1f, 0)));
  const auto joint = Find("Bip01 L Forearm").Get<host::Joint>();
  EXPECT_EQ(joint->connected, Find("Bip01 L UpperArm").Get<host::Body>());
  EXPECT_EQ(joint->axis, Vec3(0, 0, 1));
  EXPECT_EQ(joint->lowTwist.limit, -90);

  // Another force renews the masses without adding parts: 40 gives the pelvis 6.25, twice what it
  // got without this argument.
  entity->ApplyForce(3, {0, 0, 2}, 40);
  EXPECT_THAT(Count(), ElementsAre(8, 2, 1, 11, 10)) << "the same parts fall on";
  EXPECT_EQ(Find("Bip01 Pelvis").Get<host::Body>()->mass, 6.25f);
}

TEST_F(RagdollTest, OthersStandOnTheirOwnLegs) {
  const Ref<Entity> wolf = NewEntity("wolf.prefab");
  ASSERT_TRUE(Load(*wolf));
  const Ref<host::Node> body = wolf->GameObject();
  man->Parent(body);  // it has the bones of a man now
  wolf->ApplyForce(3, {0, 0, 2});
  ASSERT_FALSE(body->Get<host::Animation>()->Enabled());
  Scene().DelEntity(wolf);
  // The next entity of this prefab must not inherit the fall, even if it gets a model that was
  // used before.
  const Ref<Entity> next = NewEntity("wolf.prefab");
  ASSERT_TRUE(Load(*next));
  EXPECT_TRUE(next->GameObject()->Get<host::Animation>()->Enabled());
  EXPECT_TRUE(next->GameObject()->GetAllBelow<host::Body>().empty());
}

TEST_F(RagdollTest, WhoLacksBonesStandsOn) {
  // Names are matched by case, and one missing bone is enough to build nothing and keep the
  // animation running.
  Find("Bip01 Head").Name("bip01 head");
  const Ref<Entity> entity = NewEntity();
  entity->GameObject(man);
  entity->ApplyForce(3, {0, 0, 2});
  EXPECT_THAT(Count(), ElementsAre(0, 0, 0, 0, 0));
  EXPECT_TRUE(animation->Enabled());

  const Ref<MyRagdoll> ragdoll = man->Add<MyRagdoll>();
  EXPECT_FALSE(ragdoll->Init(20));
  EXPECT_FALSE(ragdoll->Destroy());
  EXPECT_THAT(TakeLog(host::LogKind::Error), testing::Contains("man 's bones name is not correct."));
}

TEST_F(RagdollTest, TemplatesCarryShapesOfTheirOwn) {
  const Ref<MyRagdoll> ragdoll = man->Add<MyRagdoll>();
  ragdoll->Build();
  EXPECT_THAT(Count(), ElementsAre(0, 0, 0, 0, 0));
  EXPECT_TRUE(animation->Enabled());
  ASSERT_EQ(ragdoll->capsuleDic.size(), 8u);
  EXPECT_EQ(ragdoll->jointDic.size(), 10u);
  EXPECT_EQ(ragdoll->capsuleDic[0].object, "Bip01 L Thigh");
  EXPECT_EQ(ragdoll->capsuleDic[0].text, "1:(0.0, -0.2, 0.0):0.4:0.12");
  // Differs from what the bones would give, so the radius of 0.25 below proves that the copy reads
  // its text.
  ragdoll->capsuleDic[0].text = "2:(0.0, 0.5, 0.0):1:0.25";

  man = man->Copy();
  const Ref<MyRagdoll> copy = man->Get<MyRagdoll>();
  copy->addForce = true;
  Step();
  EXPECT_THAT(Count(), ElementsAre(8, 2, 1, 11, 10));
  EXPECT_EQ(Find("Bip01 L Thigh").Get<host::CapsuleCollider>()->radius, 0.25f);
  EXPECT_THAT(Find("Bip01 Spine1").Get<host::Body>()->pushes,
              ElementsAre(testing::Pair(Near(Vec3(0, 0, -10000)), false)));
  EXPECT_FALSE(man->Get<host::Animation>()->Enabled());
  copy->reset = true;
  Step(2);
  EXPECT_THAT(Count(), ElementsAre(0, 0, 0, 0, 0));
  EXPECT_TRUE(man->Get<host::Animation>()->Playing());

  copy->capsuleDic[0].text = "2:(0.0, 0.5, 0.0):1";
  copy->addForce = true;
  // Three steps, yet one exception and one push: the request is spent in the first step even
  // though a text fails. The 2 before the missing radius isn't applied by halves.
  Step(3);
  EXPECT_EQ(TakeLog(host::LogKind::Exception).size(), 1u) << "a damaged shape is told once";
  EXPECT_EQ(Find("Bip01 L Thigh").Get<host::CapsuleCollider>()->direction, 1) << "and left out";
  EXPECT_EQ(Find("Bip01 Spine1").Get<host::Body>()->pushes.size(), 1u);
}

TEST_F(RagdollTest, ReadsItsTexts) {
  host::CapsuleCollider capsule;
  RagdollUtil::Fill(capsule, "1:(0.0, 0.4, 0.0):0.8:0.2");
  EXPECT_EQ(RagdollUtil::ToString(capsule), "1:(0.0, 0.4, 0.0):0.8:0.2");
  // Str2Vec3 answers a short or empty text with zeros, while Fill throws.
  EXPECT_EQ(RagdollUtil::Str2Vec3("(1.0, 2.0)"), Vec3());
  EXPECT_EQ(RagdollUtil::Str2Vec3(""), Vec3());
  for (const char* text : {"", "1", "1:(0.0, 0.4, 0.0):0.8", "x:(0.0, 0.4, 0.0):0.8:0.2", "1:(a, b, c):0.8:0.2"}) {
    EXPECT_ANY_THROW(RagdollUtil::Fill(capsule, text)) << text;
  }
}

}  // namespace
}  // namespace velmora
