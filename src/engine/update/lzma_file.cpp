#include <lzma.h>

#include <array>
#include <stdexcept>

#include "engine/update/compress_util.h"
#include "host/device/files.h"

namespace velmora {

namespace {

constexpr size_t pieceSize = 65536;
constexpr uint64_t mostMemory = uint64_t{256} << 20;  // far more than our own files ask for

/// Runs a coder over a file, piece by piece.
class Coder {
 public:
  Coder() = default;
  Coder(const Coder&) = delete;
  ~Coder() { lzma_end(&stream_); }

  lzma_stream* Stream() { return &stream_; }

  /// Feeds `data` and writes what comes out; with LZMA_FINISH all that is left in it.
  void Code(std::span<const uint8_t> data, lzma_action action, host::NewFile& out) {
    stream_.next_in = data.data();
    stream_.avail_in = data.size();
    std::array<uint8_t, pieceSize> piece;
    while (!ended_) {
      stream_.next_out = piece.data();
      stream_.avail_out = piece.size();
      const lzma_ret result = lzma_code(&stream_, action);
      out.Write(std::span(piece).first(piece.size() - stream_.avail_out));
      if (result == LZMA_STREAM_END) {
        ended_ = true;
      } else if (result != LZMA_OK && result != LZMA_BUF_ERROR) {
        throw std::runtime_error("The LZMA data is damaged");
      } else if (stream_.avail_out > 0) {  // it has taken all and wants more
        break;
      }
    }
  }
  bool Ended() const { return ended_; }

 private:
  lzma_stream stream_ = LZMA_STREAM_INIT;
  bool ended_ = false;
};

}  // namespace

/// 5 bytes of coder properties, the length as a 64-bit number, the compressed data.
void CompressUtil::CompressFileLZMA(const std::string& inFile, const std::string& outFile) {
  const int64_t length = host::FileSize(inFile);
  if (length < 0) throw host::FileError("There is no file " + inFile);

  // liblzma's own writer of this layout leaves the length open; a raw coder behind a header of ours does not.
  lzma_options_lzma options;
  lzma_lzma_preset(&options, 5);
  options.ext_flags = 0;  // no mark at the end
  lzma_set_ext_size(options, static_cast<uint64_t>(length));
  const lzma_filter filters[] = {{LZMA_FILTER_LZMA1EXT, &options}, {LZMA_VLI_UNKNOWN, nullptr}};
  Coder coder;
  if (lzma_raw_encoder(coder.Stream(), filters) != LZMA_OK) throw std::runtime_error("The LZMA coder does not start");

  host::NewFile out(outFile);
  const auto properties = static_cast<uint8_t>((options.pb * 5 + options.lp) * 9 + options.lc);
  out.Write(ByteWriter().Number(properties).Number(options.dict_size).Number(length).Take());
  host::ReadPieces(inFile, pieceSize, [&](std::span<uint8_t> piece) { coder.Code(piece, LZMA_RUN, out); });
  coder.Code({}, LZMA_FINISH, out);
  out.Finish();
}

void CompressUtil::DecompressFileLZMA(const std::string& inFile, const std::string& outFile) {
  Coder coder;
  if (lzma_alone_decoder(coder.Stream(), mostMemory) != LZMA_OK) {
    throw std::runtime_error("The LZMA coder does not start");
  }
  host::NewFile out(outFile);
  bool empty = false;  // a length of 0 needs no data behind it
  host::ReadPieces(inFile, pieceSize, [&](std::span<uint8_t> piece) {
    if (coder.Stream()->total_in == 0) {
      ByteReader header(piece);
      header.Take(5);
      empty = header.Number<int64_t>() == 0;
    }
    if (!empty) coder.Code(piece, LZMA_RUN, out);
  });
  if (!empty) coder.Code({}, LZMA_FINISH, out);
  if (!empty && !coder.Ended()) throw std::runtime_error("The LZMA data breaks off: " + inFile);
  out.Finish();
}

}  // namespace velmora
