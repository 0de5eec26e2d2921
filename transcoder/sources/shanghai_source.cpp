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

class CsiIndexes {
public:
    explicit CsiIndexes(const CCsiIndexReader& table)
        : code_(table.FindField("ZSDM")),
          name_(table.FindField("JC")),
          prevClose_(table.FindField("ZRSP")),
          open_(table.FindField("DRKP")),
          high_(table.FindField("DRZD")),
          low_(table.FindField("DRZX")),
          last_(table.FindField("SSZS")),
          volume_(table.FindField("CJL")),
          amount_(table.FindField("CJJE")) {}

    std::string_view Code(const TableRow& row) const { return row.Text(code_); }

    void Fill(const TableRow& row, bool isToday, QuoteRecord& quote) const {
        quote.category = 0;
        FixShortName(row.Text(name_), quote);
        // Today's file may come after the market has fixed its securities: until then the old one lists them.
        if (!isToday) {
            if (quote.prevClose == 0) quote.prevClose = PriceOf(row.Double(last_));
            return;
        }
        SetPrices({row.Double(prevClose_), row.Double(open_), row.Double(high_), row.Double(low_),
                   row.Double(last_)},
                  quote);
        quote.volume = QuantityOf(row.Double(volume_)) / kSharesPerLot;
        quote.amount = QuantityOf(row.Double(amount_) * kCsiAmountUnit);
    }

private:
    const int code_, name_, prevClose_, open_, high_, low_, last_, volume_, amount_;
};

// The pre-issue file names its fields by their numbers, "S0" to "S31".
constexpr int kPreIssueCode = 1;

void FillPreIssueBond(const TableRow& row, QuoteRecord& quote) {
    quote.unitSize = kBondLot;
    FixShortName(row.Text(2), quote);
    quote.volume = QuantityOf(row.Double(3));
    quote.amount = QuantityOf(row.Double(4));
    SetPrices({row.Double(5), row.Double(6), row.Double(7), row.Double(8), row.Double(9)}, quote);
    for (int level = 0, field = 10; level < kFileLevelCount; ++level, field += 4) {
        quote.bids[level] = LevelOf(row.Double(field), row.Double(field + 1));
        quote.asks[level] = LevelOf(row.Double(field + 2), row.Double(field + 3));
    }
    row.Text(30).copy(quote.status, 1);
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
    const CsiIndexes indexes(csi_.reader);
    const bool isToday = IsOfToday("中证指数", csi_.reader.GetDate());
    ForEachRow(csi_.reader, 0, [&](const TableRow& row) {
        Store(indexes.Code(row), kCsiFile, [&](QuoteRecord& quote) { indexes.Fill(row, isToday, quote); });
    });
    PublishNewRecords();
    isIndexQuoteReady_ = isToday;
}

void CShanghaiSource::StorePreIssueBonds() {
    if (!IsOfToday("国债预发行", preIssue_.reader.GetFileDate())) return;
    const std::shared_ptr<const CategoryTable> categories = CategoriesOf(host_, kShanghai);
    const int board = categories ? categories->FindByName(kPreIssueBoard) : kNoCategory;
    ForEachRow(preIssue_.reader, 0, [&](const TableRow& row) {
        Store(row.Text(kPreIssueCode), kPreIssueFile, [&](QuoteRecord& quote) {
            if (board != kNoCategory) quote.category = static_cast<uint8_t>(board);
            FillPreIssueBond(row, quote);
        });
    });
    PublishNewRecords();
}

void CShanghaiSource::TakeValuations() {
    const int code = valuations_.reader.FindField("S1");
    const int price = valuations_.reader.FindField("S5");
    std::vector<BondValuation> valuations;
    ForEachRow(valuations_.reader, 0, [&](const TableRow& row) {
        const uint32_t value = PriceOf(row.Double(price), kValuationUnit);
        valuations.push_back(MakeValuation(common::Trim(row.Text(code)), common::WholeSigned(value)));
    });
    SetBondValuations(std::move(valuations));
}

}  // namespace transcoder
