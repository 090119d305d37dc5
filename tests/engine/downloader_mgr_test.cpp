/*
 * Drives a queue of file downloads against a local web server and checks its order, retries,
 * pausing, clearing, redirects and content checks. The tests set faults on the server, add loaders
 * whose callbacks append to one shared list of reports, and then update the queue by hand until a
 * condition holds. Failures told through the static CDNError hook are gathered in a second list,
 * so a test can compare what the loader reported with what the engine was told.
 */
#include "engine/update/downloader_mgr.h"

#include <gmock/gmock.h>

#include "engine/root/engine_delegate_core.h"
#include "engine/root/sys_conf.h"
#include "host/device/files.h"
#include "support/host_test.h"
#include "world/web_host.h"

namespace velmora {
namespace {

using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;
using testing::StartsWith;

class DownloaderMgrTest : public HostTest {
 protected:
  DownloaderMgrTest() {
    SysConf::GAME_RES_URL = server.Url();
    EngineDelegateCore::CDNError = [this](const std::string& failure) { errors.push_back(failure); };
    for (const char* name : {"a", "b", "c", "d", "e"}) {
      server.Answer("/" + std::string(name), [](const host::HttpCall&) { return "body"; });
    }
  }

  // The default size is the length of "body", the answer the constructor sets up for the five
  // names; a test passes another size to make the check fail. The callback is attached before the
  // loader is queued, so no report can be missed.
  std::shared_ptr<ResourceDownLoader> Add(const std::string& name, int size = 4, std::string md5 = {}) {
    auto loader = std::make_shared<ResourceDownLoader>(name, size, folder / ("new/" + name), 2048, std::move(md5));
    loader->AddGotWebCallback([this](const std::string& file, bool succeeded, int) {
      reports.push_back(file + (succeeded ? " came" : " failed"));
      // With retries on, the failed file is ordered again from inside its own callback, with a
      // wait of one second.
      if (!succeeded && retries) queue.AddNeedReload(file, 1);
    });
    queue.AddDownLoader(loader);
    return loader;
  }
  // The queue is updated before the condition is looked at, so done() sees what this step's update
  // has changed.
  bool UpdateUntil(const std::function<bool()>& done) {
    return StepUntil([&] {
      queue.Update();
      return done();
    });
  }

