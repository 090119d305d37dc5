#include "net/tcp_client.h"

#include <gmock/gmock.h>

#include <atomic>
#include <mutex>
#include <sstream>
#include <thread>

#include "app/main.h"
#include "base/clock.h"
#include "base/describe.h"
#include "config/sqlite_helper.h"
#include "host/assets/bundle.h"
#include "host/device/files.h"
#include "host/script/domain.h"
#include "host/tree/node.h"
#include "net/msg_handler.h"
#include "protocol/msg/login.h"
#include "protocol/msg/msg_def.h"
#include "protocol/msg/player.h"
#include "protocol/msg_parser.h"
#include "support/closed_port.h"
#include "support/host_test.h"
#include "support/name_service.h"
#include "support/quiet_main.h"
#include "world/config_pack.h"
#include "world/game_server.h"

namespace velmora::MsgUtils {
namespace {

using namespace msg;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class TcpClientTest : public HostTest {
 protected:
  TcpClientTest() {
    TcpClient::LoopSleepMS = 1;
    MakeClient();
  }

  void MakeClient() {
    client = std::make_unique<TcpClient>();
    client->SetConnectSucceedCallback([this] { events += "up "; });
    client->SetConnectFailedCallback([this] { events += "failed "; });
    client->SetConnectExceptionCallback([this] { events += "broken "; });
  }

  bool Until(const std::function<bool()>& done, float seconds = 0) {
    return StepUntil(
        [&] {
          client->Update(dealing);
          return done();
        },
        seconds);
  }
  bool UntilEvent(const std::string& event) {
    return Until([&] { return events.find(event) != events.npos; });
  }
  void Rounds(int count) {
    Until([&count] { return count-- == 0; });
  }
  /// The thread goes on, but nobody looks after the client.
  void Pause() {
    StepUntil([rounds = 10]() mutable { return rounds-- == 0; });
  }
  void Connect() {
    const int before = server.Connections();
    events.clear();
    ASSERT_TRUE(client->Connect("127.0.0.1", server.Port()));
    ASSERT_TRUE(UntilEvent("up"));
    ASSERT_TRUE(Until([&] { return server.Connections() > before; }));
  }
  std::string Errors() {
    client->Update();  // writes the lines that wait
    std::string all;
    for (const std::string& line : TakeLog(host::LogKind::Error)) all += line;
    return all;
  }
  /// Notes the messages of that id when they are dealt with.
  void Hear(int id) {
    MsgHandler::Reg(id, MsgAction::While(&here, [this, id](const msg_base&) { heard.push_back(id); }));
  }
  static Bytes RawFrame(int id, int size) {
    Bytes frame(static_cast<size_t>(size));
    TcpClient::SetBufferInt(frame, size, 0);
    TcpClient::SetBufferInt(frame, id, 4);
    return frame;
  }

  GameServer server;
  std::unique_ptr<TcpClient> client;
  std::string events;
  std::vector<int> heard;
  bool dealing = false;  // as `Update` is told
  Tracked here;
};

TEST_F(TcpClientTest, SendsNothingBeforeTheKeyAndMessagesBeforeRawFrames) {
  server.Greet({});
  Connect();
  EXPECT_TRUE(client->IsConnected());
  client->Send(std::make_shared<CSInitData>());
  Bytes raw = RawFrame(777, 12);
  raw.resize(20);
  client->SendRaw(raw, 12);
  raw.assign(20, 0);
  client->Send(std::make_shared<CSQueryCharacters>());
  EXPECT_THROW(client->SendRaw(raw, 21), std::out_of_range);
  Rounds(20);
  EXPECT_THAT(server.Received(), IsEmpty());

  server.SendBytes(GameServer::KeyFrame());
  EXPECT_TRUE(Until([&] { return server.Received().size() == 3; }));
  EXPECT_THAT(server.Received(), ElementsAre(MsgDef::CSInitData, MsgDef::CSQueryCharacters, 777));

  Clock::Main().Advance(1.5);
  server.Send(SCHandShake());
  EXPECT_TRUE(Until([&] { return server.Last<CSHandShake>().has_value(); }));
  EXPECT_EQ(server.Last<CSHandShake>()->onlineTime, 1500);
}

TEST_F(TcpClientTest, DecodesWhatSomebodyHears) {
  constexpr int withoutClass = 1205;
  for (const int id : {MsgDef::SCHumanKick, withoutClass}) Hear(id);
  MsgHandler::Reg(MsgDef::SCAccountReconnectResult, MsgAction::While(&here, [this](const msg_base& result) {
                    heard.push_back(dynamic_cast<const SCAccountReconnectResult&>(result).resultCode);
                  }));
  Connect();
  server.Send(withoutClass, Bytes{8, 1});
  server.Send(MsgDef::SCHumanKick, Bytes{10});  // damaged
  server.Send(MsgDef::SCInitData, Bytes{10});   // nobody minds
  server.Send(SCHumanKick());
  for (const int size : {2, 0, 10}) server.Send(MsgDef::SCAccountReconnectResult, Bytes(static_cast<size_t>(size)));
  EXPECT_TRUE(Until([&] { return client->GetUndealMessageNum() == 5; }));
  client->DealMessage();
  EXPECT_THAT(heard, ElementsAre(withoutClass, MsgDef::SCHumanKick, 0, -1, -1));
}

TEST_F(TcpClientTest, WhatTheSocketDoesNotTakeGoesFirstLater) {
  Connect();
  server.Stall(true);
  constexpr int count = 120;  // 8 MB: more than two sockets hold
  for (int i = 0; i < count; ++i) client->SendRaw(RawFrame(2'000 + i, 65'536), 65'536);
  Rounds(100);
  server.Stall(false);
  EXPECT_TRUE(Until([&] { return server.Received().size() == count + 1; }));
  std::vector<int> expected = {MsgDef::CSHandShake};
  for (int i = 0; i < count; ++i) expected.push_back(2'000 + i);
  EXPECT_EQ(server.Received(), expected);
}

TEST_F(TcpClientTest, PingsAndMissesTheAnswer) {
  Connect();
  client->CanPing(true);
  EXPECT_TRUE(Until([&] { return server.Last<CSPing>().has_value(); }));
  server.On<CSPing>([](const CSPing&) {});
  Rounds(50);  // the answer has come
  Clock::Main().Advance(59.9);
  Rounds(20);
  EXPECT_EQ(events, "up ");
  Clock::Main().Advance(0.2);
  EXPECT_TRUE(UntilEvent("broken"));
  ASSERT_TRUE(Until([&] { return !client->IsValid(); }));
  EXPECT_THAT(Errors(), HasSubstr("exceptionCode = 6"));
  EXPECT_FALSE(client->CanPing());
}

TEST_F(TcpClientTest, EveryBreakIsToldOnceAndLeavesNothingBehind) {
  const Bytes key = GameServer::KeyFrame();
  const auto sends = [this](Bytes bytes) { return [this, bytes] { server.SendBytes(bytes); }; };
  const auto hangsUp = [this] { server.HangUp(); };
  const auto resets = [this] { server.Reset(); };
  struct Case {
    const char* what;
    Bytes greeting;
    std::function<void()> then;
    const char* code;
  };
  const Case cases[] = {
      {"closed before the key", {}, hangsUp, "= 0"},
      {"reset before the key", {}, resets, "= "},
      {"a key that is too short", {0, 0, 0, 4}, [] {}, "= 3"},
      {"closed within the key", {0, 0, 0, 9, 1}, hangsUp, "= 0"},
      {"closed", key, hangsUp, "= 0"},
      {"reset", key, resets, "= "},
      {"a negative length", key, sends({0x80, 0, 0, 0}), "= 3"},
      {"a length that is too large", key, sends({0, 4, 0, 5}), "= 3"},
      {"closed within a frame", key,
       [&] {
         sends({0, 0, 0, 100, 0, 0, 4})(), hangsUp();
       },
       "= 0"},
      {"silent before the key",
       {},
       [this] {
         client->CanPing(true);
         Clock::Main().Advance(60);
       },
       "= 6"},
      {"deaf", key,
       [this] {
         server.Stall(true);
         for (int i = 0; i < 120; ++i) client->SendRaw(RawFrame(1, 65'536), 65'536);
         Rounds(20);
         client->CanPing(true);
         Clock::Main().Advance(60);
       },
       "= 6"},
      {"a message that is too large", key,
       [this] {
         auto large = std::make_shared<CSInitData>();
         *large->GetExtensionObject(true) = Bytes(65'529);
         client->Send(large);
       },
       "= 2"},
  };
  for (const Case& broken : cases) {
    SCOPED_TRACE(broken.what);
    server.Greet(broken.greeting);
    Connect();
    broken.then();
    ASSERT_TRUE(UntilEvent("broken"));
    ASSERT_TRUE(Until([&] { return !client->IsValid(); }));
    EXPECT_EQ(events, "up broken ");
    EXPECT_THAT(Errors(), HasSubstr(std::string("exceptionCode ") + broken.code));
    server.Stall(false);
  }
  server.Greet(key);
  Connect();
  client->Send(std::make_shared<CSInitData>());
  EXPECT_TRUE(Until([&] { return server.Last<CSInitData>().has_value(); }));
}

TEST_F(TcpClientTest, TheServersLastWordsAreHeardBeforeTheEnd) {
  Hear(MsgDef::SCHumanKick);
  const std::function<void()> ends[] = {[this] { server.HangUp(); }, [this] { server.Reset(); }};
  for (const int pause : {0, 100}) {
    for (const auto& end : ends) {
      for (const bool writing : {false, true}) {
        SCOPED_TRACE(pause + writing);
        TcpClient::LoopSleepMS = pause;
        heard.clear();
        Connect();
        server.Send(SCHumanKick());
        end();
        for (int i = 0; writing && i < 100; ++i) client->Send(std::make_shared<CSInitData>());
        ASSERT_TRUE(StepUntil([&] { return client->GetUndealMessageNum() == 1; }));
        Pause();
        dealing = true;
        Rounds(1);
        EXPECT_EQ(events, "up ");
        client->DealMessage();
        EXPECT_THAT(heard, ElementsAre(MsgDef::SCHumanKick));
        EXPECT_TRUE(UntilEvent("broken"));
      }
    }
  }
}

TEST_F(TcpClientTest, ARefusalMayComeBeforeTheClientKnowsThatItIsConnected) {
  Hear(MsgDef::SCHumanKick);
  Bytes greeting = GameServer::KeyFrame();
  const Bytes kick = RawFrame(MsgDef::SCHumanKick, 8);
  greeting.insert(greeting.end(), kick.begin(), kick.end());
  server.Greet(greeting);
  client->SetConnectSucceedCallback([this] {
    app.Wait(50);  // the connection ends meanwhile
    dealing = true;
  });
  ASSERT_TRUE(client->Connect("127.0.0.1", server.Port()));
  ASSERT_TRUE(StepUntil([&] { return server.Connections() == 1; }));
  server.Reset();
  Pause();
  EXPECT_TRUE(Until([&] { return client->GetUndealMessageNum() == 1; }));
  client->DealMessage();
  EXPECT_THAT(heard, ElementsAre(MsgDef::SCHumanKick));
  EXPECT_TRUE(UntilEvent("broken"));
}

TEST_F(TcpClientTest, NothingIsHeardOfAConnectionThatWasClosed) {
  MsgHandler::Reg(MsgDef::SCHumanKick, MsgAction::While(&here, [this](const msg_base&) {
                    heard.push_back(MsgDef::SCHumanKick);
                    client->Close(true);
                  }));
  Connect();
  for (int i = 0; i < 10; ++i) server.Send(SCHumanKick());
  ASSERT_TRUE(Until([&] { return client->GetUndealMessageNum() == 10; }));
  for (int i = 0; i < 10; ++i) server.Send(SCHumanKick());
  client->DealMessage();
  client->DealMessage();
  EXPECT_EQ(heard.size(), 1);
  ASSERT_TRUE(Until([&] { return !client->IsValid(); }));
  EXPECT_EQ(client->GetUndealMessageNum(), 0);
}

TEST_F(TcpClientTest, AttemptsFailOrAreGivenUp) {
  const ClosedPort closed;
  EXPECT_TRUE(client->Connect("127.0.0.1", closed.Port()));
  EXPECT_FALSE(client->Connect("127.0.0.1", server.Port())) << "one at a time";
  EXPECT_TRUE(UntilEvent("failed"));
  events.clear();
  EXPECT_FALSE(client->Connect("127.0.0.1", -1)) << "it cannot even begin";
  EXPECT_EQ(events, "");
  client->Update();
  EXPECT_EQ(events, "failed ");

  events.clear();
  EXPECT_TRUE(client->Connect("127.0.0.1", closed.Port()));
  client->Close(true);
  EXPECT_TRUE(client->Connect("127.0.0.1", server.Port()));
  EXPECT_TRUE(UntilEvent("up"));
  EXPECT_FALSE(client->Connect("127.0.0.1", server.Port())) << "a connection is held";
  Rounds(50);
  EXPECT_EQ(events, "up ") << "the first attempt disturbs nobody";
}

TEST_F(TcpClientTest, NeverWaitsForTheNameOfItsServer) {
  const auto connect = [this](NameService service) {
    client->Close(true);
    ASSERT_TRUE(Until([&] { return !client->IsValid(); }));
    events.clear();
    nameService = service;
    EXPECT_TRUE(client->Connect("game.test", server.Port()));
    EXPECT_FALSE(client->Connect("game.test", server.Port())) << "one at a time";
  };
  connect(NameService::KeepsSilent);
  Rounds(5);
  EXPECT_EQ(events, "");
  nameService = NameService::Knows;
  nameService.notify_all();
  EXPECT_TRUE(UntilEvent("up"));

  connect(NameService::Forgets);
  EXPECT_TRUE(UntilEvent("failed"));

  connect(NameService::KeepsSilent);
  client->Close(true);
  EXPECT_TRUE(client->Connect("127.0.0.1", server.Port()));
  EXPECT_TRUE(UntilEvent("up")) << "another server, meanwhile";

  connect(NameService::KeepsSilent);  // the program ends all the same
}

TEST_F(TcpClientTest, ClosesAtAnyMoment) {
  client->SetConnectSucceedCallback([this] {
    events += "up ";
    client->Close(true);
  });
  for (int i = 0; i < 20; ++i) {
    Connect();
    ASSERT_TRUE(Until([&] { return !client->IsValid(); }));
    ASSERT_EQ(events, "up ");
  }
  for (int rounds = 0; rounds < 10; ++rounds) {
    client = std::make_unique<TcpClient>();
    ASSERT_TRUE(client->Connect("127.0.0.1", server.Port()));
    Rounds(rounds);
  }
}

/// A server that sends the same frames for as long as the client takes them.
class FloodTest : public TcpClientTest {
 protected:
  ~FloodTest() override { client = nullptr; }  // then the server can send no more

  void Flood(const Bytes& frame) {
    Connect();
    Bytes frames;
    while (frames.size() < 65'536) frames.insert(frames.end(), frame.begin(), frame.end());
    flood = std::jthread([this, frames](const std::stop_token& stop) {
      while (!stop.stop_requested()) {
        server.SendBytes(frames);
        ++sent;
      }
    });
  }
  std::atomic<int> sent = 0;
  std::jthread flood;
};

TEST_F(FloodTest, MessagesAreReadAsFastAsTheyAreDealtWith) {
  Hear(MsgDef::SCHumanKick);
  Flood(RawFrame(MsgDef::SCHumanKick, 8));
  client->CanPing(true);
  const auto full = [&] { return client->GetUndealMessageNum() > 53'000; };
  ASSERT_TRUE(Until(full));
  Clock::Main().Advance(100);
  Rounds(50);
  EXPECT_EQ(events, "up ") << "the answer to a ping may be among what nobody reads";
  EXPECT_LT(client->GetUndealMessageNum(), 100'000);
  client->DealMessage();
  EXPECT_TRUE(Until(full)) << "it goes on";
  client->Close(true);
  EXPECT_TRUE(Until([&] { return !client->IsValid(); }));
}

TEST_F(FloodTest, AServerThatTakesNoAnswersIsNotHeardAnyMore) {
  server.Stall(true);
  Flood(RawFrame(MsgDef::SCHandShake, 8));
  client->CanPing(true);
  int before = 0, same = 0;
  ASSERT_TRUE(Until([&] {  // the client has stopped to read
    same = sent == before ? same + 1 : 0;
    before = sent;
    return same == 100;
  }));
  Clock::Main().Advance(60);
  EXPECT_TRUE(UntilEvent("broken"));
}

TEST_F(FloodTest, DamagedMessagesDoNotFillTheLog) {
  Hear(MsgDef::SCHumanKick);
  Bytes damaged = RawFrame(MsgDef::SCHumanKick, 9);
  damaged.back() = 10;
  Flood(damaged);
  EXPECT_TRUE(Until([&] { return sent > 10; }));
  client->Close(true);
  EXPECT_TRUE(Until([&] { return !client->IsValid(); }));
  EXPECT_LT(TakeLog(host::LogKind::Error).size(), 120);
}

/// The scripts' parser: decodes as the client does, on the connection's thread, which a test may hold up meanwhile.
class ScriptParser : public host::Instance {
 public:
  static std::shared_ptr<msg_base> Parse(int id, std::span<const uint8_t> body) {
    ++calls;
    std::lock_guard lock(busy);
    return MsgParser::Parse(id, body);
  }
  static inline std::atomic<int> calls = 0;
  static inline std::mutex busy;
};

class DealMessageTest : public TcpClientTest {
 protected:
  static void SetUpTestSuite() {
    Describe<ScriptParser>("Game.Message.MsgParser").Script().Static("Parse", &ScriptParser::Parse);
  }
  DealMessageTest() {
    TcpClient::UseThreshold = true;
    std::istringstream assembly("script-assembly 1\nGame.Message.MsgParser");
    const Ref<Main> main = host::Node::Create("main")->Add<QuietMain>();
    main->appdomain = std::make_unique<host::Domain>(host::Jit::None);
    main->appdomain->Load(assembly);
    Step();

    const std::string tables = folder / "tables";
    host::WriteFile(tables + "/ConfParam.json", AsBytes(R"([{"sn": "highILMsgIDs", "value": "5, 1180"}])"));
    SQLiteLoad::OnLoadFile("ConfData.bytes", host::TextAsset::Create("ConfData", PackConfig(tables)));
    MakeClient();
  }
  ~DealMessageTest() override { client = nullptr; }

  /// Each message takes so long.
  void Hear(int id, double milliseconds) {
    MsgHandler::Reg(id, MsgAction::While(&here, [=, this](const msg_base&) { Deal(id, milliseconds); }));
  }
  void HearInScripts(int id, double milliseconds) {
    MsgHandler::RegIL(id, ScriptMsgAction::While(&here, [=, this](const Value& message) {
                        EXPECT_EQ(message.As<msg_base>()->_msgid(), id);
                        Deal(id, milliseconds);
                      }));
  }
  void Deal(int id, double milliseconds) {
    heard.push_back(id);
    Clock::Main().Advance(milliseconds / 1000);
  }
  void Arrive(int id, int count) {
    const int before = client->GetUndealMessageNum();
    for (int i = 0; i < count; ++i) server.Send(id, {});
    ASSERT_TRUE(Until([&] { return client->GetUndealMessageNum() == before + count; }));
  }
  /// How many were heard of in one frame.
  int Frame(int id) {
    heard.clear();
    client->DealMessage();
    return static_cast<int>(std::ranges::count(heard, id));
  }
};

TEST_F(DealMessageTest, SharesTheFrameBetweenScriptsAndNativeCode) {
  HearInScripts(MsgDef::SCInitData, 0.7);
  Hear(MsgDef::SCHumanKick, 0.9);
  Connect();
  Arrive(MsgDef::SCInitData, 200);
  Arrive(MsgDef::SCHumanKick, 100);
  EXPECT_EQ(Frame(MsgDef::SCInitData), 26) << "18 ms";
  EXPECT_EQ(std::ranges::count(heard, MsgDef::SCHumanKick), 14) << "12 ms";
  EXPECT_TRUE(TcpClient::IsDealMsgBusy);

  TcpClient::UseThreshold = false;
  EXPECT_EQ(Frame(MsgDef::SCInitData), 174);
  EXPECT_EQ(client->GetUndealMessageNum(), 0);
}

TEST_F(DealMessageTest, UrgentOnesTakeTheTimeOfTheOthers) {
  HearInScripts(MsgDef::SCServerInfo, 1);
  HearInScripts(MsgDef::SCInitData, 0.7);
  Connect();
  Arrive(MsgDef::SCInitData, 50);
  Arrive(MsgDef::SCServerInfo, 100);
  EXPECT_EQ(Frame(MsgDef::SCServerInfo), 100);
  EXPECT_EQ(heard[99], MsgDef::SCServerInfo) << "they come first";
  EXPECT_EQ(std::ranges::count(heard, MsgDef::SCInitData), 13) << "9 ms";
}

TEST_F(DealMessageTest, ManyMessagesDoNotHoldTheFrame) {
  Hear(MsgDef::SCHumanKick, 0.011);
  Connect();
  Arrive(MsgDef::SCHumanKick, 10'000);
  const double start = Clock::Main().Seconds();
  Frame(MsgDef::SCHumanKick);
  EXPECT_NEAR(Clock::Main().Seconds() - start, 0.030, 0.0001) << "what the scripts leave is for native messages";
}

TEST_F(DealMessageTest, AFloodWaitsForTheNextFrameWhateverItIs) {
  HearInScripts(MsgDef::SCServerInfo, 0.1);  // urgent
  HearInScripts(MsgDef::SCInitData, 0.1);
  Connect();
  TcpClient::UseThreshold = false;
  for (const int id : {MsgDef::SCServerInfo, MsgDef::SCInitData}) {
    Arrive(id, 5000);
    EXPECT_EQ(Frame(id), 1000);
    while (client->GetUndealMessageNum() > 0) client->DealMessage();
  }
}

TEST_F(DealMessageTest, AFailingHandlerEndsItsMessageOnly) {
  MsgHandler::Reg(MsgDef::SCHumanKick,
                  MsgAction::While(&here, [](const msg_base&) { throw std::runtime_error("no {0}"); }));
  Hear(MsgDef::SCHumanKick, 0);
  Hear(MsgDef::SCServerInfo, 0);
  Connect();
  Arrive(MsgDef::SCHumanKick, 1);
  Arrive(MsgDef::SCServerInfo, 1);
  client->DealMessage();
  EXPECT_THAT(heard, ElementsAre(MsgDef::SCServerInfo));
  const std::string errors = Errors();
  EXPECT_THAT(errors, HasSubstr("no {0}"));
  EXPECT_THAT(errors, HasSubstr("====错误 网络日志：解析消息包出错 ! msgid:1200"));
}

TEST_F(DealMessageTest, AFailedWriteDoesNotHideWhatTheServerSaidBefore) {
  HearInScripts(MsgDef::SCInitData, 0);
  Hear(MsgDef::SCHumanKick, 0);
  Connect();
  std::unique_lock lock(ScriptParser::busy);
  server.Send(SCInitData());
  ASSERT_TRUE(Until([] { return ScriptParser::calls > 0; }));
  server.Kick("");
  server.Reset();
  client->Send(std::make_shared<CSInitData>());
  ASSERT_TRUE(Until([&] { return !client->IsConnected(); }));
  lock.unlock();  // the thread goes on with writing
  ASSERT_TRUE(StepUntil([&] { return client->GetUndealMessageNum() == 2; }));
  EXPECT_EQ(Frame(MsgDef::SCHumanKick), 1);
}

TEST_F(DealMessageTest, DropsWhatWasOfUseInItsMomentOnly) {
  for (const int id : {1304, 1530, 1200}) Hear(id, 0);
  HearInScripts(1311, 0);
  Connect();
  for (const int id : {1304, 1200, 1311, 1530, 1200}) Arrive(id, 1);
  EXPECT_EQ(client->DiscardUndealMessage(), 3);
  EXPECT_EQ(Frame(1200), 2);
}

TEST(MsgHandlerTest, AnIdHoldsAHandlerOnceAndTheLatestLast) {
  std::string trace;
  const MsgAction a = [&trace](const auto&) { trace += "a"; }, b = [&trace](const auto&) { trace += "b"; };
  for (const MsgAction& handler : {a, b, a}) MsgHandler::Reg(5, handler);
  MsgHandler::Call(5, CSPing());
  EXPECT_EQ(trace, "ba");
  for (const MsgAction& handler : {a, b}) MsgHandler::UnReg(5, handler);
  MsgHandler::Call(5, CSPing());
  EXPECT_EQ(trace, "ba");
  EXPECT_TRUE(MsgHandler::ParseMessage(5, {})) << "the id stays known";
  EXPECT_FALSE(MsgHandler::ParseMessage(6, {}));
}

}  // namespace
}  // namespace velmora::MsgUtils
