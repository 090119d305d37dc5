/*
 * Connects a non-blocking socket to a listener on the same machine and plays the peer with plain
 * system calls. The fixture sets up the connected pair, and since the effects of one side reach
 * the other with a delay, the tests poll through Soon instead of expecting them at once. The cases
 * cover transfer, closing and breaking, moving, waiting with a time limit, failed connections and
 * name lookup.
 */
#include "host/net/tcp_socket.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <system_error>
#include <thread>

#include "base/bytes.h"
#include "world/listener.h"

namespace velmora::host {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

template <class F>
bool Soon(F holds) {
  // Tries for about five seconds at least. The condition is asked once more for the result, so it
  // must bear being called again after it held.
  for (int i = 0; i < 5000 && !holds(); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(1));
  return holds();
}

class TcpSocketTest : public testing::Test {
 protected:
  TcpSocketTest() {
    socket.Connect(listener.Port());
    server = listener.Accept();
    EXPECT_TRUE(Soon([&] { return socket.Established(); }));
  }
  ~TcpSocketTest() override {
    // -1 means that there is nothing to close, either because no peer was accepted or because a
    // test has closed it.
    if (server >= 0) close(server);
  }

  Listener listener;
  TcpSocket socket{"127.0.0.1"};
  int server = -1;
};

TEST_F(TcpSocketTest, CarriesBytesWithoutWaiting) {
  EXPECT_TRUE(socket.Connected() && !socket.Readable() && !socket.Broken());
  uint8_t buffer[8];
  // Nothing has arrived yet, which is told apart from a count of bytes.
  EXPECT_EQ(socket.Read(buffer), std::nullopt);
  socket.Buffers(131072);

  EXPECT_EQ(socket.Write(AsBytes("ping")), 4u);
  ASSERT_EQ(recv(server, buffer, sizeof(buffer), 0), 4);
  ASSERT_EQ(send(server, buffer, 4, 0), 4);
  ASSERT_TRUE(Soon([&] { return socket.Readable(); }));
  EXPECT_EQ(socket.Waiting(), 4);
  EXPECT_EQ(socket.Read(buffer), 4u);
  EXPECT_EQ(AsText(std::span(buffer).first(4)), "ping");

  const Bytes much(1 << 20);
  size_t sent = 0;
  while (const auto count = socket.Write(much)) sent += *count;  // nobody reads: it fills up
  EXPECT_GT(sent, 0u);
}

TEST_F(TcpSocketTest, TellsAClosedPeerFromABrokenConnection) {
  // Ends only the peer's sending direction. The socket then counts as readable with 0 bytes
  // waiting, which marks the end of the stream.
  shutdown(server, SHUT_WR);
  ASSERT_TRUE(Soon([&] { return socket.Readable(); }));
  EXPECT_EQ(socket.Waiting(), 0);
  EXPECT_FALSE(socket.Broken());

  // Lingering for zero seconds makes close reset the connection instead of ending it in an orderly
  // way.
  const linger hard{1, 0};
  setsockopt(server, SOL_SOCKET, SO_LINGER, &hard, sizeof(hard));
  // The exchange leaves -1 behind, so the fixture doesn't close the same descriptor twice.
  close(std::exchange(server, -1));
  ASSERT_TRUE(Soon([&] { return socket.Broken(); }));
  EXPECT_FALSE(socket.Connected());
  EXPECT_THROW(while (true) socket.Write(AsBytes("x")), std::system_error);
}

TEST_F(TcpSocketTest, MovesWithItsNumber) {
  const uint64_t id = socket.Id();
  TcpSocket other("127.0.0.1");
  EXPECT_NE(other.Id(), id);
  other = std::move(socket);
  EXPECT_EQ(other.Id(), id);
  other.Shut();
  char end;
  // Reading 0 bytes means the end of the stream: the connection itself moved to the other socket
  // along with the id.
  EXPECT_EQ(recv(server, &end, 1, 0), 0);
}

TEST_F(TcpSocketTest, WaitsForWhatItIsAskedTo) {
  using Clock = std::chrono::steady_clock;
  // True if Wait came back before its 50 milliseconds were over.
  const auto wakesFor = [this](bool read, bool write) {
    const auto start = Clock::now();
    socket.Wait(50, read, write);
    return Clock::now() - start < std::chrono::milliseconds(50);
  };
  EXPECT_FALSE(wakesFor(true, false));
  EXPECT_TRUE(wakesFor(false, true));
  socket.Wake();
  socket.Wake();
  EXPECT_TRUE(wakesFor(true, false)) << "also for a call that came before";
  EXPECT_FALSE(wakesFor(true, false)) << "once";

  ASSERT_EQ(send(server, "x", 1, 0), 1);
  EXPECT_TRUE(wakesFor(true, false));
  // The byte is still unread, but nobody asked about reading.
  EXPECT_FALSE(wakesFor(false, false));
}

TEST(TcpConnectTest, FailsWithAReasonOrLastsForEver) {
  int closed;
  {
    Listener listener;
    closed = listener.Port();
  }
  TcpSocket refused("127.0.0.1");
  // The refusal may show in Connect itself or only later, so both stand in one expression.
  EXPECT_THROW((refused.Connect(closed), Soon([&] { return refused.Established(); })), std::system_error);
  EXPECT_THROW(TcpSocket("localhost"), std::system_error);  // not resolved yet

  Listener full;  // nobody accepts
  std::vector<TcpSocket> waiting;
  // Counts on the listener's queue being shorter than 100, so that the last connection finds no
  // place.
  for (int i = 0; i < 100; ++i) waiting.emplace_back("127.0.0.1").Connect(full.Port());
  EXPECT_FALSE(waiting.back().Established());
}

TEST(ResolveTest, AddressesStandForThemselves) {
  EXPECT_THAT(TcpSocket::Resolve("127.0.0.1"), ElementsAre("127.0.0.1"));
  EXPECT_THAT(TcpSocket::Resolve("::1"), ElementsAre("::1"));
  EXPECT_THAT(TcpSocket::Resolve("localhost"), testing::Contains("127.0.0.1"));
  EXPECT_THAT(TcpSocket::Resolve("no such host"), IsEmpty());
}

}  // namespace
}  // namespace velmora::host
