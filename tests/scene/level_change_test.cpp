#include <map>
#include <set>
#include <variant>

#include "action/camera/camera_x.h"
#include "base/describe.h"
#include "engine/root/engine_delegate_core.h"
#include "host/draw/camera.h"
#include "host/draw/drawing.h"
#include "host/draw/renderers.h"
#include "host/scene/levels.h"
#include "host/tree/world.h"
#include "render/terrain/dynamic_linked_area.h"
#include "render/types.h"
#include "support/level_builder.h"
#include "support/scene_test.h"

// However a level is reached, and whoever orders it when: the world is the same afterwards.
namespace velmora {
namespace {

using testing::IsEmpty;
using testing::Not;

constexpr const char* lighting = R"([{"$type": "Camera"}, {"$type": "LightFaceEffect", "terrainLength": 256},
  {"$type": "CommandBufferRefraction", "CameraDepthON": true, "WaterGrabON": true}])";

/// "isle", "bay" and "sea". Each has ground, two light maps, a sun with its glare, water, fog, distant scenery and a
/// house. All but the sea have a terrain root, and a cellar that is a scene of its own with a light map, too. The sea's
/// camera is one that outlives its level.
std::vector<std::string> IsleBayAndSea(ResourceSite& site) {
  const auto picture = host::Picture::Create(1, 1)->Png();
  std::vector<std::string> bundles;
  for (const std::string name : {"isle", "bay", "sea"}) {
    const float height = name == "isle" ? 3 : 5;
    LevelBuilder level(name);
    level.Ground({-50, -50, 100, 100}, height)
        .Add("", R"({"name": "sun", "components": [{"$type": "Light", "Kind": 1}]})")
        .Add("", R"({"name": "glare", "components": [{"$type": "MeshRenderer"}, {"$type": "SunShine"}]})")
        .Add("", R"({"name": "mist", "components": [{"$type": "EnvironmentArea", "radius": 30, "radiusCore": 5}]})")
        .Add("", R"({"name": "house", "components": [{"$type": "MeshRenderer", "Materials": [{"$asset": "wall.mat"}]},
                     {"$type": "MeshLightmapSetting", "lightmapIndex": 1}, {"$type": "TransparentArea"},
                     {"$type": "MainLightFace"}, {"$type": "Teller"}]})")
        .Add("terrain", R"({"name": "gate", "components": [{"$type": "DynamicLinkedArea", "linkedName": ")" + name +
                            R"(_cellar", "judgeSize": [9, 9, 9]}]})");
    if (name != "sea") {
      level.Add("", R"({"name": "TerrainX", "position": [1000, 0, 0],
                        "components": [{"$type": "TerrainBehaviour", "mLength": 64, "NeedDynamicLoad": false}]})");
    }
    Json stored = Json::parse(level.Pack());
    Json& terrain = stored["nodes"][0]["children"];
    terrain[0]["components"] = Json::parse(lighting);
    if (name == "sea") {
      stored["nodes"].push_back(terrain[0]);
      terrain.erase(0);
    }
    stored["lightMaps"] = {name + "_1.png", name + "_2.png"};
    BundleSource& bundle = site.Bundle(name + ".bundle", {.dependencies = {"walls.bundle"}});
    bundle.Add(host::AssetKind::Level, name + ".level", stored.dump()).Text("navmesh_" + name + ".bytes", "");
    for (const char* map : {"_1.png", "_2.png"}) bundle.Add(host::AssetKind::Picture, name + map, picture);

    site.Bundle(name + "_LOD_1.bundle")
        .Add(host::AssetKind::Level, name + "_LOD_1.level", R"({"nodes": [{"name": "hills"}]})");
    const Json cellar = {{"nodes", {Json::parse(R"({"name": ")" + name + R"(_cellar",
        "components": [{"$type": "LODBehaviour"}], "children": [{"name": "rooms", "children": [{"name": "LOD_0",
        "components": [{"$type": "MeshRenderer"}, {"$type": "MeshLightmapSetting"}]}]}]})")}},
                         {"lightMaps", {name + "_3.png"}}};
    site.Bundle(name + "_cellar.bundle")
        .Add(host::AssetKind::Level, name + "_cellar.level", cellar.dump())
        .Add(host::AssetKind::Picture, name + "_3.png", picture);
    for (const char* part : {".bundle", "_LOD_1.bundle", "_cellar.bundle"}) bundles.push_back(name + part);
  }
  site.Bundle("walls.bundle").Add(host::AssetKind::Material, "wall.mat", "{}");
  bundles.push_back("walls.bundle");
  return bundles;
}

