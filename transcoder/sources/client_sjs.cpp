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
    information_.Watch(ReadSetting(".\\zvdrv.ini", "Path", "SJSXX"));
    openFunds_.Watch(FindOpenFundFile(host_.settings));
    hasSpecialTransfer_ = host_.state.ENABLE_TBZR;
    btoh_.ReadSettings();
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
    if (!PublishNewRecords()) return;
    TakeValuations(quotes);
    information_.Forget();
}

void CClientSjs::LoadSideFiles() {
    if (information_.Load()) StoreInformation(information_.reader, kInformationFile);
    if (openFunds_.Load()) StoreOpenFunds();
    if (btoh_.quotes.Load()) StoreBtohQuotes();
    if (btoh_.information.Load()) StoreInformation(btoh_.information.reader, kBtohFiles);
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

void CClientSjs::StoreOpenFunds() {
    const OpenFunds funds(openFunds_.reader);
    const int before = GetStockCount();
    ForEachRow(openFunds_.reader, 0, [&](const TableRow& row) {
        Store(funds.Code(row), kOpenFundFile, [&](QuoteRecord& quote) { funds.Fill(row, quote); });
    });
    if (PublishNewRecords())
        WriteLogFormat(kLogSystem, "[深圳库]打开文件[%s], 加载开放基金[%d]个", openFunds_.Path().c_str(),
                       GetStockCount() - before);
}

void CClientSjs::StoreBtohQuotes() {
    const ShenzhenQuotes quotes(btoh_.quotes.reader, btoh_.rates);
    const bool isToday = IsOfToday("B转H股", quotes.Date());
    ForEachRow(btoh_.quotes.reader, 1, [&](const TableRow& row) {
        Store(quotes.Code(row), kBtohFiles, [&](QuoteRecord& quote) {
            quote.category = kBtohCategory;
            if (isToday || quote.prevClose == 0) quotes.Fill(row, isToday, quote);
        });
    });
    if (PublishNewRecords()) btoh_.information.Forget();
}

std::vector<std::string> CClientSjs::GetFlofCodes() const {
    std::vector<std::string> codes;
    QuoteRecord quote;
    for (int i = 0; GetStockByIndex(i, quote); ++i)
        if (quote.classCode == kFlof) codes.emplace_back(quote.Code());
    return codes;
}

}  // namespace transcoder
