#include "transcoder/market/source/quote_list.h"

#include <utility>

namespace transcoder {
namespace {

uint64_t KeyOf(std::string_view code) {
    code = TrimTrailingSpaces(common::FieldText(code.substr(0, 6)));
    uint64_t key = 0;
    code.copy(reinterpret_cast<char*>(&key), code.size());
    return key;
}

}  // namespace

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
    Index(Count() - 1);
    return Count() - 1;
}

int QuoteList::Find(std::string_view code) const {
    const auto found = positions_.find(KeyOf(code));
    return found == positions_.end() ? -1 : found->second;
}

}  // namespace transcoder
