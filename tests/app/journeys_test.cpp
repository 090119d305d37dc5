#include <atomic>
#include <nlohmann/json.hpp>
#include <random>

#include "app/common/game_config.h"
#include "app/startup_scene.h"
#include "config/sqlite_helper.h"
#include "core/hub.h"
#include "engine/assets/resource_mgr.h"
#include "engine/root/engine_delegate_core.h"
#include "host/device/device.h"
#include "host/device/files.h"
#include "host/scene/levels.h"
#include "protocol/msg/player.h"
#include "protocol/msg/stage.h"
#include "scene/area/trigger_area.h"
#include "scene/entity/entity.h"
#include "scene/level/game_scene.h"
#include "scene/level/scene_entity_container.h"
#include "scene/root.h"
#include "support/client_test.h"
#include "support/level_builder.h"
#include "ui/frames/frame_mgr.h"
#include "world/sample_world.h"

namespace velmora::Game {
namespace {

/// Where the server may send the player.
struct Place {
  int stage;  // also how many people are there
  std::string level;
  bool canBeHad = true;

  float X() const { return 10.f + static_cast<float>(stage); }
};
const std::vector<Place> places = {
    {1, "village"},         // the sample's own
    {2, "meadow"},          // the same
    {3, "castle"},          // with a linked scene, in which the way out lies
    {4, "plain_pack"},      // cut into cells
    {5, "beach"},           // of a later download
    {6, "lagoon", false},   // the same, but the server lacks it
    {7, "cave", false},     // its file has been lost since
    {8, "nowhere", false},  // nobody knows it
};

void AddPlaces(const std::string& bundles) {
  const auto write = [&](const std::string& file, const std::string& text) {
    host::WriteFile(bundles + "/" + file, AsBytes(text));
  };
  const std::string ways = *host::ReadTextFile(bundles + "/meadow/navmesh_meadow.bytes"),
                    table = bundles + "/game_conf/ConfData.bytes/ConfScene.json";
  const char* const out = R"({"name": "out", "position": [30, 0, 30],
      "components": [{"$type": "TriggerArea", "mSize": [2, 0], "Param": "out"}]})";
  const char* const ground = R"({"name": "TerrainX", "children": [{"name": "Chunk 0", "children": [{"name": "LOD_0"}]}],
      "components": [{"$type": "TerrainBehaviour", "mWidth": 64, "mHorizontalChunkNum": 1, "mVerticalChunkNum": 1}]})";
  const char* const tower = R"({"name": "to the tower", "components": [
      {"$type": "DynamicLinkedArea", "linkedName": "tower", "judgeSize": [99, 99, 99]}]})";
  Json rows = Json::array();
  for (const Json& row : Json::parse(*host::ReadTextFile(table))) {
    if (row["sn"] <= 2) rows.push_back(row);  // the sample may have got more places since
  }
  for (const auto& [stage, level, canBeHad] : places) {
    if (stage <= 2) continue;  // the sample's own
    LevelBuilder built(level);
    built.Ground({0, 0, 40, 40});
    if (level == "castle") {
      built.Add("", ground).Add("terrain", tower);
      write("tower/tower.level", Json{{"nodes", {{{"name", "tower"}, {"children", {Json::parse(out)}}}}}}.dump());
    } else {
      built.Add("", out);
    }
    if (level == "plain_pack") {
      built.Add("", ground);
      write("cells/plain_Chunk_0_LOD_0.prefab", R"({"name": "trees"})");
    }
    write(level + "/" + level + ".level", built.Pack());
    write(level + "/navmesh_" + level + ".bytes", ways);
    rows.push_back({{"sn", stage}, {"name", level}, {"asset", level}, {"scene_type", 0}});
  }
  for (const std::string level : {"village", "meadow"}) {
    const std::string file = level + "/" + level + ".level";
    Json text = Json::parse(*host::ReadTextFile(bundles + "/" + file)), nodes = Json::array({Json::parse(out)});
    for (const Json& node : text["nodes"]) {  // he stays where he is, and no other way leads out
      if (node.value("name", "") != "walk" && node.dump().find("TriggerArea") == std::string::npos)
        nodes.push_back(node);
    }
    text["nodes"] = nodes;
    write(file, text.dump());
  }
  write("beach/bundle.json", R"({"level": 3})");
  write("lagoon/bundle.json", R"({"level": 4})");
  host::WriteFile(table, AsBytes(rows.dump()));
}

