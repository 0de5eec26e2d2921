/*
 * Keeps a market's HLT products in memory and mirrors them to a file, with the closing records in
 * a second file. InitHlt replaces the whole table by the base driver's answer, while SetHltValues
 * changes one product and rewrites the product file. Both work under one lock, which InitHlt gives
 * up while it asks; updates of that time are queued and replayed on the new table.
 */
#include "transcoder/market/reference/hlt_files.h"

#include <algorithm>
#include <cstring>

#include "platform/clock.h"
#include "transcoder/base/log.h"
#include "transcoder/market/files/reference_files.h"

namespace transcoder {

HltFiles::HltFiles(const MarketContext& context)
    : host_(context.host),
      market_(context.market),
      productPath_(context.files.PathOf("cpxx")),
      closingPath_(context.files.PathOf("cpxxdaywork")) {}

void HltFiles::InitHlt() {
    if (market_ != kShanghai) return;
    std::unique_lock hold(lock_);
    isAsking_ = true;
    // The mutex is not recursive, so a driver or host that calls SetHltValues from within the
    // questions below would block for good if it were still held.
    hold.unlock();
    std::vector<HltRecord> products;
    std::vector<HltClosing> closings;
    if (const CQuoteDriver* base = host_.GetBaseDriver(market_)) {
        products = base->GetHltInfo();
        closings = base->GetHltCloseInfo();
    }

    hold.lock();
    date_ = platform::WallTime().Date8();
    products_ = std::move(products);
    // The replay comes before MakeFile, so that the file has these values too.
    for (const HltValueUpdate& update : sinceAsked_) TakeValues(update);
    sinceAsked_.clear();
    isAsking_ = false;
    MakeFile(productPath_, "HLT", products_);
    MakeFile(closingPath_, "HLT收盘信息", closings);
}

void HltFiles::SetHltValues(const HltValueUpdate& update) {
    const std::scoped_lock hold(lock_);
    // Queued even if the code is unknown now, since the driver's answer may bring its product.
    if (isAsking_) sinceAsked_.push_back(update);
    if (TakeValues(update)) WriteReferenceFile(host_, market_, productPath_, MakeSideTable(date_, products_));
}

bool HltFiles::TakeValues(const HltValueUpdate& update) {
    const auto product = std::ranges::find_if(
        products_, [&](const HltRecord& one) { return std::ranges::equal(one.code, update.code); });
    if (product == products_.end()) return false;
    std::memcpy(product->values, update.values, sizeof(update.values));
    return true;
}

template <class Record>
void HltFiles::MakeFile(const std::string& path, const char* title,
                        const std::vector<Record>& records) const {
    // A source may be ready before the market's first opening.
    MFile::CreateDirTree(platform::FolderPart(path));
    // An empty table and a failed write end alike: the old file is deleted, so none from an
    // earlier day stays behind.
    if (!records.empty() && WriteReferenceFile(host_, market_, path, MakeSideTable(date_, records)))
        WriteLogFormat(kLogSystem, "[上海市场]%s初始化成功, HLTCount = %zu", title, records.size());
    else
        MFile::Delete(path);
}

}  // namespace transcoder
