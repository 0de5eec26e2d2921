#include "transcoder/market/source/quote_table.h"

#include <utility>

namespace transcoder {

void QuoteTable::Replace(QuoteList quotes) {
    const std::scoped_lock hold(lock_);
    std::swap(quotes_, quotes);
    highestChanged_ = quotes_.Count() - 1;
}

int QuoteTable::Append(const QuoteRecord& record) {
    const std::scoped_lock hold(lock_);
    const int index = quotes_.Add(record);
    if (record.changed != 0) highestChanged_ = index;
    return index;
}

int QuoteTable::Count() const {
    const std::scoped_lock hold(lock_);
    return quotes_.Count();
}

int QuoteTable::Find(std::string_view code) const {
    const std::scoped_lock hold(lock_);
    return quotes_.Find(code);
}

QuoteList QuoteTable::CopyAll() const {
    const std::scoped_lock hold(lock_);
    return quotes_;
}

bool QuoteTable::Copy(int index, QuoteRecord& record) const {
    const std::scoped_lock hold(lock_);
    return CopyHeld(index, record);
}

bool QuoteTable::Copy(std::string_view code, QuoteRecord& record) const {
    const std::scoped_lock hold(lock_);
    return CopyHeld(quotes_.Find(code), record);
}

bool QuoteTable::Take(int index, QuoteRecord& record) {
    const std::scoped_lock hold(lock_);
    return TakeHeld(index, record);
}

int QuoteTable::TakeChanged(int index, QuoteRecord& record) {
    const std::scoped_lock hold(lock_);
    int i = std::min(index, highestChanged_);
    while (i >= 0 && quotes_[i].changed == 0) --i;
    if (index >= highestChanged_) highestChanged_ = i;
    return TakeHeld(i, record) ? i : -1;
}

bool QuoteTable::CopyHeld(int index, QuoteRecord& record) const {
    if (!Has(index)) return false;
    record = quotes_[index];
    return true;
}

bool QuoteTable::TakeHeld(int index, QuoteRecord& record) {
    if (!CopyHeld(index, record)) return false;
    quotes_[index].changed = 0;
    return true;
}

}  // namespace transcoder
