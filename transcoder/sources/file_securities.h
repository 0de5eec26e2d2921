// The securities that a source has from files, on one day: puts what stands in a file's rows into the records
// of a quote table. For the thread that writes the table.
#pragma once

#include <functional>
#include <map>
#include <string_view>
#include <vector>

#include "transcoder/market/source/host.h"
#include "transcoder/market/source/quote_table.h"

namespace transcoder {

class FileSecurities {
public:
    // Where a record is from. A code that stands in several files belongs to the one of the lowest rank.
    struct Origin {
        int rank;
        int32_t mark;
    };

    // Is told of each record that has changed.
    FileSecurities(MarketHost& host, int market, QuoteTable& quotes, std::function<void()> tellChange = {});

    // Empties the table for a day, YYYYMMDD.
    void Begin(int date);
    // Logs each new answer under the file's subject.
    bool IsOfToday(const char* subject, int date);

    // The fill gets the security's record, or a new one with its code, units and category 1.
    template <class Fill>
    void Store(std::string_view code, Origin origin, Fill fill);
    // Only for a record that a file of this rank has stored.
    template <class Fill>
    void Amend(std::string_view code, Origin origin, Fill fill);
    // Whichever file it is from. False when there is no such record.
    template <class Fill>
    bool Change(std::string_view code, int32_t mark, Fill fill);
    // After the records of a file: tells the market how many there are. How many were new.
    int PublishNew();

private:
    QuoteRecord MakeRecord(std::string_view code, int index) const;
    // Nothing for what has no code, and when the table is full.
    void Add(const QuoteRecord& quote, int rank);

    MarketHost& host_;
    const int market_;
    QuoteTable& quotes_;
    const std::function<void()> tellChange_;
    int date_ = 0;
    std::map<std::string_view, int> loggedDates_;
    // Of the files that the table's records are from.
    std::vector<int> ranks_;
    int published_ = 0;
};

template <class Fill>
void FileSecurities::Store(std::string_view code, Origin origin, Fill fill) {
    const bool isKnown = Change(code, origin.mark, [&](QuoteRecord& quote) {
        const int rank = ranks_[quote.position];
        if (rank < origin.rank) return;
        if (rank > origin.rank) quote = MakeRecord(code, quote.position);
        ranks_[quote.position] = origin.rank;
        fill(quote);
    });
    if (isKnown) return;
    QuoteRecord quote = MakeRecord(code, quotes_.Count());
    fill(quote);
    quote.changed = origin.mark;
    Add(quote, origin.rank);
}

template <class Fill>
void FileSecurities::Amend(std::string_view code, Origin origin, Fill fill) {
    Change(code, origin.mark, [&](QuoteRecord& quote) {
        if (ranks_[quote.position] == origin.rank) fill(quote);
    });
}

template <class Fill>
bool FileSecurities::Change(std::string_view code, int32_t mark, Fill fill) {
    const Rewritten result = quotes_.Rewrite(code, mark, fill);
    if (result == Rewritten::kChanged && tellChange_) tellChange_();
    return result != Rewritten::kNoRecord;
}

}  // namespace transcoder
