/*
 * Runs the world's modules for NPCs, quests, the main state and trigger areas over small tables,
 * with the test in the place of the scripts. The test answers the questions the modules put
 * through Functions, and notes what they report there. A typical run writes tables, starts a
 * module, raises OnEnterStage, then moves the hero and calls Update. Handlers and tables have to
 * be in place before the step that uses them. Several tests change the stage from within a
 * handler, so a module must bear losing its state in the middle of a call.
 */
#include <gmock/gmock.h>

#include "app/common/game_state.h"
#include "config/world/main_mod.h"
#include "config/world/npc_mod.h"
#include "config/world/quest_mod.h"
#include "config/world/trigger_area_mod.h"
#include "core/hub.h"
#include "host/assets/bundle.h"
#include "host/device/files.h"
#include "host/tree/node.h"
#include "net/msg_handler.h"
#include "protocol/msg/stage.h"
#include "support/host_test.h"
#include "world/config_pack.h"

namespace velmora::Game {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

/// The modules of the world over small tables; the test is the scripts.
class WorldModulesTest : public HostTest {
 protected:
  WorldModulesTest() {
    GameState::CurrentState = States::NORMAL;
    // The hero is read afresh at each call, so a test moves him by assigning to the member.
    Functions::Scene::GetHeroPos += [this] { return hero; };
  }
  void Table(const std::string& name, const std::string& json) {
    host::WriteFile(folder / "tables/" + name + ".json", AsBytes(json));
  }
  // Packs the tables written so far, so all calls of Table come first. The database is opened
  // before the module starts and can read from it.
  template <class M>
  void Start(M& module) {
    SQLiteLoad::OnLoadFile("ConfData.bytes", host::TextAsset::Create("ConfData", PackConfig(folder / "tables")));
    module.Start();
    module.Enable(true);
  }

  Vec3 hero;
};

class NpcsTest : public WorldModulesTest {
 protected:
  using Numbers = std::shared_ptr<std::vector<int>>;

  NpcsTest() {
    // Each row differs in one reason to appear or not. NPC 1 asks for nothing, but its height of
    // 99 would put it out of reach if height counted. NPC 2 is too far from the origin, and 7 is
    // not open. The others depend on quests or on the server.
    Table("ConfNpc", R"([
      {"sn": 1, "stageSn": 7, "Open": true, "birthPoint": [10, 99, 0], "funcId": 25, "autoTriggerRange": 200},
      {"sn": 2, "stageSn": 7, "Open": true, "birthPoint": [30.5, 0, 0]},
      {"sn": 3, "stageSn": 7, "Open": true, "birthPoint": [1, 0, 0], "appearType": [1, 5], "appearParam": ["4", "5"]},
      {"sn": 4, "stageSn": 7, "Open": true, "birthPoint": [1, 0, 0], "appearType": [2], "appearParam": [""]},
      {"sn": 5, "stageSn": 7, "Open": true, "appearType": [4, 9], "appearParam": ["5-6", ""], "birthPoint": [1, 0, 0]},
      {"sn": 6, "stageSn": 7, "Open": true, "appearType": [3], "appearParam": ["1-3"], "birthPoint": [1, 0, 0]},
      {"sn": 7, "stageSn": 7, "birthPoint": [1, 0, 0]}])");
    Table("ConfNPCBehaviour", R"([{"sn": 3, "type": 1}])");
    Functions::Quest::GetCompleteQuestSN += [] { return std::make_shared<std::set<int>>(std::set{5}); };
    // Only the latest report is kept: who is there now, who is new, and who has gone.
    Functions::NPC::UpdateNPC += [this](const Numbers& all, const Numbers& fresh, const Numbers& gone) {
      present = *all;
      added = *fresh;
      removed = *gone;
    };
    // Either list may be null when there is nothing to start or stop. Clearing everything is
    // enough, since only NPC 3 has a behaviour.
    Functions::NPC::UpdateBehaviourNPC += [this](const Numbers& start, const Numbers& stop) {
      if (start) running = *start;
      if (stop) running.clear();
    };
    // The module asks here who is already behaving, so its next decision rests on what the handler
    // above has recorded.
    Functions::NPC::GetAllBehaviourNPC += [this] { return std::make_shared<std::vector<int>>(running); };
    Functions::NPC::UpdateVoiceNPC +=
        [this](const Numbers& near, const Numbers&) { heard = near ? *near : std::vector<int>(); };
    Start(npcs);
  }
  // Goes on for five rounds after the move. A report in a later round would replace the earlier
  // one, so the tests also see that none follows.
  void Walk(Vec3 to) {
    hero = to;
    for (int i = 0; i < 5; ++i) {
      Step();
      npcs.Update();
    }
  }

  NPCMod npcs;
  std::vector<int> present, added, removed, running, heard;
};

