#include "action/acts/entity_act.h"

#include "act_test.h"
#include "action/acts/act_sound.h"
#include "host/app/time.h"

namespace velmora {
namespace {

using Engine::ActType;
using Engine::IEntityAct;
using Engine::Implement::EntityAct;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

constexpr float frame = 1 / 32.f;

class EntityActTest : public ActTest {
 protected:
  std::string seen;
};

TEST_F(EntityActTest, ATextFromABundlePlaysToItsEnd) {
  const Ref<IEntityAct> act = wolf->PlayAct("bite.txt");
  ASSERT_TRUE(StepUntil([&] { return !TakeEvents().empty(); })) << "of time 0";
  EXPECT_EQ(wolf->GetActLifeTime("bite.txt"), 0.5f - frame);
  Step(6);
  EXPECT_THAT(TakeEvents(), IsEmpty());
  Step();
  EXPECT_THAT(TakeEvents(), ElementsAre("snap")) << "of time 0.25";
  Step(8);
  EXPECT_TRUE(act);
  Step();
  EXPECT_FALSE(act);
  EXPECT_EQ(wolf->GetActLifeTime("bite.txt"), 0);

  Step(1, 10);
  wolf->PlayAct("bite.txt");
  Step(1, 10);
  EXPECT_THAT(TakeEvents(), ElementsAre("growl", "snap")) << "a long frame leaves nothing out";
}

TEST_F(EntityActTest, ItsClockFollowsSpeedTimeScaleAndPauses) {
  SetText("run", R"({"ListComponent": [)" + Event("late", 1) + "," + Event("later", 2) + "]}");
  wolf->PlayAct("run", ActType::None, 2);
  Step(15);
  EXPECT_THAT(TakeEvents(), IsEmpty());
  host::Time().Scale(0);
  Step(40);
  host::Time().Scale(1);
  wolf->Pause();
  Step(40);
  wolf->Restart();
  EXPECT_THAT(TakeEvents(), IsEmpty());
  Step();
  EXPECT_THAT(TakeEvents(), ElementsAre("late"));
  host::Time().Scale(0.5f);
  Step(31);
  EXPECT_THAT(TakeEvents(), IsEmpty());
  Step();
  EXPECT_THAT(TakeEvents(), ElementsAre("later"));
}

TEST_F(EntityActTest, ComponentsFireInTheOrderOfTheirTimes) {
  Play(Event("third", 0.3f) + "," + Event("first", 0.1f) + "," + Event("second", 0.2f) + "," + Event("last", 0.3f));
  Step(1, 1);
  EXPECT_THAT(TakeEvents(), ElementsAre("first", "second", "third", "last"));
}

TEST_F(EntityActTest, CallersLeaveOutKindsAndMayBeginAtOnce) {
  const std::string soon = Event("soon", 0), editors = Event("editor's", 0, R"(, "EditorOnly": true)");
  SetText("hit", R"({"ListComponent": [)" + soon + "," + editors + "," + Event("then", 0.1f) + "]}");
  wolf->PlayAct("hit", ActType::Event | ActType::ActorSound);
  wolf->PlayAct("hit", ActType::ActorSound, 1, true);
  EXPECT_THAT(TakeEvents(), ElementsAre("soon"));
  Step(40);
  EXPECT_THAT(TakeEvents(), ElementsAre("then"));
}

TEST_F(EntityActTest, EventsTellTheirEndAsOftenAsScriptsCountIt) {
  const std::string atEnd = R"(, "DestoryRun": true)";
  const Ref<IEntityAct> act = Play(Event("done", 0, atEnd) + "," + Event("open", 1, atEnd) + "," + Event("silent", 1));
  Step();
  TakeEvents();
  wolf->StopAct("another act");
  EXPECT_THAT(TakeEvents(), IsEmpty());
  act->Stop();
  Step();
  EXPECT_THAT(TakeEvents(), ElementsAre("open ends", "done ends", "open ends", "done ends", "open ends"));
  EXPECT_FALSE(act);
}

TEST_F(EntityActTest, HandlersMayStopPauseAndRemoveEverything) {
  const std::string events = Event("a", 0) + "," + Event("b", 0);
  const auto handle = [&](const std::function<void()>& work) {
    return [this, work](const Ref<IEntity>&, const std::string& name, const std::string&, bool) {
      seen += name;
      if (name == "a") work();
    };
  };
  Ref<IEntityAct> act = Play(events);
  Engine::EngineDelegate::OnActEvent = handle([&] { act->Stop(); });
  Step(2);
  EXPECT_EQ(std::exchange(seen, ""), "a");

  act = Play(events);
  Engine::EngineDelegate::OnActEvent = handle([&] { wolf->PauseAct(); });
  Step(5);
  EXPECT_EQ(std::exchange(seen, ""), "a");
  wolf->RestartAct();
  Step();
  EXPECT_EQ(std::exchange(seen, ""), "b");

  act = Play(events);
  Engine::EngineDelegate::OnActEvent = handle([&] { wolf->Destroy(); });
  Step(2);
  EXPECT_EQ(std::exchange(seen, ""), "a");
  EXPECT_FALSE(act);
}

TEST_F(EntityActTest, AStoppedActDoesNotBeginWhenItsTextComes) {
  const Ref<IEntityAct> act = wolf->PlayAct("bite.txt");
  act->Stop();
  bool isThere = false;
  RootCore::ResMgr()->GetString("bite.txt", [&](const std::string&, const std::string&) { isThere = true; });
  ASSERT_TRUE(StepUntil([&] { return isThere; }));
  Step(5);
  EXPECT_THAT(TakeEvents(), IsEmpty());
}

TEST_F(EntityActTest, WhatCallersSetHoldsForLaterPlays) {
  SetText("aim", R"({"TargetPos": "1|2|3", "LiftTime": 0.1, "ListComponent": [)" + Event("a", 0) + "]}");
  const Ref<ActorEntity> prey = NewActor();
  for (int play = 0; play < 2; ++play) {
    Ref<IEntityAct> act = wolf->PlayAct("aim");
    EXPECT_EQ(act->TargetPos(), play == 0 ? Vec3(1, 2, 3) : Vec3(4, 5, 6));
    EXPECT_EQ(act->LiftTime(), play == 0 ? 0.1f : 1);
    act->TargetPos({4, 5, 6});
    act->LiftTime(1);
    act->AddTarget(prey);
    act->AddTarget(prey);
    EXPECT_EQ(act.As<EntityAct>()->TargetList().size(), 1U);
    Step(5);
    ASSERT_TRUE(act);
    EXPECT_EQ(act->TargetPos(), Vec3(4, 5, 6));
    act->Stop();
    Step();
  }
  // Also when it is set before the text has come.
  const Ref<IEntityAct> act = wolf->PlayAct("bite.txt");
  act->LiftTime(7);
  ASSERT_TRUE(StepUntil([&] { return !TakeEvents().empty(); }));
  EXPECT_EQ(act->LiftTime(), 7);
  wolf->StopAct(std::set<std::string>{"bite.txt"});
  EXPECT_TRUE(act);
  wolf->StopAct();
  Scene().DelEntity(prey);
}

TEST_F(EntityActTest, TargetsThatVanishAreLeftOut) {
  const Ref<EntityAct> act = Play("").As<EntityAct>();
  const Ref<Entity> first = NewEntity(), second = NewEntity();
  act->AddTarget(first);
  act->AddTarget(second);
  Scene().DelEntity(first);
  EXPECT_THAT(act->TargetList(), ElementsAre(second));
}

TEST_F(EntityActTest, PreloadedActsPlayAtOnce) {
  std::string loaded;
  const auto note = [&](const std::string& name) { loaded = name; };
  RootCore::ResMgr()->PreLoadActAsset("bite.txt", note);
  ASSERT_TRUE(StepUntil([&] { return !loaded.empty(); }));
  EXPECT_THAT(TakeEvents(), IsEmpty());
  loaded.clear();
  RootCore::ResMgr()->PreLoadActAsset("bite.txt", note);
  EXPECT_EQ(loaded, "bite.txt");
  wolf->PlayAct("bite.txt", ActType::None, 1, true);
  EXPECT_THAT(TakeEvents(), ElementsAre("growl"));
  RootCore::ResMgr()->PreLoadActAsset("");
  EXPECT_THAT(TakeLog(host::LogKind::Error), Contains("预加载的动作名称为空"));
}

TEST_F(EntityActTest, BadTextsAreToldAndHarmNobody) {
  const std::string deep(100000, '[');
  const std::string event = Event("a", 0);
  const std::string sound = R"({"$type": "Engine.Implement.ActEvent")";
  for (const std::string& text : {
           std::string("{"),
           std::string("no act"),
           deep,
           R"({"LiftTime": "long"})" + std::string(),
           R"({"LiftTime": 1e999})" + std::string(),
           R"({"TargetPos": "a|b|c"})" + std::string(),
           R"({"ListComponent": 5})" + std::string(),
           R"({"ListComponent": [)" + event + R"(, {}]})",
           R"({"ListComponent": [)" + event + R"(, null]})",
           R"({"ListComponent": [)" + event + R"(, {"$type": "Engine.Implement.ActNothing"}]})",
           R"({"ListComponent": [)" + event + R"(, {"$type": "Engine.Implement.ActComponent"}]})",
           R"({"ListComponent": [)" + event + R"(, {"$type": "Engine.Implement.EntityAct"}]})",
           R"({"ListComponent": [)" + event + R"(, {"$type": "SceneConfig, Assembly"}]})",
           R"({"ListComponent": [)" + event + "," + sound + R"(, "TriggerTime": true}]})",
       }) {
    SetText("bad", text);
    TakeLog(host::LogKind::Error);
    const Ref<IEntityAct> act = wolf->PlayAct("bad");
    EXPECT_THAT(TakeLog(host::LogKind::Error), ElementsAre(StartsWith("Parse ACT Error:bad\n"))) << text.substr(0, 80);
    act->Stop();
    Step();
    EXPECT_THAT(TakeEvents(), IsEmpty()) << text.substr(0, 80);
    Scene().leaveScene();
  }
}

TEST_F(EntityActTest, TextsNameClassesInSeveralWays) {
  SetText("names", R"({"$types": {"Engine.Implement.ActEvent, Assembly": "1"}, "Unknown": {}, "LiftTime": null,
      "ListComponent": [{"$type": "1", "EventName": "short", "eventname": "x"},
                        {"$type": "Engine.Implement.ActEvent, Assembly", "EventName": "with module"}]})");
  wolf->PlayAct("names");
  Step();
  EXPECT_THAT(TakeEvents(), ElementsAre("short", "with module"));
  SetText("list", "[1, 2]");
  TakeLog(host::LogKind::Error);
  const Ref<IEntityAct> act = wolf->PlayAct("list");
  EXPECT_THAT(TakeLog(host::LogKind::Error), IsEmpty());
  EXPECT_EQ(act->LiftTime(), 3);
  wolf->PlayAct("nobody has it");
  EXPECT_THAT(TakeLog(host::LogKind::Error), Contains("nobody has it not find"));
}

TEST_F(EntityActTest, ToolsSeeWhatItIsMadeOf) {
  SetText("parts", R"({"ListComponent": [)" + Event("a", 0) +
                       R"(, {"$type": "Engine.Implement.ActSound", "SoundName": "song.ogg,nobody has it"},
                            {"$type": "Engine.Implement.ActActorEffect", "EffectName": "spark.prefab"}]})");
  const std::shared_ptr<EntityAct> act = EntityAct::GetActInstance("parts");
  act->ActName = "parts";
  act->LoadForGetRes();
  std::set<std::string> assets, bundles;
  act->GetResAsset(assets);
  act->GetRes(bundles);
  EXPECT_THAT(assets, ElementsAre("nobody has it", "song.ogg", "spark.prefab"));
  EXPECT_THAT(bundles, ElementsAre("creatures.bundle"));

  act->AddComponent(std::make_shared<Engine::Implement::ActSound>());
  EXPECT_EQ(act->GetComponent<Engine::Implement::ActSound>().size(), 2U);
  act->EnableAct<Engine::Implement::ActSound>(false);
  EXPECT_FALSE(act->GetComponent(3).Enable());
  act->DelComponent(3);
  act->DelComponent(3);
  EXPECT_EQ(act->GetComponentCount(), 3);
}

TEST_F(EntityActTest, ClassesAreFiledUnderTheirKinds) {
  using Engine::ActTypeNameAttribute;
  for (const Type* type : Types::All()) {
    const ActType filed = ActTypeNameAttribute::getTypeFlagByType(type->cppType);
    if (filed == ActType::None) continue;
    const auto component = std::dynamic_pointer_cast<Engine::Implement::ActComponent>(type->make());
    EXPECT_EQ(ActTypeNameAttribute::GetTypeFlag(*component), filed);
    const bool isFiledElsewhere = filed == ActType::ActorRelativeEffect;
    EXPECT_EQ(component->ActType(), isFiledElsewhere ? ActType::ActorEffect : filed) << type->name;
  }
}

}  // namespace
}  // namespace velmora
