#include "v5source/store/market_opening.h"

#include <gtest/gtest.h>

#include "PublicLibrary/DriverData/test_host.h"
#include "platform/clock.h"
#include "platform/test_files.h"
#include "platform/test_folder.h"

namespace v5 {
namespace {

struct MarketOpening : testing::Test {
    MarketOpening() {
        platform::PutFile(options.holidayFile, "[2024]\r\n10=1,2,3,4,7\r\n");
        platform::PutFile(options.kindFile, "[market_sz]\r\ncount=2\r\nname0=深证指数\r\nname1=深证回购\r\n");
        holidays.Reload();
        host.TakeLog();
    }
    // "type name from periods" of each record.
    std::string LoadPeriods(const std::string& text) {
        platform::PutFile("./TypePeriod.ini", text);
        EXPECT_TRUE(LoadTypePeriods(driver, day));
        std::string records;
        for (const common::TradingPeriodRecord& record : day.typePeriods.CopyAll()) {
            records += common::Format("%d %.8s %d", record.type, record.typeName, record.changeDate);
            for (const auto [start, end] : std::span(record.periods, record.periodCount))
                records += common::Format(" %d-%d", start, end);
            records += "\n";
        }
        return records;
    }

    const platform::TestFolder folder;
    platform::ManualClock clock{{2024, 10, 7, 10, 0, 0}};
    driverdata::TestHost host;
    const driverdata::DriverHost driver{common::kShenzhenL1Market, host.Block()};
    const MOptionIO options;
    MHolidayList holidays{options, driver};
    DayTables day;
};

TEST_F(MarketOpening, IsOnTheLastTradingDay) {
    const auto openAt = [&](const common::CalendarTime& time) {
        clock.SetTime(time);
        OpenMarket(options, holidays, driver, day);
        const common::DriverMarketInfo info = day.market.GetBlock();
        return common::Format("%u %u", info.date, info.time);
    };
    EXPECT_EQ(openAt({2024, 10, 7, 10}), "20240930 163000");
    EXPECT_EQ(host.TakeLog(), "1 sendarin: 节假日初始化，本机日期:20241007,市场日期:20240930\n");
    EXPECT_EQ(openAt({2024, 10, 8, 9, 15, 7}), "20241008 91507");
    EXPECT_EQ(openAt({2024, 10, 8, 20}), "20241008 163000");
    EXPECT_EQ(host.TakeLog(), "");

    clock.SetTime({2024, 10, 8, 15, 1});
    EXPECT_TRUE(day.market.IsTradingTime());
    EXPECT_EQ(common::FieldText({day.market.GetCategory(1)->name, 8}), "深证回购");
}

TEST_F(MarketOpening, TellsWhichPeriodsWillChange) {
    OpenMarket(options, holidays, driver, day);
    host.TakeLog();
    EXPECT_EQ(LoadPeriods("[SZTypePeriodNum]\r\nTypePeriodCount=5\r\n"
                          "[SZTypePeriodIdx0]\r\nType_Name=深证回购及其它\r\nChangeDate=20250101\r\n"
                          "Periods_Count=2\r\nPeriod1_start=930\r\nPeriod1_end=1130\r\n"
                          "Period2_start=1300\r\nPeriod2_end=1530\r\n"
                          "[SZTypePeriodIdx1]\r\nType_Name=深证指数\r\n"
                          "[SZTypePeriodIdx2]\r\nType_Name=深证指数\r\nChangeDate=1\r\nPeriods_Count=5\r\n"
                          "[SZTypePeriodIdx3]\r\nType_Name=香港主板\r\nChangeDate=1\r\n"),
              "1 深证回购 0 570-690 780-900\n1 深证回购 20250101 570-690 780-930\n");
    EXPECT_EQ(
        host.TakeLog(),
        "1 交易时段分类数据初始化: 在市场分类中找到类型:深证回购\n"
        "2 交易时段分类数据初始化: SZTypePeriodIdx1的ChangeDate值小于或者等于0,请检查配置文件TypePeriod.ini\n"
        "2 交易时段分类数据初始化: SZTypePeriodIdx2的Periods_Count值无效,请检查配置文件TypePeriod.ini\n"
        "2 交易时段分类数据初始化: 在市场分类中未找到类型:香港主板\n"
        "2 交易时段分类数据初始化: SZTypePeriodIdx4的Type_Name值为空,请检查配置文件TypePeriod.ini\n");
}

TEST_F(MarketOpening, NeedsThePeriodFileButNoEntry) {
    EXPECT_FALSE(LoadTypePeriods(driver, day));
    EXPECT_EQ(host.TakeLog(), "3 交易时段分类数据初始化: 交易时段分类数据文件[TypePeriod.ini]不存在\n");
    EXPECT_EQ(LoadPeriods(""), "");
    EXPECT_EQ(host.TakeLog(), "2 交易时段分类数据初始化: 交易时段分类为[0]\n");
}

TEST_F(MarketOpening, TakesNoMorePeriodsThanAFrameHolds) {
    OpenMarket(options, holidays, driver, day);
    std::string text = "[SZTypePeriodNum]\r\nTypePeriodCount=113\r\n";
    for (int i = 0; i < 113; ++i)
        text += common::Format("[SZTypePeriodIdx%d]\r\nType_Name=深证指数\r\nChangeDate=%d\r\n", i, i + 1);
    LoadPeriods(text);
    EXPECT_EQ(day.typePeriods.GetCount(), 224u);
    EXPECT_NE(host.TakeLog().find("2 交易时段分类数据初始化: 交易时段已满,忽略类型:深证指数\n"),
              std::string::npos);
}

}  // namespace
}  // namespace v5
