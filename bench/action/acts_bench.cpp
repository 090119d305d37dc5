/*
 * Times three kinds of work on an act: updating it, starting it and reading its text. Each
 * benchmark hands Measure a lambda without captures, which converts to the plain function pointer
 * that Measure takes. Measure builds an app and a scene, gives each of 200 actors an act cloned
 * from the same text, starts them and steps one frame. Only then does the timed loop begin, so the
 * making of actors and nodes stays out of the result.
 */
#include <benchmark/benchmark.h>

#include "action/acts/entity_act.h"
#include "action/types.h"
#include "host/app/app.h"
#include "scene/actor/actor_entity.h"
#include "scene/level/game_scene.h"
#include "scene/root.h"

// What 200 acts of ten components cost that play at the same time: `items_per_second` counts acts.
namespace velmora {
namespace {

using Engine::Implement::EntityAct;

constexpr int count = 200;

/// Two of them work in every frame, three are still to come.
std::string Text() {
  std::string components = R"({"$type": "Engine.Implement.ActTurnToTarget", "Continuous": true},
                              {"$type": "Engine.Implement.ActActorEffect", "EffectName": "", "KeepPosition": true})";
  // Eight events and the two components above make the ten. Events 0 to 4 get trigger time 0,
  // events 5 to 7 get 1000000.
  for (int i = 0; i < 8; ++i) {
    components += R"(, {"$type": "Engine.Implement.ActEvent", "EventName": "GeneralEvent", "TriggerTime": )" +
                  std::to_string(i < 5 ? 0 : 1000000) + "}";
  }
  return R"({"LiftTime": 0, "ListComponent": [)" + components + "]}";
}

void Measure(benchmark::State& state, void (*work)(const std::vector<std::shared_ptr<EntityAct>>& acts)) {
  host::App app(host::Setup{.persistent = "/tmp", .packaged = "/tmp", .data = "/tmp", .temporary = "/tmp", .seed = 1});
  // Measure runs several times in a process, but a static is initialised once, so the comma
  // expression calls DescribeActs only on the first run.
  static const bool isDescribed = (DescribeActs(), true);
  benchmark::DoNotOptimize(isDescribed);
  Root::Start(host::Node::Create("main"), {}, true);
  std::vector<std::shared_ptr<EntityAct>> acts;
  for (int i = 0; i < count; ++i) {
    const Ref<ActorEntity> actor = Root::Scene()->AddActor().As<ActorEntity>();
    actor->GameObject(host::Node::Create("monk"));
    acts.push_back(EntityAct::GetActInstance("act"));
    actor->AddComponent(acts.back());
    acts.back()->Clone(Text());
    acts.back()->TargetPos({1, 0, 1});
    acts.back()->play();
  }
  app.Step(0.02f);
  for (auto _ : state) work(acts);
  state.SetItemsProcessed(state.iterations() * count);
}

void RunningActs(benchmark::State& state) {
  Measure(state, [](const std::vector<std::shared_ptr<EntityAct>>& acts) {
    for (const auto& act : acts) act->Update();
  });
}
BENCHMARK(RunningActs);

void ActsThatBegin(benchmark::State& state) {
  Measure(state, [](const std::vector<std::shared_ptr<EntityAct>>& acts) {
    for (const auto& act : acts) act->play();
  });
}
BENCHMARK(ActsThatBegin);

void TextsThatAreRead(benchmark::State& state) {
  Measure(state, [](const std::vector<std::shared_ptr<EntityAct>>& acts) {
    // Joined on the first pass only, so the later passes time Clone without the making of the
    // string.
    static const std::string text = Text();
    for (const auto& act : acts) act->Clone(text);
  });
}
BENCHMARK(TextsThatAreRead);

}  // namespace
}  // namespace velmora
