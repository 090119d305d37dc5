/*
 * Checks the text that describes bundles: one line of colon-separated fields for each bundle, then
 * one encoded line for what the bundles contain. Text goes in through Read and comes back through
 * ToString, so the same constants serve as input and as expected output. Reading can also fill the
 * shared ResourceMgr, and the tests count on finding that manager empty when they start.
 */
#include "engine/assets/bundle_map.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/assets/res_bundle_list.h"
#include "engine/assets/resource_mgr.h"

namespace velmora {
namespace {

using testing::ElementsAre;

const std::vector<BundleInfo> twoBundles = {
    {"common.bundle", 2048, {"LinkEffect.mat", "icon_01"}, true, {}, 0},
    {"ui.bundle", 1024, {"UI-Bag.prefab"}, false, {"common.bundle"}, 2},
};
const std::string infoLine =
    "&BundleInfo%:AgAAAA1jb21tb24uYnVuZGxlAAgAAAECAAAAAAAAAA5MaW5rRWZmZWN0Lm1hdAdpY29uXzAxAAAAAAl1aS5idW5kbGUABAAAAAEA"
    "AAACAAAADVVJLUJhZy5wcmVmYWIBAAAADWNvbW1vbi5idW5kbGU=\n";
const std::string itemLines = "common.bundle:common_1.bundle:2048:aa:0\nui.bundle:ui_2.bundle:1024:bb:2\n";

TEST(BundleMapTest, WritesAndReadsItsText) {
  BundleMap map;
  std::vector<BundleInfo> infos;
  // The sixth field, the carriage return and the blank line are dropped in reading, so ToString
  // gives back plain itemLines.
  map.Read("common.bundle:common_1.bundle:2048:aa:0:ignored\r\n\nui.bundle:ui_2.bundle:1024:bb:2\n" + infoLine, false,
           &infos);
  EXPECT_EQ(map.ToString(), itemLines);
  EXPECT_EQ(map.ToString(infos), itemLines + infoLine);
  EXPECT_EQ(map.ToString(twoBundles, false), infoLine);
  EXPECT_EQ(map.maxLevel, 2);
  EXPECT_EQ(ResourceMgr::Instance().GetBundleName("icon_01"), "") << "read without registration";

  // The skipped duplicate doesn't count for maxLevel either: its 9 would show in the check for 2
  // below.
  map.AppendRead("ui.bundle:late.bundle:1:x:9", false);
  EXPECT_EQ(map.BundleMapDict().Find("ui.bundle")->FinalName, "ui_2.bundle") << "the first line counts";
  map.Read("", false);
  EXPECT_EQ(map.maxLevel, 2) << "never falls";
  EXPECT_TRUE(map.BundleMapDict().Empty());
}

TEST(BundleMapTest, RegistersWhatItTells) {
  BundleRename names;
  names.Read(itemLines + infoLine);
  const ResourceMgr& manager = ResourceMgr::Instance();
  EXPECT_EQ(manager.GetBundleName("UI-Bag.prefab"), "ui.bundle");
  const Bundle& common = *manager.GetBundle("common.bundle");
  EXPECT_EQ(common.FirstAsset, "LinkEffect.mat");
  EXPECT_TRUE(common.CanForceRelease);
  EXPECT_THAT(manager.GetBundle("ui.bundle")->DependsOn(), ElementsAre("common.bundle"));
  EXPECT_EQ(*names.GetBundleNameFromOriginalName("ui.bundle"), "ui_2.bundle");
  EXPECT_EQ(names.GetBundleNameFromOriginalName("other"), nullptr);
}

TEST(BundleMapTest, ADamagedTextChangesNothing) {
  BundleMap map;
  map.Read(itemLines, false);
  const std::string claimsMany = "&BundleInfo%:////fw==";                        // 2147483647 entries in no bytes
  const std::string claimsAssets = "&BundleInfo%:AQAAAAFhAAAAAAD///9/AAAAAA==";  // as many assets
  // Among these are a missing field, a size that is no number, a level too large for 32 bits,
  // paths that lead out of the folder and content lines cut short. The level 2000000000 fits an
  // int and is refused all the same.
  for (const std::string& bad :
       {std::string("a:b:1:c"), std::string("a:b:x:c:1"), std::string("a:b:1:c:99999999999"),
        std::string("a:../b:1:c:1"), std::string("a:b:1:c:2000000000"), std::string("a:/etc/b:1:c:1"),
        std::string("&BundleInfo%:Ag"), infoLine.substr(0, 60), claimsMany, claimsAssets}) {
    // The bad part follows valid lines, so the whole text must be parsed before the map or the
    // manager is changed.
    EXPECT_THROW(map.Read("new.bundle:n:1:c:1\n" + infoLine + bad), BadBundleMap) << bad;
    EXPECT_EQ(map.ToString(), itemLines) << bad;
  }
  EXPECT_EQ(ResourceMgr::Instance().ResBundleList().GetCount(), 0);
}

TEST(ResIdxMapTest, TheFirstRegistrationOfAnAssetWins) {
  ResourceMgr& manager = ResourceMgr::Instance();
  manager.RegisterBundleIdx("a", "x", 1);
  // The name lookup of a stays at x, yet y lists a among its files. The 9 that comes later for y
  // neither replaces its size 2 nor adds to it.
  manager.RegisterBundleIdx("a", "y", 2);
  manager.RegisterBundleIdx("b", "y", 9);
  EXPECT_EQ(manager.GetBundleName("a"), "x");
  EXPECT_THAT(manager.GetBundle("y")->Files(), ElementsAre("a", "b"));
  EXPECT_EQ(manager.GetBundle("y")->Size(), 2);
  manager.UnRegisterIdxByBundleName("y");
  EXPECT_EQ(manager.GetBundleName("b"), "");
  EXPECT_EQ(manager.GetBundle("y"), nullptr);
}

}  // namespace
}  // namespace velmora
