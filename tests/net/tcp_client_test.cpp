#include "net/tcp_client.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/clock.h"
#include "protocol/msg/login.h"
#include "protocol/msg/msg_def.h"
#include "protocol/msg/player.h"
#include "support/host_test.h"
#include "world/game_server.h"

namespace velmora::MsgUtils {
namespace {

using namespace msg;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

class TcpClientTest : public HostTest {
 protected:
  TcpClientTest() {
    TcpClient::LoopSleepMS = 1;
    client.SetConnectSucceedCallback([this] { events += "up "; });
    client.SetConnectFailedCallback([this] { events += "failed "; });
    client.SetConnectExceptionCallback([this] { events += "broken "; });
  }
  bool Until(const std::function<bool()>& done, float seconds = 0.001f) {
    return StepUntil(
        [&] {
          client.Update();
          return done();
        },
        seconds);
  }
  bool UntilEvent(const std::string& text) {
    return Until([&] { return events.find(text) != events.npos; });
  }
  void Connect() {
    ASSERT_TRUE(client.Connect("127.0.0.1", server.Port()));
    ASSERT_TRUE(UntilEvent("up"));
  }
  std::string Errors() {
    std::string all;
    for (const std::string& line : TakeLog(host::LogKind::Error)) all += line;
    return all;
  }

