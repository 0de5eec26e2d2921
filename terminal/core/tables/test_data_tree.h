// For tests and benchmarks: the files that the terminal starts from, in the data root above the working
// folder.
#pragma once

#include "common/datatree/mdx_info.h"
#include "terminal/core/base/fields.h"
#include "terminal/core/base/test_root.h"
#include "terminal/core/tables/realtime_files.h"
#include "terminal/core/tables/test_tables.h"

namespace terminal {

inline void WriteMdxInfo(uint16_t broadcastPort = 0x4000, int32_t date = kTestDate) {
    const common::MdxInfo info{.date = date, .broadcastPort = broadcastPort};
    PutFile(BuildSystemFilePath(SystemFile::kMdxInfo), common::RecordText(info));
}

inline common::InfoFile MakeInfoFile(const QuoteTables& tables, int market) {
    const MarketDescriptor& descriptor = tables.Market(market);
    common::InfoFile info{};
    info.date = descriptor.date;
    info.categoryCount = descriptor.categoryCount;
    info.SetIndexCount(descriptor.indexCount);
    info.stockCount = descriptor.stockCount;
    info.ticksPerBlock = descriptor.ticksPerBlock;
    info.trendCount = descriptor.trendCount;
    for (int i = 0; i < descriptor.categoryCount; ++i) {
        const CategoryRecord& category = tables.Category(market, i);
        common::InfoCategory& written = info.categories[i];
        SetText(written.name, category.name);
        written.stockCount = category.count;
        written.firstStock = category.first;
        written.periods = category.periods;
        written.tradingUnit = category.tradingUnit;
        written.decimals = category.decimals;
        written.trendCount = category.trendCount;
        written.trendIndex = category.trendIndex;
        written.priceUnit = category.priceUnit;
    }
    return info;
}

// The table of contents and the two quote files of a market in memory. Its prices are taken from the quotes'
// records.
inline void WriteMarketFiles(const QuoteTables& tables, int market) {
    std::string now;
    std::string extras;
    const auto add = [&](StockRef stock, const Quote& quote, auto extra) {
        common::NowRecord record = quote.record;
        record.kind = common::KindByte(market, stock.category);
        SetText(record.code, quote.code + "      ");
        if (stock.IsIndex() || market == kHongKong) SetText(record.name, quote.name);
        SetText(extra.name, quote.name);
        now += common::RecordText(record);
        extras += common::RecordText(extra);
    };
    for (int i = 0; i < tables.Market(market).indexCount; ++i)
        add({market, 0, i}, tables.Indexes(market)[i], common::NowExtra{});
    for (int i = 0; i < tables.Market(market).stockCount; ++i) {
        if (market == kFutures)
            add(tables.StockAt(market, i), tables.Stocks(market)[i], common::FuturesNowExtra{});
        else
            add(tables.StockAt(market, i), tables.Stocks(market)[i], common::NowExtra{});
    }
    PutFile(BuildMarketFilePath(market, MarketFile::kInfo), common::RecordText(MakeInfoFile(tables, market)));
    PutFile(BuildMarketFilePath(market, MarketFile::kNow), now);
    PutFile(BuildMarketFilePath(market, MarketFile::kNowEx), extras);
}

// Loading them gives what MakeMarket and MakeMainland make.
inline void WriteMarket(int market, const std::vector<MadeCategory>& made) {
    QuoteTables tables;
    MakeMarket(tables, market, made);
    WriteMarketFiles(tables, market);
}

inline void WriteMainland() {
    QuoteTables tables;
    MakeMainland(tables);
    for (const int market : {kShanghai, kShenzhen}) WriteMarketFiles(tables, market);
}

// Over what the file has there. A missing or short file is filled up with zeros.
inline void PutBytes(const std::string& path, int64_t offset, std::string_view bytes) {
    std::string content = ReadWhole(path);
    content.resize(std::max<size_t>(content.size(), offset + bytes.size()));
    PutFile(path, content.replace(offset, bytes.size(), bytes));
}

template <class Record>
void PutRecord(const std::string& path, int64_t offset, const Record& record) {
    PutBytes(path, offset, common::RecordText(record));
}

}  // namespace terminal
