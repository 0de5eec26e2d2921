// A market after its close, as the steps of the day work see it: its day to be read, the places of its
// history, and the walk over its securities. Used by the market's thread.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "transcoder/base/locks.h"
#include "transcoder/market/day/market_context.h"

namespace transcoder {

// One market at a time works on history and backup files. Nobody pauses while holding the lock.
extern MCriticalSection HistoryFileLock;

// How a step of the day work goes over the securities.
struct Walk {
    enum Over { kAll, kIndexes, kStocks };
    enum Shows { kNothing, kCount, kCodeAndCount };

    // The watchdog sees it with the number of the security within the walk added.
    int marker;
    Over over = kAll;
    // Whether it leaves others the disk now and then.
    bool pauses = true;
    // What the operator reads behind the title.
    Shows shows = kNothing;
    const char* title = "";
};

class ClosedMarket {
public:
    // The market has been opened.
    explicit ClosedMarket(MarketContext& context);

    const int market;
    const MarketNames& names;
    const MarketHost& host;
    const CategoryTable& categories;
    const MarketDay& day;
    const common::RealtimeLayout& layout;
    // Closed. A step opens those that it reads, and reports its writes here.
    RealtimeFiles& files;

    int TradingUnit(int position) const { return categories.TradingUnit(day.Snapshot(position).category); }

    // By the security's category; all but repos share the shorter day.
    common::TradingPeriods PeriodsOf(int position) const;

    // "<data root>\sysdata\history\<directory>\", and a file in it with the market's extension.
    std::string HistoryFolder() const;
    std::string HistoryPath(std::string_view name) const;
    // Makes a folder that is missing. False when that fails, which is logged and shown to the operator.
    bool MakeFolder(const std::string& path) const;
    // Writes a file whole; the old one stays when that fails, which is reported.
    bool Replace(const std::string& path, std::string_view content, int writeKind) const;

    void ShowStateText(std::string_view text) const { context_.ShowStateText(text); }
    // False when the thread is asked to end.
    bool Step(int marker) const { return context_.pacing.Step(marker); }
    bool MustEnd() const { return context_.pacing.MustEnd(); }
    // The work gets each position in turn, under the history lock, and says whether to go on. False when the
    // walk has ended early, by that or by a stop request.
    bool ForEach(const Walk& walk, const std::function<bool(int position)>& work) const;

private:
    MarketContext& context_;
};

}  // namespace transcoder