TEST_F(NpcsTest, AppearByPlaceQuestsAndServer) {
  Events::Scene::OnEnterStage.SafeInvoke(7, 0);
  // NPC 2 is too far away, 4 waits for the server, the quests of 6 aren't running, and 7 is
  // closed.
  EXPECT_THAT(present, ElementsAre(1, 3, 5));
  EXPECT_THAT(npcs.QuestAcceptListForUpdate, ElementsAre(4, 6, 1));
  EXPECT_THAT(npcs.QuestSubmitListForUpdate, ElementsAre(5, 3));

  const auto status = std::make_shared<msg::SCNpcStatus>();
  status->npcSnList = {4};
  // The message takes the way of a received one. NPC 4 comes with show and goes without it.
  for (const bool show : {true, false}) {
    status->show = show;
    MsgUtils::MsgHandler::CallIL(status->_msgid(), Value(std::shared_ptr<MsgUtils::msg_base>(status)));
    EXPECT_THAT(show ? added : removed, ElementsAre(4));
  }

  Walk({9, 0, 0});
  EXPECT_THAT(added, IsEmpty()) << "not far enough for a new look";
  EXPECT_THAT(heard, ElementsAre(1));
  Walk({11, 0, 0});
  // From 11 the distance to NPC 2 is 19.5; from the origin it was 30.5.
  EXPECT_THAT(added, ElementsAre(2));
  Walk({100, 0, 0});
  // They leave in the order in which they came, so 2 is last.
  EXPECT_THAT(removed, ElementsAre(1, 3, 5, 2));

  Events::Scene::OnEnterStage.SafeInvoke(8, 7);
  EXPECT_FALSE(npcs.Enable()) << "nobody lives there";

  Events::Scene::OnEnterStage.SafeInvoke(7, 8);
  // This handler runs inside the module's own Update and leads to a stage without NPCs. The second
  // walk then updates a module that has switched itself off.
  Functions::NPC::UpdateVoiceNPC +=
      [](const Numbers&, const Numbers&) { Events::Scene::OnEnterStage.SafeInvoke(8, 7); };
  Walk({9, 0, 0});
  Walk({9, 0, 0});
  EXPECT_FALSE(npcs.Enable()) << "what somebody says may lead away";
}

TEST_F(NpcsTest, ComeAndGoWithTheQuestsOfTheScripts) {
  const auto running = std::make_shared<std::set<int>>(), done = std::make_shared<std::set<int>>(std::set{5});
  Functions::Quest::GetAllQuestSN += [running] { return running; };
  // The fixture has already added a handler for this. The answer of the one added last counts, or
  // finishing quest 6 below would change nothing.
  Functions::Quest::GetCompleteQuestSN += [done] { return done; };
  Events::Scene::OnEnterStage.SafeInvoke(7, 0);
  EXPECT_THAT(present, ElementsAre(1, 3, 5));
  running->insert(2);
  // The sets are shared and changed in place, so the module notices only when it is told to look
  // again. Quest 2 lies within the 1-3 of NPC 6.
  Functions::NPC::UpdateNPCInScene.SafeInvoke();
  EXPECT_THAT(added, ElementsAre(6));
  running->erase(2);
  done->insert(6);
  Functions::NPC::UpdateNPCInScene.SafeInvoke();
  // With quest 6 done the span 5-6 of NPC 5 is over, and NPC 6 has lost the running quest 2.
  EXPECT_THAT(removed, ElementsAre(5, 6));
}

TEST_F(NpcsTest, BehaveWhileTheHeroIsNear) {
  Events::Scene::OnEnterStage.SafeInvoke(7, 0);
  // NPC 3 stands at 1. It begins at a distance of 4.5, goes on at 15 and stops at 19.5, so the
  // limit for stopping lies farther out than the one for starting.
  Walk({5.5f, 0, 0});
  EXPECT_THAT(running, ElementsAre(3));
  Walk({16, 0, 0});
  EXPECT_THAT(running, ElementsAre(3)) << "once begun it goes on";
  Walk({20.5f, 0, 0});
  EXPECT_THAT(running, IsEmpty());
}

