// For tests: a small market that trades as the test says and is then handed to single steps of the day work.
#pragma once

#include "platform/clock.h"
#include "transcoder/base/log.h"
#include "transcoder/market/history/closed_market.h"
#include "transcoder/market/history/line_file.h"
#include "transcoder/market/test_road.h"

namespace transcoder {

class TestClose : public TestRoad {
public:
    TestClose(int market, const std::vector<QuoteRecord>& stocks, const EngineSettings& settings = {})
        : TestRoad(market, stocks, settings) {
        CreateLogDirectory();
    }

    // In the minute that ends at the trend position.
    void Trade(int trend, int position, uint32_t last, double volume) {
        context.clock.SetMinute(common::TrendIndexToMinute(static_cast<uint16_t>(trend), kTestPeriods));
        const L2SnapshotRecord& stock = Stock(position);
        QuoteRecord quote = MakeTrade(context.market, stock.category, stock.Code(), last, volume);
        quote.priceUnit = stock.priceUnit;
        quote.open = stock.open != 0 ? stock.open : last;
        Update(quote);
    }
    ClosedMarket Close() {
        context.files.CloseRealtimeFiles();
        return ClosedMarket(context);
    }

    static std::string Errors() { return ReadWhole("log\\e240305.log"); }

private:
    const platform::ManualClock clock_{{2024, 3, 5, 15, 15, 0}};
};

template <class Record>
std::vector<Record> ReadRecords(const std::string& path, size_t offset = 0) {
    const std::string content = ReadWhole(path);
    common::ByteReader reader(common::BytesOf(content));
    reader.Seek(offset);
    std::vector<Record> records;
    while (reader.Left() >= sizeof(Record)) records.push_back(reader.Read<Record>());
    return records;
}

template <class Record>
void WriteRecords(const std::string& path, const std::vector<Record>& records) {
    platform::CreateFolders(platform::FolderPart(path));
    platform::ReplaceFile(path, common::TextOf(common::ArrayBytes(records)));
}

// Days of 2024 that follow each other from the first of January, with these closes.
inline Lines MakeDays(const std::vector<uint32_t>& closes) {
    Lines days;
    for (const uint32_t close : closes) {
        DayLineRecord& day = days.emplace_back();
        day.key = common::DateOfDayNumber(common::DayNumber(2024, 1, static_cast<int>(days.size()))).Date8();
        day.close = close;
    }
    return days;
}

}  // namespace transcoder
