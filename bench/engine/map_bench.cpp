#include <benchmark/benchmark.h>

#include "engine/assets/bundle_map.h"
#include "host/app/app.h"

// The bundle map of a large game: 50,000 bundles with three assets each.
namespace velmora {
namespace {

std::string LargeMap() {
  std::string lines;
  std::vector<BundleInfo> infos;
  for (int i = 0; i < 50'000; ++i) {
    const std::string name = "bundle_" + std::to_string(i);
    lines += name + ".bundle:" + name + "_1502bda8.bundle:4096:0123456789abcdef0123456789abcdef:3\n";
    infos.push_back({name + ".bundle", 4096, {name + "_a.prefab", name + "_b.mat", name + "_c"}, false, {}, 3});
  }
  return lines + BundleMap().ToString(infos);
}

/// The packaged map is only compared, that of the server tells the resource service what there is.
void ReadLargeMap(benchmark::State& state) {
  const host::App app({.persistent = "/tmp"});
  const std::string text = LargeMap();
  for (auto _ : state) BundleMap().Read(text, state.range() != 0);
}
BENCHMARK(ReadLargeMap)->ArgName("registers")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace velmora