TEST_F(WorldModulesTest, IdlePlayersAreNudged) {
  Table("ConfParam", R"([{"sn": "MainQuestHintMaxLv", "value": "30"}, {"sn": "MainQuestHintMinLv", "value": "10"},
    {"sn": "MainQuestHintIntervalTime", "value": "4"}, {"sn": "AutoQuestLv", "value": "30"},
    {"sn": "AutoQuestInterval", "value": "100"}, {"sn": "AutoQuestFrontInterval", "value": "8"}])");
  Table("ConfScene", R"([{"sn": 1, "scene_type": 0}, {"sn": 2, "scene_type": 2}])");
  Table("ConfUIFadeout", R"([{"sn": "UI-Bag", "child": ["Icon"], "isopen": true}, {"sn": "UI-Map", "isopen": false}])");
  MainMod main;
  QuestMod quests;
  Start(main);
  // The database has been open since Start(main), so nothing needs packing again.
  quests.Start();
  // UI-Map is not open and is left out.
  EXPECT_EQ(main.UIFadeoutDic.size(), 1u);
  std::string heard;
  bool moving = false;
  Events::Quest::OnTriggerHint += [&] { heard += "hint "; };
  // The comma notes the call and then answers true, meaning that a quest was continued.
  Functions::Quest::ContinueQuestByClass += [&](int) { return heard += "quest ", true; };
  Functions::Common::IsHeroMoving += [&] { return moving; };
  const auto wait = [&](int seconds) {
    heard.clear();
    // Four steps of a quarter second make one second.
    for (int i = 0; i < 4 * seconds; ++i) {
      Step(1, 0.25f);
      quests.Update();
    }
    return heard;
  };

  Events::Scene::OnEnterStage.SafeInvoke(1, 0);
  Functions::Common::SetLevel.SafeInvoke(30);
  EXPECT_EQ(wait(9), "") << "his data isn't there yet";
  main.IsDataInitd = true;
  // Hints come every 4 seconds and the quest after 8, so nine seconds hold two hints with the
  // quest before the second. Level 30 still counts as within the limit.
  EXPECT_EQ(wait(9), "hint quest hint ");
  moving = true;
  EXPECT_EQ(wait(20), "");
  moving = false;
  Functions::Common::SetLevel.SafeInvoke(31);
  EXPECT_EQ(wait(20), "");
  // Level 10 is below AutoQuestLv again, so it is the scene, with its scene_type of 2, that keeps
  // the quests quiet.
  Functions::Common::SetLevel.SafeInvoke(10);
  Events::Scene::OnEnterStage.SafeInvoke(2, 1);
  EXPECT_EQ(wait(20), "");
}

TEST_F(WorldModulesTest, WhoWalksNeedsNoHint) {
  // An interval of -1 has passed at any time. One direct call therefore decides, and only the
  // hero's moving can hold the hint back.
  Table("ConfParam", R"([{"sn": "MainQuestHintMaxLv", "value": "30"}, {"sn": "MainQuestHintMinLv", "value": "0"},
    {"sn": "MainQuestHintIntervalTime", "value": "-1"}])");
  MainMod main;
  QuestMod quests;
  Start(main);
  int hints = 0;
  bool moving = true;
  Events::Quest::OnTriggerHint += [&] { ++hints; };
  Functions::Common::IsHeroMoving += [&] { return moving; };
  quests.TryUpdateMainQuestHint();
  EXPECT_EQ(hints, 0);
  moving = false;
  quests.TryUpdateMainQuestHint();
  EXPECT_EQ(hints, 1);
}

TEST_F(WorldModulesTest, AreasHoldWhatTheirShapesSay) {
  struct Case {
    int shape;
    float width, height;
    std::vector<float> points;
    Vec3 place;
    bool inside;
  };
  using Shape = TriggerAreaShapeConst;
  // Pairs of x and z: a triangle with corners at (0, 0), (4, 0) and (0, 4). A point such as (3, 3)
  // lies beyond its slanted side, and two points alone enclose nothing.
  const std::vector<float> corner = {0, 0, 4, 0, 0, 4};
  // Height never matters, and borders belong to the area. For a circle, width is the radius: 3² +
  // 4² is just 5². A rectangle reaches half its width along x and half its height along z. A fan
  // of 90 degrees opens 45 to each side of z, so (7, 6) at about 49 degrees is out and (5, 8) at
  // 32 is in.
  for (const Case& c :
       {Case{Shape::Circle, 5, 0, {}, {3, 50, 4}, true}, Case{Shape::Circle, 5, 0, {}, {3, 0, 4.01f}, false},
        Case{Shape::Rectangle, 4, 2, {}, {2, 0, -1}, true}, Case{Shape::Rectangle, 4, 2, {}, {1, 0, 1.1f}, false},
        Case{Shape::Fanshaped, 10, 90, {}, {7, 0, 6}, false}, Case{Shape::Fanshaped, 10, 90, {}, {5, 0, 8}, true},
        Case{Shape::Fanshaped, 10, 90, {}, {}, true}, Case{Shape::Polygon, 0, 0, corner, {4, 0, 0}, true},
        Case{Shape::Polygon, 0, 0, corner, {1, 0, 1}, true}, Case{Shape::Polygon, 0, 0, corner, {3, 0, 3}, false},
        Case{Shape::Polygon, 0, 0, {0, 0, 1, 1}, {}, false}}) {
    const auto conf = std::make_shared<Config::ConfTriggerArea>();
    conf->shapeType = c.shape;
    conf->width = c.width;
    conf->height = c.height;
    conf->polyPoints = c.points;
    EXPECT_EQ(TriggerAreaDef(conf).InArea(c.place), c.inside) << c.shape << " " << c.place.x << " " << c.place.z;
  }
  const auto turned = std::make_shared<Config::ConfTriggerArea>();
  turned->shapeType = Shape::Rectangle;
  turned->width = 2;
  turned->height = 20;
  turned->pos = {100, 0, 0};
  // The quarter turn lays the long side along x. 109 is 9 from the centre, within half of 20,
  // while 9 along z now exceeds half the width of 2.
  turned->rot = {0, 90, 0};
  EXPECT_TRUE(TriggerAreaDef(turned).InArea({109, 0, 0.5f}));
  EXPECT_FALSE(TriggerAreaDef(turned).InArea({100, 0, 9}));
}

