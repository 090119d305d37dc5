/*
 * Measures frames and single calls for many actors that share one kind of model. `Measure` sets up
 * the world and hands it to the work of each simple benchmark, which either steps the app or just
 * calls the actors. `WalkerInACrowd` builds a world of its own and takes the time by the clock,
 * since `CrowdsGrow` needs ratios between several worlds and not the time of one.
 */
#include <benchmark/benchmark.h>

#include <chrono>
#include <cmath>

#include "host/app/app.h"
#include "host/physics/physics.h"
#include "render/layer_def.h"
#include "scene/actor/actor_entity.h"
#include "scene/entity/engine_components_cache.h"
#include "scene/level/game_scene.h"
#include "scene/root.h"

// What 500 actors on the screen cost: `items_per_second` counts actors.
namespace velmora {
namespace {

constexpr int count = 500;

/// 60 bones, with an animation of 20 clips.
Ref<host::Node> Model() {
  const Ref<host::Node> model = host::Node::Template("monk");
  Ref<host::Node> bone = model;
  // Every sixth bone starts again at the model, so there are ten chains of six: `bone0` to
  // `bone5`, `bone6` to `bone11` and so on. `bone59` ends the last one.
  for (int i = 0; i < 60; ++i) bone = host::Node::Create("bone" + std::to_string(i), i % 6 ? bone : model);
  const Ref<host::Animation> animation = model->Add<host::Animation>();
  for (const std::string name : {"jingjie", "paobu", "attack1"}) {
    animation->Add(host::AnimationClip::Create(name, 1, Wrap::Loop), "monk_" + name);
  }
  for (int i = 0; i < 17; ++i) {
    animation->Add(host::AnimationClip::Create("other", 1), "monk_other" + std::to_string(i));
  }
  return model;
}

// Starts the root before it asks for the scene, gives each actor its own copy of the model and
// takes one step ahead of the loop, so that the first frame isn't timed. `work` is one pass over
// all the actors, hence `count` items for each iteration.
void Measure(benchmark::State& state, void (*work)(host::App& app, const std::vector<Ref<ActorEntity>>& actors)) {
  host::App app(host::Setup{.persistent = "/tmp", .packaged = "/tmp", .data = "/tmp", .temporary = "/tmp", .seed = 1});
  Root::Start(host::Node::Create("main"), {}, true);
  const Ref<host::Node> model = Model();
  std::vector<Ref<ActorEntity>> actors;
  for (int i = 0; i < count; ++i) {
    actors.push_back(Root::Scene()->AddActor("monk.prefab").As<ActorEntity>());
    actors.back()->GameObject(model->Copy());
  }
  app.Step(0.02f);
  for (auto _ : state) work(app, actors);
  state.SetItemsProcessed(state.iterations() * count);
}

void StandingActors(benchmark::State& state) {
  Measure(state, [](host::App& app, const std::vector<Ref<ActorEntity>>&) { app.Step(0.02f); });
}
BENCHMARK(StandingActors);

/// Each walks in its own lane, past nobody.
void WalkingActors(benchmark::State& state) {
  const auto walk = [](host::App& app, const std::vector<Ref<ActorEntity>>& actors) {
    // True in the first pass and again when the walk is over. The first actor speaks for all,
    // since they set out together over the same distance, each one unit of z beside the last.
    if (!actors.front()->IsMoving()) {
      const Ref<host::Node> ground = host::Node::Create("ground");
      ground->Layer(LayerDef::Walk_Surface);
      ground->Add<host::BoxCollider>()->size = {1e5f, 1, 1e5f};
      for (size_t i = 0; i < actors.size(); ++i) {
        actors[i]->Position({0, 0.5f, static_cast<float>(i)});
        actors[i]->MoveStraight({4e4f, 0.5f, static_cast<float>(i)});
      }
    }
    app.Step(0.02f);
  };
  Measure(state, walk);
}
BENCHMARK(WalkingActors);

void AnimationOrders(benchmark::State& state) {
  // Without a step of the app: only the orders themselves are timed, not the frame that carries
  // them out.
  Measure(state, [](host::App&, const std::vector<Ref<ActorEntity>>& actors) {
    for (const Ref<ActorEntity>& actor : actors) actor->CrossFade("attack1");
  });
}
BENCHMARK(AnimationOrders);

void BindPoints(benchmark::State& state) {
  Measure(state, [](host::App&, const std::vector<Ref<ActorEntity>>& actors) {
    // The last bone made, six levels below the model.
    for (const Ref<ActorEntity>& actor : actors) benchmark::DoNotOptimize(actor->GetBindPoint("bone59"));
  });
}
BENCHMARK(BindPoints);

/// Seconds that a frame takes for one of so many, who walk close together over ground with so many rocks around it.
/// `looks`: for others in his way.
double WalkerInACrowd(int walkers, int rocks, bool looks = true) {
  host::App app(host::Setup{.persistent = "/tmp", .packaged = "/tmp", .data = "/tmp", .temporary = "/tmp", .seed = 1});
  Root::Start(host::Node::Create("main"), {}, true);
  // `<=` because number 0 is the ground, a wide flat box under the walkers. The real rocks stand
  // in a row at z = -50, 3 apart, so 1000 of them reach from x = 3 to 3000.
  for (int i = 0; i <= rocks; ++i) {
    const Ref<host::Node> rock = host::Node::Create("rock");
    rock->Layer(LayerDef::Walk_Surface);
    rock->Position({i * 3, 0, i == 0 ? 0 : -50});
    rock->Add<host::BoxCollider>()->size = i == 0 ? Vec3(1e4f, 1, 1e4f) : Vec3(1);
  }
  const Ref<host::Node> model = Model();
  // Rounded down, so the last rows may be left over: 300 walkers give a side of 17, which makes 17
  // full rows and one of 11.
  const int side = static_cast<int>(std::sqrt(walkers));
  for (int i = 0; i < walkers; ++i) {
    const Ref<ActorEntity> actor = Root::Scene()->AddActor("monk.prefab").As<ActorEntity>();
    actor->GameObject(model->Copy());
    actor->Position({static_cast<float>(i % side) * 1.7f, 0.5f, static_cast<float>(i / side) * 1.7f});
    if (!looks) actor->CollisionRadius(0);
    actor->MoveStraight(actor->Position() + Vec3(4000, 0, 0));
  }
  constexpr int frames = 100;
  // The first hundred frames pass untimed, so that what happens once at the start of the walk
  // doesn't count.
  for (int i = 0; i < frames; ++i) app.Step(0.02f);
  const auto began = std::chrono::steady_clock::now();
  for (int i = 0; i < frames; ++i) app.Step(0.02f);
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - began).count() / frames / walkers;
}

/// How many times as much a walker costs in a crowd of so many: `growth` than in one of 100, `check` than if he didn't
/// look who stands in his way, `rocks` than without 1000 rocks that are far away.
void CrowdsGrow(benchmark::State& state) {
  const auto crowd = static_cast<int>(state.range());
  double growth = 0, check = 0, rocks = 0;
  for (auto _ : state) {
    // This one result goes into all three ratios: above the line for `growth` and `check`, below
    // it for `rocks`. Each pass therefore builds four worlds, one after the other.
    const double walker = WalkerInACrowd(crowd, 0);
    growth += walker / WalkerInACrowd(100, 0);
    check += walker / WalkerInACrowd(crowd, 0, false);
    rocks += WalkerInACrowd(crowd, 1000) / walker;
  }
  // The first entry has to spell out `std::pair`, because the type of the list is deduced from it.
  // The sums become means through `kAvgIterations`, which divides them by the number of passes.
  for (const auto& [name, sum] : {std::pair("growth", growth), {"check", check}, {"rocks", rocks}}) {
    state.counters[name] = benchmark::Counter(sum, benchmark::Counter::kAvgIterations);
  }
}
BENCHMARK(CrowdsGrow)->Arg(300)->Arg(1000)->Iterations(5)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace velmora
