/*
 * Checks which detail layers of a chunked terrain are shown around a hero, how shadow surfaces
 * light objects, and how a linked area brings in a further scene and takes it out. Layer states
 * are compared as short strings with one character for a layer. The terrain tests place the hero
 * relative to the terrain's corner and then run frames or ask for an update, since the centre is
 * not looked up on each frame. In the linked area tests the actions only record their calls, and
 * FinishLoad plays the loader's part.
 */
#include "render/terrain/terrain_behaviour.h"

#include <limits>
#include <tuple>

#include "host/assets/build.h"
#include "host/draw/drawing.h"
#include "host/draw/picture.h"
#include "host/physics/physics.h"
#include "host/scene/levels.h"
#include "render/layer_def.h"
#include "render/light/light_face_effect.h"
#include "render/render_test.h"
#include "render/terrain/dynamic_linked_area.h"
#include "render/terrain/lightmap_settings.h"
#include "render/terrain/lod_behaviour.h"

namespace velmora {
namespace {

using host::Node;
using testing::ElementsAre;

Ref<Node> AddLayers(const Ref<Node>& parent, std::initializer_list<const char*> names) {
  for (const char* name : names) Node::Create(name, parent);
  return parent;
}

// Gives one character for a child, in order: the last of its name if it is active, '-' if not. The
// six layers of a chunk give "01r223" when all are shown. An empty name would break back().
std::string Shown(const Ref<Node>& parent) {
  std::string names;
  for (const Ref<Node>& child : parent->Children()) names += child->Active() ? child->Name().back() : '-';
  return names;
}

class TerrainTest : public RenderTest {
 protected:
  // 8 x 8 squares of 64, with a corner at (100, 0, 0).
  TerrainTest() {
    root->Position({100, 0, 0});
    for (int i = 0; i < 64; ++i) {
      // The terrain leaves "other" and "lod_2" alone: they stay shown in the strings expected
      // below, as the 'r' and the first '2'.
      AddLayers(Node::Create("chunk", root), {"LOD_0", "LOD_1", "other", "lod_2", "LOD_2", "LOD_3"});
    }
    terrain = root->Add<TerrainBehaviour>();
  }
  void Put(float x, float z) { hero->Position({100 + x, 7, z}); }
  std::string Square(int id) const { return Shown(root->Child(id)); }

