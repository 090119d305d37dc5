#include <benchmark/benchmark.h>

#include "../allocations.h"
#include "core/safe_action.h"

// What it costs to reach another part of the client through a slot. `allocations` counts those of one call.
namespace velmora::Utils {
namespace {

struct Hero : Tracked {
  void Move(int steps) { place += steps; }
  int place = 0;
};

void InvokeSlot(benchmark::State& state) {
  std::vector<Hero> heroes(static_cast<size_t>(state.range()));
  SafeAction<int> slot;
  for (Hero& hero : heroes) slot += Delegate<void(int)>::Bind<&Hero::Move>(&hero);
  const size_t before = allocations;
  for (auto _ : state) slot.SafeInvoke(1);
  state.counters["allocations"] = static_cast<double>((allocations - before) / state.iterations());
  benchmark::DoNotOptimize(heroes.back().place);
}
BENCHMARK(InvokeSlot)->Arg(1)->Arg(10);

}  // namespace
}  // namespace velmora::Utils
