#include "core/file_util.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "host/device/files.h"
#include "support/temp_folder.h"

namespace velmora {
namespace {

using testing::ElementsAre;

TEST(FileUtilTest, CopiesFolders) {
  const TempFolder folder;
  const std::string source = folder / "a";
  host::WriteFile(source + "/a.txt", AsBytes("old"));
  host::WriteFile(source + "/b/a/deep.txt", AsBytes("deep"));
  host::WriteFile(folder / "to/a.txt", AsBytes("is replaced"));
  FileUtil::copyDirectory(source, folder / "to");
  EXPECT_EQ(host::ReadTextFile(folder / "to/a.txt"), "old");
  EXPECT_EQ(host::ReadTextFile(folder / "to/b/a/deep.txt"), "deep");

  FileUtil::copyDirectory(source, source + "/b/copy");
  EXPECT_THAT(FileUtil::GetFilesFunc(source + "/b/copy", "*", true),
              ElementsAre(source + "/b/copy/a.txt", source + "/b/copy/b/a/deep.txt"))
      << "a copy inside its source holds what was there before";

  FileUtil::copyDirectory(folder / "none", folder / "empty");
  EXPECT_THAT(FileUtil::GetFilesFunc(folder / "empty", "*", true), ElementsAre());
  EXPECT_EQ(FileUtil::GetFileLength(source + "/a.txt"), 3);
}

TEST(FileUtilTest, ClearingKeepsSettings) {
  const TempFolder folder;
  for (const char* name : {"a.txt", "config.txt", "film.mp4", "skip.png", "b/c.txt"}) {
    host::WriteFile(folder / name, AsBytes("x"));
  }
  FileUtil::ClearFolder(folder.Path());
  EXPECT_THAT(FileUtil::GetFilesFunc(folder.Path(), "*", true),
              ElementsAre(folder / "b/c.txt", folder / "config.txt", folder / "film.mp4", folder / "skip.png"));
}

}  // namespace
}  // namespace velmora
