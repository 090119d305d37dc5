#include "app/game_prefs.h"

#include "base/bytes.h"
#include "base/value.h"
#include "host/device/files.h"
#include "support/host_test.h"

namespace velmora {
namespace {

class GamePrefsTest : public HostTest {
 protected:
  void Write(std::string_view text) { host::WriteFile(prefs.GetFilePath(), AsBytes(text)); }
  std::string File() const { return host::ReadTextFile(prefs.GetFilePath()).value_or("none"); }

  GamePrefs prefs{"abc"};
};

TEST_F(GamePrefsTest, TheFileIsNamedByTheHashOfTheOwner) {
  const std::pair<const char*, uint32_t> cases[] = {
      {"abc", 1677554}, {"", 0}, {"player_10001", 1112465504}, {"名", 21517}};
  for (const auto& [text, hash] : cases) EXPECT_EQ(GamePrefs::BKDRHash(text), hash) << text;
  EXPECT_EQ(prefs.GetFilePath(), host::Places().persistent + "/1677554");
  EXPECT_EQ(&GamePrefs::GetInstance("abc"), &GamePrefs::GetInstance("abc"));
}

TEST_F(GamePrefsTest, EntriesOutliveTheStoreOnlyWhenSaved) {
  prefs.Save();
  EXPECT_EQ(File(), "AAA=");
  prefs.SetString("k", "v");
  prefs.Save();
  EXPECT_EQ(File(), "AQABAGsBAHY=");

  prefs.SetInt("count", -12);
  prefs.SetFloat("share", 2.5f);
  prefs.SetString("lines", "a\nb");
  prefs.Save();
  prefs.SetInt("late", 1);
  GamePrefs next("abc");
  EXPECT_EQ(next.GetInt("count", 7), -12);
  EXPECT_EQ(next.GetFloat("share"), 2.5f);
  EXPECT_EQ(next.GetValue("lines"), "a\nb");
  EXPECT_EQ(next.GetInt("late", 7), 7);
  EXPECT_THROW(next.GetInt("lines"), BadValue);

  next.DeleteAll();
  EXPECT_FALSE(next.HasKey("count"));
  EXPECT_EQ(File(), "none");
}

TEST_F(GamePrefsTest, DamageCostsOnlyWhatLiesBehindIt) {
  Write("AQABAGsEAGFcbmI=");
  prefs.Read();
  EXPECT_EQ(prefs.GetString("k"), "a\nb") << "a backslash and n are a line feed";

  Write("AgABAGsBAHY=");  // says two entries, holds one
  prefs.Read();
  EXPECT_EQ(prefs.GetString("k"), "v");
  for (const char* bad : {"", "no Base64!", "/38=", "AQD//2s="}) {
    Write(bad);
    prefs.Read();
    EXPECT_FALSE(prefs.HasKey("k")) << bad;
  }
}

TEST_F(GamePrefsTest, WhatTheFileCannotHoldLeavesItAsItWas) {
  prefs.SetString("k", "v");
  prefs.Save();
  prefs.SetString("long", std::string(32768, 'x'));
  prefs.Save();
  EXPECT_EQ(File(), "AQABAGsBAHY=");
  EXPECT_EQ(TakeLog(host::LogKind::Error).size(), 1u);

  prefs.DeleteKey("long");
  for (int i = 0; i < 32767; ++i) prefs.SetInt("n" + std::to_string(i), i);
  prefs.Save();
  EXPECT_EQ(File(), "AQABAGsBAHY=");
}

}  // namespace
}  // namespace velmora
