// The minute series of a market: "rukhisn", "rukvbs", "rukhisn2" and "rukhisn3", with the records of the
// current minute behind them. Indexes and stocks with a series of their own are written at each change, the
// rows of all stocks once a minute.
#pragma once

#include <initializer_list>
#include <optional>
#include <vector>

#include "transcoder/market/day/market_context.h"

namespace transcoder {

class TrendFiles {
public:
    explicit TrendFiles(MarketContext& context) : context_(context) {}

    // Makes the files for a new day or goes on with them; what a file of today lacks is completed with zeros.
    // False when one can't be opened.
    bool InitTrendData();

    // The security's record of the current minute, from its snapshot and NowRecord.
    void UpdateTrend(int position);
    // Whether the day has one already.
    bool HasRecord(int position) const;
    // With the index's last price. Nothing for stocks.
    void UpdateIndexBar(int position);
    // With the price of a trade at its trend position. Nothing for trades outside the day's positions.
    void UpdateStockMinuteBar(int position, int trendIndex, uint32_t price);

    // The bars, rows and volume records of the minute that ends.
    void WriteMinute();
    // Tries once more to write what was refused so far. Each minute does it too.
    void WriteOwed();
    // The market's clock goes to this minute. What a clock that was ahead has recorded there makes room.
    void BeginMinute(uint16_t minute);
    // By the bars, whether most minutes between this one and the market's are recorded.
    bool IsRecordedBehind(uint16_t minute) const;
    // Zeroes the security's prices and bars of the whole day. Its records of the current minute stay, and so
    // does "rukvbs".
    void ClearTrends(int position);

private:
    // Up to its end, new parts of a file are written under this number.
    struct Section {
        int64_t end;
        int writeKind;
    };
    bool InitFile(RealtimeFile file, const char* name, std::initializer_list<Section> sections);
    void Complete(RealtimeFile file, std::initializer_list<Section> sections);
    bool InitVolumes();
    bool InitBars(RealtimeFile file, const char* name, const char* table,
                  ZeroedVector<common::MinuteBar>& bars, Section whole);

    void ResumeRecords();

    int TrendIndex() const;
    int StoredTrendIndex() const;
    void TakeTrade(int position);
    // Of an index or a stock with a series. What is refused follows with the next minute.
    void WriteTrend(int position, int trend, const common::TrendRecord& record);
    void WriteOwedTrends();
    bool IsLongDay(int position) const;
    // The trend positions whose rows the current minute changes, and the stocks that it changes in such a
    // row.
    std::vector<int> RowTrends() const;
    std::vector<common::RealtimeLayout::Range> StocksAt(int trend) const;
    // What is refused follows with the next minute.
    bool WriteRow(RealtimeFile file, int64_t offset, common::Bytes row, int writeKind);
    void WriteOwedRows();
    void WriteStockRow(int trend);
    void WriteVbs(int trend);
    void WriteZeros(RealtimeFile file, int64_t offset, size_t size, int writeKind);
    void ClearBars(int position);
    bool HasMinute(int trend) const;
    void ClearMinute(int trend);

    struct OwedRow {
        RealtimeFile file;
        int64_t offset;
        std::vector<uint8_t> bytes;
        int writeKind;
    };

    MarketContext& context_;
    std::vector<OwedRow> owedRows_;
    // The earliest trend position of which WriteTrend was refused a record.
    std::optional<int> firstOwed_;
};

}  // namespace transcoder
