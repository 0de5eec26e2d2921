// The securities that Shenzhen's drivers lack and the exchange writes to files: open funds and B-to-H shares.
// Each login puts them behind the driver's own in its new table. In driver mode 1 there are none: the
// market's base source reads the files itself.
#pragma once

#include <climits>
#include <mutex>
#include <string>
#include <utility>

#include "transcoder/market/day/pacing.h"
#include "transcoder/market/source/quote_table.h"
#include "transcoder/sources/shenzhen_files.h"
#include "transcoder/sources/shenzhen_tables.h"

namespace transcoder {

// For one thread at a time.
class OpenFundFile {
public:
    // Without the file at this moment there are no funds.
    explicit OpenFundFile(const EngineSettings& settings);

    // Only those whose codes the table doesn't have.
    void AddTo(QuoteList& quotes) const;

private:
    std::string path_;
};

// Between two logins the adapter's second thread keeps the shares up to date. Only one of the two threads
// reads the files at a time.
class BtohShares {
public:
    // Without the quote file at this moment there are no shares.
    explicit BtohShares(const EngineSettings& settings);

    bool IsOn() const { return !files_.quotes.Path().empty(); }
    // Only those whose codes the table doesn't have. From another day's file they have no trades. False when
    // one of the files can't be read: without the information the shares have neither status nor limits.
    bool AddTo(QuoteList& quotes);

    // One pass of the second thread, over the table of the latest login: takes in what has changed in the
    // files since. It gives up when the pacing tells so, as it must during a login, and the next pass does
    // the rest.
    void Update(QuoteTable& quotes, Pacing& pacing);

private:
    bool IsOfToday(const ShenzhenQuotes& table);
    void ReportProgress(const ShenzhenQuotes& table);
    template <class File, class Table, class Fill>
    void UpdateFrom(File& file, const Table& table, QuoteTable& quotes, Pacing& pacing, Fill fill);
    template <class Fill>
    bool Change(QuoteTable& quotes, std::string_view code, Fill fill) const;

    const EngineSettings settings_;
    // Held while the files are read and taken in; guards all below but the paths.
    std::mutex reading_;
    BtohFiles files_;
    // Position of the first share in the table; none of the driver's securities is behind it.
    int first_ = INT_MAX;
    // The header's date and the clock's, for which the log has the answer.
    std::pair<int, int> logged_;
    uint64_t reportedMillis_;
};

}  // namespace transcoder
