#include <benchmark/benchmark.h>

#include <filesystem>
#include <functional>

#include "../allocations.h"
#include "app/startup_scene.h"
#include "app/types.h"
#include "base/clock.h"
#include "core/hub.h"
#include "core/services/vector_util.h"
#include "engine/root/root_core.h"
#include "host/app/app.h"
#include "host/assets/build.h"
#include "host/media/sound.h"
#include "net/msg_handler.h"
#include "protocol/msg/stage.h"
#include "scene/level/game_scene.h"
#include "scene/level/scene_entity_container.h"
#include "scene/root.h"
#include "scripts/name_plate.h"
#include "scripts/types.h"
#include "ui/frames/frame.h"
#include "ui/frames/frame_mgr.h"
#include "ui/frames/ui_logic_base.h"
#include "ui/lists/game_tile_loop.h"
#include "ui/tween/tween_looks.h"
#include "ui/tween/tween_places.h"
#include "world/sample_world.h"

// A frame of the whole client in the sample world: server, scripts, scene, screens. `allocations` counts those of the
// main thread in one frame.
namespace velmora {
namespace {

GameServer* server;

void Step() {
  host::App::Current().Step(1.f / 30);
}

/// Measures frames; `stir` comes before each.
void Play(benchmark::State& state, const std::function<void(int64_t frame)>& stir) {
  int64_t count = 0;
  while (count < 300) {  // all have come in
    stir(++count);
    Step();
  }
  size_t made = 0;
  for (auto _ : state) {
    state.PauseTiming();
    stir(++count);
    const size_t before = allocations;
    state.ResumeTiming();
    Step();
    made += allocations - before;
  }
  state.counters["allocations"] = static_cast<double>(made) / static_cast<double>(state.iterations());
}

/// The player stands in the village and nothing happens.
void QuietFrame(benchmark::State& state) {
  Play(state, [](int64_t) {});
}
BENCHMARK(QuietFrame)->Iterations(10'000)->Unit(benchmark::kMicrosecond);

constexpr int64_t firstId = 30000;
constexpr int64_t crowd = 200;

Vec3 PlaceOf(int64_t who) {
  return {2 + who % 18 * 2, 0, 3 + who / 18 * 4};
}

/// People come to a square in the middle of the village, with bones and with names over their heads.
std::vector<Ref<IActorEntity>> Invite(int64_t count) {
  std::vector<Ref<IActorEntity>> people;
  for (int64_t i = 0; i < count; ++i) {
    msg::DStageObject who;
    who.objId = firstId + i;
    who.name = "Villager " + std::to_string(i);
    msg::DStageHuman health;
    health.hpCur = health.hpMax = 100;
    who.human = health;
    const Ref<IActorEntity> actor = Root::Scene()->AddActor("hero.prefab");
    actor->Position(PlaceOf(i));
    actor->RotateSmooth(true);
    actor->OnLoadResource([actor, who] {
      for (int bone = 0; bone < 40; ++bone) host::Node::Create("bone", actor->GameObject()->Child(0));
      Game::UI::NamePlate::HangOver(actor->GameObject(), who);
    });
    actor->Load();
    people.push_back(actor);
  }
  return people;
}
void Wait(const std::vector<Ref<IActorEntity>>& people) {
  while (!people.empty() && !people.back()->GameObject()) Step();
}
std::vector<Ref<IActorEntity>> Gather() {
  const std::vector<Ref<IActorEntity>> people = Invite(crowd);
  Wait(people);
  return people;
}

void Leave(const std::vector<Ref<IActorEntity>>& people) {
  for (const Ref<IActorEntity>& actor : people) Root::Scene()->DelEntity(actor.As<IEntity>());
}

/// With sparks and a sound.
void Greet(IActorEntity& actor) {
  if (!RootCore::ResMgr()->IsAssetCached("greet.ogg")) {
    RootCore::ResMgr()->RegisterAsset("greet.ogg", host::AudioClip::Create("greet", 1));
  }
  actor.PlayAct("hero_greet.txt");
  actor.PlayAudio("greet.ogg", false);
}

/// A screen with a list of a thousand entries, half of whose icons blink and half of whose icons sway.
std::shared_ptr<Game::UI::UILogicBase> OpenBag(int order) {
  const Ref<host::Node> screen = host::Build(R"({"name": "Bag", "components": [{"$type": "Canvas", "Order": )" +
                                             std::to_string(order) + R"(}], "children": [{"name": "View",
      "components": [{"$type": "UIRect", "SizeDelta": [600, 500]}, {"$type": "ScrollView", "content":
      {"$node": "View/List"}}], "children": [{"name": "List", "components": [{"$type": "UIRect", "AnchorMin": [0, 1],
      "AnchorMax": [0, 1], "Pivot": [0, 1], "SizeDelta": [600, 600]}, {"$type": "GridGroup", "cell": [100, 100]},
      {"$type": "SizeFitter", "vertical": 2}], "children": [{"name": "Template", "components": [{"$type": "Image"}],
      "children": [{"name": "Icon", "components": [{"$type": "Image"}]}, {"name": "Count", "components":
      [{"$type": "Text", "text": "99"}]}]}]}]}]})");
  const auto logic = std::make_shared<Game::UI::UILogicBase>();
  logic->Init(screen);
  const auto list = logic->Make<Game::UI::GameTileLoop>("View/List");
  list->EnsureSize<Game::UI::GameUIComponent>(1000);
  for (int i = 0; i < list->ChildCount(); ++i) {
    const Ref<host::Node> icon = list->GetChildByIndex(i)->Find("Icon");
    if (i % 2 == 0) {
      TweenAlpha::Begin(icon, 1, 0)->style = UITweener::Style::PingPong;
    } else {
      TweenPosition::Begin(icon, 1, Vec3(10))->style = UITweener::Style::PingPong;
    }
  }
  return logic;
}

