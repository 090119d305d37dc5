#include <gmock/gmock.h>

#include <algorithm>
#include <filesystem>
#include <map>

#include "app/types.h"
#include "base/text/split.h"
#include "engine/assets/bundle_map.h"
#include "engine/root/sys_conf.h"
#include "host/assets/build.h"
#include "host/device/device.h"
#include "host/device/files.h"
#include "host/navigation/nav_mesh.h"
#include "host/ui/controls.h"
#include "host/ui/rect.h"
#include "support/host_test.h"
#include "world/resource_site.h"

namespace velmora {
namespace {

using testing::HasSubstr;

const std::string project = VELMORA_SAMPLE "/..";

std::string Read(const std::string& path) {
  return host::ReadTextFile(path).value();
}

std::string WithoutSpace(std::string text) {
  std::erase_if(text, [](unsigned char c) { return std::isspace(c); });
  return text;
}

/// What is wrong with the bundles in that folder; empty when nothing is.
std::string Mistakes(const std::string& folder) {
  const TempFolder out;
  try {
    ResourceSite site;
    site.Read(folder);
    site.Publish(out.Path());
    return {};
  } catch (const std::runtime_error& error) {
    return error.what();
  }
}

/// The page for those who make things shows what the sample has: a change there must come to the page.
TEST(MakingThingsTest, ThePagesExamplesStandInTheSample) {
  std::string sample = Read(project + "/tools/world/game_server.cpp") + Read(project + "/tools/sample/main.cpp");
  for (const char* folder : {"/sample", "/src/scripts"}) {
    for (const auto& file : std::filesystem::recursive_directory_iterator(project + folder)) {
      if (file.is_regular_file()) sample += Read(file.path());
    }
  }
  sample = WithoutSpace(sample);

  const std::string page = Read(project + "/docs/making-things.md");
  constexpr std::string_view fence = "```";
  int count = 0;
  for (size_t at = page.find(fence); at != page.npos; at = page.find(fence, at), ++count) {
    const size_t begin = page.find('\n', at), end = page.find(fence, begin);  // a fence may name its language
    const std::string_view example = std::string_view(page).substr(begin, end - begin);
    at = end + fence.size();
    if (example.find("\"polygons\"") != example.npos) {  // whoever adds a house changes those of the sample
      EXPECT_NO_THROW(host::NavMesh().Load(example));
      continue;
    }
    // Line by line: others may come between them.
    for (const std::string_view line : Split(example, "\n")) {
      const bool isThere = sample.find(WithoutSpace(std::string(line))) != sample.npos;
      EXPECT_TRUE(isThere) << "docs/making-things.md shows what the sample doesn't have: " << line;
    }
  }
  EXPECT_GT(count, 0);
}

TEST(MakingThingsTest, ThePagesSmallestFilesArePacked) {
  const TempFolder folder;
  const std::string page = Read(project + "/docs/making-things.md");
  int count = 0;
  for (const std::string_view row : Split(page, "\n")) {
    const std::vector<std::string_view> cells = Split(row, "|");  // nothing, ending, meaning, content
    if (cells.size() < 4 || !Trim(cells[1]).starts_with("`.") || !Trim(cells[3]).starts_with("`{")) continue;
    host::WriteFile(folder / "things/new" + std::string(Trim(cells[1], " `")), AsBytes(Trim(cells[3], " `")));
    ++count;
  }
  EXPECT_GT(count, 0);
  EXPECT_EQ(Mistakes(folder.Path()), "");
}

using SampleScreensTest = HostTest;

/// Everybody copies them, and devices have screens of all sizes.
TEST_F(SampleScreensTest, TheirButtonsLieWithinEveryScreen) {
  DescribeAll();
  int count = 0;
  for (const auto& [width, height] : {std::pair(800, 480), {1024, 768}, {1280, 720}, {2400, 1080}}) {
    host::Screen().Resolution(width, height, true);
    for (const std::string& file : host::ListFiles(project + "/sample/bundles/ui", "UI-*.prefab")) {
      const Ref<host::Node> screen = host::Build(Read(file));
      for (const Ref<host::Button>& button : screen->GetAllBelow<host::Button>()) {
        const host::Node& node = button->Self();
        const Rect area = host::UIRect::Of(button->Self()).Area();
        const Vec3 low = node.PointToWorld({area.x, area.y, 0}),
                   high = node.PointToWorld({area.x + area.width, area.y + area.height, 0});
        EXPECT_TRUE(low.x >= 0 && low.y >= 0 && high.x <= width && high.y <= height)
            << node.Name() << " in " << file << " on " << width << " x " << height;
        ++count;
      }
      host::DestroyNow(screen);
    }
  }
  EXPECT_GT(count, 0);
}

/// A small world with one of everything; the sample may change.
using Files = std::map<std::string, std::string>;
const Files world = {
    {"land/land.level", R"({"nodes": [
      {"name": "terrain", "children": [
        {"name": "ground", "layer": 24, "components": [{"$type": "BoxCollider", "Size": [40, 1, 60]}]}]},
      {"name": "sun", "components": [{"$type": "Light", "Kind": "Directional"}]},
      {"name": "house", "position": [20, 2, 35],
       "components": [{"$type": "MeshRenderer", "Materials": [{"$asset": "stone.mat"}]},
                      {"$type": "EnvironmentArea", "radius": 15, "radiusCore": 8}]}]})"},
    {"land/stone.mat", R"({"Shader": "Unlit/Color"})"},
    {"land/navmesh_land.bytes", R"({"vertices": [0,0,0, 9,0,0, 9,0,9], "polygons": [{"corners": [0, 1, 2]}]})"},
    {"folk/guard.prefab", R"({"name": "guard", "children": [{"name": "hand"}],
      "components": [{"$type": "Animation", "Clips": [{"$asset": "guard_wave.anim"}]}]})"},
    {"folk/guard_wave.anim", "{}"},
    {"folk/horn.ogg", R"({"Length": 1})"},
    {"folk/guard_wave.txt", R"({"LiftTime": 1, "ListComponent": [
      {"$type": "Engine.Implement.ActAnimation", "Animation1": "wave"},
      {"$type": "Engine.Implement.ActSound", "TriggerTime": 0.2, "SoundName": "horn.ogg"},
      {"$type": "Engine.Implement.ActActorEffect", "EffectName": "guard.prefab", "BindPoint": "hand"}]})"},
    {"screens/UI-Sign.prefab", R"({"name": "UI-Sign", "children": [
      {"name": "Scroll", "components": [{"$type": "ScrollView", "content": {"$node": "Scroll/List"}}],
       "children": [{"name": "List", "components": [{"$type": "UIRect"}, {"$type": "SizeFitter", "vertical": 2}]}]}]})"},
    {"screens/Hotfix.bytes", "script-assembly 1\nGame.UI.BoardLogic"},
    {"tables/ConfData.bytes/ConfScene.json", R"([{"sn": 1, "asset": "land", "music": "horn.ogg"}, {"sn": 2}])"},
};

