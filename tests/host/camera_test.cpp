/*
 * Exercises the choice of the main camera and the conversion between world and screen. The fixture
 * starts each test with one camera tagged as main, and the second test turns a world point into a
 * pixel and that pixel back into a ray.
 */
#include "host/draw/camera.h"

#include "host/draw/texture.h"
#include "host/tree/node.h"
#include "support/host_test.h"

namespace velmora::host {
namespace {

class CameraTest : public HostTest {
 protected:
  Ref<Camera> Add(const char* tag) {
    const Ref<Node> node = Node::Create("camera");
    node->Tag(tag);
    return node->Add<Camera>();
  }
  Ref<Camera> camera = Add("MainCamera");
};

TEST_F(CameraTest, TheMainOneIsTheFirstThatWorks) {
  const Ref<Camera> second = Add("MainCamera");
  EXPECT_EQ(Camera::Main(), camera);
  // A disabled camera, or one on an inactive node, is passed over.
  camera->Enabled(false);
  EXPECT_EQ(Camera::Main(), second);
  second->Self().Active(false);
  EXPECT_FALSE(Camera::Main());
}

TEST_F(CameraTest, PlacesInThePictureAndRaysFromThere) {
  camera->Self().Position({0, 1, -10});
  camera->Fov(90);
  // 10 units in front, half the picture is 10 units high: one unit is 54 of 1080 pixels.
  const Vec3 seen = camera->ToScreen({2, 2, 0});
  EXPECT_NEAR(seen.x, 960 + 108, 0.01);
  EXPECT_NEAR(seen.y, 540 + 54, 0.01);
  EXPECT_NEAR(seen.z, 10, 1e-5);
  // The third value is the distance in front of the camera, so it is negative behind it.
  EXPECT_LT(camera->ToScreen({0, 0, -20}).z, 0);

  camera->Self().Angles({20, 70, 5});
  for (const bool flat : {false, true}) {
    camera->Flat(flat);
    const Vec3 point = camera->Self().PointToWorld({3, -2, 40});
    const Ray ray = camera->ScreenRay(Vec2(camera->ToScreen(point)));
    // The length of this cross product is the point's distance from the ray, given a direction of
    // length 1. A flat camera's rays don't share one origin, hence ray.origin.
    EXPECT_LT(glm::length(glm::cross(point - ray.origin, ray.direction)), 0.01f) << flat;
    EXPECT_GT(glm::dot(point - ray.origin, ray.direction), 39) << flat;
  }
}

}  // namespace
}  // namespace velmora::host
