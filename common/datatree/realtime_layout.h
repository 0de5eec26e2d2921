// How the securities of a market are numbered on one day, and where each one's records lie in the realtime
// files. Whoever writes or reads these files takes every offset from here.
//
// A position counts all securities, indexes first; a stock position counts those behind the indexes. The
// stocks of a category stand together. Trend positions are those of trading_periods.h.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "common/datatree/info_file.h"
#include "common/datatree/markets.h"
#include "common/datatree/tick_file.h"

namespace common {

struct RealtimeLayout {
    struct Range {
        // A stock position, of category 0 a position.
        int first = 0;
        int count = 0;

        bool operator==(const Range&) const = default;
    };

    int market = 0;
    int indexCount = 0;
    int stockCount = 0;
    // Trend positions of the day.
    int trendCount = 0;
    int ticksPerBlock = 0;
    std::array<Range, kCategoryCount> categories{};
    // In the futures' file the size of a FuturesTickRecord.
    int tickSize = sizeof(TickRecord);

    // As a reader of the files finds it in "rukinfo".
    static RealtimeLayout Of(int market, const InfoFile& info);
    bool operator==(const RealtimeLayout&) const = default;

    int Count() const { return indexCount + stockCount; }
    bool IsIndex(int position) const { return position < indexCount; }
    // Of a security among those of its category; from 0 to below their count when it stands there.
    int PlaceInCategory(int position, int category) const {
        return position - (category == 0 ? 0 : indexCount) - categories[category].first;
    }
    // Sets the first position of every category from the counts.
    void ArrangeCategories();

    // "rukhisn": a series for each index, then one for each stock of the series category (exchange-traded
    // funds), then one row of all stocks for each trend position.
    Range SeriesStocks() const;
    bool HasSeries(int stock) const;
    int64_t IndexTrend(int index, int trend) const;
    // The stock is one of SeriesStocks.
    int64_t SeriesTrend(int stock, int trend) const;
    int64_t StockTrend(int stock, int trend) const;
    int64_t TrendFileSize() const { return StockTrend(0, trendCount); }

    // "rukvbs": a series for each index, then rows of all stocks.
    int64_t IndexVolume(int index, int trend) const;
    int64_t StockVolume(int stock, int trend) const;
    int64_t VolumeFileSize() const { return StockVolume(0, trendCount); }

    // "rukhisn2" and "rukhisn3": rows of all indexes and of all stocks. The first two trend positions share
    // bar 0.
    int BarCount() const { return trendCount - 1; }
    static int BarOf(int trend) { return trend > 1 ? trend - 1 : 0; }
    int64_t IndexBar(int index, int bar) const;
    int64_t StockBar(int stock, int bar) const;

    // The tick file begins with one block for each stock.
    int64_t TickBlockSize() const;
    int64_t FirstTickBlock(int stock) const { return stock * TickBlockSize(); }
    // Of a TickRecord, from the start of its block.
    static int64_t TickOffset(int tick);
    // Whether a chain can go on from the one block to the other: upwards, and to none that begins a chain.
    bool MayFollow(int64_t block, int64_t next) const;
    // How many ticks of the block a file of this length has room for.
    int ReadableTicks(int64_t block, int64_t fileLength) const;

    // "rukhis" and "rukhisvbs" of a dated backup: for each position a series as indexes have it.
    int64_t BackupTrends(int position) const { return IndexTrend(position, 0); }
    int64_t BackupVolumes(int position) const { return IndexVolume(position, 0); }
};

}  // namespace common
