// The quote sources of all markets: which of them a market starts and stops, which one feeds it at the
// moment, and which one holds its code table.
#pragma once

#include <array>
#include <atomic>
#include <memory>
#include <string_view>
#include <vector>

#include "transcoder/app/engine/factories.h"
#include "transcoder/app/engine/operator_board.h"

namespace transcoder {

// A source that will be needed again is suspended.
enum class StopKind { kStop, kSuspend };

class MarketDrivers {
public:
    MarketDrivers(MarketHost& host, EngineWindow& window);

    // Makes the sources that the settings ask for, before any thread runs.
    void Create(CDataEngine& engine, const Factories& factories);
    // After all threads have ended.
    void Delete();

    // For any thread. Null for a source that is missing or not asked for.
    CQuoteDriver* Get(Source source) const { return drivers_[static_cast<size_t>(source)].get(); }
    // The one that feeds the market now; settles the market's source level and, in library mode, its base
    // driver when it has none.
    CQuoteDriver* SelectQuoteDriver(int market);
    CQuoteDriver* GetBaseDriver(int market) const;
    // The reader of the exchange's files, whatever the mode; of Hong Kong its client.
    Source ExchangeSource(int market) const;
    // The one that is preferred to all others in the market's mode.
    Source BestSource(int market) const { return ranked_[market].front(); }
    // From the start of the market's sources to their stop.
    bool AreStarted(int market) const { return areStarted_[market]; }
    // The source that feeds the market is ready for today, and goes on or has told all that was due.
    bool HasQuotes(int market);
    // What the alarm says of the market; empty when its first source delivers.
    std::string_view NotReadyText(int market) const;

    // For the market's thread, the best source first. True when at least one has started; the file driver is
    // tried from the fifth attempt of an opening on. A library that has started before is activated. Later
    // attempts tell only what has changed.
    bool StartMarketDrivers(int market, int attempt);
    void StopMarketDrivers(int market, StopKind kind);
    void ResetBaseDrivers(int market);
    // These ask the sources for their tables once more. False when the one that feeds the market doesn't
    // answer.
    void FetchSzTables(int market);
    bool ReloadQuoteTables(int market);
    void FetchSzWeightedAverages(int market);

private:
    bool IsAskedFor(Source source) const;
    // Null for a source that is missing or switched off.
    CQuoteDriver* Present(Source source) const;
    // The date for which the market needs its sources.
    int DateOf(int market) const;
    // By what is due at a minute of the day.
    bool Delivers(const CQuoteDriver& driver, int market, int minute) const;
    // Null unless it was made for this market.
    CQuoteDriver* FileDriverOf(int market) const;
    bool Start(Source source, bool isFirstAttempt);
    void StopFileDriver(CQuoteDriver& driver, int market);
    void ClaimBase(int market, Source source, CQuoteDriver& driver);

    MarketHost& host_;
    EngineWindow& window_;
    // The sources of each market in its mode, without the file driver, from the best one down.
    std::array<std::vector<Source>, kMarketCount> ranked_;
    std::array<std::unique_ptr<CQuoteDriver>, kSourceCount> drivers_;
    // The source has been started, and at most rested since. For the thread of its market.
    std::array<bool, kSourceCount> hasStarted_{};
    // Only Shanghai and Shenzhen have a base driver, in library mode.
    std::array<std::atomic<CQuoteDriver*>, kHongKong> g_pBaseDriver{};
    // Behind the stop, whoever asks for the market's source makes one the base driver again, which is no
    // news.
    std::array<std::atomic<bool>, kMarketCount> areStarted_{};
};

}  // namespace transcoder
