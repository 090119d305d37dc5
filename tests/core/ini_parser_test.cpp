#include "core/ini_parser.h"

#include <gtest/gtest.h>

#include <climits>

namespace velmora {
namespace {

TEST(INIParserTest, ReadsSections) {
  const INIParser parser(R"(lost = 1
[ a ]
x=1;note
x=2
; y=3
y ; = 4
p=v[1]
url = h=1&k=2
[a-b]
skipped=1
[Main.Set 1]
Size = 12
rate=0.5
[a]
z=5)",
                         false);
  const struct {
    const char *section, *key;
    std::optional<std::string> value;
  } cases[] = {
      {"a", "x", "1"},        {"a", "p", "v[1]"},   {"a", "url", "h=1&k=2"},      {"a", "z", "5"},
      {"a", "y", {}},         {"a", "skipped", {}}, {"Main.Set 1", "Size", "12"}, {"main.set 1", "Size", {}},
      {"a-b", "skipped", {}}, {"a", "lost", {}},
  };
  for (const auto& c : cases) EXPECT_EQ(parser.GetString(c.section, c.key), c.value) << c.section << " " << c.key;
  EXPECT_TRUE(parser.SectionExists("a"));
  EXPECT_FALSE(parser.SectionExists("a-b"));
}

TEST(INIParserTest, TypedValues) {
  INIParser parser("[MAIN]\r\nSize = 12\r\nName=Pad\r\n", true);
  int whole = 7;
  EXPECT_TRUE(parser.GetInt("main", "size", whole));
  EXPECT_EQ(whole, 12);
  EXPECT_FALSE(parser.GetInt("main", "name", whole));
  EXPECT_EQ(whole, 0);
  EXPECT_FALSE(parser.GetInt("main", "none", whole));
  EXPECT_EQ(whole, INT_MIN);
  EXPECT_EQ(parser.GetInt("main", "name"), INT_MIN);
  EXPECT_EQ(parser.GetSingle("main", "size"), 12);
  EXPECT_EQ(parser.GetSingle("main", "none"), -3.4028235e38f);
  EXPECT_EQ(parser.GetString("main", "name"), "pad");
  parser.Clear();
  EXPECT_FALSE(parser.KeyExists("main", "size"));
}

}  // namespace
}  // namespace velmora
