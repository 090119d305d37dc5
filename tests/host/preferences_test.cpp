#include "host/device/preferences.h"

#include <gtest/gtest.h>

#include "host/device/files.h"
#include "support/temp_folder.h"

namespace velmora::host {
namespace {

class PreferencesTest : public testing::Test {
 protected:
  PreferencesTest() { preferences.Open(path); }

  TempFolder folder;
  const std::string path = folder / "preferences.json";
  Preferences preferences;
};

TEST_F(PreferencesTest, WhatWasSavedIsThereInTheNextRun) {
  preferences.Set("name", "wrong");
  preferences.Set("level", 12);
  preferences.Set("name", "名字\xFF");
  preferences.Set("gone", 1);
  preferences.Remove("gone");
  preferences.Save();
  preferences.Set("late", 1);

  Preferences next;
  next.Open(path);
  EXPECT_EQ(next.Int("level"), 12);
  EXPECT_EQ(next.Text("name"), "名字\xEF\xBF\xBD");
  EXPECT_EQ(next.Int("name", 7), 7);
  EXPECT_EQ(next.Text("level", "none"), "none");
  EXPECT_FALSE(next.Has("gone") || next.Has("late"));
}

TEST_F(PreferencesTest, ADamagedFileCountsAsEmptyAndIsKept) {
  for (const char* damaged : {"{\"level\": 1", "[]", "\xFF\xFE"}) {
    WriteFile(path, AsBytes(damaged));
    preferences.Open(path);
    EXPECT_FALSE(preferences.Has("level"));
    EXPECT_EQ(ReadTextFile(path + ".damaged"), damaged);
    EXPECT_EQ(FileSize(path), -1);
  }
  WriteFile(path, AsBytes(R"({"level": 99999999999999999999, "a": 1.5, "b": null, "c": 5})"));
  preferences.Open(path);
  EXPECT_EQ(preferences.Int("c"), 5);
  EXPECT_FALSE(preferences.Has("a") || preferences.Has("b"));
}

}  // namespace
}  // namespace velmora::host
