/*
 * Exercises the small helpers of SysUtil: digests, unit conversions, text clean-up, interpolation
 * and ray tests. Those that need no running host are plain tests; logging, debug lines and nodes
 * use the host fixture. Helpers given input they cannot use return zero or false.
 */
#include "core/sys_util.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <sstream>

#include "host/tree/node.h"
#include "support/host_test.h"

namespace velmora {
namespace {

using testing::ElementsAre;
using testing::MatchesRegex;

TEST(SysUtilTest, DigestsAndIdentifiers) {
  EXPECT_EQ(SysUtil::GetMD5Str(""), "d41d8cd98f00b204e9800998ecf8427e");
  EXPECT_EQ(SysUtil::GetMD5Str("万"), SysUtil::GetMD5Str("?")) << "only ASCII counts";
  std::istringstream stream("skipped|" + std::string(40'000, 'x'));
  // The digest covers the stream from its current position on, so the eight skipped characters do
  // not count.
  stream.ignore(8);
  EXPECT_EQ(SysUtil::GetMD5Str(stream), SysUtil::GetMD5Str(std::string(40'000, 'x')));
  // 32 hex digits without dashes; the 4 in thirteenth place marks a random identifier.
  EXPECT_THAT(SysUtil::CreateGUID(), MatchesRegex("[0-9a-f]{12}4[0-9a-f]{19}"));
  EXPECT_NE(SysUtil::CreateGUID(), SysUtil::CreateGUID());
}

TEST(SysUtilTest, Units) {
  EXPECT_EQ(SysUtil::MilliSecToFps(33), 30);
  // Cut to 32 bits this would be a division by zero; in full width the quotient rounds down to 0.
  EXPECT_EQ(SysUtil::MilliSecToFps(int64_t{1} << 32), 0);
  EXPECT_EQ(SysUtil::FpsToMilliSec(0), 0);
  EXPECT_EQ(SysUtil::SecToMilliSec(1.9999f), 1999);
  EXPECT_EQ(SysUtil::GetAddr("10.0.0.1", 80), "10.0.0.1:80");
}

TEST(SysUtilTest, Texts) {
  EXPECT_EQ(SysUtil::GetPureStr(" Big-Red Box "), "big_red_box");
  EXPECT_TRUE(SysUtil::StrPureEqual("a b", "A-B"));
  EXPECT_TRUE(SysUtil::DetectEnterKeyInStr("a\n"));
  EXPECT_FALSE(SysUtil::DetectEnterKeyInStr(""));
  // Line breaks are removed at the end alone; the leading one stays.
  EXPECT_EQ(SysUtil::RmEnterKeyInStr("\na\r\n\n"), "\na");
}

TEST(SysUtilTest, MultiLerpIsEvenlySpread) {
  constexpr float values[] = {0, 10, 20};
  // Three values sit at ratios 0, 0.5 and 1, so 0.75 lies halfway between 10 and 20. Ratios
  // outside 0 to 1 take the nearest end.
  const std::pair<float, float> cases[] = {{-1, 0}, {0, 0}, {0.25f, 5}, {0.5f, 10}, {0.75f, 15}, {1, 20}, {1.5f, 20}};
  for (const auto& [ratio, value] : cases) EXPECT_EQ(SysUtil::MultiLerp(values, ratio), value) << ratio;
  EXPECT_EQ(SysUtil::MultiLerp(std::span(values).first(1), 0.5f), 0);
  EXPECT_EQ(SysUtil::MultiLerp({}, 0.5f), 0);
}

TEST(SysUtilTest, RaysMeetPlanes) {
  const Plane ground{{0, 1, 0}, -2};  // y = 2
  Vec3 pos;
  EXPECT_TRUE(SysUtil::RaycastPlane({0, 5, 0}, {0, -9, 0}, ground, pos));
  EXPECT_EQ(pos, Vec3(0, 2, 0));
  // The plane lies behind this ray, and the miss resets `pos`.
  EXPECT_FALSE(SysUtil::RaycastPlane({0, 5, 0}, {0, 9, 0}, ground, pos));
  EXPECT_EQ(pos, Vec3());
  // The points differ by 2 along x and 7 in height; the height is dropped and the rest has length
  // 1.
  EXPECT_EQ(SysUtil::MakeOrientation({3, 7, 0}, {1, 0, 0}), Vec3(1, 0, 0));
}

class SysUtilInAppTest : public HostTest {};

TEST_F(SysUtilInAppTest, BrokenExpectationsAreLogged) {
  SysUtil::Assert(true, "fine");
  SysUtil::Assert(false, "broken");
  // Turning debugging off silences failed expectations, so one message is left.
  SysUtil::isDebug = false;
  SysUtil::Assert(false, "unseen");
  EXPECT_THAT(TakeLog(host::LogKind::Info), ElementsAre("assert failed:\nbroken"));
}

TEST_F(SysUtilInAppTest, BoxesAreDrawnByTheirEdges) {
  std::vector<std::pair<Vec3, Vec3>> lines;
  SysUtil::DebugLine = [&](Vec3 from, Vec3 to, Rgba) { lines.emplace_back(from, to); };
  SysUtil::DrawDebugDimension({2, 4, 6}, 1, {10, 0, 0}, {});
  EXPECT_EQ(lines.size(), 12u);
  // The box stands on its position: x runs from 9 to 11, z from -3 to 3 and y from 0 to 4, which
  // makes this one of the upright edges.
  EXPECT_THAT(lines, testing::Contains(std::pair(Vec3(9, 0, -3), Vec3(9, 4, -3))));
}

TEST_F(SysUtilInAppTest, AnEmptyObjectOutlivesItsLevel) {
  const Ref<host::Node> node = SysUtil::CreateEmptyGameObj("kept");
  EXPECT_EQ(host::FindNode("kept"), node);
  EXPECT_EQ(node->Name(), "kept");
}

}  // namespace
}  // namespace velmora
