/*
 * Takes configuration tables all the way from JSON sources to typed rows. Table writes a source
 * file, PackConfig turns the folder into a SQLite database, and Load passes its bytes to
 * SQLiteLoad, which opens it for SQLiteHelper. The Conf classes then read rows from there and
 * cache them. The game-facing getters report trouble in the log and return nothing, while the
 * packer and the lower database classes throw. The last tests take those lower classes by
 * themselves.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>

#include "app/common/game_config.h"
#include "base/type.h"
#include "config/conf.h"
#include "config/config_util.h"
#include "config/sqlite_helper.h"
#include "host/assets/bundle.h"
#include "host/device/files.h"
#include "support/host_test.h"
#include "world/config_pack.h"

namespace velmora {
namespace {

using namespace Game;
using namespace Game::Config;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class ConfigTest : public HostTest {
 protected:
  ConfigTest() {
    // Gathers every message, one per line, since a failed load or lookup can often be told only
    // from what it writes.
    host::Log().Written += [this](const std::string& text, auto&, auto) { log += text + "\n"; };
  }
  // The file name decides the table the rows go to. Writing the same name again replaces the
  // earlier rows.
  void Table(const std::string& name, const std::string& json) {
    host::WriteFile(sources + "/" + name + ".json", AsBytes(json));
  }
  void Load(Bytes database) {
    SQLiteLoad::OnLoadFile("ConfData.bytes", host::TextAsset::Create("ConfData", std::move(database)));
  }

  const std::string sources = folder.Path() + "/sources";
  std::string log;
};

TEST_F(ConfigTest, ReadsBackWhatWasPacked) {
  // Row 7 carries values that are easily lost: the smallest int, and a quote and a semicolon that
  // would end an SQL text early. Row 8 leaves out everything but its key and gets defaults.
  Table("ConfTriggerArea", R"([{"sn": 7, "triggerType": -2147483648, "pos": [1.5, -2], "width": 3, "param": "a;'b"},
                               {"sn": 8}])");
  Table("ConfNotchScreen", R"([{"sn": 1, "model": ["Pad 7", "万", ""], "xoff": [1, 2, 3]}])");
  Load(PackConfig(sources));
  ASSERT_TRUE(SQLiteHelper::Instance().Loaded()) << log;

  const auto area = ConfTriggerArea::Get(7);
  ASSERT_TRUE(area);
  EXPECT_EQ(area->triggerType, INT32_MIN);
  EXPECT_THAT(area->pos, ElementsAre(1.5f, -2));
  EXPECT_EQ(area->width, 3);
  EXPECT_EQ(area->param, "a;'b");
  EXPECT_THAT(ConfTriggerArea::Get(8)->pos, IsEmpty());
  EXPECT_THAT(ConfNotchScreen::Get(1)->model, ElementsAre("Pad 7", "万", ""));
  EXPECT_EQ(ConfTriggerArea::array().size(), 2u);
  // This compares pointers, not contents. After array() the cache has the rows of the full read,
  // while area still holds the older object.
  EXPECT_EQ(ConfTriggerArea::Get(7), ConfTriggerArea::array()[0]) << "the whole read replaces the cached row";

  std::shared_ptr<ConfTriggerArea> found;
  EXPECT_TRUE(ConfTriggerArea::GetConfig("param", Value("a;'b"), found));
  EXPECT_EQ(found->sn, 7);
  EXPECT_FALSE(ConfTriggerArea::GetConfig("nosuch", Value("nosuch"), found));
  EXPECT_THAT(log, HasSubstr("nosuch"));

  // The way by reflection: find the type by its name, call the static Get without an object, and
  // read a field of the row.
  const Type& type = *Types::Named("Game.Config.ConfNotchScreen");
  const Value one[] = {Value(1)};
  // The returned Value is gone after this statement; row stays valid because the cache holds what
  // Get has returned.
  const auto* row = type.FindMethod("Get", 1)->call(nullptr, one).As<ConfNotchScreen>();
  EXPECT_EQ(type.Find("sn")->Get(row), Value(1));
}

TEST_F(ConfigTest, RowsAreMadeOfTheirColumnsInOrder) {
  const ConfNPCBehaviour row(7, std::vector{1, 2}, 3, 4, true, 2.5f, "wave");
  EXPECT_EQ(row.sn, 7);
  EXPECT_THAT(row.NPCsn, ElementsAre(1, 2));
  EXPECT_EQ(row.looptime, 2.5f);
  EXPECT_EQ(row.content, "wave");
}

TEST_F(ConfigTest, DevelopersTakeTheDatabaseOfTheirEdition) {
  host::Folders places = host::Places();
  // The databases are looked for in Tools, two levels above the data folder, so this layout has to
  // mirror a project.
  places.data = folder / "project/client/data";
  host::Places(places);
  std::filesystem::create_directories(places.data);
  const std::string tools = folder / "project/Tools/";
  Table("ConfParam", R"([{"sn": "edition", "value": "main"}])");
  host::WriteFile(tools + "ConfData.bytes", PackConfig(sources));
  Table("ConfParam", R"([{"sn": "edition", "value": "Korea"}])");
  host::WriteFile(tools + "ConfDataKorea.bytes", PackConfig(sources));
  // Asks the helper and not ConfParam, whose cached rows can outlive the database they came from.
  // Column 1 is value, after sn.
  const auto edition = [] {
    const auto rows = SQLiteHelper::Instance().GetSelectWhere("ConfParam", Value("edition"));
    return rows ? std::get<std::string>(rows->Rows.at(0).at(1)) : "none";
  };
  GameConfig::ExamineRule = "Korea";
  SQLiteLoad::LoadForEditor();
  EXPECT_EQ(edition(), "Korea");
  // This one ignores ExamineRule and takes the plain ConfData.bytes, though the rule still says
  // Korea.
  SQLiteLoad::LoadForStandaloneWin();
  EXPECT_EQ(edition(), "main");
  GameConfig::ExamineRule = "TaiwanChina";
  SQLiteLoad::LoadForEditor();
  // Neither the main edition nor the database opened before may stand in for the missing one.
  EXPECT_EQ(edition(), "none") << "there is no such file";
}

TEST_F(ConfigTest, RemembersMissesOnceTheDatabaseIsOpen) {
  // This miss must not be remembered, or the same key would still be missing after the load below.
  EXPECT_FALSE(ConfParam::Get("LoopSleepMS")) << "no database yet";
  EXPECT_THAT(log, HasSubstr("FROM [ConfParam] WHERE [sn]"));
  Table("ConfParam", R"([{"sn": "LoopSleepMS", "value": "50"}])");
  Load(PackConfig(sources));
  EXPECT_EQ(ConfParam::Get("LoopSleepMS")->value, "50");
  EXPECT_FALSE(ConfParam::Get("absent"));
  // From here the cache alone can answer: it knows the row it has read and also that absent was
  // not found.
  SQLiteHelper::Instance().CloseSql();
  log.clear();
  EXPECT_FALSE(ConfParam::Get("absent"));
  EXPECT_EQ(ConfParam::Get("LoopSleepMS")->value, "50");
  EXPECT_EQ(log, "") << "nobody asked the closed database";
  EXPECT_FALSE(ConfResPool::Get(""));
  EXPECT_EQ(log, "读取数据异常 ResPool GetConfig id is 0 or null string \n");
}

TEST_F(ConfigTest, ThePackerRefusesWhatDoesNotFit) {
  // In turn: text for a number, an unknown column, a key used twice, a key one above the int32
  // range, broken JSON, and a table that no class stands for.
  const std::pair<const char*, const char*> bad[] = {
      {"ConfStr", R"([{"sn": "text"}])"},
      {"ConfStr", R"([{"sn": 1, "colour": 1}])"},
      {"ConfStr", R"([{"sn": 1}, {"sn": 1}])"},
      {"ConfStr", R"([{"sn": 2147483648}])"},
      {"ConfStr", "[{"},
      {"ConfNothing", "[]"},
  };
  for (const auto& [table, json] : bad) {
    Table(table, json);
    EXPECT_THROW(PackConfig(sources), std::runtime_error) << json;
    // Without this the next case could fail because of the file left by this one.
    host::DeleteFile(sources + "/" + table + ".json");
  }
}

TEST_F(ConfigTest, AForeignOrDamagedFileDoesNotOpen) {
  Bytes database = PackConfig(sources);
  // Bytes that are no database, one cut off inside SQLite's header of 100 bytes, and one that
  // lacks its end.
  for (const Bytes& bad : {Bytes(4096, 7), Bytes(database.begin(), database.begin() + 50),
                           Bytes(database.begin(), database.end() - 5000)}) {
    Load(bad);
    EXPECT_FALSE(SQLiteHelper::Instance().Loaded());
    EXPECT_THAT(log, HasSubstr("SQLiteHelper init failed " + SQLiteLoad::DBPath));
  }
  Load(database);
  EXPECT_TRUE(SQLiteHelper::Instance().Loaded()) << "a later attempt unpacks again";
}

TEST_F(ConfigTest, WhatTheLastRunHasLeftServesOnAFullDevice) {
  Table("ConfParam", R"([{"sn": "a", "value": "1"}])");
  const Bytes database = PackConfig(sources);
  Load(database);
  // A folder under the name of the temporary file makes writing fail, so the second load has to
  // open the file left by the first.
  std::filesystem::create_directories(SQLiteLoad::DBPath + "_tmpfile");  // nothing can be written any more
  Load(database);
  // The row is asked for here for the first time, so it comes from the database and not from the
  // cache.
  EXPECT_EQ(ConfParam::Get("a")->value, "1");
}

TEST_F(ConfigTest, OutsideTextNeverBecomesSql) {
  Table("ConfParam", R"([{"sn": "a", "value": "1"}, {"sn": "b", "value": "2"}])");
  Load(PackConfig(sources));
  SQLiteHelper& helper = SQLiteHelper::Instance();
  // The whole text is compared as a value, so its quotes change nothing. The result exists but has
  // no rows.
  EXPECT_THAT(helper.GetSelectWhere("ConfParam", Value("a' OR '1'='1"))->Rows, IsEmpty());
  EXPECT_EQ(helper.GetSelectFieldWhereCondition("ConfParam", "sn, value", {{"value >=", "2"}})->Rows.size(), 1u);
  // A condition may be a column followed by an operator and nothing more. Anything else is refused
  // before it becomes part of a query.
  for (const char* bad : {"value", "value = 1 OR sn =", "x] = 1 --=", "(SELECT 1) ="}) {
    EXPECT_FALSE(helper.GetSelectFieldWhereCondition("ConfParam", "*", {{bad, "2"}})) << bad;
  }
  // Names of columns and tables can't be bound as parameters in SQL, so they have to be checked as
  // well.
  EXPECT_FALSE(helper.GetSelectFieldWhereCondition("ConfParam", "sn, 1 FROM ConfStr --", {}));
  EXPECT_FALSE(helper.GetReadFullTable("ConfParam; DROP TABLE ConfParam"));
  ConfParam::Row row;
  for (const Value& odd : {Value(), Value(std::make_shared<ValueList>())}) {
    EXPECT_FALSE(ConfParam::GetConfig("value", odd, row)) << "a lookup never throws";
  }
}

TEST(DataTableTest, GettersConvertNothing) {
  DataTable table;
  table.Columns = {"n", "r", "t", "none"};
  table.AddRow({int64_t{4294967297}, 1.5, std::string("x"), {}});
  EXPECT_FALSE(table.HasRows());
  ASSERT_TRUE(table.Read());
  // The number is 2^32 + 1, and its low 32 bits are 1. GetBoolean doesn't take it for true,
  // although it isn't zero.
  EXPECT_EQ(table.GetInt32(0), 1);
  EXPECT_FALSE(table.GetBoolean(0));
  EXPECT_EQ(table.GetString(3), std::nullopt);
  EXPECT_THROW(table.GetFloat(0), SqliteException);
  EXPECT_THROW(table.GetInt32(1), SqliteException);
  EXPECT_THROW(table.GetInt32(3), SqliteException);
  const DataTable copy = table;
  // The copy has its own rows and position. The emptied table has no current row, so its getters
  // throw.
  table = {};
  EXPECT_EQ(copy.GetString(2), "x") << "a copy stands on the same row";
  EXPECT_FALSE(table.Read());
  EXPECT_THROW(table.GetInt32(0), SqliteException);
}

TEST(ConfigUtilTest, ArrayCells) {
  const auto read = [](Bytes cell, int type) {
    ByteReader reader(cell);
    return ConfigUtil::GetIntermData(reader, type);
  };
  // A count of two, then four bytes for each element, of which type 15 keeps the low 16 bits:
  // 65537 becomes 1.
  const Bytes shorts = ByteWriter().Number<int32_t>(2).Number<int32_t>(65537).Number<int32_t>(2).Take();
  EXPECT_THAT(read(shorts, 15).Array()->items, ElementsAre(Value(1), Value(2)));
  // A count that promises more than the cell holds, or is negative, has to end as EndOfData and
  // not in a failed allocation.
  EXPECT_THROW(read(ByteWriter().Number<int32_t>(INT32_MAX).Take(), 17), EndOfData);
  EXPECT_THROW(read(ByteWriter().Number<int32_t>(-1).Take(), 12), EndOfData);
}

TEST(SqliteDatabaseTest, RunsScripts) {
  SqliteDatabase database(":memory:");
  EXPECT_THROW(database.ExecuteNonQuery("SELECT 1"), SqliteException);
  database.Open();
  EXPECT_THROW(database.Open(), SqliteException);
  // Empty statements are passed over, and a semicolon inside quotes doesn't end one.
  database.ExecuteScript("CREATE TABLE t (x);;  INSERT INTO t VALUES ('a;b');");
  EXPECT_EQ(database.ExecuteQuery("SELECT x FROM t").Rows[0][0], Cell("a;b"));
  EXPECT_THROW(database.ExecuteScript("INSERT INTO t VALUES (1); nonsense; DELETE FROM t"), SqliteException);
  // What ran before the error stays and what follows it never runs: the 1 was inserted, the DELETE
  // didn't happen.
  EXPECT_EQ(database.ExecuteQuery("SELECT x FROM t").Rows.size(), 2u);
}

}  // namespace
}  // namespace velmora
