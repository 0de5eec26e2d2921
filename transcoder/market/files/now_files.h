// The quote files of a market: "ruknow", "ruknowex" and the three that only Hong Kong has.
#pragma once

#include "transcoder/market/day/market_context.h"

namespace transcoder {

class HongKongSource;

class NowFiles {
public:
    explicit NowFiles(MarketContext& context) : context_(context) {}

    // Makes "ruknow" and "ruknowex" from the code table, or rebuilds the day's securities from them. False
    // when a file can't be opened or doesn't fit the market.
    bool InitNowFiles();
    // Makes "rukbok" or reads it again. False when it can't be opened or doesn't fit the market.
    bool InitBokFile();
    // Makes "ruknowe2" and "ruknowe3" from what the Hong Kong source has. A reload keeps what it lacks.
    void InitHkExtraFiles();

    // One record of "ruknow" or "ruknowex", or all of "ruknow".
    void WriteNow(int position, int writeKind);
    void WriteExtra(int position, int writeKind);
    void WriteAllNow(int writeKind);
    // The number of that write at the close.
    static constexpr int kNowAtClosing = 51;
    // Writes each file whole to which a write has failed: what it lacks may not change again today.
    void WriteOwed();

private:
    bool CreateNowFiles();
    bool ReloadNowFiles();
    // Null while its code table isn't that of the day.
    const HongKongSource* FindHkSource() const;
    // Unless there is one.
    void MakeHkQuoteFile();
    // Names that "ruknowex" doesn't have come from the base driver.
    bool RestoreAll(const std::vector<common::NowRecord>& records, bool hasNames);
    // With the base driver's record, null when it has none. False when the record of the file doesn't belong
    // at the position.
    bool Restore(int position, const common::NowRecord& record, const QuoteRecord* quote);

    MarketContext& context_;
};

}  // namespace transcoder
