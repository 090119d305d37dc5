/*
 * Exercises the file helpers on a temporary folder: joining paths, reading, writing, listing and
 * replacing files. Names lists the whole folder below its root, so a test can also tell that no
 * stray file was left behind.
 */
#include "host/device/files.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>

#include "support/temp_folder.h"

namespace velmora::host {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

TEST(SafeJoinTest, RefusesWhatWouldLeaveTheFolder) {
  // Dots are fine as long as no part of the path is exactly two of them.
  for (const std::string& good : std::vector<std::string>{"a.bundle", "level/a..b", "a//b", "...", "..a/b", "名字"}) {
    EXPECT_EQ(SafeJoin("/data", good), "/data/" + good);
  }
  // The length is given because the string would otherwise end at the zero byte.
  const std::string nul("a\0b", 3);
  for (const std::string& bad :
       std::vector<std::string>{"", "/etc/passwd", "..", "../a", "a/../../b", "a/..", "..\\a"}) {
    EXPECT_EQ(SafeJoin("/data", bad), std::nullopt) << bad;
  }
  EXPECT_EQ(SafeJoin("/data", nul), std::nullopt);
}

class FilesTest : public testing::Test {
 protected:
  std::vector<std::string> Names() const {
    std::vector<std::string> names;
    for (const std::string& path : ListFiles(folder.Path(), "*", true))
      names.push_back(path.substr(folder.Path().size() + 1));
    return names;
  }
  TempFolder folder;
};

TEST_F(FilesTest, ReadsBackWhatWasWritten) {
  const std::string path = folder / "deep/er/a.txt";
  EXPECT_EQ(ReadFile(path), std::nullopt);
  EXPECT_EQ(ReadTextFile(path + "/below"), std::nullopt);
  EXPECT_EQ(FileSize(path), -1);
  EXPECT_FALSE(DeleteFile(path));

  WriteFile(path, AsBytes("longer than the next"));
  // Shorter than the first text, so leftovers of it would show. The size of 7 counts the three
  // bytes of the byte order mark, which ReadTextFile leaves out.
  WriteFile(path, AsBytes("\xEF\xBB\xBFtext"));
  EXPECT_EQ(FileSize(path), 7);
  EXPECT_EQ(ReadTextFile(path), "text");
  AppendFile(path, "+");
  AppendFile(folder / "log/day.txt", "line\n");
  EXPECT_EQ(ReadTextFile(path), "text+");
  EXPECT_THAT(Names(), ElementsAre("deep/er/a.txt", "log/day.txt"));
  EXPECT_TRUE(DeleteFile(path));
  EXPECT_THAT(Names(), ElementsAre("log/day.txt"));
}

TEST_F(FilesTest, ListsByPattern) {
  for (const char* name : {"b.bundle", "a.bundle", "a.txt", "sub/c.bundle"}) WriteFile(folder / name, {});
  // Sorted by name, though b was written first.
  EXPECT_THAT(ListFiles(folder.Path(), "*.bundle"), ElementsAre(folder / "a.bundle", folder / "b.bundle"));
  // The pattern is matched against the file's own name, so sub/c.bundle counts too.
  EXPECT_THAT(ListFiles(folder.Path(), "?.bundle", true), testing::SizeIs(3));
  EXPECT_THAT(ListFiles(folder / "none"), IsEmpty());
}

TEST_F(FilesTest, AnUnfinishedFileNeverShowsAndLeavesNothing) {
  WriteFile(folder / "a", AsBytes("old"));
  {
    NewFile file(folder / "a");
    file.Write(AsBytes("new"));
    // Until Finish, readers see the old content. Without Finish, the destructor discards the new
    // one.
    EXPECT_EQ(ReadTextFile(folder / "a"), "old");
  }
  EXPECT_THAT(Names(), ElementsAre("a"));
  EXPECT_EQ(ReadTextFile(folder / "a"), "old");
}

TEST_F(FilesTest, OfTwoWritersTheLaterOneWins) {
  NewFile first(folder / "a");
  {
    NewFile second(folder / "a");
    first.Write(AsBytes("first"));
    second.Write(AsBytes("second"));
    // The second writer took over when it was created, so the first fails even though it finishes
    // earlier.
    EXPECT_THROW(first.Finish(), FileError);
    second.Finish();
  }
  EXPECT_EQ(ReadTextFile(folder / "a"), "second");
}

TEST_F(FilesTest, FailuresTellWhatIsWrong) {
  WriteFile(folder / "file", {});
  // A file stands where a folder is needed.
  EXPECT_THROW(WriteFile(folder / "file/below", {}), FileError);
  // A folder is an error, whereas a missing file just gives no value.
  EXPECT_THROW(ReadFile(folder.Path()), FileError);
  // A device that is always full.
  EXPECT_THROW(AppendFile("/dev/full", "x"), FileError);
  EXPECT_THAT(Names(), ElementsAre("file"));
}

}  // namespace
}  // namespace velmora::host
