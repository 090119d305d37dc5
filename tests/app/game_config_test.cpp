#include "app/common/game_config.h"

#include <gmock/gmock.h>

#include "host/device/preferences.h"
#include "host/tree/node.h"
#include "support/host_test.h"

namespace velmora {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class GameConfigTest : public HostTest {
 protected:
  using C = GameConfig;
};

TEST_F(GameConfigTest, KeysGoToTheirFieldsAndAllOthersToTheTexts) {
  C::ParseConfig(
      "  zone = 12 # test\r\n"
      "AREA=x\n"
      "#CHANNEL=no\n"
      "PLATFORM\n"
      "url_entry=a=b\n"
      "Is_Local=TRUE\n"
      "IOS_DECRYPT_KEY=255\n"
      "EXAMINE_DURATION=7\n"
      "717046=Starting\n"
      " loading_hint =\tone | two \n"
      "717046=Loading");
  EXPECT_EQ(C::Zone, "12");
  EXPECT_EQ(C::ZoneInt, 12);
  EXPECT_EQ(C::AREA, "x");
  EXPECT_EQ(C::AreaInt, 0);
  EXPECT_EQ(C::Channel, "");
  EXPECT_EQ(C::Platform, "");
  EXPECT_EQ(C::URL_ENTRY, "a=b");
  EXPECT_TRUE(C::IsLocal);
  EXPECT_EQ(C::iOSDecryptKey, 255);
  EXPECT_EQ(C::ExamineDuration, 7 * 864'000'000'000);
  EXPECT_EQ(C::GetStr("717046"), "Loading");
  EXPECT_EQ(C::GetStr("LOADING_HINT"), "one | two");
  EXPECT_EQ(C::GetStr("nobody"), "");

  C::ParseConfig("ZONE=");
  EXPECT_EQ(C::Zone, "");
  EXPECT_EQ(C::ZoneInt, 0);
}

TEST_F(GameConfigTest, AValueThatDoesNotFitIsLoggedAndChangesNothing) {
  C::ParseConfig(
      "IS_LOCAL=yes\nIOS_DECRYPT_KEY=256\nEXAMINE_DURATION=99999999999\nEXAMINE_DURATION=-9223372036854775808\n"
      "VERSION_CODE=2.0.0");
  EXPECT_THAT(TakeLog(host::LogKind::Error), ElementsAre(HasSubstr("IS_LOCAL"), HasSubstr("IOS_DECRYPT_KEY"),
                                                         HasSubstr("EXAMINE_DURATION"), HasSubstr("EXAMINE_DURATION")));
  EXPECT_FALSE(C::IsLocal);
  EXPECT_EQ(C::iOSDecryptKey, 0);
  EXPECT_EQ(C::ExamineDuration, 0);
  EXPECT_EQ(C::VERSION_CODE, "2.0.0");
}

TEST_F(GameConfigTest, TheReviewPeriodEndsInLocalTime) {
  // Now it is noon.
  const std::pair<const char*, bool> cases[] = {{"2024-04-24 11:59:59", true}, {"2024-04-24 12:00:01", false}};
  C::ParseConfig("EXAMINE_DURATION=7");
  for (const auto& [start, over] : cases) {
    C::ExamineStartTime = start;
    EXPECT_EQ(C::IsExamineExpired(), over) << start;
  }
  EXPECT_TRUE(TakeLog(host::LogKind::Error).empty());
  C::ExamineStartTime = "";
  EXPECT_TRUE(C::IsExamineExpired());
  EXPECT_EQ(TakeLog(host::LogKind::Error).size(), 1u);
}

TEST_F(GameConfigTest, ReviewFlagsAreKept) {
  EXPECT_FALSE(C::HasExamineFinishKey());
  C::SetExamineDelay(true);
  EXPECT_TRUE(C::IsExamineDelay());
  EXPECT_TRUE(C::IsCurVersionInExamine);
  C::SetExamineFinish(true);
  EXPECT_FALSE(C::IsCurVersionInExamine);
  C::SetExamineDelay(false);
  EXPECT_FALSE(C::IsCurVersionInExamine);
  EXPECT_TRUE(C::HasExamineDelayKey());
  EXPECT_FALSE(C::IsExamineDelay());
  EXPECT_EQ(host::Prefs().Int("IsExamineFinished"), 1);
}

TEST_F(GameConfigTest, ExtraResourcesAndWhatTheSceneSets) {
  C::AddExtraResInfo("qrcode", {"qrcode", "QR.png", 100});
  C::AddExtraResInfo("qrcode", {"qrcode", "late.png", 1});
  EXPECT_EQ(C::GetExtraResName("qrcode"), "QR.png");
  EXPECT_EQ(C::GetExtraResName("none"), "");
  EXPECT_THAT(TakeLog(host::LogKind::Error), ElementsAre("GameConfig:GetExtraResName. key not found! none"));

  const Ref<host::Node> node = host::Node::Create("start");
  node->Active(false);
  const Ref<GameConfig> config = node->Add<GameConfig>();
  config->ShowFps = false;
  node->Active(true);
  EXPECT_EQ(C::Instance, config);
  EXPECT_FALSE(C::showFPS);
}

}  // namespace
}  // namespace velmora
