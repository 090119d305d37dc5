#include <benchmark/benchmark.h>

#include <filesystem>

#include "app/game_state.h"
#include "app/main.h"
#include "app/startup_scene.h"
#include "app/types.h"
#include "host/app/app.h"
#include "scripts/types.h"
#include "world/sample_world.h"

// A frame of the whole client while the player stands in the world and nothing happens.
namespace velmora {
namespace {

void FrameInTheWorld(benchmark::State& state) {
  const std::string folder = (std::filesystem::temp_directory_path() / "velmora-bench-loop").string();
  {
    SampleWorld world(folder);
    host::App app({.persistent = folder + "/persistent", .packaged = folder + "/packaged"});
    DescribeAll();
    DescribeScripts();
    BuildStartupScene();
    while (Game::GameState::CurrentState != Game::States::NORMAL) {
      app.Wait(1);
      app.Step(0.01f);
    }
    for (auto _ : state) app.Step(0.01f);
  }
  std::filesystem::remove_all(folder);
}
BENCHMARK(FrameInTheWorld)->Iterations(20'000)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace velmora