class JourneysTest : public ClientTest {
 protected:
  JourneysTest() {
    EngineDelegateCore::MaxBundleDownError = -1;  // one failure is enough
    DeleteAll("lagoon*");
    world.game.On<msg::CSInitData>([this](const auto&) {
      isExpected = false;
      msg::SCInitData data;
      data.human = msg::DHuman();
      data.human->id = heroId;
      data.stage = msg::DInitDataStage();
      data.stage->sn = present.load()->stage;
      world.game.Send(data);
    });
    world.game.On<msg::CSStageEnter>([this](const auto&) {
      isExpected = false;
      const Place& place = *present;
      msg::SCStageEnterResult result;
      for (int i = 0; i < place.stage; ++i) {
        msg::DStageObject& seen = result.obj.emplace_back();
        seen.objId = heroId + i;
        seen.pos = msg::DVector2();
        seen.pos->x = place.X() + static_cast<float>(i);
        seen.pos->y = 10;
        seen.human = msg::DStageHuman();
        seen.human->hpCur = seen.human->hpMax = 100;
      }
      world.game.Send(result);
    });
    world.game.On<msg::CSStageSwitch>([this](const auto&) { SendTo(*behindTheWayOut); });
  }

  void DeleteAll(const char* files) {
    for (const std::string& file : host::ListFiles(folder.Path(), files, true)) host::DeleteFile(file);
  }
  void SendTo(const Place& place) {
    present = &place;
    isExpected = true;
    msg::SCStageSwitch order;
    order.stageId = order.stageSn = place.stage;
    world.game.Send(order);
  }
  bool Stands() const {
    const GameScene* scene = Root::SceneImp();
    return !isExpected && scene && IsInTheWorld() && host::Scenes().Active()->Name() == present.load()->level &&
           scene->EntityContainer().GetEntityCount() == present.load()->stage &&
           glm::distance(scene->Hero->Position(), Vec3(present.load()->X(), 0, 10)) < 1;
  }
  /// Short frames: those who lose patience do so by the game's time, and servers and files need real time.
  bool Until(const std::function<bool()>& done) { return StepUntil(done, 1 / 256.f); }
  bool WalkOutTo(const Place& place) {
    behindTheWayOut = &place;
    return Until([&] {
      const Ref<Entity> hero = Root::SceneImp()->Hero;
      const Ref<TriggerArea> out = host::FindOne<TriggerArea>();
      if (hero && out) hero->Position(out->Self().Position());
      return present == &place;
    });
  }

  static constexpr int64_t heroId = 10001;
  std::atomic<const Place*> present = &places[0], behindTheWayOut = nullptr;
  std::atomic<bool> isExpected = false;  // he has been sent on, and doesn't know it yet
  SampleWorld world{folder.Path(), {}, &AddPlaces};
};

TEST_F(JourneysTest, TheWayMayWaitForADownload) {
  BuildStartupScene();
  ASSERT_TRUE(Until([this] { return Stands(); }));
  for (const std::string& file : host::ListFiles(folder / "served", "beach*")) {
    world.web.Break(file.substr(file.rfind('/')), {.silent = true});
  }
  const Place &meadow = places[1], &beach = places[4];
  const auto isDownloading = [] { return UI::FrameMgr::Instance()->IsVisible("UI-Download.prefab"); };
  SendTo(beach);
  ASSERT_TRUE(Until(isDownloading));
  EXPECT_FALSE(Functions::Scene::IsWaitingEnterResult.SafeInvoke()) << "the login would lose patience";
  SendTo(meadow);
  ASSERT_TRUE(Until([this] { return Stands(); }));
  EXPECT_FALSE(isDownloading());

  SendTo(beach);
  ASSERT_TRUE(Until(isDownloading));
  world.game.Kick("The ferry has sunk");
  EXPECT_EQ(Notice(1 / 256.f), "The ferry has sunk");
  Step(30);
  EXPECT_EQ(OpenNotice(), "The ferry has sunk");
}