  WebHost server;
  DownloaderMgr queue;
  std::vector<std::string> reports, errors;
  bool retries = false;
};

TEST_F(DownloaderMgrTest, FetchesAFewAtATimeInTheirOrder) {
  // Neither 0 nor 6 is taken as a limit: afterwards two files still load at once and the third
  // waits.
  for (const int refused : {0, 6}) queue.SetMaxDownLoader(refused);
  server.Break("/a", {.delay = 50});
  // b gets no answer and keeps one of the two places to the end, so the other files pass through
  // the remaining place one after another.
  server.Break("/b", {.silent = true});
  server.Break("/c", {.delay = 50});
  std::vector<std::shared_ptr<ResourceDownLoader>> files;
  for (const char* name : {"a", "b", "c", "d", "e"}) files.push_back(Add(name));
  queue.Update();
  EXPECT_TRUE(files[0]->IsLoading() && files[1]->IsLoading());
  EXPECT_EQ(files[2]->State(), DownLoaderState::Wait);
  ASSERT_TRUE(UpdateUntil([&] { return files[0]->IsDone(); }));
  EXPECT_TRUE(files[2]->IsLoading());  // in the same update
  EXPECT_EQ(files[3]->State(), DownLoaderState::Wait);
  ASSERT_TRUE(UpdateUntil([&] { return reports.size() == 4; }));
  EXPECT_THAT(reports, ElementsAre("a came", "c came", "d came", "e came"));
  EXPECT_EQ(host::ReadTextFile(folder / "new/e"), "body");

  // Clearing drops b in the middle of its transfer too, and finished files can no longer be looked
  // up by name.
  queue.Clear();
  queue.Update();
  EXPECT_TRUE(queue.IsFree());
  EXPECT_EQ(queue.GetResourceDownLoader("a"), nullptr);
}

// The first request and six reloads make seven. The first six failures reach the callback, which
// orders the next reload; the seventh goes to GivenUp instead, hence six reports. Six waits of one
// second put the clock past 6.
TEST_F(DownloaderMgrTest, GivesAFileUpAfterSevenFailures) {
  retries = true;
  std::vector<std::string> givenUp;
  queue.GivenUp = [&](const std::string& name) { givenUp.push_back(name); };
  server.Break("/a", {.status = 404});
  Add("a");
  ASSERT_TRUE(UpdateUntil([&] { return !givenUp.empty(); }));
  EXPECT_THAT(givenUp, ElementsAre("a"));
  EXPECT_THAT(reports, SizeIs(6));
  EXPECT_THAT(server.Requests(), SizeIs(7));
  EXPECT_THAT(errors, Each("CDNError：a True responseCode:NotFound " + server.Url() + "/a"));
  EXPECT_GT(host::Time().Now(), 6);
  EXPECT_THAT(TakeLog(host::LogKind::Error), Contains("bundle 被舍弃，下载失败次数过多：a__6"));
}

TEST_F(DownloaderMgrTest, APauseHoldsEverythingButTheTransfers) {
  retries = true;
  server.Break("/a", {.status = 500});
  const auto a = Add("a");
  ASSERT_TRUE(UpdateUntil([&] { return reports.size() == 1; }));
  queue.AddNeedReload("a", 100);  // waits already: changes nothing
  queue.SetPause(true);
  const auto b = Add("b");
  // The counter turns true on its 41st call, so the queue is updated 41 times while neither the
  // reload of a nor the new file b may start.
  UpdateUntil([n = 0]() mutable { return ++n > 40; });
  EXPECT_EQ(a->State(), DownLoaderState::Wait);
  EXPECT_EQ(b->State(), DownLoaderState::Wait);
  // The fault is lifted before the pause, so the waiting reload of a succeeds. Which of a and b
  // comes first is left open, hence the unordered comparison.
  server.Break("/a", {});
  queue.SetPause(false);
  ASSERT_TRUE(UpdateUntil([&] { return reports.size() == 3; }));
  EXPECT_THAT(reports, testing::UnorderedElementsAre("a failed", "a came", "b came"));
}

TEST_F(DownloaderMgrTest, ClearingInACallbackSilencesTheOthers) {
  server.Break("/b", {.silent = true});
  const auto a = Add("a"), b = Add("b"), c = Add("c");
  // This callback runs after the one from Add, so a has already been reported when the queue is
  // emptied. The a added here carries just the reporting callback, which gives the second "a came"
  // and ends the chain.
  a->AddGotWebCallback([&](const std::string&, bool, int) {
    queue.Clear();
    Add("a");
  });
  ASSERT_TRUE(UpdateUntil([&] { return queue.IsFree(); }));
  EXPECT_TRUE(b->IsDestroyed() && c->IsDestroyed());
  EXPECT_THAT(reports, ElementsAre("a came", "a came"));
}

TEST_F(DownloaderMgrTest, RedirectsLeadToKnownFilesOnly) {
  server.Answer("/moved", [](const host::HttpCall&) { return "/a"; });
  server.Break("/moved", {.status = 302});
  for (const bool webRequest : {false, true}) {
    EngineDelegateCore::UseWebRequestForDownLoad = webRequest;
    const auto known = Add("moved");
    ASSERT_TRUE(UpdateUntil([&] { return known->IsDone(); }));
    // The redirected content is stored under the name that was asked for, and removing it leaves
    // the folder empty for the loader below.
    EXPECT_TRUE(host::DeleteFile(folder / "new/moved"));
    // This loader is built from a full address and a size of 0 instead of a known size; the same
    // redirect makes it fail and leaves nothing on disk.
    const auto unknown =
        std::make_shared<ResourceDownLoader>("moved", 0, server.Url() + "/moved", folder / "new/moved", 2048);
    queue.AddDownLoader(unknown);
    ASSERT_TRUE(UpdateUntil([&] { return unknown->IsDone(); }));
    EXPECT_TRUE(unknown->IsFailed());
    EXPECT_THAT(host::ListFiles(folder / "new"), IsEmpty());
  }
}

/// Both transports tell the same failures, each in its own words.
TEST_F(DownloaderMgrTest, ChecksWhatCame) {
  // An empty detail stands for success; otherwise it is the text expected between "responseCode:"
  // and the address.
  struct Case {
    bool webRequest;
    Fault fault;
    int size;
    const char* md5;
    const char* detail;
  };
  const std::string md5 = "841A2D689AD86BD1611447453C22C6FC";  // of "body"
  // Four bytes come, so 5 and 3 miss the size on either side, while "00" passes the size and fails
  // on the hash. In the rows with a web request the wrong size is told even though the hash fits.
  for (const Case& c : {
           Case{false, {}, 4, md5.c_str(), ""},
           Case{false, {}, 5, "", "Http ReadData Exception:4 bytes came instead of 5"},
           Case{false, {}, 3, "", "Http ReadData Exception:4 bytes came instead of 3"},
           Case{false, {}, 4, "00", "Http ReadData Exception:The content is damaged"},
           Case{true, {}, 4, md5.c_str(), ""},
           Case{true, {}, 5, md5.c_str(), "web.downloadedBytes error!4/5 responseCode:200"},
           Case{true, {}, 3, md5.c_str(), "web.downloadedBytes error!4/3 responseCode:200"},
           Case{true, {}, 4, "00", "The content is damaged responseCode:200"},
           Case{true, {.status = 404}, 4, "", "res not found! responseCode:404"},
           Case{true, {.status = 500}, 4, "", "responseCode:500"},
       }) {
    EngineDelegateCore::UseWebRequestForDownLoad = c.webRequest;
    server.Break("/a", c.fault);
    errors.clear();
    const auto file = Add("a", c.size, c.md5);
    ASSERT_TRUE(UpdateUntil([&] { return file->IsDone(); }));
    const std::string detail = c.detail;
    EXPECT_EQ(file->Progress(), detail.empty() ? 1 : 0);
    if (detail.empty()) {
      EXPECT_THAT(errors, IsEmpty());
    } else {
      EXPECT_THAT(errors, ElementsAre("CDNError：a True responseCode:" + detail + " " + server.Url() + "/a"));
    }
    // Deleting succeeds just when the file was written, so this checks the outcome and clears the
    // way for the next row. The listing after it shows that no temporary file was left either.
    EXPECT_EQ(host::DeleteFile(folder / "new/a"), detail.empty());
    EXPECT_THAT(host::ListFiles(folder / "new"), IsEmpty());
  }
}

}  // namespace
}  // namespace velmora
