#include "ui_content/graphics/notch_screen.h"

#include <gtest/gtest.h>

#include "app/types.h"
#include "config/sqlite_helper.h"
#include "core/hub.h"
#include "host/assets/build.h"
#include "host/assets/bundle.h"
#include "host/device/files.h"
#include "host/tree/node.h"
#include "platform/stand_ins/phone.h"
#include "platform/zorvik_sdk_agent.h"
#include "support/host_test.h"
#include "world/config_pack.h"

namespace velmora {
namespace {

using host::Turned;

class NotchTest : public HostTest {
 protected:
  NotchTest() {
    DescribeAll();
    Game::Functions::Setting::GetNotchScreenOffsetPT += [this] { return setting; };
    host::Node::Create(ZorvikSdkAgent::nodeName)->Add<ZorvikSdkAgent>();
    Step();
  }
  /// A screen with an element at each edge that carries `component`.
  void Open(const std::string& component) {
    const std::string json = R"({"name": "UI", "components": [{"$type": "Canvas"}], "children": [
        {"name": "Left", "components": [{"$type": "UIRect", "At": [-800, 5]}, {COMPONENT, "_left": true}]},
        {"name": "Right", "components": [{"$type": "UIRect", "At": [800, 5]}, {COMPONENT}]}]})";
    std::string filled;
    for (size_t at = 0, next; at <= json.size(); at = next + 9) {
      next = std::min(json.find("COMPONENT", at), json.size());
      filled += json.substr(at, next - at) + (next < json.size() ? component : "");
    }
    root = host::Build(filled);
  }
  void Turn(Turned turned) { host::Screen().orientation = host::Screen().device = turned; }
  /// After the next frame.
  std::pair<Vec2, Vec2> Places() {
    Step();
    return {host::UIRect::Of(*root->Find("Left")).At(), host::UIRect::Of(*root->Find("Right")).At()};
  }

  int setting = 40;
  Phone phone;
  Ref<host::Node> root;
};

TEST_F(NotchTest, ElementsMoveAsFarAsThePlayerWants) {
  Open(R"("$type": "NotchScreenOffset")");
  using Pair = std::pair<Vec2, Vec2>;
  EXPECT_EQ(Places(), Pair({-760, 5}, {800, 5}));
  Turn(Turned::LandscapeRight);
  EXPECT_EQ(Places(), Pair({-800, 5}, {760, 5}));
  setting = 60;
  EXPECT_EQ(Places(), Pair({-800, 5}, {760, 5})) << "it is asked again when somebody says so";
  NotchScreenOffset::Refresh();
  EXPECT_EQ(Places(), Pair({-800, 5}, {740, 5}));
  Turn(Turned::LandscapeLeft);
  EXPECT_EQ(Places(), Pair({-740, 5}, {800, 5}));
  NotchScreenOffset::testScreenOrientation = Turned::LandscapeRight;
  EXPECT_EQ(Places(), Pair({-800, 5}, {740, 5}));
  NotchScreenOffset::testScreenOrientation = Turned::Portrait;
  EXPECT_EQ(Places(), Pair({-740, 5}, {800, 5}));
}

TEST_F(NotchTest, BoxesShrinkOnItsSide) {
  root = host::Build(R"({"components": [{"$type": "Canvas"}], "children": [{"name": "Box", "components": [
      {"$type": "UIRect", "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0]},
      {"$type": "FullScreenUIOffset"}]}]})");
  const host::UIRect& box = host::UIRect::Of(*root->Find("Box"));
  // From the left edge of the screen to the right one.
  const auto span = [&] {
    Step();
    return Vec2(box.Self().Position().x + box.Area().x, box.Self().Position().x + box.Area().x + box.Area().width);
  };
  EXPECT_EQ(span(), Vec2(40, 1920));
  Turn(Turned::LandscapeRight);
  EXPECT_EQ(span(), Vec2(0, 1880));
  Turn(Turned::Portrait);
  EXPECT_EQ(span(), Vec2(0, 1880));
  Turn(Turned::LandscapeLeft);
  EXPECT_EQ(span(), Vec2(40, 1920));
}

TEST_F(NotchTest, ElementsMoveAsTheDeviceNeeds) {
  host::WriteFile(folder / "tables/ConfNotchScreen.json",
                  AsBytes(R"([{"sn": 3, "model": ["P20", "Pro", "Max"], "xoff": [80, 50], "yoff": [0, 2]}])"));
  SQLiteLoad::OnLoadFile("ConfData.bytes", host::TextAsset::Create("ConfData", PackConfig(folder / "tables")));
  const struct {
    const char* model;
    int row;
    Vec2 offset;
  } cases[] = {{"Maker P20 Pro", 3, {80, 0}}, {"Maker 9 Pro", 3, {50, 2}}, {"Maker Max", 3, {0, 0}},
               {"Maker 7", 3, {0, 0}},        {"Maker P20", 4, {0, 0}},    {"Maker P20", -1, {0, 0}}};
  for (const auto& [model, row, offset] : cases) {
    phone.model = model;
    EXPECT_EQ(NotchScreenFit::GetNotchOffset(row), offset) << model;
  }

  phone.model = "P20";
  phone.hasNotch = true;
  Open(R"("$type": "NotchScreenFit", "_tableID": 3)");
  using Pair = std::pair<Vec2, Vec2>;
  EXPECT_EQ(Places(), Pair({-720, 5}, {800, 5}));
  Turn(Turned::LandscapeRight);
  EXPECT_EQ(Places(), Pair({-800, 5}, {720, 5}));
  Turn(Turned::Portrait);
  EXPECT_EQ(Places(), Pair({-800, 5}, {720, 5}));
}

TEST_F(NotchTest, DevicesWithoutOneNeedNothing) {
  Open(R"("$type": "NotchScreenFit", "_tableID": 3)");
  EXPECT_EQ(Places(), std::pair(Vec2(-800, 5), Vec2(800, 5)));
}

}  // namespace
}  // namespace velmora