TEST_F(JourneysTest, HeIsAskedOnceBeforeADownload) {
  const auto isAsked = [this] {
    return Functions::Scene::GetCurStageSN.SafeInvoke() == present.load()->stage &&
           UI::FrameMgr::Instance()->IsVisible("UI-CDNUpdateResPanel.prefab");
  };
  constexpr Vec2 yes(960 - 200, 540 - 300), no(960 + 200, 540 - 300);
  BuildStartupScene();
  ASSERT_TRUE(Until([this] { return Stands(); }));
  GameConfig::NeedDownloadConfirm = true;
  const Place &meadow = places[1], &beach = places[4], &lagoon = places[5];
  SendTo(beach);
  ASSERT_TRUE(Until(isAsked));
  SendTo(meadow);
  ASSERT_TRUE(Until([this] { return Stands(); }));
  EXPECT_FALSE(isAsked());

  SendTo(beach);
  ASSERT_TRUE(Until(isAsked));
  bool isBack = false;
  Events::Common::OnInitData += [&isBack] { isBack = true; };
  world.game.HangUp();
  ASSERT_TRUE(Until([&isBack] { return isBack; }));
  Step(40, 1);
  EXPECT_TRUE(isAsked()) << "as long as he likes";
  world.game.Kick("The ferry is late");
  EXPECT_EQ(Notice(1 / 256.f), "The ferry is late");
  LogInAgain();
  ASSERT_TRUE(Until([&] { return !isAsked(); }));
  ASSERT_TRUE(Until(isAsked)) << "a new login, to the same place";

  for (const Place* place : {&lagoon, &beach}) {
    SendTo(*place);
    ASSERT_TRUE(Until(isAsked));
  }
  Tap(yes);
  ASSERT_TRUE(Until([this] { return Stands(); })) << "the last question counts";
  EXPECT_FALSE(isAsked());
  for (const Place* place : {&meadow, &beach}) {
    SendTo(*place);
    ASSERT_TRUE(Until([this] { return Stands(); })) << "without a further question";
  }

  int agreed = 0;
  for (const int question : {1, 2}) {  // the first one may still fade out
    EngineDelegateCore::ShowCDNConfirm(
        1, 1, [&](const Value& data) { agreed = data.To<int>(); }, question);
    Step();
  }
  Tap(yes);
  EXPECT_EQ(agreed, 2);

  SendTo(lagoon);
  ASSERT_TRUE(Until(isAsked));
  Tap(no);
  EXPECT_FALSE(SQLiteHelper::Instance().Loaded()) << "the game has ended";
}

class JourneysWithSeedTest : public JourneysTest, public testing::WithParamInterface<int> {};

TEST_P(JourneysWithSeedTest, WhoeverSetsOutArrives) {
  std::mt19937 dice(static_cast<unsigned>(GetParam()));
  BuildStartupScene();
  ASSERT_TRUE(Until([this] { return Stands(); }));
  DeleteAll("cave*");
  ResourceMgr::Instance().UnRegisterIdxByBundleName("nowhere.bundle");

  for (int journey = 0; journey < 20; ++journey) {
    std::string way = "from " + present.load()->level;
    bool allCanBeHad = true;
    for (unsigned orders = 1 + dice() % 3; orders > 0; --orders) {
      const size_t other = 1 + dice() % (places.size() - 1);  // not where he is
      const Place& next = places[(static_cast<size_t>(present.load() - places.data()) + other) % places.size()];
      const bool walks = Stands() && dice() % 2 == 0;
      way += (walks ? " by the way out to " : " sent to ") + next.level;
      allCanBeHad &= next.canBeHad;
      if (walks) {
        ASSERT_TRUE(WalkOutTo(next)) << way;
      } else {
        SendTo(next);
      }
      if (orders > 1) Step(static_cast<int>(dice() % 30), 1 / 256.f);
    }
    if (dice() % 4 == 0) {
      way += ", and the connection breaks";
      ASSERT_TRUE(Until([this] { return !isExpected || !OpenNotice().empty(); })) << way;
      Step(static_cast<int>(dice() % 30), 1 / 256.f);
      world.game.HangUp();
    }
    SCOPED_TRACE(way);
    ASSERT_TRUE(Until([this] { return Stands() || !OpenNotice().empty(); }));
    Step(30, 1 / 256.f);
    if (const std::string notice = OpenNotice(); !notice.empty()) {
      EXPECT_FALSE(allCanBeHad) << notice;
      if (!present.load()->canBeHad) present = &places[0];
      LogInAgain();
    }
    ASSERT_TRUE(Until([this] { return Stands(); })) << OpenNotice();
    EXPECT_TRUE(present.load()->canBeHad);
  }
}

INSTANTIATE_TEST_SUITE_P(Seeds, JourneysWithSeedTest, testing::Range(1, 4));

}  // namespace
}  // namespace velmora::Game
