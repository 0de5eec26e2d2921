#include "v5source/settings/name_patterns.h"

#include <gtest/gtest.h>

#include "PublicLibrary/DriverData/test_host.h"
#include "platform/test_files.h"
#include "platform/test_folder.h"

namespace v5 {
namespace {

struct NamePatterns : testing::Test {
    bool Load(std::string_view text) {
        platform::PutFile(options.nameConfigFile, text);
        return table.Load(options, driver);
    }
    // "pattern column1 hasTColumn column3".
    static std::string Text(const NameCodeExEntry* entry) {
        return entry ? common::Format("%s %d %d %d", entry->pattern.c_str(), entry->column1,
                                      entry->hasTColumn, entry->column3)
                     : "";
    }
    std::string Find(std::string_view code) { return Text(table.FindColumns(code)); }

    const platform::TestFolder folder;
    driverdata::TestHost host;
    const driverdata::DriverHost driver{common::kShenzhenL1Market, host.Block()};
    const MOptionIO options;
    MNameCodeExTable table;
};

TEST_F(NamePatterns, AreReadFromTheirSection) {
    ASSERT_TRUE(
        Load("代码,类型,T,列\r\n000009,1\r\n[sh]\r\n000008,1\r\n[SZ_2] // section\r\n"
             "0000 01 , 5 ; remark\r\n000002\r\n000003,,\r\n0000/*1,*/04,300,Tx,/* 1 ; 2 */\r\n"
             "TB,7,t,9,4,5,6,7,8,9,10,11\r\n30****,2,F,3\r\n[sz]\r\n000005,1"));
    EXPECT_EQ(Find("000001"), "000001 5 0 0");
    EXPECT_EQ(Find("000002"), "");
    EXPECT_EQ(Find("000003"), "000003 0 0 0");
    EXPECT_EQ(Find("000004"), "000004 44 1 0");
    EXPECT_EQ(Find("300750"), "30**** 2 0 3");
    for (const char* code : {"000005", "000008", "000009", "TB0000"}) EXPECT_EQ(Find(code), "") << code;
    EXPECT_EQ(Text(table.FindByKey('B')), "TB 7 1 9");
    EXPECT_EQ(table.FindByKey('C'), nullptr);
}

TEST_F(NamePatterns, PreferTheMostSpecificOne) {
    ASSERT_TRUE(Load("\n[sz]\n00****,1\n0*****,2\n000001,3\n00****,4\n0012**,5\n000001,6"));
    EXPECT_EQ(Find("000001"), "000001 3 0 0");
    EXPECT_EQ(Find("001234"), "0012** 5 0 0");
    EXPECT_EQ(Find("002345"), "00**** 1 0 0");
    EXPECT_EQ(Find("012345"), "0***** 2 0 0");
}

TEST_F(NamePatterns, StayWithoutANewFile) {
    ASSERT_TRUE(Load("\n[sz]\n000001,3"));
    EXPECT_FALSE(Load(""));
    EXPECT_EQ(host.TakeLog(), "3 sendarix: 扩展名称代码表配置文件./ConfigNameEx.ini初始化出错[Err:-2]\n");
    platform::DeleteFile(options.nameConfigFile);
    EXPECT_FALSE(table.Load(options, driver));
    EXPECT_EQ(host.TakeLog(), "3 sendarix: 扩展名称代码表配置文件./ConfigNameEx.ini初始化出错[Err:-1]\n");
    EXPECT_EQ(Find("000001"), "000001 3 0 0");
    EXPECT_TRUE(Load("header"));
    EXPECT_EQ(Find("000001"), "");
}

}  // namespace
}  // namespace v5
