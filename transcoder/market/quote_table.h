// The quotes of one source: a record for each security, in the order of the source's code table. The source's
// threads write it; the market takes each changed record and clears its mark in one hold of the lock, so that
// no change is lost. Nobody gets a pointer into it.
#pragma once

#include <algorithm>
#include <mutex>
#include <span>
#include <string_view>
#include <vector>

#include "transcoder/base/code_search.h"
#include "transcoder/market/quote_record.h"

namespace transcoder {

class QuoteTable {
public:
    // A new code table. Its records come with their marks; those of the old ones are gone.
    void Replace(std::vector<QuoteRecord> records);
    // More records behind the others, which keep their places and marks.
    void Append(std::span<const QuoteRecord> records);
    int Count() const;

    // By code: what follows the sixth character and blanks at the end don't count. Negative when absent.
    int Find(std::string_view code) const;
    // With its mark, which stays. False when there is no such record.
    bool Copy(int index, QuoteRecord& record) const;
    bool Copy(std::string_view code, QuoteRecord& record) const;

    // Copies a record with its mark, changed or not, and clears the mark in the table.
    bool Take(int index, QuoteRecord& record);
    // Takes the nearest changed record at or below the index; its index, or -1 when there is none. A pass
    // over the table goes on below it: a lively security may have changed again.
    int TakeChanged(int index, QuoteRecord& record);

    // For the source: the change gets the record and gives the mark to leave on it, 0 for that which it has.
    // It must not call the table. False outside the table.
    template <class Change>
    bool Update(int index, Change change) {
        const std::scoped_lock hold(lock_);
        if (index < 0 || index >= static_cast<int>(records_.size())) return false;
        if (const int mark = change(records_[index])) records_[index].changed = mark;
        if (records_[index].changed != 0) highestChanged_ = std::max(highestChanged_, index);
        return true;
    }

private:
    // For holders of the lock.
    void TakeInRecords();
    int FindHeld(std::string_view code) const;
    bool CopyHeld(int index, QuoteRecord& record) const;
    bool TakeHeld(int index, QuoteRecord& record);

    mutable std::mutex lock_;
    std::vector<QuoteRecord> records_;
    // No record above it has a mark, so that a pass over a quiet table reads none.
    int highestChanged_ = -1;
    CCodeQuickSearch codes_;
};

}  // namespace transcoder