/// The global values are open to shaders only.
struct Globals : host::ShaderValues {
  static const host::ShaderProperties& Values() { return host::ShaderGlobals().*&Globals::own_; }
  static const auto& Keywords() { return host::ShaderGlobals().*&Globals::keywords_; }
};

std::string Text(const host::ShaderProperties::Value& value) {
  if (const auto* texture = std::get_if<Ref<host::Texture>>(&value)) return *texture ? (*texture)->Name() : "none";
  if (const auto* number = std::get_if<float>(&value)) return testing::PrintToString(*number);
  if (const auto* vector = std::get_if<Vec4>(&value)) {
    return testing::PrintToString(std::vector{vector->x, vector->y, vector->z, vector->w});
  }
  return "matrix";
}

/// A part of the levels that tells of one of its hooks.
struct Teller : host::Component {
  static inline std::string hook;
  static inline Delegate<void()> told;
  static void Tell(std::string_view now) {
    if (now == hook) told();
  }
  void Created() override { Tell("Created"); }
  void SwitchedOn() override { Tell("SwitchedOn"); }
  void Start() override { Tell("Start"); }
  void SwitchedOff() override { Tell("SwitchedOff"); }
  void Removed() override { Tell("Removed"); }
};

class LevelChangeTest : public SceneTest {
 protected:
  using Road = void (GameScene::*)(const std::string&, bool, bool);
  static constexpr Road roads[] = {&GameScene::LoadScene, &GameScene::LoadSceneAsync};

  LevelChangeTest() : SceneTest(&IsleBayAndSea) {
    DescribeRender();
    Describe<Teller>("Teller").Base<host::Component>();
    EngineDelegateCore::NeedDynamicLinkedArea = true;
    const Ref<Entity> wolf = NewEntity("wolf.prefab");
    EXPECT_TRUE(Load(*wolf));
    wolf->Position({1, 0, 1});
    Scene().SetHero(wolf);
  }

  void Order(Road road, const std::string& level) { (Scene().*road)(level, true, true); }

  /// Waits for the level, its scenery and its cellar.
  bool Arrives(const std::string& level) {
    const bool there = StepUntil([&] {
      return host::Scenes().Active()->Name() == level && Scene().Terrain() && host::Scenes().Named(level + "_LOD_1") &&
             (level == "sea" || host::Scenes().Named(level + "_cellar"));
    });
    Step(64);  // the cellar is shown a second later
    return there;
  }

  /// All that there is.
  std::vector<std::string> World() {
    std::vector<std::string> world;
    const auto add = [&](const auto&... parts) { world.push_back((std::string(parts) + ...)); };
    std::set<std::string> levels;
    for (int i = 0; i < host::Scenes().Count(); ++i) levels.insert(host::Scenes().At(i)->Name());
    add("levels ", testing::PrintToString(levels));

    const std::vector<Ref<host::Picture>>& maps = host::Drawing().lightMaps;
    std::multiset<std::string> nodes;
    const std::function<void(const host::Node&, const std::string&)> look = [&](const host::Node& node,
                                                                                const std::string& above) {
      const Vec3 place = node.Position();
      std::string text = above + "/" + node.Name() + (node.ActiveInTree() ? " at " : " off at ") +
                         testing::PrintToString(std::vector{place.x, place.y, place.z});
      if (const auto renderer = node.Get<host::Renderer>(); renderer && renderer->LightMap() >= 0) {
        const auto map = static_cast<size_t>(renderer->LightMap());
        text += " wears " + (map < maps.size() && maps[map] ? maps[map]->Name() : "nothing");
      }
      if (const auto camera = node.Get<host::Camera>()) text += " sees " + std::to_string(camera->Layers());
      nodes.insert(text);
      for (const Ref<host::Node>& child : node.Children()) look(*child, above + "/" + node.Name());
    };
    for (const Ref<host::Node>& root : host::ActiveRoots()) look(*root, "");
    world.insert(world.end(), nodes.begin(), nodes.end());

    for (const auto& [prop, value] : Globals::Values().all) add(prop.Name(), " = ", Text(value));
    add("keywords ", testing::PrintToString(Globals::Keywords()));
    std::map<std::string, int> materials;
    for (const auto& [id, asset] : host::TheWorld().assets) {
      if (dynamic_cast<const host::Material*>(asset.get())) ++materials[asset->Name()];
    }
    add("materials ", testing::PrintToString(materials));
    add("ground ", testing::PrintToString(Scene().GetHeight(2, 2, 20)));
    add("entities ", std::to_string(Entities().GetEntityCount()));
    return world;
  }
};