void Write(const Files& files, const TempFolder& folder) {
  for (const auto& [name, text] : files) host::WriteFile(folder / name, AsBytes(text));
}

TEST(MakingThingsTest, EveryMistakeIsNamedWithItsPlace) {
  EXPECT_EQ(Mistakes(project + "/sample/bundles"), "");
  const struct {
    const char *file, *from, *to, *said;
  } cases[] = {
      {"land/land.level", "", "", ""},
      {"land/land.level", R"("layer": 24,)", R"("layer": 24)", "land.level: A JSON text is damaged"},
      {"land/land.level", "[20, 2, 35]", R"("20,2,35")", "land.level, house: Node.position: A stored string"},
      {"land/land.level", "[20, 2, 35]", "[20, 35]", "a list of 3 numbers belongs"},
      {"land/land.level", "[40, 1, 60]", R"("40 1 60")", "terrain/ground: BoxCollider.Size: A stored string"},
      {"land/land.level", "radiusCore", "radiuscore", "EnvironmentArea has no member radiuscore. It has radius,"},
      {"land/land.level", R"("children")", R"("childs")", "terrain: Node has no member childs"},
      {"land/land.level", "EnvironmentArea", "EnviromentArea",
       "house: There is no component EnviromentArea; is EnvironmentArea meant?"},
      {"land/land.level", "Directional", "Sunny", "one of Spot, Directional, Point belongs"},
      {"land/land.level", "stone.mat", "ston.mat", "house: There is no asset ston.mat; is stone.mat meant?"},
      {"land/land.level", "stone.mat", "wood.mat", "house: There is no asset wood.mat"},
      {"land/land.level", R"({"nodes")", R"({"node")", "land.level: Level has no member node"},
      {"land/stone.mat", "Unlit/Color", "Unlit/Colour", "There is no shader Unlit/Colour"},
      {"land/navmesh_land.bytes", "1, 2]", "1, 3]", "there is no vertex 3"},
      {"folk/horn.ogg", R"({"Length": 1})", "OggS", "horn.ogg: Sounds are described, not stored"},
      {"folk/guard_wave.txt", "ListComponent", "ListComponents", "EntityAct has no member ListComponents"},
      {"folk/guard_wave.txt", "TriggerTime", "Triggertime", "ActSound has no member Triggertime"},
      {"folk/guard_wave.txt", "guard.prefab", "gard.prefab", "There is no asset gard.prefab"},
      {"folk/guard_wave.txt", R"("hand")", R"("hnad")", "No model has a part hnad; is hand meant?"},
      {"folk/guard_wave.txt", R"("wave")", R"("wav")", "No model's Clips have an animation wav; is wave meant?"},
      {"folk/guard.prefab", R"({"$asset": "guard_wave.anim"})", "", "No model's Clips have an animation wave"},
      {"folk/guard_wave.txt", "ActSound", "ActSond", "ActSond"},
      {"screens/UI-Sign.prefab", R"("vertical": 2)", R"("vertical": "Preferred")", "stands where a number belongs"},
      {"screens/UI-Sign.prefab", "Scroll/List", "List", "UI-Sign/Scroll: There is no node \"List\""},
      {"screens/Hotfix.bytes", "BoardLogic", "BordLogic", "Hotfix.bytes: The script assembly needs a newer client"},
      {"screens/sign.png", "", "GIF", "sign.png: No PNG or JPEG picture"},
      {"screens/icons/new.png", "", "", "screens/icons: a bundle has no folders, except for tables"},
      {"tables/ConfData.bytes/ConfScene.json", "\"land\"", "\"lnd\"",
       "row 1: No level with an object \"terrain\" is called lnd; is land meant?"},
      {"land/land.level", "\"terrain\"", "\"ground\"", "row 1: No level with an object \"terrain\" is called land"},
      {"tables/ConfData.bytes/ConfScene.json", "horn.ogg", "hrn.ogg", "row 1: There is no asset hrn.ogg; is horn.ogg"},
      {"tables/ConfData.bytes/ConfScene.json", "music", "musik", "row 1: no column musik"},
      {"tables/ConfData.bytes/ConfScene.json", R"("sn": 2)", R"("sn": 1)", "row 2: the key 1 stands there already"},
      {"tables/ConfData.bytes/ConfScene.json", "},", "}", "ConfScene.json: A JSON text is damaged"},
      {"folk/bundle.json", "", "{", "folk/bundle.json"},
      {"folk/bundle.json", "", R"({"levels": 1})", "folk/bundle.json: unknown key levels"},
      {"folk/bundle.json", "", R"({"dependencies": ["land"]})", "needs land, which is missing; is land.bundle meant?"},
      {"folk/stone.mat", "", "{}", "stone.mat is in folk.bundle and in land.bundle. Names are unique"},
      {"folk/.DS_Store", "", "", ""},
      {"folk/guard.prefab~", "", "{", ""},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(std::string(c.file) + ": " + c.to);
    const TempFolder folder;
    Files files = world;
    std::string& text = files[c.file];
    const size_t place = text.find(c.from);
    ASSERT_NE(place, text.npos);
    text.replace(place, std::string_view(c.from).size(), c.to);
    Write(files, folder);
    const std::string said = Mistakes(folder.Path());
    EXPECT_THAT(said, HasSubstr(c.said));
    EXPECT_EQ(said.empty(), !*c.said) << said;
  }

  const TempFolder folder;
  Write({{"a/a.prefab", R"({"name": "a", "Layer": 1, "children": [{"name": "b", "tagg": ""}]})"}, {"a/b.mat", "{"}},
        folder);
  EXPECT_THAT(Mistakes(folder.Path()), testing::AllOf(HasSubstr("a: Node has no member Layer"),
                                                      HasSubstr("a/b: Node has no member tagg"), HasSubstr("b.mat")))
      << "all at once";
}

