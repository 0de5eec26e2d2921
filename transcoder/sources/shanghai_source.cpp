#include "transcoder/sources/shanghai_source.h"

#include "transcoder/base/ini_file.h"
#include "transcoder/base/log.h"
#include "transcoder/sources/file_numbers.h"
#include "transcoder/sources/listed_securities.h"
#include "transcoder/sources/short_name.h"

namespace transcoder {

namespace {

// The CSI file counts shares and ten thousands of yuan; an index's record lots and yuan.
constexpr double kSharesPerLot = 100;
constexpr double kCsiAmountUnit = 10000;
constexpr int kValuationUnit = 10000;
constexpr uint16_t kBondLot = 10;

// Of the reader's current record.
std::string TextOf(const CRecordCursor& table, std::string_view field) {
    char text[256] = "";
    table.GetFieldString(field, text, sizeof(text) - 1);
    return text;
}

void FillCsiIndex(const CCsiIndexReader& table, bool isToday, QuoteRecord& quote) {
    const auto number = [&](const char* field) { return table.GetFieldDouble(field); };
    quote.category = 0;
    FixShortName(TextOf(table, "JC"), quote);
    // Today's file may come after the market has fixed its securities: until then the old one lists them.
    if (!isToday) {
        if (quote.prevClose == 0) quote.prevClose = PriceOf(number("SSZS"));
        return;
    }
    SetPrices({number("ZRSP"), number("DRKP"), number("DRZD"), number("DRZX"), number("SSZS")}, quote);
    quote.volume = QuantityOf(number("CJL")) / kSharesPerLot;
    quote.amount = QuantityOf(number("CJJE") * kCsiAmountUnit);
}

void FillPreIssueQuotes(const CNationalDebt& table, QuoteRecord& quote) {
    // The fields are named by their numbers, "S0" to "S31".
    const auto number = [&](int field) { return table.GetFieldDouble(field); };
    quote.volume = QuantityOf(number(3));
    quote.amount = QuantityOf(number(4));
    SetPrices({number(5), number(6), number(7), number(8), number(9)}, quote);
    for (int level = 0, field = 10; level < kFileLevelCount; ++level, field += 4) {
        quote.bids[level] = LevelOf(number(field), number(field + 1));
        quote.asks[level] = LevelOf(number(field + 2), number(field + 3));
    }
    quote.status[0] = TextOf(table, "S30")[0];
}

}  // namespace

CShanghaiSource::CShanghaiSource(MarketHost& host, const char* threadName)
    : CFileSource(host, kShanghai, threadName) {
    FindPreIssueFile();
}

void CShanghaiSource::FindPreIssueFile() {
    const std::string path = ReadSetting(".\\netdrv.ini", "SHNDI", "Path");
    const bool exists = !path.empty() && platform::Exists(path);
    host_.state.treasuryPreIssueFlag = exists;
    preIssue_.Watch(exists ? path : "");
}

void CShanghaiSource::ReadSettings() {
    csi_.Watch(ReadSetting(".\\zvdrv.ini", "Path", "CSI"));
    valuations_.Watch(ReadSetting(".\\zvdrv.ini", "Path", "BONDVALUE"));
    FindPreIssueFile();
    if (!preIssue_.Path().empty()) WriteLog(kLogSystem, "[上海市场]启用国债预发行行情");
    cdrPath_ = ReadSetting(".\\netdrv.ini", "Path", "SHCDRPATH");
    if (!cdrPath_.empty()) ParseCdrFile(kShanghai);
}

void CShanghaiSource::LoadSideFiles() {
    if (csi_.Load()) StoreCsiIndexes();
    if (preIssue_.Load()) StorePreIssueBonds();
    if (valuations_.Load()) TakeValuations();
}

void CShanghaiSource::StoreCsiIndexes() {
    CCsiIndexReader& table = csi_.reader;
    const bool isToday = IsOfToday("中证指数", table.GetDate());
    for (int i = 0; table.GoTo(i) > 0; ++i)
        Store(TextOf(table, "ZSDM"), kCsiFile,
              [&](QuoteRecord& quote) { FillCsiIndex(table, isToday, quote); });
    ListNewRecords();
    isIndexQuoteReady_ = isToday;
}

void CShanghaiSource::StorePreIssueBonds() {
    CNationalDebt& table = preIssue_.reader;
    if (!IsOfToday("国债预发行", table.GetFileDate())) return;
    const std::shared_ptr<const CategoryTable> categories = CategoriesOf(host_, kShanghai);
    const int board = categories ? categories->FindByName(kPreIssueBoard) : kNoCategory;
    for (int i = 0; table.GoTo(i) > 0; ++i)
        Store(TextOf(table, "S1"), kPreIssueFile, [&](QuoteRecord& quote) {
            if (board != kNoCategory) quote.category = static_cast<uint8_t>(board);
            quote.unitSize = kBondLot;
            FixShortName(TextOf(table, "S2"), quote);
            FillPreIssueQuotes(table, quote);
        });
    ListNewRecords();
}

void CShanghaiSource::TakeValuations() {
    CTextLineReader& table = valuations_.reader;
    std::vector<BondValuation> valuations;
    for (int i = 0; table.GoTo(i) > 0; ++i) {
        const uint32_t value = PriceOf(table.GetFieldDouble("S5"), kValuationUnit);
        valuations.push_back(MakeValuation(common::Trim(TextOf(table, "S1")), common::WholeSigned(value)));
    }
    SetBondValuations(std::move(valuations));
}

}  // namespace transcoder
