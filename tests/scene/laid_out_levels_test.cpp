#include "engine/cache/asset.h"
#include "engine/cache/resource.h"
#include "engine/root/engine_delegate_core.h"
#include "host/draw/drawing.h"
#include "host/draw/renderers.h"
#include "render/terrain/lightmap_settings.h"
#include "render/terrain/terrain_behaviour.h"
#include "render/types.h"
#include "scene/area/scene_random_tile.h"
#include "scene/navigation/detour_mgr.h"
#include "support/level_builder.h"
#include "support/scene_test.h"

namespace velmora {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

/// "forest_pack": four squares in a row along x, 64 wide, of which the third has no cell. "maze": ground without
/// anything, and two tiles for it, "yard" and "lake".
std::vector<std::string> LaidOutLevels(ResourceSite& site) {
  Json squares = Json::array();
  for (int i = 0; i < 4; ++i) {
    squares.push_back({{"name", "Chunk " + std::to_string(i)}, {"children", {{{"name", "LOD_0"}}}}});
  }
  const Json terrain = {
      {"name", "TerrainX"},
      {"children", squares},
      {"components",
       {{{"$type", "TerrainBehaviour"}, {"mWidth", 256}, {"mHorizontalChunkNum", 4}, {"mVerticalChunkNum", 1}}}}};
  site.Bundle("forest_pack.bundle")
      .Add(host::AssetKind::Level, "forest_pack.level",
           LevelBuilder("forest_pack").Ground({0, 0, 256, 64}).Add("", terrain.dump()).Pack());
  BundleSource& cells = site.Bundle("cells.bundle");
  for (const char* id : {"0", "1", "3"}) {
    cells.Template("forest_Chunk_" + std::string(id) + "_LOD_0.prefab",
                   R"({"name": "trees", "components": [{"$type": "BigTerrainXSetting", "selfPos": [7, 0, 3]}]})");
  }

  site.Bundle("maze.bundle").Add(host::AssetKind::Level, "maze.level", LevelBuilder("maze").Pack());
  BundleSource& tiles = site.Bundle("tiles.bundle");
  for (const char* name : {"yard", "lake"}) {
    tiles.Template(std::string(name) + ".prefab", R"({"name": ")" + std::string(name) + R"(", "children": [
        {"name": "AStars 1"}, {"name": "wall", "components": [{"$type": "MeshRenderer"}, {"$type": "MeshLightmapSetting"}]}]})");
    ByteWriter ground;
    ground.Number<int32_t>(1).Number<int32_t>(1).Number(30.f).Number<uint8_t>(0).Number(2.f);
    tiles.Add(host::AssetKind::Text, std::string(name) + "_ground.bytes", ground.Take());
  }
  tiles.Add(host::AssetKind::Picture, "sun.png", host::Picture::Create(2, 2)->Png());
  return {"forest_pack.bundle", "cells.bundle", "maze.bundle", "tiles.bundle"};
}

class LaidOutLevelsTest : public SceneTest {
 protected:
  LaidOutLevelsTest() : SceneTest(&LaidOutLevels) {
    DescribeRender();
    Scene().OnDynamicLoadedOk([this] { ++complete; });
  }
  /// So that the cache may let it go.
  static bool IsFree(const std::string& asset) { return RootCore::ResMgr()->GetAssetDirect(asset)->HasNoReference(); }

  int complete = 0;
};

TEST_F(LaidOutLevelsTest, CellsFollowTheHero) {
  ASSERT_TRUE(EnterLevel("forest_pack"));
  Step(8);
  EXPECT_EQ(complete, 0);
  const Ref<TerrainBehaviour> terrain = host::FindOne<TerrainBehaviour>();
  const Ref<host::Node> hero = host::Node::Create("hero");
  terrain->Hero(hero);
  const auto cells = [&] {
    std::string there;
    for (int i = 0; i < 4; ++i) {
      const Ref<host::Node> place = terrain->Self().Find("Chunk " + std::to_string(i) + "/LOD_0");
      there += place->Find("trees copy") ? std::to_string(i) : "";
    }
    return there;
  };
  ASSERT_TRUE(StepUntil([&] { return cells() == "01"; }));
  EXPECT_EQ(complete, 1);
  Step();
  EXPECT_EQ(terrain->Self().Find("Chunk 1/LOD_0/trees copy")->Position(), Vec3(7, 0, 3));

  // Back and forth over a border: nothing goes. It does so later.
  hero->Position({200, 0, 0});
  ASSERT_TRUE(StepUntil([&] { return cells() == "013"; }));
  Step(32 * 4);
  hero->Position({70, 0, 0});
  Step(32 * 4);
  hero->Position({200, 0, 0});
  Step(32 * 4);
  EXPECT_EQ(cells(), "013");
  Step(32 * 3);
  EXPECT_EQ(cells(), "3");
  terrain->SetQualityLevel(TerrainQualityLevel::Mid, ELodProj::Reserve0);
  EXPECT_TRUE(StepUntil([&] { return cells() == "013"; })) << "more is in sight at another quality";
  EXPECT_EQ(complete, 1);

  EXPECT_FALSE(IsFree("forest_Chunk_3_LOD_0.prefab"));
  ASSERT_TRUE(EnterLevel("village"));
  Step(8);
  EXPECT_EQ(complete, 2);
  EXPECT_TRUE(IsFree("forest_Chunk_3_LOD_0.prefab"));
}