TEST(MakingThingsTest, AHouseStandsInEveryLevelThatItIsCopiedTo) {
  const TempFolder folder, out;
  Files files = world;
  files["hill/hill.level"] = files["land/land.level"];
  files["hill/bundle.json"] = R"({"dependencies": ["folk.bundle"]})";
  Write(files, folder);
  ResourceSite site;
  site.Read(folder.Path());
  site.Publish(out.Path());
  std::vector<BundleInfo> bundles;
  BundleMap().Read(Read(out / SysConf::BUNDLEMAP_FILE_SERVER), false, &bundles);
  std::map<std::string, std::vector<std::string>> needs;
  for (const BundleInfo& bundle : bundles)
    needs[bundle.Name].assign(bundle.Dependencies.begin(), bundle.Dependencies.end());
  EXPECT_THAT(needs["hill.bundle"], testing::ElementsAre("folk.bundle", "land.bundle"));
  EXPECT_THAT(needs["land.bundle"], testing::IsEmpty());
}

TEST(MakingThingsTest, OtherContentNeedsAnotherVersion) {
  const TempFolder out;
  const auto publish = [&out](const char* text, const char* version) {
    ResourceSite site;
    site.Bundle("a.bundle").Text("a.txt", text);
    site.Publish(out.Path(), version);
  };
  publish("old", "1");
  EXPECT_NO_THROW(publish("old", "1"));
  EXPECT_THROW(publish("new", "1"), std::runtime_error);
  EXPECT_EQ(host::ListFiles(out.Path(), "*.bundle").size(), 1u) << "nothing was written";
  EXPECT_NO_THROW(publish("new", "2"));
}

}  // namespace
}  // namespace velmora