TEST_F(WorldModulesTest, AreasActWhenSomebodyComesAndGoes) {
  // There is no area 99, and the group must work without it.
  Table("ConfTriggerAreaGroup", R"([{"sn": 7, "areas": [1, 2, 3, 99]}])");
  // A triggerCnt of -1 sets no limit, and 1 allows a single time. Area 3 does nothing until
  // SetAreaDef gives it something to do.
  Table("ConfTriggerArea", R"([
    {"sn": 1, "triggerSubType": 2, "triggerCnt": -1, "width": 5, "pos": [0, 0, 0], "rot": [0, 0, 0], "param": "12"},
    {"sn": 2, "triggerSubType": 6, "triggerCnt": 1, "width": 5, "pos": [0, 0, 0], "rot": [0, 0, 0], "param": "bell"},
    {"sn": 3, "triggerType": 2, "triggerCnt": -1, "width": 5, "pos": [0, 0, 0], "rot": [0, 0, 0], "param": "own"}])");
  TriggerAreaMod areas;
  Start(areas);
  std::string heard;
  Functions::Scene::SetMoveFlag += [&](int flag) { heard += std::to_string(flag) + " "; };
  Functions::Scenario::TriggerScenarioEvent += [&](const std::string& text) { heard += text + " "; };
  const auto go = [&](float x) {
    heard.clear();
    hero = {x, 0, 0};
    areas.Update();
    // The second update finds the hero where he was, so an area that acted again while he stays
    // inside would be heard twice.
    areas.Update();
    return heard;
  };
  // He starts outside; otherwise his first step to 1 would not be an entry.
  hero = {9, 0, 0};
  Events::Scene::OnEnterStage.SafeInvoke(7, 0);
  EXPECT_EQ(go(9), "");
  EXPECT_EQ(go(1), "12 bell ");
  EXPECT_EQ(go(9), "");
  EXPECT_EQ(go(1), "12 ") << "the bell rings once";
  const auto bell = areas.GetAreaDef(2);
  EXPECT_EQ(bell->triggerCnt(), 1);
  // The count has reached its limit. Setting it back and enabling the area lets the bell ring once
  // more.
  bell->triggerCnt(0);
  bell->Enable = true;
  EXPECT_EQ(go(9), "");
  EXPECT_EQ(go(1), "12 bell ");
  const auto flag = areas.GetAreaDef(1);
  flag->triggerCnt(9);
  EXPECT_TRUE(flag->Enable) << "it may act as often as it likes";

  // Without a parameter the area is switched off.
  Functions::TriggerArea::SetAreaDef.SafeInvoke(3, nullptr);
  EXPECT_FALSE(areas.GetAreaDef(3)->Enable);
  const auto param = std::make_shared<TriggerParam>();
  param->Target = host::Node::Create("cart");
  param->InitEnterAction = [&](const std::shared_ptr<TriggerParam>& bag) {
    heard += "cart " + bag->getParam("Param").To<std::string>() + " ";
    Events::Scene::OnEnterStage.SafeInvoke(8, 7);  // the areas are gone while one of them acts
  };
  Functions::TriggerArea::SetAreaDef.SafeInvoke(3, param);
  // The hero already stands at 1, so areas 1 and 2 stay silent, while area 3 has just been enabled
  // and takes him as coming in. It gets its own param from the table through the bag.
  EXPECT_EQ(go(1), "cart own ");
  EXPECT_FALSE(areas.GetAreaDef(3));
  // Its stage has been left, so the call finds no area 3 and logs an error instead of throwing.
  Functions::TriggerArea::SetAreaDef.SafeInvoke(3, param);
  EXPECT_THAT(TakeLog(host::LogKind::Error), testing::Contains("触发区域不存在：3"));
}

}  // namespace
}  // namespace velmora::Game
