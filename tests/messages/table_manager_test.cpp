/*
 * Checks that TableManager loads the tables named by a list, first from CSV files and then from a
 * pack, and that a table which is missing or unreadable doesn't stop the others. Both tests use
 * the one manager behind GetMe(), so tables stay loaded from one test to the next until ClearAll()
 * is called.
 */
#include "messages/table_manager.h"

#include <gtest/gtest.h>

#include "../data/table_fixture.h"
#include "engine/application.h"
#include "engine/base/file.h"
#include "messages/encoding_type.h"

TEST(TableManagerTest, LoadsWhatAListNames) {
    engine::Application::SetFolders("", testing::TempDir());
    const auto write = [](const std::string& name, const std::string& text) {
        engine::ReplaceFile(testing::TempDir() + name, text);
    };
    // The first line gives the column types and the second their names. Gone has no file, and None
    // has a file that exists but a TYPE of "other".
    write("list.csv",
          "INT,STRING,STRING,STRING\nID,INDEX,FILE,TYPE\n1,Goods,goods.csv,ANIS\n2,Gone,gone.csv,ANIS\n"
          "3,None,goods.csv,other\n");
    write("goods.csv", "INT,STRING\nID,NAME\n7,sword\n");
    const LogLines log;
    const auto list = GameCommon::LoadTable("list.csv", LOAD_MODE::ANIS);
    ASSERT_TRUE(list);
    // The load succeeds although the file of Gone is missing; only a missing list makes it fail,
    // as the last check shows.
    EXPECT_TRUE(TableManager::GetMe().LoadConfig(list, LOAD_MODE::UNKNOW));
    EXPECT_TRUE(TableManager::existTable("Goods"));
    EXPECT_FALSE(TableManager::existTable("None"));
    EXPECT_EQ(TableManager::GetData("Goods", 7, "NAME").ToString(), "sword");
    // A missing row and a missing table both give an empty value and no error.
    EXPECT_TRUE(TableManager::GetData("Goods", 8, "NAME").Empty());
    EXPECT_TRUE(TableManager::GetData("Gone", 7, "NAME").Empty());
    EXPECT_EQ(log.lines.back(), "没有配置表格>>>Gone");
    EXPECT_FALSE(TableManager::GetMe().LoadConfig("nothing.csv", LOAD_MODE::ANIS));
}

// What a table holds, in bytes, with the cursor behind them.
static std::shared_ptr<DataBuffer> BytesOf(const std::string& lines) {
    const auto table = std::make_shared<NiceTable>();
    std::istringstream text(lines);
    EXPECT_TRUE(table->LoadTable(text, EncodingType::Default(), false));
    auto bytes = std::make_shared<DataBuffer>(64);
    EXPECT_GT(table->serialize(*bytes), 0);
    return bytes;
}

TEST(TableManagerTest, LoadsWhatTheListOfAPackNames) {
    engine::Application::SetFolders("", testing::TempDir());
    TableManager& manager = TableManager::GetMe();
    // Goods may still be loaded from the test before, which would hide a failure to load it from
    // the pack.
    manager.ClearAll();
    manager.mPackTool.InitReset(false, true);
    // The list names CSV files, but the pack is searched for the same paths with ".bytes", in any
    // case: Cfg/Goods.csv finds Cfg/GOODS.bytes. The name "bad", without a folder, becomes
    // "/bad.bytes".
    manager.mPackTool.AppendResourceData("List.bytes",
                                         BytesOf("INT,STRING,STRING\nID,INDEX,FILE\n1,Goods,Cfg/Goods.csv\n"
                                                 "2,Gone,Cfg/gone.csv\n3,Bad,bad\n"));
    manager.mPackTool.AppendResourceData("Cfg/GOODS.bytes", BytesOf("INT,STRING\nID,NAME\n7,sword\n"));
    auto bad = std::make_shared<DataBuffer>(8);
    // A single byte is too little to make a table, so this entry is found but can't be read.
    bad->write(uint8_t(2));
    manager.mPackTool.AppendResourceData("/bad.bytes", bad);
    std::string error;
    std::shared_ptr<DataBuffer> bytes;
    ASSERT_TRUE(manager.mPackTool.GeneratePack(testing::TempDir() + "tables.pak", error, bytes, false))
        << error;

    std::string log;
    // The sink refers to the local log, so it has to be taken away before the test returns.
    LOG::SetSink([&log](const std::string& line) { log += line + "\n"; });
    // One table of three is loaded, and that is enough for success; the log tells of the other
    // two.
    EXPECT_TRUE(manager.LoadFromPack("tables.pak", "list.bytes"));
    EXPECT_EQ(TableManager::GetData("Goods", 7, "NAME").ToString(), "sword");
    EXPECT_FALSE(TableManager::existTable("Bad"));
    EXPECT_FALSE(manager.LoadFromPack("tables.pak", "other.bytes"));
    EXPECT_FALSE(manager.LoadFromPack("nothing.pak", "list.bytes"));
    LOG::SetSink(nullptr);
    for (const char* part :
         {"No exist table >Cfg/gone.bytes data from pack >tables.pak", "count = 1",
          "/bad.bytes> Resotre table fail from packet",
          "Load table list fail >other.bytes  from pack >tables.pak", "Config table packet is no exist"}) {
        EXPECT_NE(log.find(part), log.npos) << part << " is missing in\n" << log;
    }
}
