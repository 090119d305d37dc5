/*
 * Exercises what a frame does when cameras draw: the order of cameras, the hooks of what they see,
 * screen passes, draw lists, copies and light maps. Watchers append their calls to one shared
 * list, which Taken empties, so each check covers the frames since the last one. Other tests read
 * pixels back from a render target or the screen instead. Drawing happens in Step, or at once when
 * a camera is told to draw.
 */
#include <gmock/gmock.h>

#include "host/device/device.h"
#include "host/draw/camera.h"
#include "host/draw/drawing.h"
#include "host/draw/picture.h"
#include "host/draw/renderers.h"
#include "host/scene/levels.h"
#include "host/tree/node.h"
#include "support/host_test.h"

// What happens in a frame when cameras draw.
namespace velmora::host {
namespace {

// Shared by all watchers, so the order of the entries is the order of calls across nodes.
std::vector<std::string> drawn;

class Watcher : public Component {
 public:
  // Both watchers in the test call this, yet BeforeView reaches only the one on the camera's own
  // node: "view second" never turns up in the lists.
  void Created() override { WatchView(); }
  void BeforeView(Camera& camera) override { drawn.push_back("view " + camera.Name()); }
  void BeforeDraw(Camera& camera) override { drawn.push_back(Name() + " in " + camera.Name()); }
  void Seen() override { drawn.push_back(Name() + " seen"); }
  void Unseen() override { drawn.push_back(Name() + " unseen"); }
};

// Keeps the red of the first pixel and adds a fifth to the green, so the green in the result tells
// how many passes ran one after another.
class Tint : public ScreenPass {
 public:
  void Draw(RenderTarget& from, RenderTarget& to) override {
    const Rgba before = ToRgba(from.Content().At(0, 0));
    to.Clear({before.r, before.g + 0.2f, 0, 1});
  }
};

class CameraDrawingTest : public HostTest {
 protected:
  CameraDrawingTest() { drawn.clear(); }
  ~CameraDrawingTest() override { drawn.clear(); }

