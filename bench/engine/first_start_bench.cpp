/*
 * Publishes a site of many small bundles, serves it from a web host in this process and times a
 * client from its creation until it quits. The same files are then fetched with curl alone, and
 * the quotient of the two times becomes the `ratio` counter. Publish has to come first, since the
 * web host and both timed functions work on the folder that it fills.
 */
#include <benchmark/benchmark.h>
#include <curl/curl.h>

#include <chrono>
#include <filesystem>
#include <thread>

#include "engine/assets/resource_mgr.h"
#include "engine/root/engine_delegate_core.h"
#include "engine/root/root_core.h"
#include "engine/root/sys_conf.h"
#include "host/app/app.h"
#include "host/device/files.h"
#include "host/tree/node.h"
#include "world/resource_site.h"
#include "world/web_host.h"

// A first start that has to fetch many small bundles, at 30 frames a second, and how many times as long as that is what
// one bare handle needs for the same files.
namespace velmora {
namespace {

const std::string folder = std::filesystem::temp_directory_path() / "velmora-bench-start";

void Publish(int64_t bundles) {
  // Also removes the app's persistent files under `kept`, so that the run for 8,000 bundles
  // doesn't begin with what the run for 500 left there.
  std::filesystem::remove_all(folder);
  ResourceSite site;
  for (int64_t i = 0; i < bundles; ++i) {
    const std::string name = "small" + std::to_string(i);
    // The name at the end makes each text differ from the others.
    site.Bundle(name + ".bundle").Text(name + ".txt", std::string(2000, 'x') + name);
  }
  site.Publish(folder + "/site", "1");
  site.Package(folder + "/packaged");
}

void Start(const WebHost& server) {
  host::App app({.persistent = folder + "/kept", .packaged = folder + "/packaged", .temporary = folder, .seed = 1});
  host::Log().On(false);
  EngineDelegateCore::DynamicResource = true;
  SysConf::GAME_RES_URL = server.Url();
  app.Rate(30);
  ResourceMgr::Instance().HasInitialized = false;
  // The callback is what ends app.Run() below, so the measured time lasts until it is called.
  RootCore::Start(host::Node::Create("Main"), [&app] { app.Quit(); });
  app.Run();
}

/// The reference.
void FetchBare(const WebHost& server) {
  std::filesystem::create_directories(folder + "/bare");
  CURL* request = curl_easy_init();
  for (const std::string& path : host::ListFiles(folder + "/site")) {
    // Keeps the slash: "/x/site/a.bundle" becomes "/a.bundle", which fits both the folder and the
    // URL. This relies on the files lying directly in the site's folder.
    const std::string name = path.substr(path.rfind('/'));
    std::FILE* file = std::fopen((folder + "/bare" + name).c_str(), "w");
    curl_easy_setopt(request, CURLOPT_URL, (server.Url() + name).c_str());
    curl_easy_setopt(request, CURLOPT_WRITEDATA, file);
    curl_easy_perform(request);
    std::fclose(file);
  }
  curl_easy_cleanup(request);
}

double Time(void (*fetch)(const WebHost& server), const WebHost& server) {
  const auto start = std::chrono::steady_clock::now();
  fetch(server);
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

void FirstStart(benchmark::State& state) {
  Publish(state.range());
  const WebHost server(folder + "/site");
  for (auto _ : state) {
    const double time = Time(Start, server);
    // Only the client's start counts as the iteration's time. With 3 seconds for it and 1.5 for
    // the bare fetch, the ratio is 2.
    state.SetIterationTime(time);
    state.counters["ratio"] = time / Time(FetchBare, server);
  }
  std::filesystem::remove_all(folder);
}
BENCHMARK(FirstStart)->Arg(500)->Arg(8000)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace velmora