  Ref<Node> hero = Node::Create("hero"), root = Node::Create("TerrainX");
  Ref<TerrainBehaviour> terrain;
};

TEST_F(TerrainTest, RingsFollowTheHero) {
  terrain->ChunkVisableUpdate(true);
  EXPECT_EQ(terrain->GetCenterChunkID(), -1);
  EXPECT_TRUE(terrain->GetVisibleLodArray().empty());
  terrain->Hero(hero);
  // Column 5 and row 2, with 8 squares to a row: 2 * 8 + 5 = 21.
  Put(5 * 64 + 1, 2 * 64 + 1);
  Step();
  EXPECT_EQ(terrain->GetCenterChunkID(), 21);
  for (const int id : {21, 12, 13, 14, 20, 22, 28, 29, 30}) EXPECT_EQ(Square(id), "01r223") << id;
  // These are two or more squares away in at least one direction; of the LOD layers they keep only
  // LOD_0.
  for (const int id : {11, 19, 5, 37, 0}) EXPECT_EQ(Square(id), "0-r2--") << id;

  terrain->SetQualityLevel(TerrainQualityLevel::Low, ELodProj::Zorvik);
  EXPECT_EQ(Square(21), "01r2--");
  // Nine squares with LOD_0 and LOD_1 make 18 names.
  EXPECT_THAT(std::vector(terrain->GetVisibleLodArray()),
              testing::AllOf(testing::SizeIs(18), testing::Contains("Chunk_30_LOD_1")));
  Put(0, 0);
  Step();
  EXPECT_EQ(terrain->GetCenterChunkID(), 21) << "once a second";
  Step(32);
  EXPECT_EQ(terrain->GetCenterChunkID(), 0);
  // In the corner the ring is cut to the squares 0, 8, 1 and 9, listed column by column with two
  // layers from each.
  EXPECT_THAT(terrain->GetVisibleLodArray(),
              ElementsAre("Chunk_0_LOD_0", "Chunk_0_LOD_1", "Chunk_8_LOD_0", "Chunk_8_LOD_1", "Chunk_1_LOD_0",
                          "Chunk_1_LOD_1", "Chunk_9_LOD_0", "Chunk_9_LOD_1"));
  EXPECT_EQ(Square(21), "0-r2--");
}

TEST_F(TerrainTest, PlacesOutsideAreCutTowardsTheCorner) {
  terrain->Hero(hero);
  // -10 / 64 is cut to column 0 and 70 / 64 to row 1, which gives 1 * 8 + 0 = 8.
  Put(-10, 70);
  Step();
  EXPECT_EQ(terrain->GetCenterChunkID(), 8);
  // Column 31 in row 1 would give 8 + 31 = 39, the number of a real square elsewhere, so checking
  // the number alone would not do. The direct call takes effect without waiting for a frame.
  Put(2000, 70);
  terrain->ChunkVisableUpdate();
  EXPECT_EQ(Square(8), "0-r2--");
  EXPECT_TRUE(terrain->GetVisibleLodArray().empty());
}

TEST_F(TerrainTest, NumbersThatNoLevelHasAreHarmless) {
  constexpr int most = std::numeric_limits<int>::max(), least = std::numeric_limits<int>::min();
  terrain->Hero(hero);
  // Sizes at the ends of int meet places beyond what an int can hold. Nothing is expected but that
  // the calls return. The components stay on root, so earlier ones are stepped along with later
  // ones.
  for (const auto& [width, columns, rows] : {std::tuple(least, -1, 8), {most, most, most}, {512, 8, most}}) {
    const Ref<TerrainBehaviour> other = root->Add<TerrainBehaviour>();
    other->mWidth = width;
    other->mHorizontalChunkNum = columns;
    other->mVerticalChunkNum = rows;
    other->Hero(hero);
    for (const float far : {64.f, 1e30f, std::numeric_limits<float>::infinity()}) {
      Put(far, far);
      Step(33);
      other->GetVisibleLodArray();
    }
  }
}

TEST_F(TerrainTest, SquaresMayBeMissing) {
  while (root->ChildCount() > 4) host::DestroyNow(root->Child(4));
  terrain->Hero(hero);
  // Column 2 in row 1 is number 10, though only 0 to 3 are left. The ring starts at column 1, so
  // square 1 is shown in full and square 0 is not.
  Put(2 * 64, 64);
  Step();
  EXPECT_EQ(terrain->GetCenterChunkID(), 10) << "the rows are as long as ever";
  EXPECT_EQ(Square(0), "0-r2--");
  EXPECT_EQ(Square(1), "01r223");
}

TEST_F(TerrainTest, ThePresetSaysHowManyRings) {
  terrain->Hero(hero);
  Put(64 * 3, 64 * 3);
  Step();
  // The hero is in square 27, column 3 and row 3, and 63 in the corner is four squares further
  // both ways, so this preset reaches at least that far.
  terrain->SetQualityLevel(TerrainQualityLevel::Mid, ELodProj::Reserve0);
  EXPECT_EQ(Square(63), "01r223");
  terrain->SetQualityLevel(TerrainQualityLevel::Mid, ELodProj::Zorvik);
  EXPECT_EQ(Square(63), "01r223") << "the former outer rings stay as they are";
  EXPECT_EQ(Square(27), "01r22-");
  terrain->SetQualityLevel(TerrainQualityLevel::None, ELodProj::Zorvik);
  EXPECT_EQ(Square(27), "01r22-");
  terrain->SetQualityLevel(TerrainQualityLevel::Mid, ELodProj::Reserve1);
  EXPECT_TRUE(terrain->GetVisibleLodArray().empty());

  terrain->mLodOnly = terrain->mRealTime = true;
  // Only LOD_1 is named here, so even LOD_0 goes, which stays shown in the other cases of this
  // test.
  terrain->mChunkLodArray = {ELod::LOD_1};
  Step(2);
  terrain->ChunkVisableUpdate(true);
  EXPECT_EQ(Square(27), "-1r2--");
}

TEST_F(TerrainTest, ObjectsTakeTheLightOfShadowSurfaces) {
  const Ref<Node> surface = Node::Create("surface");
  surface->Layer(LayerDef::Shadow_Light_Face);
  surface->Add<host::BoxCollider>();
  hero->Position({0, 5, 0});
  const Ref<host::MeshRenderer> body = AddRenderer(hero), glow = AddRenderer(Node::Create("glow", hero));
  // glow hangs below the hero as well; its layer is what keeps the light from it.
  glow->Self().Layer(LayerDef::Effect);
  terrain->AddShadowSurfaceGameobject(hero);
  Step(5);
  EXPECT_EQ(body->OwnMaterial()->Float("_ShadowSurfaceLight"), 0.6f);
  EXPECT_FALSE(glow->OwnMaterial()->Has("_ShadowSurfaceLight"));
  surface->Active(false);
  Step(2);
  EXPECT_EQ(body->OwnMaterial()->Float("_ShadowSurfaceLight"), 0);
}

// A level with a linked area around (10, 0, 10), whose scene brings in "cellar" with one lit layer. Another one with a
// light map is there already.
class LinkedAreaTest : public RenderTest {
 protected:
  LinkedAreaTest() {
    lighting = AddMainCamera()->Self().Add<LightFaceEffect>();
    // Three maps here and one from the attic take the numbers 0 to 3, so the cellar's number 2 has
    // to become 4 + 2 = 6.
    for (int i = 0; i < 3; ++i) host::Drawing().lightMaps.push_back(host::Picture::Create(1, 1));
    host::AddLevel("attic", [] { host::Drawing().lightMaps.push_back(host::Picture::Create(1, 1)); });
    host::Scenes().Load("attic", host::LoadMode::Additive);
    host::AddLevel("cellar", [this] {
      cellar = Node::Create("cellar");
      const Ref<Node> chunk = AddLayers(Node::Create("chunk", cellar), {"LOD_0", "LOD_3", "rest"});
      wall = chunk->Child(1)->Add<host::MeshRenderer>();
      chunk->Child(1)->Add<MeshLightmapSetting>()->lightmapIndex = 2;
      cellar->Add<LODBehaviour>();
    });
    area = Node::Create("area")->Add<DynamicLinkedArea>();
    area->linkedName = "cellar";
    area->judgePos = {10, 0, 10};
    area->judgeSize = {5, 1, 5};
    // The load action only keeps done for later. Until FinishLoad has built the scene, cellar and
    // wall are null.
    DynamicLinkedArea::RigisterActions(
        [this](const std::string& scene, Delegate<void()> done) {
          calls.push_back("load " + scene);
          loaded = std::move(done);
        },
        [this] { calls.push_back("trim"); }, [this](const std::string& scene) { calls.push_back("unload " + scene); },
        [this] { calls.push_back("counted"); });
    Step();
    area->Hero = hero;
  }
  void Put(float x, float z) {
    hero->Position({x, 50, z});
    Step();
  }
  // Needs a load request before it, since loaded is empty until then. The scene is built before
  // the callback reports it, and the frames after that give the area time to finish its work.
  void FinishLoad() {
    host::Scenes().Load("cellar", host::LoadMode::Additive);
    Step();
    loaded();
    Step(34);
  }
  std::vector<std::string> Calls() { return std::exchange(calls, {}); }