TEST_F(LevelChangeTest, BothRoadsLeadToTheSameWorld) {
  std::map<std::string, std::vector<std::string>> worlds;
  for (const Road road : roads) {
    for (const std::string level : {"isle", "bay", "isle", "sea", "sea", "isle", "isle"}) {
      Order(road, level);
      ASSERT_TRUE(Arrives(level));
      const auto [known, isNew] = worlds.try_emplace(level, World());
      EXPECT_EQ(World(), known->second) << level << (road == roads[0] ? "" : " beside the last one");
    }
  }
  for (int change = 0; change < 40; ++change) {
    Order(roads[change / 2 % 2], change % 2 == 0 ? "isle" : "bay");
    Step(change);  // the next order comes at any moment
  }
  ASSERT_TRUE(Arrives("bay"));
  EXPECT_EQ(World(), worlds["bay"]);
}

TEST_F(LevelChangeTest, AnOrderMayComeFromInsideAnyNoticeOfTheChange) {
  Order(roads[0], "bay");
  ASSERT_TRUE(Arrives("bay"));
  const std::vector<std::string> bay = World();
  const Delegate<void(Ref<host::Level>, host::LoadMode)> loaded = host::Scenes().Loaded;
  Delegate<void()> then;
  const auto notice = [&](auto&&...) { std::exchange(then, {})(); };
  std::map<std::string, std::function<void()>> notices = {
      {"it is entered", [&] { Scene().OnEnterScene(notice); }},
      {"it is complete", [&] { Scene().OnDynamicLoadedOk(notice); }},
      {"it is live",
       [&] { host::Scenes().Loaded = loaded + Delegate<void(Ref<host::Level>, host::LoadMode)>(notice); }},
      {"its camera is there", [&] { Scene().Camera().OnMainCameraReseted(notice); }},
  };
  Teller::told = notice;
  for (const std::string hook : {"Created", "SwitchedOn", "Start", "SwitchedOff", "Removed"}) {
    notices["its parts hear " + hook] = [hook] { Teller::hook = hook; };
  }
  for (const auto& [name, listen] : notices) {
    for (const Road first : roads) {
      for (const Road second : roads) {
        SCOPED_TRACE(name + (first == roads[0] ? ", loaded alone" : ", loaded beside the last one") +
                     (second == roads[0] ? ", as the next" : ", as the next beside it"));
        Order(first, "isle");
        then = [this, second] { Order(second, "bay"); };
        listen();
        ASSERT_TRUE(StepUntil([&] { return !then; }));
        ASSERT_TRUE(Arrives("bay"));
        EXPECT_EQ(World(), bay);
      }
    }
  }

  // Who orders another level while this one is left is overruled by the order that made it leave.
  Scene().OnLeaveScene(notice);
  for (const Road road : roads) {
    then = [this, road] { Order(road, "isle"); };
    Order(roads[1], "bay");
    ASSERT_TRUE(Arrives("bay"));
    EXPECT_EQ(World(), bay);
  }
  Teller::told = {};
}

}  // namespace
}  // namespace velmora