  static Ref<Camera> AddCamera(const char* name, float depth) {
    const Ref<Camera> camera = Node::Create(name)->Add<Camera>();
    camera->Depth(depth);
    camera->Background({1, 0, 0, 1});
    return camera;
  }
  static std::vector<std::string> Taken() { return std::exchange(drawn, {}); }
};

TEST_F(CameraDrawingTest, CamerasDrawInOrderAndTellWhoIsSeen) {
  // The cameras are made in the opposite order to their depths, so the expected order can only
  // come from the depth.
  const Ref<Camera> second = AddCamera("second", 5), first = AddCamera("first", 1);
  first->Self().Add<Watcher>();
  const Ref<Node> box = Node::Create("box");
  box->Position({0, 0, 10});
  box->Layer(7);
  box->Add<MeshRenderer>();
  box->Add<Watcher>();
  Step();
  // Seen comes once, after both cameras have drawn, and not once for each camera.
  EXPECT_THAT(Taken(), testing::ElementsAre("view first", "box in first", "box in second", "box seen"));
  second->Layers(1 << 7);
  // The box now belongs to second alone. It was seen before and still is, so neither Seen nor
  // Unseen is called.
  first->Layers(~(1 << 7));
  Step();
  EXPECT_THAT(Taken(), testing::ElementsAre("view first", "box in second"));
  box->Position({0, 100, 10});
  // The box is out of view in both frames, but Unseen comes just once, at the end of the first.
  Step(2);
  EXPECT_THAT(Taken(), testing::ElementsAre("view first", "box unseen", "view first"));

  first->Enabled(false);
  Step();
  EXPECT_TRUE(Taken().empty());
  // Drawing by hand works even though the camera is disabled and left out of the frame.
  first->Draw();
  EXPECT_THAT(Taken(), testing::ElementsAre("view first"));
}

TEST_F(CameraDrawingTest, SomethingIsSeenWhenAnyPartOfItIsInView) {
  const Ref<Camera> camera = AddCamera("camera", 0);
  const Ref<Node> node = Node::Create("wall");
  const Ref<Mesh> mesh = Mesh::Create();
  // The wall is 100 units wide. At x = 52 its centre is out of view but its left edge lies at 2;
  // at x = 70 that edge lies at 20, which is too far to the side.
  mesh->vertices = {{-50, -1, 0}, {50, 1, 0}};
  node->Add<MeshHolder>()->Mesh(mesh);
  const Ref<MeshRenderer> wall = node->Add<MeshRenderer>();
  for (const auto& [place, seen] : {std::pair(Vec3(0, 0, 5), true),
                                    {Vec3(52, 0, 5), true},
                                    {Vec3(70, 0, 5), false},
                                    {Vec3(0, 0, -5), false},
                                    {Vec3(0, 0, 2000), false}}) {
    node->Position(place);
    EXPECT_EQ(camera->Sees(*wall), seen) << place.x << " " << place.z;
  }
  node->Position({0, 0, 5});
  wall->Enabled(false);
  EXPECT_FALSE(camera->Sees(*wall));
}

TEST_F(CameraDrawingTest, PassesAndListsWorkOnThePicture) {
  const Ref<Camera> camera = AddCamera("camera", 0);
  camera->Target(RenderTarget::Create(64, 32, 0, "picture"));
  camera->Self().Add<Tint>();
  camera->Self().Add<Tint>()->Enabled(false);
  camera->Self().Add<Tint>();
  auto list = std::make_shared<DrawList>();
  // A negative size divides that of the camera's target, so -2 gives 64 / 2 = 32, while 10 is
  // taken as it is.
  list->Borrow("_Copy", -2, 10);
  list->CopyCurrent("_Copy");
  list->Global("_Shown", "_Copy");
  list->GiveBack("_Copy");
  camera->Add(list);
  Step();

  const Rgba8 tinted = camera->Target()->Content().At(5, 5);
  // Two enabled passes add 0.2 each: 0.4 * 255 = 102. The disabled one in between would have made
  // it 153.
  EXPECT_EQ(tinted, (Rgba8{255, 102, 0, 255}));
  const Ref<Texture> copy = ShaderGlobals().Image("_Shown");
  ASSERT_TRUE(copy);
  EXPECT_EQ(copy->Width(), 32);
  EXPECT_EQ(copy->Height(), 10);
  // Still the plain background, so the list ran before the passes.
  EXPECT_EQ(copy->Content().At(0, 0), (Rgba8{255, 0, 0, 255}));
  EXPECT_EQ(Drawing().records.front().target, "picture 64 x 32");

  camera->Remove(*list);
  // Even after GiveBack the picture stayed readable under its global name. It goes when the list
  // is removed from the camera and its last owner lets go.
  list.reset();
  EXPECT_FALSE(ShaderGlobals().Image("_Shown"));
}

TEST_F(CameraDrawingTest, CopiesStretchAndGoToTheScreen) {
  const Ref<Picture> picture = Picture::Create(2, 1);
  picture->Pixels({{1, 0, 0, 1}, {0, 0, 1, 1}});
  // An empty target stands for the screen. The two pixels are stretched over its whole width and
  // the single row over its height.
  Drawing().Copy(picture, {});
  const PixelGrid& screen = RenderTarget::OfScreen().Content();
  EXPECT_EQ(screen.width, Screen().Width());
  EXPECT_EQ(screen.At(0, 0), (Rgba8{255, 0, 0, 255}));
  EXPECT_EQ(screen.At(screen.width - 1, 3), (Rgba8{0, 0, 255, 255}));
}

TEST_F(CameraDrawingTest, LightMapsComeAndGoWithTheirLevels) {
  const Ref<Picture> map = Picture::Create(1, 1);  // levels may share one
  const auto addLevel = [&](const char* name, int maps) {
    // Captures by value, because this runs when the level loads, after addLevel has returned and
    // its parameters are gone.
    AddLevel(name, [=] {
      for (int i = 0; i < maps; ++i) Drawing().lightMaps.push_back(map);
    });
  };
  addLevel("town", 2);
  addLevel("cellar", 1);
  addLevel("attic", 1);
  const auto load = [this](const char* name, LoadMode mode) {
    Scenes().Load(name, mode);
    Step();
    return Drawing().lightMaps.size();
  };
  EXPECT_EQ(load("town", LoadMode::Single), 2u);
  EXPECT_EQ(load("cellar", LoadMode::Additive), 3u);
  EXPECT_EQ(load("attic", LoadMode::Additive), 4u);
  const Ref<Level> attic = Scenes().Named("attic");
  Scenes().UnloadNow("cellar");
  EXPECT_EQ(attic->FirstLightMap(), 3);
  // The place of cellar's map is emptied, not closed up, so attic's index 3 stays right. All
  // levels share one picture, so the map to drop has to be found by its place.
  EXPECT_THAT(Drawing().lightMaps, testing::ElementsAre(map, map, Ref<Picture>(), map));
  Scenes().UnloadNow("attic");
  // With attic gone, the empty place before it is at the end and is cut off too, which leaves
  // town's two.
  EXPECT_EQ(Drawing().lightMaps.size(), 2u);
  EXPECT_EQ(load("cellar", LoadMode::Single), 1u);
}

}  // namespace
}  // namespace velmora::host