/// Two hundred people: in each frame the server sends ten of them elsewhere, and one greets. Three screens with lists
/// are open.
void FrameInACrowd(benchmark::State& state) {
  Clock::Main().Hold(Clock::Main().Utc(), 0);  // from here on frames make the time, however fast they are
  const std::vector<Ref<IActorEntity>> people = Gather();
  std::vector<std::shared_ptr<Game::UI::UILogicBase>> bags;
  for (int order = 10; order < 13; ++order) bags.push_back(OpenBag(order));
  const MsgUtils::ScriptMsgAction onMove = [&people](const Value& message) {
    const auto move = message.Shared<msg::SCStageMove>();
    const Vec3 end = VectorUtil::V2toV3(move->posEnd[0]);
    if (move->objId >= firstId) people[static_cast<size_t>(move->objId - firstId)]->MoveStraight(end);
  };
  MsgUtils::MsgHandler::RegIL(msg::SCStageMove()._msgid(), onMove);

  Play(state, [&people](int64_t count) {
    for (int64_t turn = count * 10; turn < (count + 1) * 10; ++turn) {
      const int64_t who = turn % crowd, round = turn / crowd;
      msg::SCStageMove move;
      move.objId = firstId + who;
      move.posEnd.push_back(VectorUtil::V3toV2(PlaceOf(who) + Vec3(0, 0, round % 2 * 3.4f)));
      server->Send(move);
    }
    Greet(*people[static_cast<size_t>(count * 7 % crowd)]);
  });
  MsgUtils::MsgHandler::UnRegIL(msg::SCStageMove()._msgid(), onMove);
  Leave(people);
}
BENCHMARK(FrameInACrowd)->Iterations(3000)->Unit(benchmark::kMicrosecond);

/// `frames` until a screen opens that isn't in memory yet, just after so many people have come.
void ScreenAmongNewcomers(benchmark::State& state) {
  constexpr const char* board = "UI-Board.prefab";
  Game::UI::FrameMgr& frames = *Game::UI::FrameMgr::Instance();
  for (auto _ : state) {
    const std::vector<Ref<IActorEntity>> people = Invite(state.range(0));
    Step();
    frames.ShowFrame(board, std::string("Boat for sale"));
    for (; !frames.GetFrame(board)->LogicHandler; ++state.counters["frames"]) {
      host::App::Current().Wait(1);
      Step();
    }
    frames.HideFrame(board, {}, true, false, 0);
    RootCore::ResMgr()->RemoveAsset(board);
    Wait(people);
    Leave(people);
  }
}
BENCHMARK(ScreenAmongNewcomers)->Arg(0)->Arg(300)->Iterations(1)->Unit(benchmark::kMillisecond);

void Rest() {
  for (int frame = 0; frame < 300; ++frame) Step();
}

/// How many more components, sounds and entities there are after so many rounds than after the first one.
void CountLeftovers(benchmark::State& state, int rounds, const std::function<void()>& round) {
  const auto count = [&state](int sign) {
    Rest();
    for (const Ref<host::Node>& root : host::ActiveRoots()) {
      state.counters["components"] += sign * static_cast<double>(root->GetAllBelow<host::Component>().size());
      state.counters["sounds"] += sign * static_cast<double>(root->GetAllBelow<host::AudioSource>().size());
    }
    state.counters["entities"] += sign * Root::SceneImp()->EntityContainer().GetEntityCount();
  };
  round();
  count(-1);
  for (auto _ : state) {
    while (rounds-- > 0) round();
  }
  count(1);
}

/// Of ten minutes in which one greets in each frame.
void LeftByGreetings(benchmark::State& state) {
  const std::vector<Ref<IActorEntity>> people = Gather();
  CountLeftovers(state, 10 * 60 * 30 / crowd, [&people] {
    for (const Ref<IActorEntity>& actor : people) {
      Greet(*actor);
      Step();
    }
  });
  Leave(people);
}
BENCHMARK(LeftByGreetings)->Iterations(1)->Unit(benchmark::kMillisecond);

void LeftByChangesOfLevel(benchmark::State& state) {
  CountLeftovers(state, 40, [] {
    Game::Functions::Net::Send.SafeInvoke(std::make_shared<msg::CSStageEnter>());
    Rest();
  });
}
BENCHMARK(LeftByChangesOfLevel)->Iterations(1)->Unit(benchmark::kMillisecond);

/// The client of this process, up to the moment when the player has walked around the village.
void Run() {
  const std::string folder = (std::filesystem::temp_directory_path() / "velmora-bench-loop").string();
  {
    SampleWorld world(folder);
    server = &world.game;
    host::App app({.persistent = folder + "/persistent", .packaged = folder + "/packaged", .seed = 1});
    DescribeAll();
    DescribeScripts();
    BuildStartupScene();
    while (!host::FindNode("Screen/Guide")) {
      app.Wait(1);
      Step();
    }
    benchmark::RunSpecifiedBenchmarks();
  }
  std::filesystem::remove_all(folder);
}

}  // namespace
}  // namespace velmora

int main(int count, char** words) {
  benchmark::Initialize(&count, words);
  velmora::Run();
}
