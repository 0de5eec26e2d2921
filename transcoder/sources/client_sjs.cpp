#include "transcoder/sources/client_sjs.h"

#include "transcoder/base/ini_file.h"
#include "transcoder/base/log.h"

namespace transcoder {

namespace {

constexpr std::string_view kIndexCodes = "399";
constexpr std::string_view kSpecialTransferCodes = "4";

}  // namespace

void CClientSjs::ReadSettings() {
    quoteFile_.Watch(ReadSetting(".\\zvdrv.ini", "Path", "SJSHQ"));
    hasSpecialTransfer_ = host_.state.ENABLE_TBZR;
    BtohFiles btoh;
    btoh.ReadSettings();
    btohRates_ = btoh.rates;

    const auto storeInformation = [this](Origin origin) {
        return [this, origin](const CRecordCursor& table) { StoreInformation(table, origin); };
    };
    using Table = WatchedFile<CDbfReader>;
    sideFiles_.Add(Table(kShenzhenFileNotOpened, ReadSetting(".\\zvdrv.ini", "Path", "SJSXX")),
                   storeInformation(kInformationFile));
    const std::string funds = FindOpenFundFile(host_.settings);
    sideFiles_.Add(Table(kShenzhenFileNotOpened, funds),
                   [this, funds](const CRecordCursor& table) { StoreOpenFunds(table, funds); });
    sideFiles_.Add(std::move(btoh.quotes), [this](const CRecordCursor& table) { StoreBtohQuotes(table); });
    sideFiles_.Add(std::move(btoh.information), storeInformation(kBtohFiles));
}

void CClientSjs::LoadQuoteFile() {
    if (!quoteFile_.Load()) return;
    const ShenzhenQuotes quotes(quoteFile_.reader);
    if (!TakeHeader(quotes.Date(), quotes.Time())) return;
    ForEachRow(quoteFile_.reader, 1, [&](const TableRow& row) {
        const std::string_view code = quotes.Code(row);
        if (!hasSpecialTransfer_ && code.starts_with(kSpecialTransferCodes)) return;
        Store(code, kQuoteFile, [&](QuoteRecord& quote) {
            if (code.starts_with(kIndexCodes)) quote.category = 0;
            quotes.Fill(row, true, quote);
        });
    });
    if (PublishNewRecords()) TakeValuations(quotes);
}

void CClientSjs::TakeValuations(const ShenzhenQuotes& quotes) {
    const int column = quoteFile_.reader.FindField("HQHYCC");
    if (column < 0) return;
    std::vector<BondValuation> valuations;
    ForEachRow(quoteFile_.reader, 1, [&](const TableRow& row) {
        const std::string_view code = quotes.Code(row);
        if (code.starts_with("10") || code.starts_with("11"))
            valuations.push_back(MakeValuation(code, row.Int(column)));
    });
    SetBondValuations(std::move(valuations));
}

void CClientSjs::StoreInformation(const CRecordCursor& table, Origin origin) {
    const ShenzhenInformation information(table);
    ForEachRow(table, 1, [&](const TableRow& row) {
        Amend(information.Code(row), origin, [&](QuoteRecord& quote) { information.Fill(row, quote); });
    });
}

void CClientSjs::StoreOpenFunds(const CRecordCursor& table, const std::string& path) {
    const OpenFunds funds(table);
    const int before = GetStockCount();
    ForEachRow(table, 0, [&](const TableRow& row) {
        Store(funds.Code(row), kOpenFundFile, [&](QuoteRecord& quote) { funds.Fill(row, quote); });
    });
    if (PublishNewRecords())
        WriteLogFormat(kLogSystem, "[深圳库]打开文件[%s], 加载开放基金[%d]个", path.c_str(),
                       GetStockCount() - before);
}

void CClientSjs::StoreBtohQuotes(const CRecordCursor& table) {
    const ShenzhenQuotes quotes(table, btohRates_);
    const bool isToday = IsOfToday("B转H股", quotes.Date());
    ForEachRow(table, 1, [&](const TableRow& row) {
        Store(quotes.Code(row), kBtohFiles, [&](QuoteRecord& quote) {
            quote.category = kBtohCategory;
            if (isToday || quote.prevClose == 0) quotes.Fill(row, isToday, quote);
        });
    });
    PublishNewRecords();
}

std::vector<std::string> CClientSjs::GetFlofCodes() const {
    std::vector<std::string> codes;
    QuoteRecord quote;
    for (int i = 0; GetStockByIndex(i, quote); ++i)
        if (quote.classCode == kFlof) codes.emplace_back(quote.Code());
    return codes;
}

}  // namespace transcoder
