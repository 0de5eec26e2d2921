// Quote records in the order of their source's code table, and where their codes stand. For one thread: a
// source that logs in builds its new table as one of these, beside the one that others read.
#pragma once

#include <cstdint>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "transcoder/market/source/quote_record.h"

namespace transcoder {

// False for a volume that no day can have, be it of an index; that is logged. If it were taken, all later
// quotes of the day would count as old. Every source asks this of what it fills a quote with.
bool IsPossibleVolume(double volume, const QuoteRecord& quote);

class QuoteList {
public:
    QuoteList() = default;
    QuoteList(std::vector<QuoteRecord> records);

    int Count() const { return static_cast<int>(records_.size()); }
    // Its code and position stay as they are from here on.
    QuoteRecord& operator[](int position) { return records_[position]; }
    const QuoteRecord& operator[](int position) const { return records_[position]; }

    // Puts the record behind the others, without an impossible volume. Its position, which is also written
    // into it.
    int Add(const QuoteRecord& record);
    // Where the code stands, at the latest place of several: what follows its sixth character and blanks at
    // the end don't count. Negative when absent.
    int Find(std::string_view code) const;

private:
    void Index(int position);

    std::vector<QuoteRecord> records_;
    std::unordered_map<uint64_t, int> positions_;
};

}  // namespace transcoder
