#include "transcoder/sources/client_mktdt.h"

#include "transcoder/base/ini_file.h"
#include "transcoder/sources/file_numbers.h"
#include "transcoder/sources/short_name.h"

namespace transcoder {

namespace {

constexpr char kSuspended = 'P';

void FillQuote(const MktdtRecord& record, QuoteRecord& quote) {
    FixShortName({record.symbol, sizeof(record.symbol)}, quote);
    SetPrices({record.prevClose, record.open, record.high, record.low, record.last}, quote);
    quote.volume = QuantityOf(record.volume);
    // Without what the reader has added.
    quote.amount = QuantityOf(std::floor(record.amount * 100) / 100);
    quote.status[0] = record.tradingPhase[0];
    if (record.stream == kMktdtIndex) {
        quote.category = 0;
        return;
    }
    for (int i = 0; i < kFileLevelCount; ++i) {
        quote.bids[i] = LevelOf(record.bids[i].price, record.bids[i].volume);
        quote.asks[i] = LevelOf(record.asks[i].price, record.asks[i].volume);
    }
    quote.refValue = common::WholeSigned(PriceOf(record.iopv));
    quote.haltFlag = record.tradingPhase[0] == kSuspended;
}

}  // namespace

void CClientMktdt::ReadSettings() {
    mktdt_.Watch(ReadSetting(".\\zvdrv.ini", "Path", "MKTDT"));
    CShanghaiSource::ReadSettings();
    AddSideFile<CRefDataReader>(sideFiles_, "REFDATA", "[上海库]打开参考数据文件[%s]错误,代码[%d]",
                                ReadSetting(".\\zvdrv.ini", "Path", "REFDATA"),
                                [this](const CRefDataReader& products) { StoreReferenceData(products); });
}

void CClientMktdt::LoadQuoteFile() {
    if (!mktdt_.Load()) return;
    const MktdtHeader& header = mktdt_.reader.GetHeader();
    const std::span<const MktdtRecord> records = mktdt_.reader.GetRecords();
    // Without a record it is no day's file yet, whatever it says.
    if (!TakeHeader(records.empty() ? 0 : header.date, header.time)) return;
    for (const MktdtRecord& record : records)
        securities_.Store({record.code, sizeof(record.code)}, kQuoteFile,
                          [&](QuoteRecord& quote) { FillQuote(record, quote); });
}

void CClientMktdt::StoreReferenceData(const CRefDataReader& products) {
    for (const RefDataRecord& record : products.GetRecords())
        securities_.Store({record.code, sizeof(record.code)}, kReferenceFile, [&](QuoteRecord& quote) {
            FixShortName({record.name, sizeof(record.name)}, quote);
            quote.prevClose = PriceOf(record.tradePrice);
        });
    securities_.PublishNew();
}

}  // namespace transcoder
