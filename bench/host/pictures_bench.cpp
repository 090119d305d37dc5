/*
 * Writes a bundle with a level whose nodes each have a material and a picture of their own, then
 * opens the bundle and loads the level while frames go on. The reported time is that of the
 * longest frame, not of the whole load, and the run without pictures is the baseline. The app
 * lives in an inner block, so it is gone before its folder is deleted.
 */
#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <filesystem>

#include "host/app/app.h"
#include "host/assets/bundle.h"
#include "host/device/files.h"
#include "host/draw/picture.h"

namespace velmora::host {
namespace {

/// The longest frame while a level comes whose walls have so many pictures of 1024 x 1024.
void LevelWithPictures(benchmark::State& state) {
  const std::string folder = std::filesystem::temp_directory_path() / "velmora_pictures_bench";
  {
    App app({.persistent = folder, .packaged = folder, .data = folder, .temporary = folder, .seed = 1});
    const Ref<Picture> wall = Picture::Create(1024, 1024);
    // Visits each of the 1024 x 1024 pixels once: i = 2050 is x 2, y 2. The random red keeps the
    // PNG from shrinking as one of a single colour would.
    for (int i = 0; i < 1 << 20; ++i) wall->Set(i % 1024, i / 1024, {Random().Unit(), 0, 0, 1});
    const Bytes picture = wall->Png();
    ContainerWriter file;
    std::string nodes;
    for (int64_t i = 0; i < state.range(0); ++i) {
      const std::string name = "wall" + std::to_string(i);
      file.Add(AssetKind::Picture, name + ".png", picture);
      file.Add(AssetKind::Material, name + ".mat",
               R"({"Shader": "Standard", "Values": {"_MainTex": {"$asset": ")" + name + R"(.png"}}})");
      nodes += std::string(i > 0 ? ", " : "") +
               R"({"components": [{"$type": "MeshRenderer", "Materials": [{"$asset": ")" + name + R"(.mat"}]}]})";
    }
    file.Add(AssetKind::Level, "town.level", R"({"nodes": [)" + nodes + "]}");
    WriteFile(folder + "/town.bundle", file.Take());

    for (auto _ : state) {
      std::chrono::duration<double> longest{};
      const auto frame = [&] {
        const auto begin = std::chrono::steady_clock::now();
        app.Step(1.f / 30);
        longest = std::max<std::chrono::duration<double>>(longest, std::chrono::steady_clock::now() - begin);
        // Comes after the time is taken, so the pause doesn't count as part of the frame.
        app.Wait(1);
      };
      const BundleOpening opening = Bundle::Open(folder + "/town.bundle");
      while (!opening.Done()) frame();
      const LevelLoad load = Scenes().Load("town", LoadMode::Single);
      while (!load.Done()) frame();
      opening.Result()->Close(true);
      state.SetIterationTime(longest.count());
    }
  }
  std::filesystem::remove_all(folder);
}
BENCHMARK(LevelWithPictures)->Arg(0)->Arg(30)->Iterations(5)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace velmora::host
