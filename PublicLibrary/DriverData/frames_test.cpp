#include "PublicLibrary/DriverData/frames.h"

#include <gtest/gtest.h>

#include "PublicLibrary/DriverData/market_tables.h"
#include "PublicLibrary/DriverData/test_host.h"

namespace driverdata {
namespace {

using common::DriverFrame;

struct Frames : testing::Test {
    common::DriverFrameRequest Request(uint8_t dataKind, uint16_t position, uint16_t frameIndex = 0) {
        start = {common::kShenzhenL1Market, position};
        common::DriverFrameRequest request{};
        request.frameClass = common::kMarketDataClass;
        request.dataKind = dataKind;
        request.start = &start;
        request.startSize = sizeof(start);
        request.frameIndex = frameIndex;
        request.outputSize = output.size();
        return request;
    }
    // "frames/all".
    std::string Count(uint8_t dataKind, uint16_t position) {
        common::DriverFrameResult result{};
        const int32_t count = CountFrames(*tables.Find(dataKind), block, Request(dataKind, position), result);
        return common::Format("%d/%d", count, result.hasAll);
    }
    // "length:next position", and the output is the frame.
    std::string Copy(uint8_t dataKind, uint16_t position, uint16_t frameIndex = 0) {
        common::DriverFrameResult result{};
        result.output = output.data();
        const int32_t length =
            CopyFrame(*tables.Find(dataKind), block, Request(dataKind, position, frameIndex), result);
        return common::Format("%d:%d", length, common::ByteReader(output).Read<uint16_t>());
    }

    common::DriverHostBlock block = TestHost().Block();
    common::DriverFrameStart start;
    // The host's frame without its heads, so that the sanitizer sees a byte too much.
    std::vector<uint8_t> output = std::vector<uint8_t>(7800);
    MarketTables<common::StockSnapshotL1Record> tables;
};

TEST_F(Frames, CutATableIntoWholeRecords) {
    tables.names.GrowTo(1000);
    common::NameCodeRecord last{};
    last.position = 999;
    tables.names.UpdateAt(999, last);
    EXPECT_EQ(Count(common::kNameCodeData, 0), "1/0");
    EXPECT_EQ(Copy(common::kNameCodeData, 0), "7793:371");
    EXPECT_EQ(Count(common::kNameCodeData, 742), "1/1");
    EXPECT_EQ(Copy(common::kNameCodeData, 742), "5420:1000");
    EXPECT_EQ(Copy(common::kNameCodeData, 0, 2), "5420:1000");
    EXPECT_EQ(common::ByteReader(common::Bytes(output).subspan(5420 - 21)).Read<uint16_t>(), 999);

    EXPECT_EQ(Count(common::kNameCodeData, 1001), "1/1");
    EXPECT_EQ(Copy(common::kNameCodeData, 1000), "2:1000");
    block.bufferSize = 16000;
    EXPECT_EQ(Count(common::kNameCodeData, 0), "2/0");
    EXPECT_EQ(Count(common::kNameCodeData, 300), "2/1");
}

TEST_F(Frames, FitWithTheirHead) {
    // 780 records alone would fill the frame.
    tables.fundNavs.GrowTo(800);
    EXPECT_EQ(Copy(common::kFundNavData, 0), "7792:779");
    output.resize(7799);
    EXPECT_EQ(Copy(common::kFundNavData, 0).substr(0, 2), "0:");
    block.maxFrameSize = 201;
    EXPECT_EQ(Count(common::kFundNavData, 0), "0/0");
    EXPECT_EQ(Copy(common::kFundNavData, 0).substr(0, 2), "0:");
}

TEST_F(Frames, HoldAllTradingPeriodsAtOnce) {
    using Periods = std::vector<common::TradingPeriodRecord>;
    EXPECT_TRUE(tables.typePeriods.Append(Periods(224)));
    EXPECT_FALSE(tables.typePeriods.Append(Periods(2)));
    common::TradingPeriodRecord record{};
    record.periodCount = 5;
    EXPECT_FALSE(tables.typePeriods.Append({&record, 1}));
    record.periodCount = 4;
    EXPECT_TRUE(tables.typePeriods.Append({&record, 1}));
    EXPECT_EQ(Count(common::kTradingPeriodData, 9), "1/1");
    EXPECT_EQ(Copy(common::kTradingPeriodData, 9, 3), "6977:225");
    block.maxFrameSize = 7000;
    EXPECT_EQ(Copy(common::kTradingPeriodData, 0).substr(0, 2), "0:");
}

TEST_F(Frames, AreRefusedForOtherRequests) {
    const auto check = [&](const common::DriverFrameRequest& request) {
        return CheckFrameRequest(request, tables.Find(request.dataKind));
    };
    EXPECT_EQ(check(Request(common::kStockL1Data, 0)), FrameRefusal::kNone);
    EXPECT_EQ(check(Request(common::kStockL2Data, 0)), FrameRefusal::kDataKind);
    const MarketTables<common::StockSnapshotL2Record> level2;
    EXPECT_EQ(level2.Find(common::kStockL2Data), &level2.stocks);
    EXPECT_EQ(level2.Find(common::kStockL1Data), nullptr);

    common::DriverFrameRequest request = Request(common::kStockL1Data, 0);
    request.startSize = 2;
    EXPECT_EQ(check(request), FrameRefusal::kStart);
    request.frameClass = 3;
    EXPECT_EQ(check(request), FrameRefusal::kFrameClass);
}

}  // namespace
}  // namespace driverdata
