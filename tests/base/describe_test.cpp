#include "base/describe.h"
#include "base/json.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <glm/glm.hpp>
#include <nlohmann/json.hpp>

namespace velmora {

enum class Season { Spring = 1, Winter = 4 };
constexpr std::pair<std::string_view, int64_t> seasonNames[] = {{"Spring", 1}, {"Winter", 4}};
template <>
inline constexpr std::span<const std::pair<std::string_view, int64_t>> namesOf<Season>{seasonNames};

namespace {

using testing::ElementsAre;

struct Widget {  // what a binding note could look like
  std::string path;
};
struct Seed {
  int count = 0;
  std::string kind;
};
struct Tool : Tracked {
  int weight = 1;
};
struct Named {
  virtual ~Named() = default;
  std::string title;
};
class Plant : public Tracked {
 public:
  float height = 0;
  virtual int Grow(int by) { return by; }
};
class Tree : public Named, public Plant {  // Plant doesn't stand first: its members are shifted
 public:
  const std::string& Place() const { return place_; }
  void Place(std::string place) { place_ = "at " + place; }
  int Grow(int by) override { return 10 * by; }
  std::string Join(const std::string& a, int64_t b) const { return a + std::to_string(b); }
  static int Twice(int n) { return 2 * n; }

  Season season = Season::Spring;
  uint8_t small = 0;
  glm::vec3 where;
  std::vector<Seed> seeds;
  Ref<Tree> neighbour;
  std::shared_ptr<Tool> tool;
  std::vector<std::shared_ptr<Tool>> tools;

 private:
  std::string place_;
};

void DescribeAll() {
  Describe<Seed>("Garden.Seed").Field("count", &Seed::count).Field("kind", &Seed::kind);
  Describe<Tool>("Garden.Tool").Field("weight", &Tool::weight);
  Describe<Plant>("Garden.Plant").Field("height", &Plant::height).Method("Grow", &Plant::Grow);
  Describe<Tree>("Garden.Tree")
      .Base<Plant>()
      .Field("title", &Tree::title)
      .Property<std::string>("Place", &Tree::Place, &Tree::Place)
      .Field("season", &Tree::season)
      .Field("small", &Tree::small)
      .Field("where", &Tree::where)
      .Field("seeds", &Tree::seeds)
      .Field("neighbour", &Tree::neighbour)
      .Field("tool", &Tree::tool, Widget{"Top/Tool"}, 5)
      .Field("tools", &Tree::tools)
      .Method("Join", &Tree::Join)
      .Static("Twice", &Tree::Twice)
      .Note(Widget{"Tree"});
}

class DescribeTest : public testing::Test {
 protected:
  void Fill(std::string_view text) { type.Fill(type.self(tree), Json::parse(text), reader); }