  GameServer server;
  TcpClient client;
  std::string events;
};

TEST_F(TcpClientTest, ShakesHandsSendsAndReceivesInOrder) {
  std::vector<int> heard;
  MsgHandler::Reg(MsgDef::SCHumanKick, [&heard](std::shared_ptr<msg_base> m) { heard.push_back(m->_msgid()); });
  MsgHandler::Reg(MsgDef::SCAccountReconnectResult, [&heard](std::shared_ptr<msg_base> m) {
    heard.push_back(dynamic_cast<SCAccountReconnectResult&>(*m).resultCode);
  });
  server.HoldKey(true);
  Connect();
  EXPECT_TRUE(client.IsConnected());
  client.Send(std::make_shared<CSInitData>());
  Bytes raw(8);
  TcpClient::SetBufferInt(raw, 8, 0);
  TcpClient::SetBufferInt(raw, 777, 4);
  client.SendRaw(raw, 8);
  Until([n = 0]() mutable { return ++n > 20; });
  EXPECT_THAT(server.TakeReceived(), ElementsAre()) << "nothing goes before the key has come";

  const std::string key = "Velmora test key";
  Bytes first = {0, 0, 0, static_cast<uint8_t>(4 + key.size())};
  first.insert(first.end(), key.begin(), key.end());
  server.SendBytes(first);
  server.Send(SCHandShake());
  server.Send(SCHumanKick());
  server.Send(MsgDef::SCHumanKick, {0x0A});  // damaged: skipped
  server.Send(MsgDef::SCAccountReconnectResult, {1, 2});
  server.Send(MsgDef::SCAccountReconnectResult, {1, 2, 3});
  std::vector<int> received;
  EXPECT_TRUE(Until([&] {
    for (const int id : server.TakeReceived()) received.push_back(id);
    client.DealMessage();
    return received.size() == 3 && heard.size() == 3;
  }));
  EXPECT_THAT(received, testing::UnorderedElementsAre(MsgDef::CSInitData, 777, MsgDef::CSHandShake));
  EXPECT_THAT(heard, ElementsAre(MsgDef::SCHumanKick, 0, -1));
}

TEST_F(TcpClientTest, PingsAndMissesTheAnswer) {
  Connect();
  client.CanPing(true);
  EXPECT_TRUE(Until([&] { return !server.LastBody(MsgDef::CSPing).empty(); }, 0.01f));
  server.On(MsgDef::CSPing, [](auto) {});  // silent from here on
  Until([n = 0]() mutable { return ++n > 50; }, 0);  // the last answer has come
  client.CanPing(true);
  Step(1, 59.9f);
  Until([n = 0]() mutable { return ++n > 20; }, 0);
  EXPECT_EQ(events, "up ");
  Step(1, 0.2f);
  EXPECT_TRUE(UntilEvent("broken"));
  EXPECT_THAT(Errors(), HasSubstr("exceptionCode = 6"));
  EXPECT_TRUE(Until([&] { return !client.IsValid(); }));
}

TEST_F(TcpClientTest, EveryEndOfTheServerIsToldOnce) {
  const std::pair<const char*, std::function<void()>> ends[] = {
      {"exceptionCode = 0", [this] { server.Drop(); }},
      {"exceptionCode = ", [this] { server.Drop(true); }},
      {"exceptionCode = 3",
       [this] {
         server.SendBytes({0x80, 0, 0, 0});
       }},
  };
  for (const auto& [code, end] : ends) {
    events.clear();
    Connect();
    end();
    ASSERT_TRUE(UntilEvent("broken")) << code;
    ASSERT_TRUE(Until([&] { return !client.IsValid(); }));
    EXPECT_EQ(events, "up broken ");
    EXPECT_THAT(Errors(), HasSubstr(code));
  }
}

TEST_F(TcpClientTest, RefusedUnknownAndAbandoned) {
  int closedPort;
  { closedPort = GameServer().Port(); }
  EXPECT_TRUE(client.Connect("127.0.0.1", closedPort));
  EXPECT_FALSE(client.Connect("127.0.0.1", server.Port())) << "one attempt at a time";
  EXPECT_TRUE(UntilEvent("failed"));
  events.clear();
  EXPECT_FALSE(client.Connect("no such host", 1));
  EXPECT_TRUE(UntilEvent("failed"));

  events.clear();
  EXPECT_TRUE(client.Connect("127.0.0.1", server.Port()));
  client.Close(true);
  EXPECT_TRUE(client.Connect("127.0.0.1", closedPort));
  EXPECT_TRUE(UntilEvent("failed"));
  EXPECT_EQ(events, "failed ") << "the first attempt's result reaches nobody";
  EXPECT_FALSE(client.IsValid());
}

TEST_F(TcpClientTest, ClosesInTheMiddleOfEverything) {
  client.SetConnectSucceedCallback([this] {
    events += "up ";
    client.Close(true);
  });
  for (int i = 0; i < 20; ++i) {
    events.clear();
    ASSERT_TRUE(client.Connect("127.0.0.1", server.Port()));
    ASSERT_TRUE(UntilEvent("up"));
    ASSERT_TRUE(Until([&] { return !client.IsValid(); }));
  }
  client.SetConnectSucceedCallback([this] { events += "up "; });
  events.clear();
  Connect();  // and the end of the test drops a living connection
}

class DispatchTest : public TcpClientTest {
 protected:
  void Queue(int id, int count) {
    Connect();
    for (int i = 0; i < count; ++i) server.Send(id, {});
    ASSERT_TRUE(Until([&] { return client.GetUndealMessageNum() == count; }));
  }
};

TEST_F(DispatchTest, KeepsTheFramesBudget) {
  int dealt = 0;
  MsgHandler::Reg(MsgDef::SCHumanKick, [&dealt](auto) {
    ++dealt;
    Clock::Main().Advance(0.001);
    if (dealt == 1) throw std::runtime_error("the others go on");
  });
  Queue(MsgDef::SCHumanKick, 100);
  client.DealMessage();
  EXPECT_EQ(dealt, 30) << "30 ms, all for native messages when no script message waits";
  EXPECT_TRUE(TcpClient::IsDealMsgBusy);
  TcpClient::UseThreshold = false;
  client.DealMessage();
  EXPECT_EQ(dealt, 100);
}

TEST_F(DispatchTest, DropsWhatIsOfNoUseAfterAPause) {
  for (const int id : {1304, 1530, MsgDef::SCHumanKick}) MsgHandler::Reg(id, [](auto) {});
  Connect();
  for (const int id : {1304, MsgDef::SCHumanKick, 1530, MsgDef::SCHumanKick}) server.Send(id, {});
  ASSERT_TRUE(Until([&] { return client.GetUndealMessageNum() == 4; }));
  EXPECT_EQ(client.DiscardUndealMessage(), 2);
  EXPECT_EQ(client.GetUndealMessageNum(), 2);
}

TEST(MsgHandlerTest, AHandlerIsHeldOnceAndLast) {
  std::string trace;
  const MsgAction a = [&trace](auto) { trace += "a"; }, b = [&trace](auto) { trace += "b"; };
  for (const MsgAction& handler : {a, b, a}) MsgHandler::Reg(5, handler);
  MsgHandler::Call(5, nullptr);
  EXPECT_EQ(trace, "ba");
  MsgHandler::UnReg(5, a);
  MsgHandler::UnReg(5, b);
  MsgHandler::Call(5, nullptr);
  EXPECT_EQ(trace, "ba");
  EXPECT_TRUE(MsgHandler::ParseMessage(5, {})) << "once registered, it is decoded";
  EXPECT_FALSE(MsgHandler::ParseMessage(6, {}));
}

}  // namespace
}  // namespace velmora::MsgUtils
