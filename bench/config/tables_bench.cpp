/*
 * Both benchmarks first build a Tables object, which writes the rows as JSON, packs them into a
 * database and loads it. When it goes out of scope, it closes the database and deletes its folder.
 */
#include <benchmark/benchmark.h>

#include <filesystem>

#include "base/text/format.h"
#include "config/conf.h"
#include "host/app/app.h"
#include "host/assets/bundle.h"
#include "host/device/files.h"
#include "world/config_pack.h"

// One row of a table with 5,000 rows: asked for again, and asked of the database for the first time.
namespace velmora {
namespace {

using Game::Config::ConfParam;

constexpr int rows = 5000;

class Tables {
 public:
  Tables() {
    std::string json = "[";
    // Doubled braces stand for literal ones. Row 0 gets no comma before it, each later row does.
    for (int i = 0; i < rows; ++i) json += Format("{0}{{\"sn\": \"key{1}\", \"value\": \"1\"}}", i ? "," : "", i);
    host::WriteFile(folder_ + "/tables/ConfParam.json", AsBytes(json + "]"));
    SQLiteLoad::OnLoadFile("ConfData.bytes", host::TextAsset::Create("ConfData", PackConfig(folder_ + "/tables")));
  }
  ~Tables() {
    SQLiteHelper::Instance().CloseSql();
    std::filesystem::remove_all(folder_);
  }

 private:
  const std::string folder_ = (std::filesystem::temp_directory_path() / "velmora-bench-tables").string();
  // Declared after the folder, whose path it needs. It is up before the constructor's body loads
  // the table and goes only after the destructor's body has closed the database.
  host::App app_{{.persistent = folder_}};
};

void CachedRow(benchmark::State& state) {
  const Tables tables;
  for (auto _ : state) benchmark::DoNotOptimize(ConfParam::Get("key7"));
}
BENCHMARK(CachedRow);

void NewRow(benchmark::State& state) {
  const Tables tables;
  int next = 0;
  for (auto _ : state) benchmark::DoNotOptimize(ConfParam::Get("key" + std::to_string(next++)));
}
BENCHMARK(NewRow)->Iterations(rows)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace velmora
