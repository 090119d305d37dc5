#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "base/describe.h"
#include "engine/levels/list_util.h"
#include "engine/root/engine_file_util.h"
#include "engine/root/json_util.h"
#include "support/temp_folder.h"

namespace velmora {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct Spot : Tracked {
  Vec3 place{7, 7, 7};
  Quat turn{0, 1, 0, 0};
  int count = 0;
};

TEST(JsonUtilTest, VectorsAreStoredAsTexts) {
  Describe<Spot>("Test.Spot")
      .Field("place", &Spot::place, JsonFieldAttribute(JsonFieldTypes::BindPoint))
      .Field("turn", &Spot::turn)
      .Field("count", &Spot::count);
  const Type& type = *Types::Named("Test.Spot");
  const auto fill = [&](Spot& spot, const char* text) {
    Reader reader;
    type.Fill(&spot, Json::parse(text), reader);
  };
  Spot spot;
  EXPECT_THROW(fill(spot, R"({"place": "1|2|3"})"), BadValue) << "nobody stores vectors so yet";
  JsonUtil::InitJson();
  fill(spot, R"({"place": "1|2|3", "turn": "0.5|0|0|0.8660254"})");
  EXPECT_EQ(spot.place, Vec3(1, 2, 3));
  EXPECT_EQ(spot.turn, Quat(0.5f, 0, 0, 0.8660254f));
  fill(spot, R"({"place": "1|2", "turn": "1|2|3"})");
  EXPECT_EQ(spot.place, Vec3());
  EXPECT_EQ(spot.turn, Quat(1, 0, 0, 0));
  EXPECT_THROW(fill(spot, R"({"place": "1|x|3"})"), BadValue);

  EXPECT_EQ(JsonFieldAttribute::GetFieldFlag(spot, "place"), JsonFieldTypes::BindPoint);
  EXPECT_EQ(JsonFieldAttribute::GetFieldFlag(spot, "count"), JsonFieldTypes::Null);
  EXPECT_EQ(JsonUtil::GetProperties(spot).size(), 3u);
  EXPECT_EQ(*JsonUtil::GetPropertyType(spot, "count"), typeid(int));
  EXPECT_EQ(JsonUtil::GetPropertyType(spot, "none"), nullptr);
}

TEST(JsonUtilTest, WritesWhatItReads) {
  EXPECT_EQ(Vector3Jason::Write({1, -0.5f, 1e-3f}), "1|-0.5|0.001");
  EXPECT_EQ(Vector3Jason::Read("1|2|3|4"), Vec3());
  EXPECT_EQ(QuaternionJason::Write(QuaternionJason::Read("0.5|0|0|0.8660254")), "0.5|0|0|0.8660254");
  EXPECT_TRUE(Vector3Extension::EqualsVector3({1, 5, 2}, {1, -3, 2}));
}

TEST(JsonUtilTest, ListsAndCells) {
  EXPECT_THAT(JsonUtil::StringToStringArray("a||b"), ElementsAre("a", "", "b"));
  EXPECT_THAT(JsonUtil::StringToStringArray(""), IsEmpty());
  EXPECT_EQ(JsonUtil::StringArrayToString(std::vector<std::string>{"", "a", "b"}), "|a|b");
  EXPECT_EQ(JsonUtil::ArrayToString<float>(std::vector<float>{1.5f, 2}), "1.5,2");
  EXPECT_THAT(JsonUtil::StringToArray<float>("1.005,2.125"), ElementsAre(1.f, 2.12f));
  EXPECT_THAT(JsonUtil::StringToArray<int>("1;2", ';'), ElementsAre(1, 2));

  const std::tuple<const char*, std::type_index, Value> cells[] = {
      {"FALSE", typeid(bool), Value(false)},
      {"no", typeid(bool), Value(true)},
      {"", typeid(int), Value()},
      {"", typeid(std::string), Value("")},
      {"7", typeid(int16_t), Value(7)},
      {"1.5", typeid(double), Value(1.5)},
      {"x", typeid(Spot), Value("x")},
      {"1,2", typeid(std::vector<int>), Value::Box(std::vector<int>{1, 2})},
  };
  for (const auto& [text, type, value] : cells) EXPECT_EQ(JsonUtil::ConvertData(text, type), value) << text;
}

TEST(JsonUtilTest, TextFiles) {
  const TempFolder folder;
  EXPECT_EQ(JsonUtil::ReadText(folder / "none.txt"), "");
  EXPECT_TRUE(JsonUtil::ReadJsonObject(folder / "none.txt").is_null());
  JsonUtil::SaveText("a longer text", folder / "a/b.txt");
  EngineFileUtil::SaveText("[万]", folder / "a/b.txt");
  EXPECT_EQ(JsonUtil::ReadText(folder / "a/b.txt"), "[万]");
  EXPECT_THROW(JsonUtil::ReadJsonObject(folder / "a/b.txt"), std::exception);
}

TEST(ListUtilTest, EqualsOfTheMiddleOneGoBeforeIt) {
  std::vector<char> same{'a', 'b', 'c'};
  ListUtil::Sort(same, [](char, char) { return 0; });
  EXPECT_THAT(same, ElementsAre('a', 'c', 'b'));
  std::vector<int> numbers{5, 3, 9, 1, 7, 3};
  ListUtil::Sort(numbers, [](int a, int b) { return a - b; });
  EXPECT_THAT(numbers, ElementsAre(1, 3, 3, 5, 7, 9));
  std::vector<int> never{1, 2, 3, 4};
  ListUtil::Sort(never, [](int, int) { return 1; });
  EXPECT_EQ(never.size(), 4u);

  std::list<int> linked{31, 12, 32, 11};
  Engine::Implement::ListUtil::Sort(linked, [](int a, int b) { return a / 10 - b / 10; });
  EXPECT_THAT(linked, ElementsAre(12, 11, 31, 32));
}

}  // namespace
}  // namespace velmora
