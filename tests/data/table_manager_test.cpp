/*
 * Loads a list of tables from .csv files in the temporary folder and reads single cells by table,
 * id and column. The files start with a line of types and a line of names before their rows.
 */
#include "data/table_manager.h"

#include <gtest/gtest.h>

#include "engine/application.h"
#include "engine/base/file.h"
#include "table_fixture.h"

TEST(TableManagerTest, LoadsWhatAListNames) {
    engine::Application::SetFolders("", testing::TempDir());
    const auto write = [](const std::string& name, const std::string& text) {
        engine::ReplaceFile(testing::TempDir() + name, text);
    };
    write("list.csv",
          "INT,STRING,STRING,STRING\nID,INDEX,FILE,TYPE\n1,Goods,goods.csv,ANIS\n2,Gone,gone.csv,ANIS\n"
          "3,None,goods.csv,other\n");
    write("goods.csv", "INT,STRING\nID,NAME\n7,sword\n");
    const LogLines log;
    const auto list = GameCommon::LoadTable("list.csv", LOAD_MODE::ANIS);
    ASSERT_TRUE(list);
    // Succeeds although gone.csv doesn't exist.
    EXPECT_TRUE(TableManager::GetMe().LoadConfig(list, LOAD_MODE::UNKNOW));
    EXPECT_TRUE(TableManager::existTable("Goods"));
    // Its file exists, but its type is "other", so it isn't loaded.
    EXPECT_FALSE(TableManager::existTable("None"));
    EXPECT_EQ(TableManager::GetData("Goods", 7, "NAME").ToString(), "sword");
    // An absent row or table gives an empty value instead of a failure.
    EXPECT_TRUE(TableManager::GetData("Goods", 8, "NAME").Empty());
    EXPECT_TRUE(TableManager::GetData("Gone", 7, "NAME").Empty());
    EXPECT_EQ(log.lines.back(), "没有配置表格>>>Gone");
    EXPECT_FALSE(TableManager::GetMe().LoadConfig("nothing.csv", LOAD_MODE::ANIS));
}
