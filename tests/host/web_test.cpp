#include "host/web/web.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>

#include "host/assets/bundle.h"
#include "host/device/files.h"
#include "host/draw/picture.h"
#include "host/threads.h"
#include "host/web/exchange.h"
#include "host/web/url.h"
#include "support/host_test.h"
#include "support/name_service.h"
#include "world/web_host.h"

namespace velmora::host {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

TEST(UrlTest, EscapesAndComesBack) {
  EXPECT_EQ(EscapeUrl("a b+c/&=é~"), "a%20b%2bc%2f%26%3d%c3%a9~");
  EXPECT_EQ(UnescapeUrl(EscapeUrl("a b+c/&=é~")), "a b+c/&=é~");
  EXPECT_EQ(UnescapeUrl("a+b%2", true), "a b%2");
  EXPECT_EQ(UnescapeUrl("+%zz%4"), "+%zz%4");
  EXPECT_EQ(EscapeAddress("http://host:1/a b/名?x=%20\"1\""), "http://host:1/a%20b/%e5%90%8d?x=%20%221%22");
}

class WebTest : public HostTest {
 protected:
  const WebRequest& Finish(const WebRequest& request) {
    EXPECT_TRUE(StepUntil([&request] { return request.Done(); }));
    return request;
  }

  WebHost server{folder.Path()};
};

TEST_F(WebTest, PlainRequestsAnswerWithTextAndBytes) {
  WriteFile(folder / "a file.txt", AsBytes("\xEF\xBB\xBF内容"));
  server.Answer("/moved", [](const HttpCall&) { return "/a%20file.txt"; });
  server.Break("/moved", {.status = 302});
  server.Break("/missing", {.status = 404});
  server.Answer("/broken", [](const HttpCall&) { return "an explanation"; });
  server.Break("/broken", {.status = 503});

  for (const std::string& address : {server.Url() + "/a file.txt?1.0", server.Url() + "/moved",
                                     "file://" + folder / "a file.txt", folder / "a file.txt"}) {
    const WebRequest answer = Finish(Web().Get(address));
    EXPECT_THAT(answer.Error(), IsEmpty()) << address;
    EXPECT_EQ(answer.Status(), 200);
    EXPECT_EQ(answer.Text(), "内容");
    EXPECT_EQ(answer.Bytes().size(), 9u);
    EXPECT_EQ(answer.Progress(), 1);
  }
  for (const auto& [address, error] : std::vector<std::pair<std::string, std::string>>{
           {server.Url() + "/missing", "404 Not Found"},
           {server.Url() + "/broken", "503 Service Unavailable"},
           {"file://" + folder / "none", "There is no file " + folder / "none"},
           {server.Url() + "/a\r\nHost: other", "The request holds control characters"}}) {
    const WebRequest answer = Finish(Web().Get(address));
    EXPECT_EQ(answer.Error(), error);
    EXPECT_THAT(answer.Text(), IsEmpty());
  }
  EXPECT_THAT(Finish(Web().Get("ftp://127.0.0.1/a")).Error(), Not(IsEmpty()));
  EXPECT_EQ(server.Requests().size(), 5u);
}

TEST_F(WebTest, AnswersBecomePicturesAndBundles) {
  const Bytes picture = host::Picture::Create(3, 2)->Png();
  const Bytes bundle = {'V', 'L', 'B', '1', 1, 0, 0, 0, 'T', 5, 'a', '.', 't',
                        'x', 't', 23,  0,   0, 0, 2, 0, 0,   0, 'h', 'i'};
  WriteFile(folder / "picture", picture);
  WriteFile(folder / "bundle", bundle);
  const WebRequest asPicture = Finish(Web().Get(server.Url() + "/picture"));
  const WebRequest asBundle = Finish(Web().Get(server.Url() + "/bundle"));
  ASSERT_TRUE(asPicture.Picture());
  EXPECT_EQ(asPicture.Picture()->Width(), 3);
  EXPECT_EQ(asPicture.Picture(), asPicture.Picture());
  ASSERT_TRUE(asBundle.Bundle());
  EXPECT_TRUE(asBundle.Bundle()->Has("a.txt"));

  EXPECT_FALSE(asBundle.Picture());
  EXPECT_FALSE(asPicture.Bundle());
  EXPECT_FALSE(Finish(Web().Get(server.Url() + "/none")).Picture());
  EXPECT_FALSE(WebRequest().Bundle());
}

TEST_F(WebTest, PostsCarryBodyAndHeaders) {
  server.Answer("/form", [](const HttpCall& call) { return call.body; });
  EXPECT_EQ(Finish(Web().PostForm(server.Url() + "/form", {{"mode", "0"}, {"data", "{\"a\": \"b&c\"}"}})).Text(),
            "mode=0&data=%7b%22a%22%3a%20%22b%26c%22%7d");
  const std::string large(3 << 20, 'x');
  EXPECT_EQ(Finish(Web().Post(server.Url() + "/form", large, {{"Content-type", "application/json"}})).Text(), large);

  const std::vector<HttpCall> calls = server.Requests();
  EXPECT_EQ(calls[0].method, "POST");
  EXPECT_THAT(calls[0].headers, testing::Contains(testing::Pair("Content-Type", "application/x-www-form-urlencoded")));
  EXPECT_THAT(calls[1].headers, testing::Contains(testing::Pair("Content-type", "application/json")));
  EXPECT_FALSE(calls[1].expectContinue);
}

TEST_F(WebTest, ADownloadAppearsWholeOrNotAtAll) {
  const std::string body(300'000, 'b');
  server.Answer("/b", [&](const HttpCall&) { return body; });
  struct Case {
    Fault fault;
    int status;
    bool error, written;
  };
  for (const Case& c : {Case{{}, 200, false, true}, Case{{.chunked = true}, 200, false, true},
                        Case{{.noLength = true}, 200, false, true}, Case{{.status = 404}, 404, false, false},
                        Case{{.cutAfter = 200'000}, 200, true, false},
                        Case{{.cutAfter = 200'000, .chunked = true}, 200, true, false}}) {
    server.Break("/b", c.fault);
    const WebRequest answer = Finish(Web().Download(server.Url() + "/b", folder / "in/b"));
    EXPECT_EQ(answer.Status(), c.status);
    EXPECT_EQ(!answer.Error().empty(), c.error) << answer.Error();
    EXPECT_EQ(answer.Received() == 300'000, c.written);
    EXPECT_EQ(ReadTextFile(folder / "in/b"), c.written ? std::optional(body) : std::nullopt);
    EXPECT_EQ(ListFiles(folder.Path(), "*", true).size(), c.written ? 1u : 0u);
    DeleteFile(folder / "in/b");
  }
  server.Break("/b", {});
  EXPECT_THAT(Finish(Web().Download(server.Url() + "/b", "/dev/null/b")).Error(), HasSubstr("Cannot"));
}

TEST_F(WebTest, DroppingOrDisposingCancels) {
  server.Break("/slow", {.silent = true});
  WebRequest kept = Web().Get(server.Url() + "/slow");
  const WebRequest copy = kept;
  Web().Get(server.Url() + "/slow");  // dropped at once
  EXPECT_FALSE(copy.Done());
  kept.Dispose();
  EXPECT_TRUE(copy.Done());
  EXPECT_THAT(copy.Error(), Not(IsEmpty()));
  EXPECT_TRUE(WebRequest().Done());
  nameService = NameService::KeepsSilent;
  const WebRequest lost = Web().Get("http://game.test/");
  StepUntil([rounds = 20]() mutable { return rounds-- == 0; });
  // Nothing waits for servers any more: the pool ends at once.
  const auto start = std::chrono::steady_clock::now();
  Workers::Shared().Stop();
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(5));
}

TEST_F(WebTest, ExchangeTellsTheHeadAndHandsOutPieces) {
  server.Answer("/a", [](const HttpCall&) { return std::string(100'000, 'a'); });
  size_t received = 0;
  const HttpCall call{
      .url = server.Url() + "/a", .userAgent = "agent", .headers = {{"X-Empty", ""}}, .oldProtocol = true};
  const HttpAnswer answer = Exchange(
      call,
      [&](const HttpAnswer& head) {
        EXPECT_EQ(received, 0u);
        EXPECT_EQ(head.length, 100'000);
        return true;
      },
      [&](std::span<const uint8_t> piece) {
        received += piece.size();
        return true;
      });
  EXPECT_EQ(answer.status, 200);
  EXPECT_THAT(answer.error, IsEmpty());
  EXPECT_EQ(received, 100'000u);
  const HttpCall seen = server.Requests()[0];
  EXPECT_TRUE(seen.oldProtocol);
  EXPECT_EQ(seen.userAgent, "agent");
  EXPECT_THAT(seen.headers, testing::Contains(testing::Pair("X-Empty", "")));
}

TEST_F(WebTest, ExchangeEndsInEveryWay) {
  server.Answer("/a", [](const HttpCall&) { return "body"; });
  server.Answer("/loop", [](const HttpCall&) { return "/loop"; });
  server.Break("/loop", {.status = 301});
  server.Break("/silent", {.silent = true});
  const auto yes = [](const auto&) { return true; };
  const auto no = [](const auto&) { return false; };
  const auto fails = [](const auto&) -> bool { throw std::runtime_error("disk full"); };
  const HttpCall call{.url = server.Url() + "/a"};

  EXPECT_THAT(Exchange(call, no, fails).error, IsEmpty());
  EXPECT_THAT(Exchange(call, yes, no).error, IsEmpty());
  EXPECT_THROW(Exchange(call, yes, fails), std::runtime_error);
  EXPECT_THAT(Exchange({.url = server.Url() + "/loop"}, yes, yes).error, HasSubstr("redirects"));
  EXPECT_EQ(Exchange({.url = server.Url() + "/loop", .followRedirects = false}, yes, yes).status, 301);
  EXPECT_THAT(Exchange({.url = "http://127.0.0.1:1/"}, fails, fails).error, HasSubstr("connect"));
  EXPECT_THAT(Exchange({.url = server.Url() + "/a", .headers = {{"A", "b\nC: d"}}}, fails, fails).error,
              HasSubstr("control"));

  const HttpCall silent{.url = server.Url() + "/silent", .idleSeconds = 1};
  EXPECT_EQ(Exchange(silent, fails, fails).status, 0);
  std::stop_source stop;
  const std::jthread stopper = Thread("stopper", [&, before = server.Requests().size()](const std::stop_token&) {
    while (server.Requests().size() == before) std::this_thread::yield();
    stop.request_stop();
  });
  EXPECT_EQ(Exchange({.url = server.Url() + "/silent"}, fails, fails, stop.get_token()).error,
            "The request was cancelled");
}

}  // namespace
}  // namespace velmora::host
