#include "Korvel/Base/RealTime/console.h"

#include <gtest/gtest.h>

#include "Korvel/Base/RealTime/test_server.h"
#include "PublicLibrary/DriverData/test_host.h"

namespace relay {
namespace {

struct RelayConsole : testing::Test {
    RelayConsole() {
        host.SetBlock(listener.Block());
        const TestMarket market = MakeTestMarket(common::kStockL1Data);
        center.tables->market.Set(market.info, market.types);
        const auto store = [&](const TableKind& table) {
            table.store(center, common::BytesOf(market.tables.at(table.request).records), nullptr);
        };
        store(kTablesBeforeStocks[kCodeTable]);
        center.FindFirstStock();
        for (size_t i = kFirstStaticTable; i < kTablesBeforeStocks.size(); ++i) store(kTablesBeforeStocks[i]);
        store(kDriverKind.stocks);
    }
    int32_t Run(const std::string& line) {
        std::vector<std::string> words;
        for (const std::string_view word : common::Split(line, ' ')) words.emplace_back(word);
        std::vector<const char*> pointers;
        for (const std::string& word : words) pointers.push_back(word.c_str());
        return console.Execute(1, pointers.data(), static_cast<int32_t>(pointers.size()));
    }

    driverdata::TestHost listener;
    driverdata::DriverHost host{common::kShenzhenL1Market};
    CDataCenter center{kDriverKind.makeTables()};
    CProcess process{kDriverKind, host, center};
    CCommandConsole console{kDriverKind, host, center, process};
};

TEST_F(RelayConsole, AnswersEachCommand) {
    struct Case {
        const char* line;
        int32_t result;
        const char* part;
    };
    const Case cases[] = {
        {"VER", 1, "vertion: V6.01 B027"},
        {"help", 1, "hqweight"},
        {"get", 1, "print|fin#"},
        {"whereami", 1, "relay_driver_test"},
        {"show config", 1, "推送超时"},
        {"show turntime", 1, "无"},
        {"show state", 1, "没有数据"},
        {"show", -1, "暂不支持"},
        {"print marketinfo", 1, "商品总数:12"},
        {"print marketinfo 1", 1, "类别名称:深证ETF"},
        {"print markettype", 1, "深证指数"},
        {"print nametable 11 5", 1, "|11       |300001             |N300001            |深证ETF"},
        {"print nametable 0", -1, "获取深圳L1码表错误[参数个数错误]"},
        {"print nametable -1 5", -1, "获取深圳L1码表错误[参数错误]"},
        {"print data 399001", 1, "|昨  收:"},
        {"print data 000001", 0, "|买五价:"},
        {"print data 030001", 0, "|溢  价:"},
        {"print data 159001", 0, "|净  值:"},
        {"print data 000009", -1, "获取深圳L1个股[000009]信息失败"},
        {"print thread", 1, "线程"},
        {"print pushcount", 1, "回购加权"},
        {"print subbuildno", 1, "B0029"},
        {"print holiday", 1, "当前市场不支持节假日通报功能"},
        {"print fin 030001", 1, "行权代码"},
        {"print fin 000001", 1, "该商品没有财经数据"},
        {"print hqweight 131810", 1, "代码：131810"},
        {"print hqweight 399001", 1, "该商品没有加权平均价"},
        {"print hqweight", -1, "缺少参数"},
        {"print cdrinn 0 5", 1, "300001"},
        {"print period", 1, "交易时间段: 0"},
        {"print trlost", -1, "暂不支持"},
        {"format", -1, "不支持指令"},
    };
    for (const Case& test : cases) {
        EXPECT_EQ(Run(test.line), test.result) << test.line;
        const std::string answer = listener.TakeConsole();
        EXPECT_NE(answer.find(test.part), answer.npos) << test.line << "\n" << common::ToUtf8(answer);
    }
}

}  // namespace
}  // namespace relay
