#include "transcoder/sources/client_sjs.h"

#include "transcoder/base/ini_file.h"
#include "transcoder/base/log.h"

namespace transcoder {

namespace {

constexpr std::string_view kIndexCodes = "399";
constexpr std::string_view kSpecialTransferCodes = "4";

// Empty without the funds.
std::string FindOpenFundFile(const EngineSettings& settings) {
    const std::string folder =
        ReadSetting(".\\cfg\\ofpath.ini", "开放式基金行情库路径", "1.开放式基金行情库路径");
    return settings.KFJJMarketID == 0 || folder.empty() ? "" : folder + "\\jjxx.dbf";
}

VolumeRates ReadBtohRates() {
    MIniFile ini;
    if (Failed(ini.Open(".\\zvdrv.ini"))) ini.Open(".\\netdrv.ini");
    // Not ReadFloat: a rate of 0.01 in 32 bits spoils volumes from some millions on.
    const auto rate = [&](const char* key) {
        return common::ParseDouble(ini.ReadString("Para", key, "1").GetBuffer());
    };
    return {rate("SZ_BCHVOLRATE"), rate("SZ_BCHABVOLRATE")};
}

}  // namespace

void CClientSjs::ReadSettings() {
    quoteFile_.Watch(ReadSetting(".\\zvdrv.ini", "Path", "SJSHQ"));
    information_.Watch(ReadSetting(".\\zvdrv.ini", "Path", "SJSXX"));
    openFunds_.Watch(FindOpenFundFile(host_.settings));
    hasSpecialTransfer_ = host_.state.ENABLE_TBZR;
    ReadBtohSettings();
}

void CClientSjs::ReadBtohSettings() {
    const auto path = [](const char* key) {
        return ReadSetting(".\\cfg\\hgpath.ini", "深证B转H股行情库文件", key);
    };
    btohQuotes_.Watch(path("港股行情库"));
    btohInformation_.Watch(btohQuotes_.Path().empty() ? "" : path("港股信息库"));
    btohRates_ = ReadBtohRates();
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
    if (btohQuotes_.Load()) StoreBtohQuotes();
    if (btohInformation_.Load()) StoreInformation(btohInformation_.reader, kBtohFiles);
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
    const ShenzhenQuotes quotes(btohQuotes_.reader, btohRates_);
    const bool isToday = IsOfToday("B转H股", quotes.Date());
    ForEachRow(btohQuotes_.reader, 1, [&](const TableRow& row) {
        Store(quotes.Code(row), kBtohFiles, [&](QuoteRecord& quote) {
            quote.category = kBtohCategory;
            if (isToday || quote.prevClose == 0) quotes.Fill(row, isToday, quote);
        });
    });
    if (PublishNewRecords()) btohInformation_.Forget();
}

std::vector<std::string> CClientSjs::GetFlofCodes() const {
    std::vector<std::string> codes;
    QuoteRecord quote;
    for (int i = 0; GetStockByIndex(i, quote); ++i)
        if (quote.classCode == kFlof) codes.emplace_back(quote.Code());
    return codes;
}

}  // namespace transcoder
