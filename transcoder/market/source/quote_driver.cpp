#include "transcoder/market/source/quote_driver.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <utility>

#include "common/text.h"

namespace transcoder {
namespace {

// The one at the hint when it is wanted, else the first that is.
template <class Record, class IsWanted>
bool CopyWanted(std::span<const Record> records, size_t hint, IsWanted isWanted, Record& record) {
    auto found = records.begin() + std::min(hint, records.size());
    if (found == records.end() || !isWanted(*found)) found = std::ranges::find_if(records, isWanted);
    if (found == records.end()) return false;
    record = *found;
    return true;
}

auto HasCode(std::string_view code) {
    return [code = code.substr(0, 6)](const HltRecord& product) {
        return std::string_view(product.code, sizeof(product.code)) == code;
    };
}

}  // namespace

std::vector<CdrItem> CQuoteDriver::GetCdrInfo() const {
    const std::scoped_lock hold(sideTables_);
    return cdrItems_;
}

std::vector<HltRecord> CQuoteDriver::GetHltInfo() const {
    const std::scoped_lock hold(sideTables_);
    return hltProducts_;
}

std::vector<HltClosing> CQuoteDriver::GetHltCloseInfo() const {
    const std::scoped_lock hold(sideTables_);
    const std::span closings = HltClosings();
    return {closings.begin(), closings.end()};
}

std::span<const HltClosing> CQuoteDriver::HltClosings() const {
    return std::span(hltClosings_).first(std::min(hltClosings_.size(), hltProducts_.size()));
}

bool CQuoteDriver::HasHltProduct(int index) const {
    return index >= 0 && index < static_cast<int>(hltProducts_.size());
}

bool CQuoteDriver::FindHltInfo(std::string_view code, int hint, HltRecord& product) const {
    const std::scoped_lock hold(sideTables_);
    return HasHltProduct(hint) &&
           CopyWanted(std::span<const HltRecord>(hltProducts_), hint, HasCode(code), product);
}

bool CQuoteDriver::FindHltCloseInfo(std::string_view name, int hint, HltClosing& closing) const {
    const auto hasName = [name = name.substr(0, sizeof(closing.name))](const HltClosing& one) {
        return std::string_view(one.name, sizeof(one.name)).starts_with(name);
    };
    const std::scoped_lock hold(sideTables_);
    return HasHltProduct(hint) && CopyWanted(HltClosings(), hint, hasName, closing);
}

bool CQuoteDriver::SetHltValues(const HltValueUpdate& update) {
    const std::scoped_lock hold(sideTables_);
    const auto product = std::ranges::find_if(hltProducts_, HasCode({update.code, sizeof(update.code)}));
    if (product == hltProducts_.end()) return false;
    std::memcpy(product->values, update.values, sizeof(update.values));
    return true;
}

void CQuoteDriver::BroadcastHltCodes(const HltValueUpdate& product) {
    common::LanConnectProduct body{};
    std::memcpy(body.code, product.code, sizeof(body.code));
    std::memcpy(body.values, product.values, sizeof(body.values));
    common::LanBroadcastRecord record{};
    host_.BroadcastStamp(record, common::kLanConnectProduct);
    record.SetBody(body);
    host_.BroadcastRecord(record);
}

void CQuoteDriver::BroadcastAllHltCodes() {
    for (const HltRecord& product : GetHltInfo()) {
        HltValueUpdate update;
        std::memcpy(update.code, product.code, sizeof(update.code));
        std::memcpy(update.values, product.values, sizeof(update.values));
        BroadcastHltCodes(update);
    }
}

int CQuoteDriver::CollectUnknownCodes(int market) {
    const int date = readiness_.Dates().codeTable;
    // Collected from a table that is yet to come, the list would stay empty for the whole day.
    const CQuoteDriver* const base = host_.GetBaseDriver(market);
    if (!base || !base->IsCodeTableReady(date)) return -2;
    // A source that comes back may have other securities, and some files come late.
    const std::array tables = {date, GetStockCount(), base->GetStockCount()};
    if (std::exchange(collectedFrom_, tables) == tables) return -1;

    std::vector<std::string> codes;
    QuoteRecord record;
    for (int i = 0; base->GetStockByIndex(i, record); ++i) {
        if (record.classCode != kNoSecurity && FindCodeIndex(record.Code()) < 0)
            codes.emplace_back(record.Code());
    }
    const std::scoped_lock hold(newCodesLock_);
    newCodes_ = std::move(codes);
    nextNewCode_ = 0;
    return static_cast<int>(newCodes_.size());
}

bool CQuoteDriver::PopNewCode(std::string& code) {
    const std::scoped_lock hold(newCodesLock_);
    if (nextNewCode_ == newCodes_.size()) {
        nextNewCode_ = 0;
        return false;
    }
    code = newCodes_[nextNewCode_++];
    return true;
}

void CQuoteDriver::ParseCdrFile(std::string_view content, int market) {
    if (content.empty()) return;
    std::vector<CdrItem> items;
    for (std::string_view left = content; !left.empty();) {
        const std::string_view line = left.substr(0, left.find_first_of("\r\n"));
        if (CdrItem item; ParseCdrLine(line, market, item)) items.push_back(item);
        left.remove_prefix(std::min(line.size() + 1, left.size()));
    }
    const std::scoped_lock hold(sideTables_);
    cdrItems_ = std::move(items);
}

bool CQuoteDriver::ParseCdrLine(std::string_view line, int market, CdrItem& item) {
    std::array<std::string_view, 5> fields;
    if (std::ranges::count(line, ',') != std::ssize(fields) - 1) return false;
    for (std::string_view& field : fields) {
        field = line.substr(0, line.find(','));
        line.remove_prefix(std::min(field.size() + 1, line.size()));
    }

    const auto& [owner, code, kind, flag1, flag2] = fields;
    const auto isFlag = [](std::string_view text) { return text.starts_with('0') || text.starts_with('1'); };
    if (common::ParseInt(owner) != market || code.size() != sizeof(item.code)) return false;
    if (kind != "C" && kind != "c" && kind != "A" && kind != "a") return false;
    if (!isFlag(flag1) || !isFlag(flag2)) return false;

    item = {};
    code.copy(item.code, sizeof(item.code));
    item.kind = kind[0];
    item.flags[0] = flag1[0];
    item.flags[1] = flag2[0];
    return true;
}

}  // namespace transcoder
