#include "transcoder/market/source/quote_list.h"

#include <utility>

#include "common/text.h"
#include "transcoder/base/log.h"
#include "transcoder/market/source/market_names.h"

namespace transcoder {
namespace {

// Several times the shares of the largest company, and half of what fills an exchange's column.
constexpr double kImpossibleVolume = 5e11;
constexpr uint32_t kVolumeCode = 0xB1000020;

uint64_t KeyOf(std::string_view code) {
    code = TrimTrailingSpaces(common::FieldText(code.substr(0, 6)));
    uint64_t key = 0;
    code.copy(reinterpret_cast<char*>(&key), code.size());
    return key;
}

}  // namespace

bool IsPossibleVolume(double volume, const QuoteRecord& quote) {
    if (volume >= 0 && volume < kImpossibleVolume) return true;
    WriteLogLimited(kLogWarning, kVolumeCode,
                    common::Format("[%s]商品[%s]成交量[%.0f]异常,不予处理", NamesOf(quote.market).name,
                                   std::string(quote.Code()).c_str(), volume));
    return false;
}

QuoteList::QuoteList(std::vector<QuoteRecord> records) : records_(std::move(records)) {
    positions_.reserve(records_.size());
    for (int i = 0; i < Count(); ++i) Index(i);
}

void QuoteList::Index(int position) {
    records_[position].position = static_cast<uint16_t>(position);
    positions_[KeyOf(records_[position].Code())] = position;
}

int QuoteList::Add(const QuoteRecord& record) {
    records_.push_back(record);
    if (!IsPossibleVolume(record.volume, record)) records_.back().volume = 0;
    Index(Count() - 1);
    return Count() - 1;
}

int QuoteList::Find(std::string_view code) const {
    const auto found = positions_.find(KeyOf(code));
    return found == positions_.end() ? -1 : found->second;
}

}  // namespace transcoder
