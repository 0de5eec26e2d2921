// The quotes of one source: a record for each security, in the order of the source's code table. The source's
// threads write it; the market takes each changed record and clears its mark in one hold of the lock, so that
// no change is lost. Nobody gets a pointer into it.
//
// A source with a new code table fills a QuoteList beside this table, as long as that takes, and puts it in
// whole with Replace: nobody reads half of it. A single new security is appended. Update finds the record of
// a quote, lets the source rewrite it and marks it, all in one hold of the lock. A position holds until the
// next Replace.
#pragma once

#include <algorithm>
#include <cstring>
#include <mutex>
#include <string_view>

#include "transcoder/market/source/quote_list.h"

namespace transcoder {

enum class Rewritten { kNoRecord, kSame, kChanged };

class QuoteTable {
public:
    // A new code table. Its records come with their marks; those of the old ones are gone.
    void Replace(QuoteList quotes);
    // Puts a record, with its mark, behind the others. Its position. Costs the same in a table of any size.
    int Append(const QuoteRecord& record);
    int Count() const;

    // As QuoteList::Find.
    int Find(std::string_view code) const;
    QuoteList CopyAll() const;
    // With its mark, which stays. False when there is no such record.
    bool Copy(int index, QuoteRecord& record) const;
    bool Copy(std::string_view code, QuoteRecord& record) const;

    // Copies a record with its mark, changed or not, and clears the mark in the table.
    bool Take(int index, QuoteRecord& record);
    // Takes the nearest changed record at or below the index; its index, or -1 when there is none. A pass
    // over the table goes on below it: a lively security may have changed again.
    int TakeChanged(int index, QuoteRecord& record);

    // For the source: the change gets the record and gives the mark to leave on it, 0 for that which it has.
    // It must neither call the table nor change code or position. False when there is no such record.
    template <class Change>
    bool Update(int index, Change change) {
        const std::scoped_lock hold(lock_);
        return UpdateHeld(index, change);
    }
    template <class Change>
    bool Update(std::string_view code, Change change) {
        const std::scoped_lock hold(lock_);
        return UpdateHeld(quotes_.Find(code), change);
    }
    // Update for a source that reads the same again and again: the fill rewrites the record at an index or of
    // a code, and the mark is left only when that has changed it. A fill with an impossible volume is undone.
    template <class Place, class Fill>
    Rewritten Rewrite(Place place, int mark, Fill fill) {
        bool differs = false;
        const bool isKnown = Update(place, [&](QuoteRecord& held) {
            const QuoteRecord before = held;
            fill(held);
            if (!IsPossibleVolume(held.volume, held)) held = before;
            differs = std::memcmp(&before, &held, sizeof(held)) != 0;
            return differs ? mark : 0;
        });
        if (!isKnown) return Rewritten::kNoRecord;
        return differs ? Rewritten::kChanged : Rewritten::kSame;
    }

private:
    // For holders of the lock.
    template <class Change>
    bool UpdateHeld(int index, Change& change) {
        if (!Has(index)) return false;
        QuoteRecord& record = quotes_[index];
        if (const int mark = change(record)) record.changed = mark;
        if (record.changed != 0) highestChanged_ = std::max(highestChanged_, index);
        return true;
    }
    bool Has(int index) const { return index >= 0 && index < quotes_.Count(); }
    bool CopyHeld(int index, QuoteRecord& record) const;
    bool TakeHeld(int index, QuoteRecord& record);

    mutable std::mutex lock_;
    QuoteList quotes_;
    // No record above it has a mark, so that a pass over a quiet table reads none.
    int highestChanged_ = -1;
};

}  // namespace transcoder
