/*
 * Times the engine's LZMA unpacking and its HTTP download, each next to a benchmark that calls
 * liblzma or libcurl directly, so that the difference shows what the engine's layer adds. Both of
 * a pair work on the same generated content, and the files lie in one temporary folder. Rates
 * count the bytes of the plain content, not of the packed file.
 */
#include <benchmark/benchmark.h>
#include <curl/curl.h>
#include <lzma.h>

#include <filesystem>
#include <random>
#include <thread>

#include "engine/update/compress_util.h"
#include "engine/update/http_download.h"
#include "host/device/files.h"
#include "world/web_host.h"

// What comes over the network and out of the package, beside the bare libraries underneath.
namespace velmora {
namespace {

const std::string folder = std::filesystem::temp_directory_path() / "velmora-bench";

/// Compresses to about a half, as bundles do.
Bytes Content(size_t size) {
  std::minstd_rand dice(1);
  Bytes content(size);
  // Sixteen possible values put four random bits into a byte of eight, hence the half. The fixed
  // seed gives equal content for equal sizes.
  for (uint8_t& byte : content) byte = dice() % 16;
  return content;
}

void UnpackFile(benchmark::State& state) {
  const Bytes content = Content(8 << 20);
  host::WriteFile(folder + "/a.bundle", content);
  CompressUtil::CompressFileLZMA(folder + "/a.bundle", folder + "/a.zip");
  for (auto _ : state) CompressUtil::DecompressFileLZMA(folder + "/a.zip", folder + "/b.bundle");
  state.SetBytesProcessed(state.iterations() * content.size());
}
BENCHMARK(UnpackFile)->Unit(benchmark::kMillisecond);

void UnpackBare(benchmark::State& state) {
  const Bytes content = Content(8 << 20);
  host::WriteFile(folder + "/a.bundle", content);
  CompressUtil::CompressFileLZMA(folder + "/a.bundle", folder + "/a.zip");
  // Read before the loop, so this times the decoder in memory, while UnpackFile also pays for its
  // files.
  const Bytes packed = *host::ReadFile(folder + "/a.zip");
  Bytes plain(content.size());
  for (auto _ : state) {
    lzma_stream stream = LZMA_STREAM_INIT;
    // This decoder reads the older .lzma format, and UINT64_MAX lifts its memory limit. It needs a
    // new initialisation after each complete stream, so that is part of every iteration.
    benchmark::DoNotOptimize(lzma_alone_decoder(&stream, UINT64_MAX));
    stream.next_in = packed.data();
    stream.avail_in = packed.size();
    stream.next_out = plain.data();
    stream.avail_out = plain.size();
    benchmark::DoNotOptimize(lzma_code(&stream, LZMA_FINISH));
    lzma_end(&stream);
  }
  state.SetBytesProcessed(state.iterations() * content.size());
}
BENCHMARK(UnpackBare)->Unit(benchmark::kMillisecond);

/// Files of that many bytes, one after the other.
void DownloadFile(benchmark::State& state) {
  const Bytes content = Content(state.range(0));
  host::WriteFile(folder + "/site/a.bundle", content);
  const WebHost server(folder + "/site");
  const std::string digest = Md5(content);
  for (auto _ : state) {
    HttpDownload download(server.Url() + "/a.bundle", folder + "/a.bundle");
    download.md5 = digest;
    // The loop below polls for the end, so the result can include a last sleep of 20 microseconds
    // or somewhat more.
    download.SendWebRequest();
    while (!download.IsDone()) std::this_thread::sleep_for(std::chrono::microseconds(20));
    if (download.error()) state.SkipWithError(download.errorMsg().c_str());
  }
  state.SetBytesProcessed(state.iterations() * content.size());
}
BENCHMARK(DownloadFile)->Arg(64 << 10)->Arg(16 << 20)->UseRealTime()->Unit(benchmark::kMillisecond);

void DownloadBare(benchmark::State& state) {
  const Bytes content = Content(state.range(0));
  host::WriteFile(folder + "/site/a.bundle", content);
  const WebHost server(folder + "/site");
  CURL* request = curl_easy_init();
  // libcurl copies the string, so the temporary may go after this call.
  curl_easy_setopt(request, CURLOPT_URL, (server.Url() + "/a.bundle").c_str());
  for (auto _ : state) {
    // With no write callback set, libcurl passes the data to fwrite with this file. Mode "w"
    // empties what the last iteration left.
    std::FILE* file = std::fopen((folder + "/a.bundle").c_str(), "w");
    curl_easy_setopt(request, CURLOPT_WRITEDATA, file);
    curl_easy_perform(request);
    std::fclose(file);
  }
  curl_easy_cleanup(request);
  state.SetBytesProcessed(state.iterations() * content.size());
}
BENCHMARK(DownloadBare)->Arg(64 << 10)->Arg(16 << 20)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace velmora
