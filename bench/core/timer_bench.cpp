#include <benchmark/benchmark.h>

#include "core/services/timer_mod.h"

namespace velmora {
namespace {

/// A frame with so many timers that run and don't fire.
void UpdateTimers(benchmark::State& state) {
  for (int64_t i = 0; i < state.range(); ++i) TimerMod::SetTimeout([] {}, 1000, true);
  for (auto _ : state) TimerMod::Instance()->Update();
  TimerMod::ClearAllCanPaused();
}
BENCHMARK(UpdateTimers)->Arg(1000)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace velmora