  std::vector<std::string> calls;
  Delegate<void()> loaded;
  Ref<LightFaceEffect> lighting;
  Ref<DynamicLinkedArea> area;
  Ref<Node> hero = Node::Create("hero"), cellar;
  Ref<host::MeshRenderer> wall;
};

TEST_F(LinkedAreaTest, TheSceneComesAndGoesWithTheHero) {
  EXPECT_TRUE(Calls().empty());
  // The area spans 5 to 15 in x and z, edges included; the height of 50 that Put uses does not
  // matter.
  Put(15, 5);  // the edge
  EXPECT_THAT(Calls(), ElementsAre("load cellar"));
  FinishLoad();
  EXPECT_THAT(Calls(), ElementsAre("counted", "trim"));
  EXPECT_EQ(Shown(cellar->Child(0)), "03t");
  EXPECT_EQ(wall->LightMap(), 6) << "behind those of the level and of the attic";

  Put(15.1f, 5);
  EXPECT_FALSE(cellar->Active());
  // After nine times 32 frames the hidden scene is still there and is shown again without a call;
  // ten times 32 lead to the unload.
  Step(32 * 9);
  Put(10, 10);
  EXPECT_TRUE(cellar->Active());
  EXPECT_TRUE(Calls().empty());
  Put(0, 10);
  Step(32 * 10);
  EXPECT_THAT(Calls(), ElementsAre("unload cellar"));
  // The unload action only records its call, so the test removes the scene itself before the hero
  // returns.
  host::DestroyNow(cellar);
  Put(10, 10);
  EXPECT_THAT(Calls(), ElementsAre("load cellar"));
}

TEST_F(LinkedAreaTest, LeavingTooEarlyHidesNothing) {
  Put(10, 10);
  Put(0, 0);
  FinishLoad();
  EXPECT_TRUE(cellar->Active());
  // Longer than the wait that led to an unload above, yet no unload is asked for, as the scene was
  // never hidden.
  Step(32 * 11);
  EXPECT_THAT(Calls(), ElementsAre("load cellar", "counted", "trim"));
}

TEST_F(LinkedAreaTest, DetailsFollowTheQuality) {
  Put(10, 10);
  FinishLoad();
  lighting->SetLODQuality(TerrainQualityLevel::Low);
  EXPECT_EQ(Shown(cellar->Child(0)), "0-t");
  lighting->SetLODQuality(TerrainQualityLevel::High);
  EXPECT_EQ(Shown(cellar->Child(0)), "03t");
}

TEST_F(LinkedAreaTest, RenderersKeepTheirLightMaps) {
  const Ref<Node> node = Node::Create("node");
  const Ref<host::MeshRenderer> renderer = node->Add<host::MeshRenderer>();
  renderer->LightMap(1);
  renderer->LightMapPlace({1, 2, 3, 4});
  node->Fixed(true);
  const Ref<MeshLightmapSetting> setting = node->Add<MeshLightmapSetting>();
  EXPECT_EQ(renderer->LightMap(), 1) << "static objects keep theirs";
  setting->SaveSettings();
  renderer->LightMapPlace({});
  // The offset of 10 and the saved number 1 give 11, and the cleared place comes back too.
  setting->LoadSettings(10);
  EXPECT_EQ(renderer->LightMap(), 11);
  EXPECT_EQ(renderer->LightMapPlace(), Vec4(1, 2, 3, 4));
  // Now the number is left as it stands, at 11.
  setting->loadIndex = false;
  setting->LoadSettings();
  EXPECT_EQ(renderer->LightMap(), 11);
}

}  // namespace
}  // namespace velmora
