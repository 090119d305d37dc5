#include <benchmark/benchmark.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <thread>

#include "net/msg_handler.h"
#include "net/tcp_client.h"
#include "protocol/msg/msg_def.h"
#include "world/game_server.h"

// How long a message takes from the server's write to its handler, when frames follow each other without a pause, and
// how many times as long as that is what a bare thread with a bare `poll` needs to hand over a few bytes.
namespace velmora::MsgUtils {
namespace {

/// From the call of `write` until `arrived`, in seconds. The receiver sleeps when it begins.
template <class W, class A>
double Time(W write, A arrived) {
  std::this_thread::sleep_for(std::chrono::milliseconds(2));
  const auto start = std::chrono::steady_clock::now();
  write();
  while (!arrived()) {
  }
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

/// The reference.
class BarePoll {
 public:
  BarePoll() {
    socket_.Connect(listener_.Port());
    server_ = listener_.Accept();
    thread_ = std::jthread([this](const std::stop_token& stop) {
      uint8_t bytes[16];
      while (!stop.stop_requested()) {
        socket_.Wait(100, true, false);
        if (socket_.Read(bytes)) ++count_;
      }
    });
  }
  ~BarePoll() {
    thread_ = {};
    close(server_);
  }
  double Time() {
    const int before = count_;
    return MsgUtils::Time([this] { send(server_, "8 bytes.", 8, 0); }, [&] { return count_ > before; });
  }

 private:
  Listener listener_;
  host::TcpSocket socket_{"127.0.0.1"};
  int server_;
  std::atomic<int> count_ = 0;
  std::jthread thread_;
};

void FromServerToHandler(benchmark::State& state) {
  TcpClient::LoopSleepMS = static_cast<int>(state.range(0));
  int heard = 0;
  const MsgAction hear = [&heard](const msg_base&) { ++heard; };
  MsgHandler::Reg(msg::MsgDef::SCHumanKick, hear);
  GameServer server;
  TcpClient client;
  client.Connect("127.0.0.1", server.Port());
  const auto frame = [&] {
    client.Update(true);
    client.DealMessage();
  };
  while (server.Received().empty()) frame();  // they have shaken hands

  BarePoll bare;
  double ours = 0, reference = 0;
  for (auto _ : state) {
    const int before = heard;
    const double time = Time([&] { server.Send(msg::MsgDef::SCHumanKick, {}); },
                             [&] {
                               frame();
                               return heard > before;
                             });
    state.SetIterationTime(time);
    ours += time;
    reference += bare.Time();
  }
  state.counters["ratio"] = ours / reference;
  MsgHandler::UnReg(msg::MsgDef::SCHumanKick, hear);
}
BENCHMARK(FromServerToHandler)->ArgName("LoopSleepMS")->Arg(10)->Arg(100)->Iterations(300)->UseManualTime();

}  // namespace
}  // namespace velmora::MsgUtils
