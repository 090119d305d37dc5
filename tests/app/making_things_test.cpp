#include <gmock/gmock.h>

#include <algorithm>
#include <filesystem>

#include "base/text/split.h"
#include "host/device/files.h"
#include "support/temp_folder.h"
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
    const std::string example = page.substr(begin, end - begin);
    EXPECT_TRUE(sample.find(WithoutSpace(example)) != sample.npos) << example;
    at = end + fence.size();
  }
  EXPECT_GT(count, 8);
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
  EXPECT_EQ(count, 6);
  EXPECT_EQ(Mistakes(folder.Path()), "");
}

TEST(MakingThingsTest, EveryMistakeIsNamedWithItsPlace) {
  const struct {
    const char *file, *from, *to, *said;
  } cases[] = {
      {"village/village.level", R"("layer": 24,)", R"("layer": 24)", "village.level: A JSON text is damaged"},
      {"village/village.level", "[20, 2, 35]", R"("20,2,35")", "village.level, house: Node.position: A stored string"},
      {"village/village.level", "[20, 2, 35]", "[20, 35]", "a list of 3 numbers belongs"},
      {"village/village.level", "[40, 1, 60]", R"("40 1 60")", "terrain/ground: BoxCollider.Size: A stored string"},
      {"village/village.level", "radiusCore", "radiuscore", "EnvironmentArea has no member radiuscore. It has radius,"},
      {"village/village.level", R"("children")", R"("childs")", "terrain: Node has no member childs"},
      {"village/village.level", "EnvironmentArea", "EnviromentArea", "house: There is no component EnviromentArea"},
      {"village/village.level", "Directional", "Sunny", "one of Spot, Directional, Point belongs"},
      {"village/village.level", "pond.mat", "ponds.mat", "pond: There is no asset ponds.mat"},
      {"village/village.level", R"({"nodes")", R"({"node")", "village.level: Level has no member node"},
      {"village/pond.mat", "Unlit/Color", "Unlit/Colour", "There is no shader Unlit/Colour"},
      {"village/navmesh_village.bytes", "11, 10]", "12, 10]", "there is no vertex 12"},
      {"ui/UI-Board.prefab", R"("vertical": 2)", R"("vertical": "Preferred")", "stands where a number belongs"},
      {"ui/UI-Board.prefab", "Scroll/List", "List", "UI-Board/Scroll: There is no node \"List\""},
      {"ui/smile.png", "PNG", "GIF", "smile.png: No PNG or JPEG picture"},
      {"hero/greet.ogg", R"({"Length": 0.6})", "OggS", "greet.ogg: Sounds are described, not stored"},
      {"hero/hero_greet.txt", "TriggerTime", "Triggertime", "ActSound has no member Triggertime"},
      {"hero/hero_greet.txt", "sparks.prefab", "spark.prefab", "There is no asset spark.prefab"},
      {"hero/hero_greet.txt", R"("body")", R"("boddy")", "No model has a part boddy"},
      {"hero/hero_greet.txt", "ActSound", "ActSond", "ActSond"},
      {"game_conf/ConfData.bytes/ConfParam.json", "LoopSleepMS", "highILMsgIDs", "row 4: the key \"highILMsgIDs\""},
      {"game_conf/ConfData.bytes/ConfParam.json", "},", "}", "ConfParam.json: A JSON text is damaged"},
      {"hero/bundle.json", "", "{", "hero/bundle.json"},
      {"hero/bundle.json", "", R"({"levels": 1})", "hero/bundle.json: unknown key levels"},
      {"hero/pond.mat", "", "{}", "pond.mat is in hero.bundle and in village.bundle. Names are unique"},
      {"hero/icons/new.png", "", "", "hero/icons: a bundle has no folders, except for tables"},
      {"hero/.DS_Store", "", "", ""},
      {"hero/hero.prefab~", "", "{", ""},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(std::string(c.file) + ": " + c.to);
    const TempFolder folder;
    std::filesystem::copy(project + "/sample/bundles", folder.Path(), std::filesystem::copy_options::recursive);
    std::string text = host::ReadTextFile(folder / c.file).value_or("");
    const size_t place = text.find(c.from);
    ASSERT_NE(place, text.npos);
    host::WriteFile(folder / c.file, AsBytes(text.replace(place, std::string_view(c.from).size(), c.to)));
    const std::string said = Mistakes(folder.Path());
    EXPECT_THAT(said, HasSubstr(c.said));
    EXPECT_EQ(said.empty(), !*c.said) << said;
  }

  const TempFolder folder;
  host::WriteFile(folder / "a/a.prefab",
                  AsBytes(R"({"name": "a", "Layer": 1, "children": [{"name": "b", "tagg": ""}]})"));
  host::WriteFile(folder / "a/b.mat", AsBytes("{"));
  EXPECT_THAT(Mistakes(folder.Path()), testing::AllOf(HasSubstr("a: Node has no member Layer"),
                                                      HasSubstr("a/b: Node has no member tagg"), HasSubstr("b.mat")))
      << "all at once";
}

}  // namespace
}  // namespace velmora
