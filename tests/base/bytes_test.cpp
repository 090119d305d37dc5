#include "base/bytes.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/ordered.h"

namespace velmora {
namespace {

using testing::ElementsAre;

TEST(BytesTest, ReadsBackWhatWasWritten) {
  const std::string large(300, 'x');
  const Bytes data = ByteWriter().Number<int32_t>(-2).Text("万").Text(large).Number(1.5f).Number<uint8_t>(7).Take();
  EXPECT_THAT(std::span(data).first(8), ElementsAre(0xFE, 0xFF, 0xFF, 0xFF, 3, 0xE4, 0xB8, 0x87));
  ByteReader reader(data);
  EXPECT_EQ(reader.Number<int32_t>(), -2);
  EXPECT_EQ(reader.Text(), "万");
  EXPECT_EQ(reader.Text(), large);
  EXPECT_EQ(reader.Number<float>(), 1.5f);
  EXPECT_THROW(reader.Number<int16_t>(), EndOfData);
  EXPECT_EQ(reader.Left(), 1u);
}

TEST(BytesTest, ATextLongerThanTheDataIsRefused) {
  for (const Bytes& bad : {Bytes{5, 'a'}, Bytes{0xFF, 0xFF, 0xFF, 0xFF, 0x0F}, Bytes(12, 0xFF), Bytes{0x80}}) {
    EXPECT_THROW(ByteReader(bad).Text(), EndOfData);
  }
}

TEST(BytesTest, Digests) {
  EXPECT_EQ(Md5({}), "d41d8cd98f00b204e9800998ecf8427e");
  EXPECT_EQ(Md5(AsBytes("abc")), "900150983cd24fb0d6963f7d28e17f72");
  const std::pair<const char*, const char*> cases[] = {{"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}};
  for (const auto& [plain, text] : cases) {
    EXPECT_EQ(Base64(AsBytes(plain)), text);
    EXPECT_EQ(AsText(FromBase64(text).value()), plain);
  }
  for (const char* bad : {"Zg", "Zg=", "Z===", "Zm9 ", "Zm9v\n", "=Zg="}) EXPECT_FALSE(FromBase64(bad)) << bad;
}

TEST(OrderedMapTest, KeepsInsertionOrderAndIterators) {
  OrderedMap<std::string, int> map{{"b", 1}, {"a", 2}, {"c", 3}};
  EXPECT_FALSE(map.Add("a", 9));
  map["d"] = 4;
  auto c = map.begin();
  std::advance(c, 2);
  EXPECT_TRUE(map.Remove(std::string_view("a")));
  EXPECT_EQ(c->second, 3);

  OrderedMap<std::string, int> copy = map;
  map.Clear();
  map["z"] = 0;
  EXPECT_THAT(copy, ElementsAre(testing::Pair("b", 1), testing::Pair("c", 3), testing::Pair("d", 4)));
  copy = std::move(map);
  EXPECT_EQ(*copy.Find("z"), 0);
  EXPECT_EQ(copy.Find("b"), nullptr);

  OrderedSet<int> set{3, 1, 3, 2};
  set.Remove(1);
  EXPECT_THAT(set, ElementsAre(3, 2));
}

}  // namespace
}  // namespace velmora
