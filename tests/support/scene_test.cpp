#include "support/scene_test.h"

#include "action/types.h"
#include "host/device/files.h"
#include "host/scene/levels.h"
#include "scene/types.h"
#include "support/level_builder.h"

namespace velmora {

namespace {

constexpr const char* wolf = R"({"name": "wolf",
  "components": [
    {"$type": "EngineComponentsCache", "renderers": [{"$node": "skin"}], "bindPoints": [{"$node": "bones/mouth"}]},
    {"$type": "Animation", "Clips": [
      {"$asset": "wolf_jingjie.anim"}, {"$asset": "wolf_paobu.anim"}, {"$asset": "wolf_attack1.anim"}]}],
  "children": [
    {"name": "skin", "components": [
      {"$type": "SkinnedRenderer", "Mesh": {"$asset": "wolf.mesh"}, "Materials": [{"$asset": "fur.mat"}]},
      {"$type": "BoxCollider"}]},
    {"name": "glow", "layer": 29, "children": [{"name": "spark"}]},
    {"name": "bones", "children": [
      {"name": "mouth"}, {"name": "self"}, {"name": "tail", "children": [{"name": "tip"}]}]},
    {"name": "tip"}]})";

constexpr const char* dragon = R"({"name": "dragon",
  "components": [{"$type": "Animation", "Clips": [{"$asset": "dragon_jingjie.anim"}]}],
  "children": [
    {"name": "wing", "position": [0, 5, 0], "components": [
      {"$type": "Animation", "Clips": [{"$asset": "wing_jingjie.anim"}, {"$asset": "wing_attack1.anim"}]}]},
    {"name": "flag", "components": [{"$type": "Animation", "Clips": [{"$asset": "dragon_jingjie.anim"}]}]}]})";

constexpr const char* bite = R"({"LiftTime": 0.5, "ListComponent": [
  {"$type": "Engine.Implement.ActEvent", "TriggerTime": 0, "EventName": "growl"},
  {"$type": "Engine.Implement.ActEvent", "TriggerTime": 0.25, "EventName": "snap"}]})";

void AddLevel(ResourceSite& site, const std::string& name, float height) {
  const std::string level = LevelBuilder(name).Ground({-50, -50, 100, 100}, height).Pack();
  site.Bundle(name + ".bundle")
      .Add(host::AssetKind::Level, name + ".level", level)
      .Text("navmesh_" + name + ".bytes", "");
}

}  // namespace

SceneTest::SceneTest(const std::function<std::vector<std::string>(ResourceSite&)>& more) {
  ResourceSite site;
  BundleSource& creatures = site.Bundle("creatures.bundle");
  creatures.Template("wolf.prefab", wolf)
      .Template("dragon.prefab", dragon)
      .Template("spark.prefab", R"({"name": "spark"})")
      .Template("spark_low.prefab", R"({"name": "spark"})")
      .Template("flame.prefab", R"({"name": "flame", "components": [
          {"$type": "ParticleSystem", "StartSize": 2}, {"$type": "Animation", "Clips": [{"$asset": "burn.anim"}]}]})")
      .Template("arrow.prefab", R"({"name": "arrow"})")
      .Add(host::AssetKind::Clip, "burn.anim", "{}")
      .Text("bite.txt", bite)
      .Add(host::AssetKind::Mesh, "wolf.mesh", R"({"Vertices": [[-1, 0, -2], [1, 1, 2]]})")
      .Add(host::AssetKind::Material, "fur.mat", "{}")
      .Add(host::AssetKind::Audio, "song.ogg", R"({"Length": 4})")
      .Add(host::AssetKind::Audio, "march.ogg", R"({"Length": 4})");
  for (const char* clip : {"wolf_jingjie", "wolf_paobu", "dragon_jingjie", "wing_jingjie"}) {
    creatures.Add(host::AssetKind::Clip, std::string(clip) + ".anim", R"({"Wrap": "Loop"})");
  }
  for (const char* clip : {"wolf_attack1", "wing_attack1"}) {
    creatures.Add(host::AssetKind::Clip, std::string(clip) + ".anim", "{}");
  }
  site.Bundle("moves.bundle")
      .Add(host::AssetKind::Clip, "wolf_howl.anim", "{}")
      .Add(host::AssetKind::Clip, "wolf_roll.anim", "{}");
  AddLevel(site, "village", 0);
  AddLevel(site, "cave", 5);
  site.Bundle("cave_LOD_1.bundle").Add(host::AssetKind::Level, "cave_LOD_1.level", R"({"nodes": [{"name": "hills"}]})");
  std::vector<std::string> packaged = more(site);
  packaged.insert(packaged.end(),
                  {"creatures.bundle", "moves.bundle", "village.bundle", "cave.bundle", "cave_LOD_1.bundle"});
  site.Package(host::Places().packaged, packaged);

  DescribeScene();
  DescribeActs();
  bool ready = false;
  Root::Start(host::Node::Create("main"), [&] { ready = true; });
  EXPECT_TRUE(StepUntil([&] { return ready; }));
}

bool SceneTest::Load(Entity& entity) {
  entity.Load();
  return StepUntil([&] { return entity.ResStatus() == ResStatus::OK; });
}

bool SceneTest::EnterLevel(const std::string& name) {
  Scene().LoadScene(name, false);
  return StepUntil([&] { return Scene().Terrain() && host::Scenes().Active()->Name() == name; });
}

}  // namespace velmora
