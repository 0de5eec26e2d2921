#include "transcoder/market/quote_table.h"

#include <algorithm>

namespace transcoder {

void QuoteTable::Replace(std::vector<QuoteRecord> records) {
    const std::scoped_lock hold(lock_);
    records_ = std::move(records);
    codes_.Init(static_cast<uint16_t>(std::min<size_t>(records_.size(), UINT16_MAX)));
    for (size_t i = 0; i < records_.size() && i < UINT16_MAX; ++i)
        codes_.SetCode(static_cast<uint16_t>(i), records_[i].code);
}

int QuoteTable::Count() const {
    const std::scoped_lock hold(lock_);
    return static_cast<int>(records_.size());
}

int QuoteTable::Find(std::string_view code) const {
    char exact[7] = {};
    code.copy(exact, 6);
    return codes_.Find(exact);
}

bool QuoteTable::Copy(int index, QuoteRecord& record) const {
    const std::scoped_lock hold(lock_);
    if (index < 0 || index >= static_cast<int>(records_.size())) return false;
    record = records_[index];
    return true;
}

bool QuoteTable::Take(int index, QuoteRecord& record) {
    const std::scoped_lock hold(lock_);
    if (index < 0 || index >= static_cast<int>(records_.size())) return false;
    record = records_[index];
    records_[index].changed = 0;
    return true;
}

int QuoteTable::TakeChanged(int index, QuoteRecord& record) {
    const std::scoped_lock hold(lock_);
    for (int i = std::min(index, static_cast<int>(records_.size()) - 1); i >= 0; --i) {
        if (records_[i].changed == 0) continue;
        record = records_[i];
        records_[i].changed = 0;
        return i;
    }
    return -1;
}

}  // namespace transcoder
