/*
 * Writes one market's bond section into the page that two markets share. WriteBondInterest makes
 * the section first and then, under pageLock, tries the prepared page; when there is none or it
 * can't be written, AddSection reads the page, picks out the other market's section of the day and
 * writes both. SectionOf knows a section by its title and its closing empty line, so MakeTitle and
 * MakeSection also settle what is found again.
 */
#include "transcoder/market/reference/bond_interest.h"

#include <mutex>

#include "common/text.h"
#include "transcoder/base/file.h"
#include "transcoder/market/files/file_failures.h"
#include "transcoder/market/files/reference_files.h"
#include "transcoder/market/source/quote_driver.h"

namespace transcoder {

namespace {

// From a market's look at the page until its own section is in it.
std::mutex pageLock;

// The line break of the last row and the empty line behind it. A section must have no other empty
// line, or SectionOf would cut it short.
constexpr std::string_view kSectionEnd = "\r\n\r\n";

std::string DateText(uint32_t date) {
    return common::Format("%04u,%02u,%02u", date / 10000, date / 100 % 100, date % 100);
}

// Shanghai gives days and a rate in ten-thousandths, Shenzhen a maturity date and a rate in
// hundredths: 32500 and 325 both print as 3.2500%. Either term fills ten characters.
std::string MakeLine(int market, const BondInterest& bond) {
    const std::string name(common::FieldText({bond.name, sizeof(bond.name)}));
    const std::string code(common::FieldText({bond.code, sizeof(bond.code)}));
    const bool isShanghai = market == kShanghai;
    const std::string term =
        isShanghai ? common::Format(" %9u", bond.maturityOrDays) : DateText(bond.maturityOrDays);
    return common::Format("%s(%s)  %s %15.3f元 %s %8.4f%%\r\n", name.c_str(), code.c_str(),
                          DateText(bond.firstDate).c_str(), bond.interest / 10000.0, term.c_str(),
                          bond.couponRate / (isShanghai ? 10000.0 : 100.0));
}

std::string MakeTitle(int market, int date) {
    return common::Format("%s国债利息信息，资料日期：%02d月%02d日\r\n", market == kShanghai ? "上证" : "深证",
                          date / 100 % 100, date % 100);
}

// Without bonds it is still title and head, so that it replaces the market's earlier section.
std::string MakeSection(int market, int date, const std::vector<BondInterest>& bonds) {
    const bool isShanghai = market == kShanghai;
    std::string text = MakeTitle(market, date);
    text += isShanghai ? "    名称(代码)     计息日期   应计利息(每百元)  利息天数  票面利率\r\n"
                       : "    名称(代码)     起息日期   应计利息(每百元)  到期日期   票面利率\r\n";
    for (const BondInterest& bond : bonds) text += MakeLine(market, bond);
    return text + "\r\n";
}

// The other market's section of the same day; empty when the page has none.
std::string SectionOf(int market, int date, const std::string& page) {
    const size_t start = page.find(MakeTitle(market, date));
    if (start == page.npos) return "";
    const size_t end = page.find(kSectionEnd, start);
    return end == page.npos ? "" : page.substr(start, end + kSectionEnd.size() - start);
}

void AddSection(const MarketContext& context, const std::string& path, const std::string& section) {
    const int other = context.market == kShanghai ? kShenzhen : kShanghai;
    std::string page;
    if (MFile::Exists(path) && !CheckFile(context.market, "读", path, platform::ReadFile(path, page))) return;
    // After a failure a market makes all its files again, also those that are there.
    if (page.find(section) != page.npos) return;
    const std::string others = SectionOf(other, context.clock.Date(), page);
    if (WriteReferenceFile(context.host, context.market, path, others + section)) return;
    // The old page may be yesterday's.
    MFile::Delete(path);
    // The deleted page may have held the other market's section, so that market has to make its
    // files again.
    context.host.state.owesReferenceFiles[other] = true;
}

}  // namespace

void WriteBondInterest(const MarketContext& context, const CQuoteDriver* base,
                       const std::optional<std::string>& prepared) {
    const int market = context.market;
    std::string section;
    if (base && market != kHongKong)
        section = MakeSection(market, context.clock.Date(), base->GetBondInterest());
    const std::string path = RealtimeRootOf(context.host.settings) + "\\gzlx.txt";

    // Held over reading and writing: two markets that read the same old page would each write it
    // without the other's section.
    const std::scoped_lock hold(pageLock);
    if (prepared && WriteReferenceFile(context.host, market, path, *prepared)) return;
    if (!section.empty()) AddSection(context, path, section);
}

}  // namespace transcoder
