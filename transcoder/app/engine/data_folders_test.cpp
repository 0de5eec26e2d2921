#include "transcoder/app/engine/data_folders.h"

#include <gmock/gmock.h>

#include "transcoder/market/reference/test_reference.h"
#include "transcoder/market/test_day.h"

namespace transcoder {
namespace {

namespace fs = std::filesystem;
using testing::HasSubstr;

TEST(DataFolders, AnEmptyRootGetsAllThatADayNeeds) {
    for (const QuoteRecord& stock :
         {MakeQuote(kShanghai, 1, "600000", "浦发银行"), MakeQuote(kShenzhen, 1, "000002", "万科Ａ"),
          MakeQuote(kHongKong, 1, "00001", "长和")}) {
        SCOPED_TRACE(stock.Code());
        TradingDay day(stock.market, {stock},
                       {.UPSZJQPJ = true, .Keep1MinDays = 5, .EnableWriteHisWave = true});
        fs::remove_all("sysdata");
        CreateDataFolders(day.Host().settings);

        ASSERT_TRUE(day.Open());
        day.Trade(930);
        EXPECT_TRUE(day.Data().DoDayWork(false));
        EXPECT_TRUE(day.Data().HasTodayDayLine());
        EXPECT_EQ(day.Host().state.g_TrafficStats.fileWriteErrors, 0);
        EXPECT_THAT(ReadWhole("log\\e240305.log"), Not(HasSubstr("失败")));
    }
}

TEST(DataFolders, MakesOnlyWhatIsMissingAndGoesOnAfterAFailure) {
    const platform::TestFolder folder;
    const platform::ManualClock clock({2024, 3, 5, 9, 0, 0});
    PutFile("data\\SYSDATA\\history\\shase", "in the way");
    CreateDataFolders({.DATA = "data", .EnableHk = false});

    std::vector<std::string> folders;
    for (const auto& entry : fs::recursive_directory_iterator("."))
        if (entry.is_directory()) folders.push_back(entry.path().lexically_normal());
    EXPECT_THAT(folders,
                testing::UnorderedElementsAre("log", "cfg", "data", "data/SYSDATA", "data/SYSDATA/history",
                                              "data/SYSDATA/history/Sznse", "data/SYSDATA/realtime",
                                              "data/SYSDATA/realtime/Shase", "data/SYSDATA/realtime/Sznse"));
    EXPECT_THAT(TestLogs::Errors(), HasSubstr("创建目录[data\\sysdata\\history\\Shase\\]失败"));
}

}  // namespace
}  // namespace transcoder
