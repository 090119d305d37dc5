/*
 * Runs single downloads from a local server into a temporary folder and checks the content, the
 * error codes and what is left on disk. A test gives the address and target, sets the optional
 * fields before SendWebRequest, and polls IsDone while the transfer goes on. The error flag is
 * already up while a request runs and goes down on success, so it tells something only once the
 * download is done.
 */
#include "engine/update/http_download.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/resource.h>

#include <chrono>
#include <csignal>
#include <filesystem>

#include "host/device/files.h"
#include "host/threads.h"
#include "support/temp_folder.h"
#include "world/web_host.h"

namespace velmora {
namespace {

using testing::IsEmpty;
using testing::SizeIs;
using testing::StartsWith;

class HttpDownloadTest : public testing::Test {
 protected:
  HttpDownloadTest() {
    server.Answer("/a.bundle", [this](const host::HttpCall&) { return body; });
  }
  // The body of a destructor runs before the members go, so the workers are stopped while folder
  // and server still exist.
  ~HttpDownloadTest() override { host::Workers::Shared().Stop(); }

  // Waits without a limit, so it must not be given a disposed download, whose IsDone stays false.
  static void Finish(HttpDownload& download) {
    download.SendWebRequest();
    while (!download.IsDone()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  std::vector<std::string> Files() { return host::ListFiles(folder.Path(), "*", true); }

  TempFolder folder;
  WebHost server;
  const std::string body = std::string(100'000, 'x');
};

TEST_F(HttpDownloadTest, WritesTheFile) {
  HttpDownload download(server.Url() + "/a.bundle", folder / "new/a.bundle");
  EXPECT_FALSE(download.IsDone() || download.error());
  download.bKeeyBytes = true;
  download.size = 100'000;
  download.md5 = Md5(AsBytes(body));
  download.SendWebRequest();
  EXPECT_TRUE(download.error());
  Finish(download);  // the second start does nothing
  EXPECT_FALSE(download.error());
  EXPECT_EQ(download.errorCode(), 0);
  EXPECT_EQ(download.Progress(), 1);
  EXPECT_EQ(AsText(download.data()), body);
  EXPECT_EQ(host::ReadTextFile(folder / "new/a.bundle"), body);

  const std::vector<host::HttpCall> requests = server.Requests();
  ASSERT_EQ(requests.size(), 1u);
  EXPECT_EQ(requests[0].userAgent, HttpDownload::DefaultUserAgent);
}

TEST_F(HttpDownloadTest, EveryFailureHasItsCodeAndLeavesNoFile) {
  struct Case {
    Fault fault;
    std::string md5;
    int64_t size;
    int code;
    const char* message;
  };
  // A refused status is itself the code, and its number serves as the message where it has no
  // name, as with 599. Code -3 stands for trouble while reading or checking the content. A size of
  // -1 asks for no particular size: in the last row 50'000 bytes come without an announced length,
  // so the hash alone reveals the cut.
  for (const Case& c :
       {Case{{.status = 404}, "", -1, 404, "NotFound"}, Case{{.status = 302}, "", -1, 302, "Found"},
        Case{{.status = 599}, "", -1, 599, "599"}, Case{{.cutAfter = 50'000}, "", -1, -3, "Http ReadData Exception:"},
        Case{{}, "", 100'001, -3, "Http ReadData Exception:100000 bytes came instead of 100001"},
        Case{{.cutAfter = 50'000, .noLength = true},
             Md5(AsBytes(body)),
             -1,
             -3,
             "Http ReadData Exception:The content is damaged"}}) {
    server.Break("/a.bundle", c.fault);
    HttpDownload download(server.Url() + "/a.bundle", folder / "a.bundle");
    download.md5 = c.md5;
    download.size = c.size;
    Finish(download);
    EXPECT_TRUE(download.error());
    EXPECT_EQ(download.errorCode(), c.code);
    EXPECT_THAT(download.errorMsg(), StartsWith(c.message));
    EXPECT_THAT(Files(), IsEmpty());
  }

  HttpDownload unreachable("http://127.0.0.1:1/a.bundle", folder / "a.bundle");
  Finish(unreachable);
  EXPECT_EQ(unreachable.errorCode(), -2);
  EXPECT_THAT(unreachable.errorMsg(), StartsWith("Http Response Exception:"));

  server.Break("/a.bundle", {});
  // The target is a directory with something in it, so the transfer succeeds and just the final
  // move of the temporary file fails.
  std::filesystem::create_directories(folder / "taken/below");
  HttpDownload taken(server.Url() + "/a.bundle", folder / "taken");
  Finish(taken);
  EXPECT_EQ(taken.errorCode(), -4);
  EXPECT_EQ(taken.errorMsg(), "Move Temp File Failed: from " + folder / "taken_tmpfile to " + folder / "taken");
  EXPECT_THAT(Files(), IsEmpty());
}

TEST_F(HttpDownloadTest, AFullDiskEndsIt) {
  rlimit before;
  getrlimit(RLIMIT_FSIZE, &before);
  // The hard limit is kept, because an unprivileged process could not raise it again afterwards.
  const rlimit small{50'000, before.rlim_max};
  // Writing past the limit raises SIGXFSZ, which would end the process by default; when it is
  // ignored, the write returns an error as on a full disk.
  const auto handler = std::signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &small);
  HttpDownload download(server.Url() + "/a.bundle", folder / "a.bundle");
  Finish(download);
  setrlimit(RLIMIT_FSIZE, &before);
  std::signal(SIGXFSZ, handler);
  EXPECT_EQ(download.errorCode(), -3);
  EXPECT_THAT(Files(), IsEmpty());
}

TEST_F(HttpDownloadTest, KeepsToItsSpeed) {
  HttpDownload download(server.Url() + "/a.bundle", folder / "a.bundle");
  // 100'000 bytes are about 97.7 KB, which take some 0.33 seconds at this speed.
  download.SetLimitSpeed(300);
  const auto start = std::chrono::steady_clock::now();
  Finish(download);
  const std::chrono::duration<double> seconds = std::chrono::steady_clock::now() - start;
  EXPECT_GT(seconds.count(), 0.25);  // 98 KB at 300 KB/s, and the last buffers need not wait
  EXPECT_FALSE(download.error());
}

TEST_F(HttpDownloadTest, DisposingEndsItAtOnceAndTheNextOneIsFree) {
  // At this rate the body would take five seconds, so the transfer is still running when it is
  // disposed.
  server.Break("/a.bundle", {.bytesPerSecond = 20'000});
  for (const bool pool : {true, false}) {
    HttpDownload slow(server.Url() + "/a.bundle", folder / "a.bundle");
    slow.useThreadPool = pool;
    slow.SendWebRequest();
    while (slow.downloadSize() == 0) std::this_thread::yield();
    slow.Dispose();
    EXPECT_FALSE(slow.IsDone());
    EXPECT_EQ(slow.errorMsg(), "");
  }
  server.Break("/a.bundle", {});
  // The target is the same as that of the two disposed downloads, so neither may still hold it.
  HttpDownload next(server.Url() + "/a.bundle", folder / "a.bundle");
  Finish(next);
  EXPECT_FALSE(next.error()) << next.errorMsg();
  // Stopping the workers first keeps a disposed transfer from changing the folder during the
  // listing.
  host::Workers::Shared().Stop();
  EXPECT_THAT(Files(), SizeIs(1));
}

}  // namespace
}  // namespace velmora
