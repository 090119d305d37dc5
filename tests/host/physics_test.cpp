#include "host/physics/physics.h"

#include <gmock/gmock.h>

#include "host/draw/mesh.h"
#include "host/tree/node.h"
#include "support/host_test.h"

namespace velmora::host {
namespace {

testing::Matcher<Vec3> IsNear(Vec3 v) {
  return testing::Truly([v](Vec3 other) { return glm::distance(v, other) < 1e-3f; });
}

class RayTest : public HostTest {
 protected:
  static size_t Down(float x, float z, std::span<RayHit> hits, int layers = -1) {
    return CastRay({{x, 100, z}, {0, -3, 0}}, 1000, layers, hits);
  }
  RayHit Down(float x, float z) {
    RayHit hit;
    hits = Down(x, z, {&hit, 1});
    return hit;
  }
  size_t hits = 0;
};

TEST_F(RayTest, HitsEveryShapeFromOutside) {
  const Ref<Node> node = Node::Create("node");
  node->Position({10, 0, 0});
  node->Angles({0, 90, 0});  // its z is the world's x
  node->Scale({2, 2, 2});
  const auto box = [&] { node->Add<BoxCollider>()->size = {1, 1, 4}; };
  const auto sphere = [&] { node->Add<SphereCollider>()->centre = {0, 0, 1}; };
  const auto capsule = [&] {
    const Ref<CapsuleCollider> collider = node->Add<CapsuleCollider>();
    collider->direction = 2;
    collider->height = 4;
  };
  struct Case {
    std::function<void()> make;
    float x;
    Vec3 point, normal;
  };
  const Case cases[] = {
      {box, 13.5f, {13.5f, 1, 0}, {0, 1, 0}},
      {sphere, 12, {12, 1, 0}, {0, 1, 0}},
      {sphere, 12.6f, {12.6f, 0.8f, 0}, {0.6f, 0.8f, 0}},
      {capsule, 12.5f, {12.5f, 1, 0}, {0, 1, 0}},
      {capsule, 13.6f, {13.6f, 0.8f, 0}, {0.6f, 0.8f, 0}},
  };
  for (const Case& c : cases) {
    c.make();
    const RayHit hit = Down(c.x, 0);
    EXPECT_EQ(hits, 1u);
    EXPECT_THAT(hit.point, IsNear(c.point));
    EXPECT_THAT(hit.normal, IsNear(c.normal));
    EXPECT_EQ(hit.distance, 100 - hit.point.y);

    RayHit none;
    EXPECT_EQ(Down(c.x, 3, {&none, 1}), 0u);
    EXPECT_EQ(CastRay({{c.x, 100, 0}, {0, -1, 0}}, 90, -1, {&none, 1}), 0u) << "too short";
    EXPECT_EQ(CastRay({{c.x, 0.1f, 0}, {0, 1, 0}}, 90, -1, {&none, 1}), 0u) << "from inside";
    DestroyNow(node->Get<Collider>());
  }
}

TEST_F(RayTest, ListsTheNearestFirstThatMayBeHit) {
  const auto floor = [](float height, int layer) {
    const Ref<Node> node = Node::Create("floor");
    node->Position({0, height, 0});
    node->Layer(layer);
    return node->Add<BoxCollider>();
  };
  const Ref<BoxCollider> low = floor(1, 24), high = floor(9, 24), middle = floor(5, 24), other = floor(7, 3);
  RayHit all[8], two[2];
  ASSERT_EQ(Down(0, 0, all, 1 << 24), 3u);
  EXPECT_TRUE(all[0].collider == high && all[1].collider == middle && all[2].collider == low);
  ASSERT_EQ(Down(0, 0, two), 2u);
  EXPECT_TRUE(two[0].collider == high && two[1].collider == other);

  high->Enabled(false);
  other->Self().Active(false);
  Destroy(middle);
  Node::Create("lost ball")->Add<SphereCollider>()->Self().Position(Vec3(1e30f));
  ASSERT_EQ(Down(0, 0, all), 1u);
  EXPECT_EQ(all[0].collider, low);
  EXPECT_EQ(Down(0, 0, {}), 0u);
  EXPECT_EQ(Down(NAN, 0, all), 0u) << "a place from outside";
}

TEST_F(RayTest, ManyInAFrameFindWhatTheFirstFound) {
  const auto post = [](float x, float width) {
    const Ref<Node> node = Node::Create("post");
    node->Position({x, 0, 0});
    const Ref<BoxCollider> collider = node->Add<BoxCollider>();
    collider->size = {width, 1, 1};
    return collider;
  };
  for (int i = -20; i < 20; ++i) post(static_cast<float>(i) * 7, 2);
  post(1e7f, 1000);
  post(0, -1000)->Self().Position({0, -9, 0});  // a box may be described from its other end
  const auto check = [&] {
    for (int x = -150; x < 150; ++x) {
      const bool isPost = x >= -141 && x <= 134 && std::abs(std::remainder(static_cast<float>(x), 7.f)) <= 1;
      ASSERT_EQ(Down(static_cast<float>(x), 0).point.y, isPost ? 0.5f : -8.5f) << x;
    }
    Down(1e7f, 0);
    EXPECT_EQ(hits, 1u);
  };
  check();
  const Ref<BoxCollider> late = post(3, 1);
  EXPECT_EQ(Down(3, 0).collider, late);
  DestroyNow(late);
  check();
  Step();
  check();
}

TEST_F(RayTest, GroundsOfManyTrianglesHaveNoGaps) {
  constexpr int side = 60;
  const auto height = [](int x, int z) { return static_cast<float>((x * 7 + z * 5) % 4); };
  const auto ground = std::make_shared<Mesh>();
  for (int z = 0; z <= side; ++z) {
    for (int x = 0; x <= side; ++x) ground->vertices.emplace_back(x, height(x, z), z);
  }
  for (int z = 0; z < side; ++z) {
    for (int x = 0; x < side; ++x) {
      const int corner = z * (side + 1) + x, next = corner + side + 1;
      for (const int index : {corner, corner + 1, next, corner + 1, next, next + 1}) ground->triangles.push_back(index);
    }
  }
  ground->triangles.insert(ground->triangles.end(), {0, 1, 99999, -1, 0, 1, 5});  // damaged ones are left out
  const Ref<Node> node = Node::Create("ground");
  node->Position({-10, 0, 0});
  node->Add<MeshCollider>()->Mesh(Held(ground));
  for (int z = 0; z <= side; ++z) {
    for (int x = 0; x <= side; ++x) {
      const RayHit hit = Down(static_cast<float>(x - 10), static_cast<float>(z));
      ASSERT_EQ(hits, 1u) << x << " " << z;
      ASSERT_NEAR(hit.point.y, height(x, z), 1e-3f);
      ASSERT_GT(hit.normal.y, 0);
    }
  }
  Down(-10.1f, 5);
  EXPECT_EQ(hits, 0u);
  Down(NAN, 5);
  EXPECT_EQ(hits, 0u);

  RayHit slanted, below;
  ASSERT_EQ(CastRay({{-20, 8, 30}, {1, -0.2f, 0.01f}}, 100, -1, {&slanted, 1}), 1u);
  EXPECT_THAT(slanted.point.y, testing::AllOf(testing::Ge(0.f), testing::Le(3.f)));
  ASSERT_EQ(CastRay({{0.5f, -50, 0.5f}, {0, 1, 0}}, 100, -1, {&below, 1}), 1u);
  EXPECT_LT(below.normal.y, 0);
}

}  // namespace
}  // namespace velmora::host
