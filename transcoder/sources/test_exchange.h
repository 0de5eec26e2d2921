// For tests and benchmarks: the exchanges' quote files, and a market that takes them in through a source.
#pragma once

#include "transcoder/market/reference/test_reference.h"
#include "transcoder/market/test_day.h"
#include "transcoder/readers/mktdt_writer.h"
#include "transcoder/readers/table_writer.h"
#include "transcoder/sources/file_source.h"

namespace transcoder {

constexpr int64_t kNanos = 1'000'000'000;

inline void SetFileTime(const std::string& path, int64_t nanoseconds) {
    platform::File file;
    file.Open(path, platform::Access::kRead);
    ASSERT_FALSE(Failed(file.SetTimes(-1, nanoseconds))) << path;
}

// As written at this time, in seconds since 1970.
inline void PutFileOf(int64_t seconds, const std::string& path, std::string_view content) {
    PutFile(path, content);
    SetFileTime(path, seconds * kNanos);
}

// Traded at the last price only.
inline MktdtRecord MakeMktdt(MktdtStream stream, std::string_view code, std::string_view name,
                             double prevClose, double last, double volume) {
    MktdtRecord record{};
    record.stream = stream;
    SetText(record.code, code);
    SetText(record.symbol, name);
    record.prevClose = prevClose;
    record.open = record.high = record.low = record.last = last;
    record.volume = volume;
    record.amount = volume * last;
    SetText(record.tradingPhase, "T111");
    return record;
}

inline std::string MakeMktdtOf(int date, int time, const std::vector<MktdtRecord>& records) {
    std::vector<std::string> lines;
    for (const MktdtRecord& record : records) lines.push_back(MakeMktdtLine(record));
    return MakeMktdtFile(date, time, lines);
}

// Names and rows have "|" between their fields. The first field holds a code, all others 17 characters.
inline std::string MakeTableOf(std::string_view names, const std::vector<std::string>& rows) {
    std::vector<FieldLayout> fields;
    for (const std::string_view name : common::Split(names, '|'))
        fields.push_back({std::string(name), 'C', 0, fields.empty() ? 6u : 17u});
    std::vector<std::vector<std::string>> texts;
    for (const std::string& row : rows) {
        const std::vector<std::string_view> parts = common::Split(row, '|');
        texts.emplace_back(parts.begin(), parts.end());
    }
    return MakeDbf(fields, texts);
}

// Quotes and information of Shenzhen's securities, or of the B-to-H shares.
inline void PutShenzhenQuotes(const std::string& path, int date, std::vector<std::string> rows) {
    rows.insert(rows.begin(), common::Format("000000|%d||||||||93456", date));
    PutFile(path, MakeTableOf("HQZQDM|HQZQJC|HQZRSP|HQJRKP|HQZGCJ|HQZDCJ|HQZJCJ|HQCJSL|HQCJJE|HQCJBS|"
                              "HQBJW1|HQBSL1|HQSJW1|HQSSL1|HQBJW5|HQBSL5|HQSJW5|HQSSL5|HQSYL1|HQSYL2|HQHYCC",
                              rows));
}

inline void PutShenzhenInformation(const std::string& path, std::vector<std::string> rows) {
    rows.insert(rows.begin(), "000000");
    PutFile(path, MakeTableOf("XXZQDM|XXJCQZ|XXZTJG|XXDTJG|XXZQJB", rows));
}

// On 2024-03-05, in a folder of its own, with the categories of a first start. The source's thread isn't
// started: the test lets it look.
template <class Source>
class TestExchange {
public:
    TestExchange(int market, std::string_view paths, const EngineSettings& settings = InFileMode())
        : host(settings), market_(market) {
        CreateLogDirectory();
        CopySampleSettings();
        platform::CreateFolders(common::MarketFolder(common::kHistoryTree, market));
        PutFile("zvdrv.ini", "[Path]\n" + std::string(paths));
    }

    static EngineSettings InFileMode() { return {.SzDrvMode = 1}; }

    // The program starts, and comes as far as the market's start time. True when the quotes are ready.
    bool Start() {
        source.reset();
        data = std::make_unique<CMarketData>(host, market_);
        source = std::make_unique<Source>(host);
        host.marketData = data.get();
        host.quoteDriver = host.baseDriver = source.get();
        data->GetPacing().SkipPauses();
        EXPECT_TRUE(data->LoadCategories());
        return source->LoadBaseQuotes();
    }
    bool OpenMarket() {
        const bool isFull = data->CheckFullInit().value();
        if (!data->AllocSpace()) return false;
        data->SetFlofCodes(source->GetFlofCodes());
        return (!isFull || data->InitCodeTable()) && data->InitMarket();
    }
    // The source looks, and the market, when it is open, takes what has changed. Gives the changed codes.
    std::vector<std::string> Pass() {
        source->LoadBaseQuotes();
        std::vector<std::string> codes;
        QuoteRecord quote;
        for (int i = source->GetStockCount(); (i = source->TakeChangedStock(i - 1, quote)) >= 0;) {
            if (data->GetDay()) data->UpdateQuote(quote);
            codes.emplace(codes.begin(), quote.Code());
        }
        return codes;
    }

    QuoteRecord Quote(std::string_view code) const {
        QuoteRecord quote{};
        EXPECT_TRUE(source->GetStockByCode(code, quote)) << code;
        return quote;
    }
    // As a terminal finds it in the data tree.
    common::NowRecord Now(std::string_view code) {
        const std::string file = ReadWhole(RealtimeFiles(host, market_).PathOf("ruknow"));
        return RecordOf<common::NowRecord>(file, data->GetDay()->FindStock(code));
    }

    const platform::TestFolder folder;
    platform::ManualClock clock{{2024, 3, 5, 9, 35, 0}};
    TestHost host;
    std::unique_ptr<CMarketData> data;
    std::unique_ptr<Source> source;

private:
    const int market_;
};

// Copies: no reference may be bound to a packed field.
template <class... Fields>
std::tuple<Fields...> Values(Fields... fields) {
    return {fields...};
}

// Previous close, open, high, low and last, volume and amount.
template <class Record>
std::string FiguresOf(const Record& record) {
    return common::Format("%u %u %u %u %u %.15g %.15g", record.prevClose, record.open, record.high,
                          record.low, record.last, static_cast<double>(record.volume),
                          static_cast<double>(record.amount));
}

// Status and limits.
inline std::string FactsOf(const QuoteRecord& quote) {
    return common::Format("%.4s %u %u", quote.status, quote.limitUp, quote.limitDown);
}

// Bids, then asks.
inline std::string LevelsOf(const QuoteRecord& quote) {
    std::string text;
    for (const PriceLevel* side : {quote.bids, quote.asks})
        for (int i = 0; i < 5; ++i) text += common::Format("%ux%g ", side[i].price, side[i].volume);
    return text;
}

inline std::string NameOf(const QuoteRecord& quote) { return {quote.name, sizeof(quote.name)}; }

}  // namespace transcoder
