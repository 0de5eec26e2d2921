#include "sample/data_root/exchange_files.h"

#include <cmath>
#include <map>

#include "sample/day/failure.h"
#include "transcoder/readers/dbf_reader.h"
#include "transcoder/readers/mktdt_writer.h"
#include "transcoder/readers/table_writer.h"

namespace sample {
namespace {

using common::Format;
using transcoder::FieldLayout;
using Row = std::vector<std::string>;

constexpr char kShanghaiQuotes[] = "exchange/mktdt03.txt";
constexpr char kShenzhenQuotes[] = "exchange/sjshq.dbf";
constexpr char kShenzhenInformation[] = "exchange/sjsxx.dbf";
// Of a table's first row, which tells its date and time.
constexpr char kHeadCode[] = "000000";

int TimeOf(const MadeDay& day) { return day.TimeAt(day.GetSecond()).Time6(); }

const char* TradingPhaseOf(Phase phase) {
    if (phase == Phase::kBeforeCall) return "S111";
    if (phase == Phase::kOpeningCall) return "C111";
    if (phase == Phase::kClosingCall) return "U111";
    return phase == Phase::kClosed ? "E111" : "T111";
}

transcoder::MktdtStream StreamOf(const Security& security) {
    if (security.IsShare() || security.kind == Kind::kReceipt) return transcoder::kMktdtShare;
    if (security.kind == Kind::kIndex) return transcoder::kMktdtIndex;
    return security.kind == Kind::kFund ? transcoder::kMktdtFund : transcoder::kMktdtBond;
}

std::string ShanghaiLine(const MadeDay& day, const Security& security, const Quote& quote) {
    const Phase phase = PhaseAt(day.GetSecond(), security.kind);
    transcoder::MktdtRecord record{};
    record.stream = StreamOf(security);
    common::SetText(record.code, security.code);
    common::SetText(record.symbol, security.name);
    record.volume = static_cast<double>(TellVolume(security, quote));
    record.amount = quote.amount;
    record.prevClose = record.prevIopv = security.prevClose / kYuan;
    record.open = quote.open / kYuan;
    record.high = quote.high / kYuan;
    record.low = quote.low / kYuan;
    record.last = quote.last / kYuan;
    record.close = phase == Phase::kClosed ? record.last : 0;
    for (size_t i = 0; i < quote.bids.size(); ++i) {
        record.bids[i] = {quote.bids[i].price / kYuan, static_cast<double>(quote.bids[i].volume)};
        record.asks[i] = {quote.asks[i].price / kYuan, static_cast<double>(quote.asks[i].volume)};
    }
    record.iopv = quote.value / kYuan;
    common::SetText(record.tradingPhase, TradingPhaseOf(phase));
    record.time = TimeOf(day);
    return transcoder::MakeMktdtLine(record);
}

FieldLayout PriceField(const std::string& name) { return {name, 'N', 0, 10, 3}; }
FieldLayout CountField(const std::string& name) { return {name, 'N', 0, 12, 0}; }
std::string PriceText(int price) { return Format("%d.%03d", price / 1000, price % 1000); }

std::vector<FieldLayout> ShenzhenFields() {
    std::vector<FieldLayout> fields = {{"HQZQDM", 'C', 0, 6}, {"HQZQJC", 'C', 0, 8}};
    for (const char* name : {"HQZRSP", "HQJRKP", "HQZGCJ", "HQZDCJ", "HQZJCJ"})
        fields.push_back(PriceField(name));
    fields.insert(fields.end(), {CountField("HQCJSL"), {"HQCJJE", 'N', 0, 17, 3}, CountField("HQCJBS")});
    for (const char side : {'B', 'S'})
        for (int level = 1; level <= 5; ++level)
            fields.insert(fields.end(), {PriceField(Format("HQ%cJW%d", side, level)),
                                         CountField(Format("HQ%cSL%d", side, level))});
    return fields;
}

Row ShenzhenRow(const Security& security, const Quote& quote) {
    Row row = {security.code, security.name};
    for (const int price : {security.prevClose, quote.open, quote.high, quote.low, quote.last})
        row.push_back(PriceText(price));
    row.insert(row.end(), {std::to_string(TellVolume(security, quote)), Format("%.3f", quote.amount),
                           std::to_string(quote.trades)});
    for (const auto& side : {quote.bids, quote.asks})
        for (const Level& level : side)
            row.insert(row.end(), {PriceText(level.price), std::to_string(level.volume)});
    return row;
}

// The price of a security is chosen from its last one and its previous close.
void TakeCloses(Listing& listing, const std::string& root, double (*choose)(double last, double prevClose)) {
    std::map<std::pair<int, std::string>, double> prices;
    const auto note = [&](int market, std::string_view code, double last, double prevClose) {
        prices[{market, std::string(code)}] = choose(last, prevClose);
    };
    transcoder::CMktdtReader shanghai;
    shanghai.Open(root + kShanghaiQuotes);
    for (const transcoder::MktdtRecord& record : shanghai.GetRecords())
        note(kShanghai, {record.code, sizeof(record.code)}, record.last, record.prevClose);
    for (const char* path : {kShenzhenQuotes, kBToHQuotes}) {
        transcoder::CDbfReader shenzhen;
        shenzhen.Open(root + path);
        ForEachRow(shenzhen, 1, [&](const transcoder::TableRow& row) {
            note(kShenzhen, row.Text(shenzhen.FindField("HQZQDM")), row.Double(shenzhen.FindField("HQZJCJ")),
                 row.Double(shenzhen.FindField("HQZRSP")));
        });
    }
    for (Security& security : listing)
        if (const double yuan = prices[{security.market, security.code}]; yuan > 0)
            security.prevClose = static_cast<int>(std::lround(yuan * kYuan));
}

}  // namespace

void WriteInformationFile(const MadeDay& day) {
    const std::vector<FieldLayout> fields = {
        {"XXZQDM", 'C', 0, 6}, {"XXZQJC", 'C', 0, 8}, {"XXJCQZ", 'C', 0, 4}, {"XXZQJB", 'C', 0, 1},
        {"XXTPBZ", 'C', 0, 1}, PriceField("XXZTJG"),  PriceField("XXDTJG")};
    const Row head = {kHeadCode, std::to_string(day.GetDate())};
    std::vector<Row> rows = {head};
    std::vector<Row> bToHRows = {head};
    for (const Security& security : day.GetListing()) {
        if (security.market != kShenzhen || security.HasMembers()) continue;
        const PriceLimits limits = LimitsOf(security);
        (security.IsOfShenzhenFeed() ? rows : bToHRows)
            .push_back({security.code, security.name, "....", security.kind == Kind::kFund ? "E" : "N", ".",
                        PriceText(limits.up), PriceText(limits.down)});
    }
    WriteWhole(kShenzhenInformation, transcoder::MakeDbf(fields, rows));
    WriteWhole(kBToHInformation, transcoder::MakeDbf(fields, bToHRows));
}

void WriteQuoteFiles(const MadeDay& day) {
    std::vector<std::string> lines;
    const Row head = {kHeadCode, std::to_string(day.GetDate()), "", "", "", "", "", "",
                      "",        std::to_string(TimeOf(day))};
    std::vector<Row> rows = {head};
    std::vector<Row> bToHRows = {head};
    for (size_t i = 0; i < day.GetListing().size(); ++i) {
        const Security& security = day.GetListing()[i];
        if (security.market == kShanghai)
            lines.push_back(ShanghaiLine(day, security, day.GetQuotes()[i]));
        else
            (security.IsOfShenzhenFeed() ? rows : bToHRows)
                .push_back(ShenzhenRow(security, day.GetQuotes()[i]));
    }
    WriteWhole(kShanghaiQuotes, transcoder::MakeMktdtFile(day.GetDate(), TimeOf(day), lines));
    WriteWhole(kShenzhenQuotes, transcoder::MakeDbf(ShenzhenFields(), rows));
    WriteWhole(kBToHQuotes, transcoder::MakeDbf(ShenzhenFields(), bToHRows));
}

void TakeLastPrices(Listing& listing) {
    TakeCloses(listing, "", [](double last, double prevClose) {
        // Shanghai's reader holds a price of 0 a trifle higher.
        return last * kYuan >= 1 ? last : prevClose;
    });
}

void TakePreviousCloses(Listing& listing, const std::string& root) {
    TakeCloses(listing, root, [](double, double prevClose) { return prevClose; });
}

}  // namespace sample
