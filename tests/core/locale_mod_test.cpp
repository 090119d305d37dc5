#include "core/texts/locale_mod.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "config/conf.h"
#include "config/sqlite_helper.h"
#include "host/assets/bundle.h"
#include "host/device/files.h"
#include "support/host_test.h"
#include "world/config_pack.h"

namespace velmora {
namespace {

using testing::ElementsAre;

class LocaleTest : public HostTest {
 protected:
  LocaleTest() {
    const auto table = [this](const std::string& name, const char* rows) {
      host::WriteFile(folder / "sources/" + name + ".json", AsBytes(rows));
    };
    table("ConfStr", R"([{"sn": 1, "strContent": "{0} of {1}"}, {"sn": 2, "strContent": "0.5"},
                         {"sn": 1000003, "strContent": "guild"}])");
    table("ConfNumberFormat",
          R"([{"sn": 1, "multiplyBy": 100, "decimalPoint": 1, "isPercent": true},
              {"sn": 2, "multiplyBy": 1, "floorOrCeil": 3, "decimalPoint": 0},
              {"sn": 3, "multiplyBy": 1, "addBy": 0.5, "floorOrCeil": 2, "decimalPoint": -1, "suffixText": "级"}])");
    table("ConfParam", R"([{"sn": "rated_assets", "value": "a,b,c"}, {"sn": "2", "value": "two"}])");
    SQLiteLoad::OnLoadFile("ConfData.bytes", host::TextAsset::Create("ConfData", PackConfig(folder / "sources")));
  }
};

TEST_F(LocaleTest, TextsOfTheTable) {
  EXPECT_EQ(LocaleMod::GetStringFromTable(1), "{0} of {1}");
  EXPECT_EQ(LocaleMod::GetStringFromTable(1, 3, "万"), "3 of 万");
  EXPECT_EQ(LocaleMod::GetStringFromTable(9, 3), "");
  EXPECT_THAT(TakeLog(host::LogKind::Error), ElementsAre("GetStringFromTable: id not found in table 'Str'. 9"));
  EXPECT_EQ(LocaleMod::GetPKStateString(1), "guild");
  EXPECT_EQ(LocaleMod::GetPKStateString(4), std::nullopt);
}

TEST_F(LocaleTest, NumberFormats) {
  const std::tuple<float, int, const char*> cases[] = {
      {0.125f, 1, "12.5%"}, {7.5f, 2, "8"}, {6.5f, 2, "6"}, {-2.5f, 2, "-2"}, {1.75f, 3, "3级"}, {1.75f, 9, "1.75"},
  };
  for (const auto& [number, format, text] : cases) EXPECT_EQ(LocaleMod::NumberFormat(number, format), text);
}

TEST_F(LocaleTest, TemplatesTakeTableCells) {
  const std::tuple<const char*, const char*, const char*> cases[] = {
      {"{0}/{1}", "{Str,strContent,1}{Str,strContent,2}", "{0} of {1}/0.5"},
      {"{0}", "${Str,strContent,2}1$", "50.0%"},
      {"{0}", "{Str,strContent,2}", "0.5"},  // what was said of the item before is forgotten
      {"[{0}{1}{2}]", "{Str,strContent,9}, {None,strContent,1} {Str,none,1}", "[]"},
      {"{0}", "{Param,value,2}", "two"},
  };
  for (const auto& [fmt, data, text] : cases) EXPECT_EQ(LocaleMod::FormatWithTable(fmt, data), text) << data;

  std::string many;
  for (int i = 0; i < 40; ++i) many += "{Str,strContent,2}";
  EXPECT_EQ(LocaleMod::FormatWithTable("{31}", many), "0.5");
  EXPECT_THROW(LocaleMod::FormatWithTable("{32}", many), BadFormat);
  EXPECT_THROW(LocaleMod::FormatWithTable("", "{Str,strContent,x}"), BadFormat);
}

TEST_F(LocaleTest, SmallTexts) {
  EXPECT_EQ(LocaleMod::getCombat(305), ":ZL3:ZL0:ZL5");
  const std::pair<int64_t, const char*> sizes[] = {{1'572'864, "1.5 MB"}, {0, "0 MB"}, {123'456'789, "117.74 MB"}};
  for (const auto& [bytes, text] : sizes) EXPECT_EQ(LocaleMod::BytesChange(bytes), text);
  EXPECT_THAT(LocaleMod::GetScoreImages(1), ElementsAre("b"));
  EXPECT_THAT(LocaleMod::GetScoreImages(3), ElementsAre("c", "c"));
  EXPECT_THAT(LocaleMod::GetScoreImages(5), ElementsAre("c", "c", "c", "c"));
  EXPECT_EQ(LocaleMod::GetColor("#ff0000"), (Rgba{1, 0, 0, 1}));
  EXPECT_EQ(LocaleMod::GetColor("#00ff0000"), (Rgba{0, 1, 0, 0}));
  EXPECT_EQ(LocaleMod::GetDiffDayPerWeek(5, 2), 5);
  EXPECT_EQ(LocaleMod::GetDiffDayPerWeek(3, 3), 1);
  EXPECT_EQ(LocaleMod::GetTeamLv(11), 2);
  EXPECT_EQ(LocaleMod::FormatAttr(Value(1.5f)), "1.5%");
  EXPECT_EQ(LocaleMod::FormatAttr(Value("x")), std::nullopt);
  for (int tab = 0; tab < 7; ++tab) EXPECT_EQ(LocaleMod::ChatChannelToIdx(LocaleMod::ChatIdxToChannel(tab)), tab);
}

}  // namespace
}  // namespace velmora