TEST_F(LaidOutLevelsTest, TheHeroComesAlongFromTheLastLevel) {
  EngineDelegateCore::NeedDynamicLinkedArea = true;
  const Ref<ActorEntity> wolf = NewActor("wolf.prefab");
  ASSERT_TRUE(Load(*wolf));
  Scene().SetHero(wolf.As<IEntity>());
  for (int level = 1; level <= 2; ++level) {
    ASSERT_TRUE(EnterLevel("forest_pack"));
    EXPECT_TRUE(StepUntil([&] { return complete == level; })) << "its cells come around him";
  }
}

TEST_F(LaidOutLevelsTest, OnASlowLineTheGroundUnderTheHeroCompletesIt) {
  ASSERT_TRUE(EnterLevel("forest_pack"));
  const Ref<TerrainBehaviour> terrain = host::FindOne<TerrainBehaviour>();
  const Ref<host::Node> hero = host::Node::Create("hero");
  terrain->SetQualityLevel(TerrainQualityLevel::High, ELodProj::Reserve0);  // all cells are in sight
  terrain->Hero(hero);
  Resource::StopLoad = true;
  Step(2, 1);
  terrain->SetQualityLevel(TerrainQualityLevel::High, ELodProj::Zorvik);
  hero->Position({200, 0, 0});
  Step(8, 1);
  EXPECT_EQ(complete, 0);
  Resource::StopLoad = false;
  EXPECT_TRUE(StepUntil([&] { return complete == 1; })) << "the first cell has been given up since";
}

TEST_F(LaidOutLevelsTest, ALevelThatIsLeftIsNeverComplete) {
  ASSERT_TRUE(EnterLevel("forest_pack"));
  const Ref<TerrainBehaviour> terrain = host::FindOne<TerrainBehaviour>();
  Scene().leaveScene();
  terrain->Hero(host::Node::Create("hero"));
  Step(32);
  EXPECT_EQ(complete, 0);
}

TEST_F(LaidOutLevelsTest, TilesAreLaidOutOnTheirPlaces) {
  Scene().AddTileData({1, "yard.prefab", "sun.png", "yard_ground.txt", 4, 1});
  Scene().AddTileData({2, "lake.prefab", "sun.png", "lake_ground.bytes", 0, 0});
  Scene().AddTileData({3, "lost.prefab", "lost.png", "lost.bytes", 1, 1});
  Scene().OnEnterScene([this] { Scene().AddObstacle({45, 0, 15}, 4, 4); });  // before there is any ground
  ASSERT_TRUE(EnterLevel("maze"));
  EXPECT_EQ(complete, 0);
  ASSERT_TRUE(StepUntil([&] { return complete == 1; }));
  Step(4);
  const Ref<host::Node> yard = Scene().Terrain()->Find("yard copy"), lake = Scene().Terrain()->Find("lake copy");
  ASSERT_TRUE(yard && lake);
  EXPECT_EQ(yard->LocalPosition(), Vec3(30, 0, 30));
  EXPECT_EQ(lake->LocalPosition(), Vec3(0, 0, 150));
  EXPECT_FALSE(yard->Find("AStars 1")->Active());
  EXPECT_EQ(yard->Find("wall")->Get<host::MeshRenderer>()->LightMap(), 0);
  ASSERT_EQ(host::Drawing().lightMaps.size(), 2u);
  EXPECT_TRUE(host::Drawing().lightMaps[0]);

  EXPECT_TRUE(Scene().IsDetourAStar());
  EXPECT_FALSE(Scene().IsPositionWalkable(nullptr, {45, 0, 15}));
  Scene().RemoveObstacle({45, 0, 15});
  EXPECT_TRUE(Scene().IsPositionWalkable(nullptr, {45, 0, 15}));
  EXPECT_EQ(Scene().GetHeightByNavmesh(nullptr, {15, 0, 135}), 2);
  EXPECT_FALSE(Scene().IsPositionWalkable(nullptr, {45, 0, 105}));

  // Once more, with everything at hand. The game may clear the tiles as soon as it hears of the level.
  Scene().OnEnterScene([this] {
    EXPECT_EQ(complete, 1) << "the level is there before its parts";
    Scene().ClearTileData();
  });
  Scene().LoadScene("maze", false);
  ASSERT_TRUE(StepUntil([&] { return complete == 2; }));
  Step(4);
  EXPECT_TRUE(Scene().Terrain()->Find("yard copy") && Scene().Terrain()->Find("lake copy"));
  Scene().OnEnterScene({});
  EXPECT_FALSE(IsFree("yard.prefab"));
  ASSERT_TRUE(EnterLevel("village"));
  EXPECT_EQ(complete, 3);
  EXPECT_TRUE(IsFree("yard.prefab"));
}

}  // namespace
}  // namespace velmora
