/*
 * Measures a `FrameCodec` on its way out, with small messages and raw frames, and on its way in,
 * with a stream cut into pieces. Each benchmark first lets its codec receive one short frame,
 * outside the timed loop.
 */
#include <benchmark/benchmark.h>

#include "net/frame_codec.h"
#include "protocol/msg/stage.h"

namespace velmora::MsgUtils {
namespace {

void SendSmallMessages(benchmark::State& state) {
  FrameCodec codec;
  codec.Receive(Bytes{0, 0, 0, 7, 'K', 'e', 'y'}, [](int, auto) {});
  msg::CSStageMove move;
  move.objId = 10'001;
  move.posEnd.resize(1);
  move.posEnd[0].x = 12.5f;
  move.posEnd[0].y = -3;
  move.posBegin = move.dir = move.posEnd[0];
  Bytes out;
  for (auto _ : state) {
    codec.Write(move, out);
    // The check follows the write, so the buffer may pass the limit by part of a message before it
    // is emptied.
    if (out.size() > FrameCodec::SEND_BUFFER_SIZE) out.clear();
  }
  state.SetItemsProcessed(state.iterations());
}
BENCHMARK(SendSmallMessages);

void SendRawFrames(benchmark::State& state) {
  FrameCodec codec;
  codec.Receive(Bytes{0, 0, 0, 7, 'K', 'e', 'y'}, [](int, auto) {});
  const Bytes frame(FrameCodec::SEND_BUFFER_SIZE);
  Bytes out;
  for (auto _ : state) {
    out.clear();
    codec.WriteRaw(frame, out);
  }
  state.SetBytesProcessed(state.iterations() * static_cast<int64_t>(frame.size()));
}
BENCHMARK(SendRawFrames);

void ReceiveFrames(benchmark::State& state) {
  FrameCodec codec;
  codec.Receive(Bytes{0, 0, 0, 7, 'K', 'e', 'y'}, [](int, auto) {});
  Bytes stream;
  for (int i = 0; i < 1000; ++i) {
    stream.resize(stream.size() + 100);
    // The length at the head of each block counts the whole block, head included.
    FrameCodec::WriteInt(std::span(stream).last(100), 100);
  }
  for (auto _ : state) {
    // Cut where no frame ends, as a socket does.
    for (auto rest = std::span<const uint8_t>(stream); !rest.empty();) {
      // 1460 is no multiple of 100: the first piece ends 60 bytes into the fifteenth frame, and
      // the codec has to keep them for the next call. The last piece, of 720 bytes, ends with a
      // frame, so each pass starts at a frame's head.
      const auto chunk = rest.first(std::min<size_t>(rest.size(), 1460));
      codec.Receive(chunk, [](int id, std::span<const uint8_t> body) { benchmark::DoNotOptimize(id + body[0]); });
      rest = rest.subspan(chunk.size());
    }
  }
  state.SetBytesProcessed(state.iterations() * static_cast<int64_t>(stream.size()));
}
BENCHMARK(ReceiveFrames);

}  // namespace
}  // namespace velmora::MsgUtils
