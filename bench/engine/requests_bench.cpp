#include <benchmark/benchmark.h>

#include "engine/assets/bundle_entry.h"
#include "engine/assets/resource_mgr.h"
#include "engine/cache/asset_bundle_group.h"
#include "host/app/app.h"
#include "host/draw/mesh.h"

// What the resource service costs when everything is loaded: a request, and a frame without any.
namespace velmora {
namespace {

/// A cache of 500 bundles with 20 assets each, next to the index of a large game.
void Fill(ResourceMgr& manager) {
  for (int bundle = 0; bundle < 2500; ++bundle) {
    const std::string name = "bundle_" + std::to_string(bundle);
    for (int asset = 0; asset < 20; ++asset) {
      manager.RegisterBundleIdx("asset_" + std::to_string(20 * bundle + asset), name, 1000);
    }
    if (bundle >= 500) continue;
    const auto entry = std::make_shared<BundleResource>(manager.GetBundle(name)->shared_from_this());
    for (const std::string& asset : entry->BundleInfo->Files()) {
      entry->AddAsset(asset, std::make_shared<Asset>(host::Mesh::Create(), asset, name));
    }
    manager.AssetBundleGroup().Cache().CacheAssetBundle(entry);
  }
}

void Measure(benchmark::State& state, void (*work)(ResourceMgr&)) {
  host::App app(host::Setup{.persistent = "/tmp", .packaged = "/tmp", .data = "/tmp", .temporary = "/tmp", .seed = 1});
  ResourceMgr& manager = ResourceMgr::Instance();
  Fill(manager);
  for (auto _ : state) work(manager);
}

void CachedAsset(benchmark::State& state) {
  Measure(state, [](ResourceMgr& manager) {
    manager.AssetBundleGroup().GetAsset("asset_5000", AssetCallback([](const std::string&, Ref<host::Object> asset) {
                                          benchmark::DoNotOptimize(asset.Get());
                                        }));
  });
}
BENCHMARK(CachedAsset);

void IdleFrame(benchmark::State& state) {
  Measure(state, [](ResourceMgr& manager) { manager.Update(); });
}
BENCHMARK(IdleFrame);

}  // namespace
}  // namespace velmora