  Reader reader;
  Tree tree;
  const Type& type = *(DescribeAll(), Types::Of(tree));
};

TEST_F(DescribeTest, FillsMembersOfEveryKindInTextOrder) {
  Fill(R"({"height": 2.5, "Place": "the gate", "season": "Winter", "small": 200.0, "where": [1, 2, 3.5],
           "seeds": [{"count": 2, "kind": "oak"}, {}], "tools": [{"$type": "Garden.Tool", "weight": 7}],
           "title": null, "unknown": {"x": []}})");
  EXPECT_EQ(tree.height, 2.5f);
  EXPECT_EQ(tree.Place(), "at the gate");
  EXPECT_EQ(tree.season, Season::Winter);
  EXPECT_EQ(tree.small, 200);
  EXPECT_EQ(tree.where, glm::vec3(1, 2, 3.5f));
  ASSERT_EQ(tree.seeds.size(), 2u);
  EXPECT_EQ(tree.seeds[0].kind, "oak");
  ASSERT_EQ(tree.tools.size(), 1u);
  EXPECT_EQ(tree.tools[0]->weight, 7);
}

TEST_F(DescribeTest, ABadValueStopsTheFillingThere) {
  for (const char* bad :
       {R"("small": 256)", R"("small": -1)", R"("small": 1.5)", R"("small": 18446744073709551615)",
        R"("season": "Autumn")", R"("where": [1, 2])", R"("title": 5)", R"("seeds": {})", R"("tools": [{"weight": 7}])",
        R"("tools": [{"$type": "Garden.Plum"}])", R"("tool": {"$type": "Garden.Plant"})"}) {
    EXPECT_THROW(Fill(R"({"height": 3, )" + std::string(bad) + R"(, "Place": "late"})"), BadValue) << bad;
    EXPECT_TRUE(tree.height == 3 && tree.Place().empty()) << bad;
  }
}

TEST(JsonTest, TextsFromOutsideAreRefusedOrSafeToCopy) {
  const auto nested = [](size_t levels) { return std::string(levels, '[') + std::string(levels, ']'); };
  EXPECT_EQ(json::Parse(nested(256)).dump(), nested(256));
  EXPECT_EQ(json::Parse(R"(["\"[", "\\"])").size(), 2u);
  for (const std::string& text : {nested(257), nested(1'000'000), std::string("[1,"), std::string("\xFF")}) {
    EXPECT_THROW(json::Parse(text), BadValue);
    EXPECT_TRUE(json::ParseOrNull(text).is_null());
  }
}

TEST_F(DescribeTest, GetsSetsAndCallsByName) {
  void* self = type.self(tree);
  type.Find("Place")->Set(self, Value("home"));
  EXPECT_EQ(type.Find("Place")->Get(self), Value("at home"));
  type.Find("height")->Set(self, Value(4));
  EXPECT_EQ(tree.height, 4.f);
  EXPECT_THROW(type.Find("height")->Set(self, Value("4")), BadValue);

  const Value three[] = {Value(3)};
  EXPECT_EQ(type.FindMethod("Grow", 1)->call(self, three), Value(30)) << "virtual, and inherited behind another base";
  EXPECT_EQ(type.FindMethod("Twice", 1)->call(nullptr, three), Value(6));
  const Value mixed[] = {Value("a"), Value(5)};
  EXPECT_EQ(type.FindMethod("Join", 2)->call(self, mixed), Value("a5"));
  EXPECT_EQ(type.FindMethod("Grow", 2), nullptr);
}

TEST_F(DescribeTest, CopiesAndLeadsReferencesIntoTheCopy) {
  Tree copy, outside;
  tree.neighbour = &tree;
  tree.seeds = {{3, "elm"}};
  tree.tool = std::make_shared<Tool>();
  const Remap remap = [&](Tracked* old) { return old == &tree ? &copy : old; };
  type.Copy(type.self(copy), type.self(tree), remap);
  EXPECT_EQ(copy.neighbour, &copy);
  EXPECT_EQ(copy.seeds[0].kind, "elm");
  EXPECT_TRUE(copy.tool);
  EXPECT_NE(copy.tool, tree.tool) << "its own data";

  tree.neighbour = &outside;
  type.Copy(type.self(copy), type.self(tree), remap);
  EXPECT_EQ(copy.neighbour, &outside);
}

TEST_F(DescribeTest, NotesTypesAndOrder) {
  ASSERT_TRUE(type.Find("tool")->FirstNote<Widget>());
  EXPECT_EQ(type.Find("tool")->FirstNote<Widget>()->path, "Top/Tool");
  EXPECT_EQ(type.Find("tool")->FirstNote<int>(), nullptr);
  EXPECT_EQ(type.Notes<Widget>().size(), 1u);
  EXPECT_EQ(type.members.front().name, "height");
  EXPECT_TRUE(type.Is(*Types::Named("Garden.Plant")));
  EXPECT_EQ(type.ShortName(), "Tree");
  EXPECT_THAT(Types::All(), ElementsAre(Types::Named("Garden.Seed"), Types::Named("Garden.Tool"),
                                        Types::Named("Garden.Plant"), &type));
  EXPECT_THROW(Describe<Widget>("Garden.Tree"), std::logic_error);
}

}  // namespace
}  // namespace velmora
