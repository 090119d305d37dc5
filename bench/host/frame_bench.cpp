/*
 * Steps an app over scenes that differ in one thing, such as components without an Update, with
 * one or with a routine, so that the difference of two results is the price of that thing. Fill
 * makes the nodes before RunFrames starts to time. Copying with removal and the position of a deep
 * node have loops of their own.
 */
#include <benchmark/benchmark.h>

#include "host/app/app.h"
#include "host/tree/node.h"

// What a frame costs by itself, beside the work of its components. `items_per_second` counts components.
namespace velmora::host {
namespace {

constexpr int count = 10'000;

class Idle : public Component {};

class Counting : public Component {
 public:
  void Update() override { ++frames; }
  int frames = 0;
};

template <class T>
void Fill() {
  for (int i = 0; i < count; ++i) Node::Create("node")->Add<T>();
}

Routine Wait() {
  // Never returns, so each routine is still there to be resumed in every measured frame.
  for (;;) co_await NextFrame{};
}

void RunFrames(benchmark::State& state, App& app) {
  app.Step(0);  // starts them
  for (auto _ : state) app.Step(0);
  state.SetItemsProcessed(state.iterations() * count);
}

void FrameOfNothing(benchmark::State& state) {
  App app({});
  RunFrames(state, app);
}
BENCHMARK(FrameOfNothing);

void FrameWithoutUpdates(benchmark::State& state) {
  App app({});
  Fill<Idle>();
  RunFrames(state, app);
}
BENCHMARK(FrameWithoutUpdates);

void FrameOfUpdates(benchmark::State& state) {
  App app({});
  Fill<Counting>();
  RunFrames(state, app);
}
BENCHMARK(FrameOfUpdates);

void FrameOfRoutines(benchmark::State& state) {
  App app({});
  Fill<Idle>();
  for (const Ref<Idle>& idle : FindAll<Idle>()) idle->Run(Wait());
  RunFrames(state, app);
}
BENCHMARK(FrameOfRoutines);

void CopiesAndRemovals(benchmark::State& state) {
  App app({});
  const Ref<Node> original = Node::Template("original");
  for (int i = 0; i < 10; ++i) Node::Create("child", original)->Add<Counting>();
  for (auto _ : state) {
    // 1,000 copies with ten counting children each make the 10,000 components that the rate below
    // counts.
    for (int i = 0; i < count / 10; ++i) Destroy(original->Copy());
    app.Step(0);
  }
  state.SetItemsProcessed(state.iterations() * count);
}
BENCHMARK(CopiesAndRemovals);

void WorldPositions(benchmark::State& state) {
  App app({});
  Ref<Node> node = Node::Create("root");
  // Each node becomes the parent of the next, so the one that is asked for its position has five
  // ancestors.
  for (int depth = 0; depth < 5; ++depth) node = Node::Create("below", node);
  for (auto _ : state) benchmark::DoNotOptimize(node->Position());
}
BENCHMARK(WorldPositions);

}  // namespace
}  // namespace velmora::host
