#include "transcoder/sources/client_sjs.h"

#include <utility>

#include "transcoder/base/ini_file.h"
#include "transcoder/sources/bond_interest_file.h"
#include "transcoder/sources/daily_path.h"
#include "transcoder/sources/shenzhen_tables.h"

namespace transcoder {

namespace {

constexpr FileSecurities::Origin kQuoteFile{0, kShenzhenQuoteMark};
constexpr FileSecurities::Origin kInformationFile{0, kShenzhenInfoMark};

constexpr std::string_view kIndexCodes = "399";
constexpr std::string_view kSpecialTransferCodes = "4";
// In Shanghai's table of interest. Any other code may also be that of a bond of Shanghai.
constexpr std::string_view kTreasuryBondCodes = "10";

}  // namespace

void CClientSjs::ReadSettings() {
    quoteFile_.Watch(ReadSetting(".\\zvdrv.ini", "Path", "SJSHQ"));
    hasSpecialTransfer_ = host_.state.ENABLE_TBZR;
    AddSideFile<CDbfReader>(sideFiles_, "SJSXX", kShenzhenFileNotOpened,
                            ReadSetting(".\\zvdrv.ini", "Path", "SJSXX"),
                            [this](const CDbfReader& table) { TakeInformation(table); });
    AddSideFile<CDbfReader>(sideFiles_, "GZLX", kShenzhenFileNotOpened, ReadDailyPath("GZLX"),
                            [this](const CRecordCursor& table) {
                                StoreBondInterest(table, kTreasuryBondCodes, kShenzhenInfoMark, securities_);
                            });
    AddOpenFunds(host_.settings, sideFiles_, securities_);
    AddBtohShares(host_.settings, sideFiles_, securities_);
}

void CClientSjs::LoadQuoteFile() {
    if (!quoteFile_.Load()) return;
    const ShenzhenQuotes quotes(quoteFile_.reader);
    if (!quotes.HasAllColumns() || !TakeHeader(quotes.Date(), quotes.Time())) return;
    ForEachRow(quoteFile_.reader, 1, [&](const TableRow& row) {
        const std::string_view code = quotes.Code(row);
        if (!hasSpecialTransfer_ && code.starts_with(kSpecialTransferCodes)) return;
        securities_.Store(code, kQuoteFile, [&](QuoteRecord& quote) {
            if (code.starts_with(kIndexCodes)) quote.category = 0;
            quotes.Fill(row, true, quote);
        });
    });
    if (securities_.PublishNew()) TakeValuations(quotes);
}

void CClientSjs::TakeInformation(const CDbfReader& table) {
    const bool isToday = StoreInformation("证券信息", table, kInformationFile, securities_);
    TakeBondTerms(table);
    // The market has its page of bond interest without it, or without the bonds that a copy is still to
    // bring.
    const bool isLate = !isToday || table.LacksRows();
    if (std::exchange(isInformationLate_, isLate) && !isLate)
        host_.state.owesReferenceFiles[kShenzhen] = true;
}

void CClientSjs::TakeBondTerms(const CRecordCursor& table) {
    const ShenzhenInformation information(table);
    std::vector<BondInterest> bonds;
    ForEachRow(table, 1, [&](const TableRow& row) {
        if (const std::optional<BondInterest> bond = information.TermsOf(row)) bonds.push_back(*bond);
    });
    SetBondTerms(std::move(bonds));
}

void CClientSjs::TakeValuations(const ShenzhenQuotes& quotes) {
    const int column = quoteFile_.reader.FindField("HQHYCC");
    if (column < 0) return;
    std::vector<BondValuation> valuations;
    ForEachRow(quoteFile_.reader, 1, [&](const TableRow& row) {
        const std::string_view code = quotes.Code(row);
        if (common::IsShenzhenValuedBond(code)) valuations.push_back(MakeValuation(code, row.Int(column)));
    });
    SetBondValuations(std::move(valuations));
}

std::vector<std::string> CClientSjs::GetFlofCodes() const {
    std::vector<std::string> codes;
    QuoteRecord quote;
    for (int i = 0; GetStockByIndex(i, quote); ++i)
        if (quote.classCode == kFlof) codes.emplace_back(quote.Code());
    return codes;
}

}  // namespace transcoder
