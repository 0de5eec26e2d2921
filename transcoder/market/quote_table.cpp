/*
 * Serves reads and takes of quote records under one lock. Public methods lock it once and leave
 * the work to the Held ones, as a std::mutex can't be locked again by its holder. New records
 * rebuild the code search and set highestChanged_ to the last record; TakeChanged lowers it again.
 */
#include "transcoder/market/quote_table.h"

#include <algorithm>

namespace transcoder {

void QuoteTable::Replace(std::vector<QuoteRecord> records) {
    const std::scoped_lock hold(lock_);
    // The old records leave in the parameter, which outlives the lock, so they are freed after its
    // release.
    records_.swap(records);
    TakeInRecords();
}

void QuoteTable::Append(std::span<const QuoteRecord> records) {
    const std::scoped_lock hold(lock_);
    records_.insert(records_.end(), records.begin(), records.end());
    TakeInRecords();
}

void QuoteTable::TakeInRecords() {
    highestChanged_ = static_cast<int>(records_.size()) - 1;
    // No market takes more securities than the index does.
    const auto count = static_cast<uint16_t>(std::min<size_t>(records_.size(), UINT16_MAX));
    codes_.Init(count);
    for (uint16_t i = 0; i < count; ++i) codes_.SetCode(i, TrimTrailingSpaces(records_[i].Code()));
}

int QuoteTable::Count() const {
    const std::scoped_lock hold(lock_);
    return static_cast<int>(records_.size());
}

int QuoteTable::Find(std::string_view code) const {
    const std::scoped_lock hold(lock_);
    return FindHeld(code);
}

bool QuoteTable::Copy(int index, QuoteRecord& record) const {
    const std::scoped_lock hold(lock_);
    return CopyHeld(index, record);
}

bool QuoteTable::Copy(std::string_view code, QuoteRecord& record) const {
    const std::scoped_lock hold(lock_);
    return CopyHeld(FindHeld(code), record);
}

bool QuoteTable::Take(int index, QuoteRecord& record) {
    const std::scoped_lock hold(lock_);
    return TakeHeld(index, record);
}

int QuoteTable::TakeChanged(int index, QuoteRecord& record) {
    const std::scoped_lock hold(lock_);
    int i = std::min(index, highestChanged_);
    while (i >= 0 && records_[i].changed == 0) --i;
    // Only a search that began at the bound has seen that no record above i has a mark. With marks
    // at 2 and 5 of ten records, index 9 takes 5 and lowers the bound from 9 to 5; index 4 then
    // takes 2 and the bound stays.
    if (index >= highestChanged_) highestChanged_ = i;
    return TakeHeld(i, record) ? i : -1;
}

int QuoteTable::FindHeld(std::string_view code) const { return codes_.Find(TrimTrailingSpaces(code)); }

bool QuoteTable::CopyHeld(int index, QuoteRecord& record) const {
    if (index < 0 || index >= static_cast<int>(records_.size())) return false;
    record = records_[index];
    return true;
}

bool QuoteTable::TakeHeld(int index, QuoteRecord& record) {
    if (!CopyHeld(index, record)) return false;
    records_[index].changed = 0;
    return true;
}

}  // namespace transcoder
