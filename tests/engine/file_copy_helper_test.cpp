/*
 * Copies lists of bundle files between temporary folders and checks the success flag and message
 * that come back. Copy turns the helper's start and finish callbacks into one blocking call, so
 * that the tests can compare results directly.
 */
#include "engine/update/file_copy_helper.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <future>

#include "host/device/files.h"
#include "support/temp_folder.h"

namespace velmora {
namespace {

class FileCopyHelperTest : public testing::Test {
 protected:
  using Result = std::pair<bool, std::string>;

  // The callbacks refer to locals of this function, which stay alive because it waits for the
  // finish callback to fill the promise. The start callback must have run by the time Start
  // returns.
  Result Copy(OrderedMap<std::string, std::string> list, uint8_t key = 0, bool stopped = false) {
    std::promise<Result> result;
    bool started = false;
    const auto copy = FileCopyHelper::Start(
        std::move(list), true, key,
        [&] {
          started = true;
          // The flag is static, so it is set anew for each copy and a stopped run does not affect
          // the next.
          FileCopyHelper::IsStop(stopped);
        },
        [&](bool finished, const std::string& info) {
          result.set_value({finished, info});
        });
    EXPECT_TRUE(started);
    return result.get_future().get();
  }

  TempFolder folder;
  const std::string a = folder / "in/a", b = folder / "in/b", outA = folder / "out/a", outB = folder / "out/b";
};

TEST_F(FileCopyHelperTest, CopiesWholeBundles) {
  host::WriteFile(a + ".bundle", AsBytes("first"));
  host::WriteFile(b + ".bundle", AsBytes("second"));
  // The ending may be left out, as for a, or given, as for b.
  EXPECT_EQ(Copy({{a, outA}, {b + ".bundle", outB + ".bundle"}}), Result(true, ""));
  EXPECT_EQ(host::ReadTextFile(outA + ".bundle"), "first");
  EXPECT_EQ(host::ReadTextFile(outB + ".bundle"), "second");
  EXPECT_EQ(FileCopyHelper::Progress(), 1);
  EXPECT_FALSE(Copy({{a, outA}}).first);  // is there already
  EXPECT_FALSE(Copy({{folder / "none", folder / "new"}}).first);
  EXPECT_EQ(Copy({}), Result(false, "srcFilePathList is null or length < 1 ."));
  EXPECT_EQ(host::ListFiles(folder.Path(), "*", true).size(), 4u);
}

TEST_F(FileCopyHelperTest, UnscramblesAcrossItsPieces) {
  // Three full buffers and five bytes need several reads with a short last one, so a mistake at a
  // boundary shows in the comparison.
  Bytes plain(3 * FileCopyHelper::READ_BUFFER_SIZE + 5);
  for (size_t i = 0; i < plain.size(); ++i) plain[i] = static_cast<uint8_t>(i * 31);
  Bytes packaged = plain;
  Scramble(packaged, 77);
  EXPECT_NE(packaged, plain);
  host::WriteFile(a + ".bundle", packaged);
  // With key 77 an existing target is replaced, whereas the copy with key 0 above refuses one.
  host::WriteFile(outA + ".bundle", AsBytes("old"));
  EXPECT_EQ(Copy({{a, outA}}, 77), Result(true, ""));
  EXPECT_EQ(host::ReadFile(outA + ".bundle"), plain);
}

TEST_F(FileCopyHelperTest, AStopEndsAListButNotASingleFile) {
  host::WriteFile(a + ".bundle", AsBytes("first"));
  host::WriteFile(b + ".bundle", AsBytes("second"));
  EXPECT_EQ(Copy({{a, outA}, {b, outB}}, 0, true), Result(false, ""));
  EXPECT_EQ(host::FileSize(outB + ".bundle"), -1);
  EXPECT_EQ(Copy({{b, outB}}, 0, true), Result(true, ""));
}

}  // namespace
}  // namespace velmora
