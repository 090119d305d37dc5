#include "core/dirt_word.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace velmora {
namespace {

using testing::ElementsAreArray;
using Found = std::vector<std::pair<std::string, int>>;

TEST(DirtWordTest, FindsListedWords) {
  const struct {
    std::vector<std::string> list;
    const char *text, *result;
    Found found;
  } cases[] = {
      {{"bad"}, "a bad day", "a *** day", {{"bad", 2}}},
      {{"bad"}, "so bad", "so ***", {{"bad", 3}}},
      {{"ab"}, "ab", "**", {{"ab", 0}}},
      {{"ab"}, "ABabab", "AB****", {{"ab", 2}, {"ab", 4}}},
      {{"abc"}, "abx", "abx", {}},
      {{"abc"}, "ab", "ab", {}},
      {{"ab", "abc"}, "abc", "***", {{"abc", 0}}},
      {{"ab", "abc"}, "abx", "**x", {{"ab", 0}}},
      {{"ab", "abc"}, "xab", "x**", {{"ab", 1}}},
      {{"abc", "ab"}, "abx", "abx", {}},  // the shorter word was listed too late
      {{"abd", "bc"}, "abc", "abc", {}},  // a word inside an abandoned attempt
      {{"abd", "cx"}, "abcx", "ab**", {{"cx", 2}}},
      {{"坏😀"}, "好坏😀!", "好***!", {{"坏😀", 1}}},
      {{""}, "a", "a", {}},
      {{"a"}, "", "", {}},
  };
  for (const auto& c : cases) {
    DirtWordNode root;
    for (const std::string& word : c.list) DirtWordService::AddDirtWord(word, root);
    std::vector<DirtWordNode> match(1);
    EXPECT_EQ(DirtWordService::ReplaceDirtWord(c.text, root, match), c.result) << c.text;
    Found found;
    for (const DirtWordNode& word : match) found.emplace_back(word.Word(), word.Index);
    EXPECT_THAT(found, ElementsAreArray(c.found)) << c.text;
  }
}

TEST(DirtWordTest, PlayersTextsShareOneList) {
  EXPECT_FALSE(DirtWordService::HasDirtWord("bad"));
  DirtWordService::Initialize(std::vector<std::string>{"\rbad\r"});
  DirtWordService::Initialize(std::vector<std::string>{"worse"});
  EXPECT_TRUE(DirtWordService::HasDirtWord("bad"));
  EXPECT_EQ(DirtWordService::ReplaceDirtWord("bad, worse"), "***, *****");
  EXPECT_EQ(DirtWordServiceCompact::ReplaceDirtWord("bad"), "bad");
}

}  // namespace
}  // namespace velmora
