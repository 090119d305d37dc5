/*
 * Checks the packing of single files with LZMA and the jobs that unpack or pack a whole folder.
 * The file tests go from plain to packed to unpacked and also damage the packed file in between.
 * The folder tests compare the progress reports, pairs of total and current count, and the names
 * of the files that result. Both work in a temporary folder of their own.
 */
#include "engine/update/compress_util.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <latch>
#include <utility>

#include "base/bytes.h"
#include "host/device/files.h"
#include "support/temp_folder.h"

namespace velmora {
namespace {

using testing::ElementsAre;
using testing::Pair;

class LzmaFileTest : public testing::Test {
 protected:
  // Leaves its result in the packed file, which Unpacked then reads, so this has to run first.
  std::string PackedHex(std::string_view text) {
    host::WriteFile(plain, AsBytes(text));
    CompressUtil::CompressFileLZMA(plain, packed);
    return Hex(*host::ReadFile(packed));
  }
  std::optional<std::string> Unpacked() {
    CompressUtil::DecompressFileLZMA(packed, unpacked);
    return host::ReadTextFile(unpacked);
  }

  // Must be declared before the paths, which are built from it during construction.
  TempFolder folder;
  const std::string plain = folder / "a.bundle", packed = folder / "a.zip", unpacked = folder / "b.bundle";
};

TEST_F(LzmaFileTest, WritesTheLengthAndReadsItBack) {
  // The first 13 bytes are the header: five of properties, then the length in eight bytes, lowest
  // first. Here 17 in hex is 23, the length of the text.
  EXPECT_EQ(PackedHex("hello hello hello hello"), "5d00008000170000000000000000341949ee8de9560ab5e000");
  EXPECT_EQ(Unpacked(), "hello hello hello hello");
  PackedHex("");
  EXPECT_EQ(Unpacked(), "");

  // The squares make about 950,000 digits, enough to go well beyond a single small buffer.
  std::string large;
  for (int64_t i = 0; i < 100'000; ++i) large += std::to_string(i * i);
  PackedHex(large);
  EXPECT_LT(host::FileSize(packed), host::FileSize(plain) / 2);
  EXPECT_EQ(Unpacked(), large);
}

TEST_F(LzmaFileTest, ADamagedFileLeavesNothing) {
  PackedHex(std::string(100'000, 'x') + "end");
  const Bytes good = *host::ReadFile(packed);
  // These cut to nothing, to the properties alone, to the whole header without data, and by just
  // the last byte. The header promises 100,003 bytes, so each one must be noticed as too short.
  for (const size_t length : {size_t{0}, size_t{5}, size_t{13}, good.size() - 1}) {
    host::WriteFile(packed, std::span(good).first(length));
    EXPECT_THROW(Unpacked(), std::runtime_error) << length;
  }
  Bytes bad = good;
  // The first property byte must be below 225 in LZMA, so 255 can't be decoded.
  bad[0] = 0xFF;
  host::WriteFile(packed, bad);
  EXPECT_THROW(Unpacked(), std::runtime_error);
  EXPECT_THROW(CompressUtil::CompressFileLZMA(folder / "none", packed), host::FileError);
  // The two are the plain and the packed file; neither b.bundle nor a temporary file may remain.
  EXPECT_EQ(host::ListFiles(folder.Path()).size(), 2u);

  host::WriteFile(packed, FromBase64("XQAAgAAAAAAAAAAAAA==").value());  // a header alone, with the length 0
  EXPECT_EQ(Unpacked(), "");
}

class UnpackTest : public testing::Test {
 protected:
  using Reports = std::vector<std::pair<int64_t, int64_t>>;

  /// Runs the job to its end and gives what it reported.
  Reports Unpack() {
    Reports reports;
    std::latch ended(1);
    // Declared after the list and the latch, so the job is destroyed before what its callback
    // uses.
    DeCompress job;
    job.DeCompressFolderAsync(folder / "in", folder / "out", [&](int64_t all, int64_t now) {
      reports.emplace_back(all, now);
      // Holds for success as (4, 4), for an empty folder as (0, 0) and for failure as (-1, -1). It
      // may hold just once per job, since a latch must not be counted below zero.
      if (now >= all) ended.count_down();
    });
    ended.wait();
    return reports;
  }
  void Pack(const std::string& name, std::string_view text) {
    // The plain file lies beside "in" and not inside it, so the job doesn't count it.
    host::WriteFile(folder / "plain", AsBytes(text));
    CompressUtil::CompressFileLZMA(folder / "plain", folder / ("in/" + name));
  }
  std::vector<std::string> Files() {
    std::vector<std::string> names;
    for (const std::string& path : host::ListFiles(folder / "out", "*", true)) {
      names.push_back(std::filesystem::relative(path, folder / "out"));
    }
    return names;
  }

  TempFolder folder;
};

TEST_F(UnpackTest, UnpacksPackedFilesAndKeepsTheOthers) {
  Pack("a.zip", "first");
  host::WriteFile(folder / "in/b.txt", AsBytes("kept"));
  // Neither counted nor carried over: the total of 4 stands for a.zip, b.txt, deep and z.zip.
  host::WriteFile(folder / "in/b.txt.meta", {});
  Pack("deep/c.zip", "deep");
  Pack("z.zip", "last");
  EXPECT_THAT(Unpack(), ElementsAre(Pair(4, 0), Pair(4, 1), Pair(4, 3), Pair(4, 4)));  // the third is a folder
  EXPECT_THAT(Files(), ElementsAre("a.bundle", "b.txt", "deep/c.bundle", "z.bundle"));
  EXPECT_EQ(host::ReadTextFile(folder / "out/deep/c.bundle"), "deep");
}

TEST_F(UnpackTest, AnEmptyFolderOnlyReportsTheEnd) {
  // An empty folder is a success with nothing to do; a missing one is a failure, as the next test
  // shows.
  std::filesystem::create_directory(folder / "in");
  EXPECT_THAT(Unpack(), ElementsAre(Pair(0, 0)));
}

TEST_F(UnpackTest, AFailureEndsTheJobAndLeavesNoHalfFile) {
  EXPECT_THAT(Unpack(), ElementsAre(Pair(-1, -1)));  // nothing was packaged
  Pack("a.zip", "first");
  Pack("b.zip", std::string(1000, 'b'));
  // The header stays whole and promises 1000 bytes, so the damage lies in the data. What was
  // unpacked before stays, and b.zip is left in its packed form.
  std::filesystem::resize_file(folder / "in/b.zip", 20);
  EXPECT_THAT(Unpack(), ElementsAre(Pair(2, 0), Pair(-1, -1)));
  EXPECT_THAT(Files(), ElementsAre("a.bundle", "b.zip"));
}

TEST_F(UnpackTest, CompressingTakesLargeBundlesAndScriptsOnly) {
  const std::string text(20'000, 'x');
  for (const char* name : {"a.bundle", "b.lua", "c.txt"})
    host::WriteFile(folder / ("out/" + std::string(name)), AsBytes(text));
  host::WriteFile(folder / "out/small.bundle", AsBytes("x"));
  Reports reports;
  // Packs in place: a.zip and b.zip stand where a.bundle and b.lua were, while c.txt has the wrong
  // ending and small.bundle is too small. The reports are read without waiting, so they must all
  // come before the call returns.
  CompressUtil::ListFiles(folder / "out", true, [&](int64_t all, int64_t now) { reports.emplace_back(all, now); });
  EXPECT_THAT(reports, ElementsAre(Pair(4, 0), Pair(4, 1), Pair(4, 2), Pair(4, 4)));
  EXPECT_THAT(Files(), ElementsAre("a.zip", "b.zip", "c.txt", "small.bundle"));
}

}  // namespace
}  // namespace velmora
