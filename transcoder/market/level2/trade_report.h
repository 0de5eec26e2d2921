// Shanghai's statistics of orders and cancellations. The source's thread alone adds; any thread may read.
#pragma once

#include <array>
#include <mutex>
#include <optional>
#include <span>
#include <unordered_map>
#include <vector>

#include "transcoder/market/level2/details.h"

namespace transcoder {

// The rows of one statistic, and for each side the items that they have brought today.
template <class Item>
class ReportTable {
public:
    // Both sides as they were at one moment. Nothing for a row that there isn't.
    std::optional<ReportRow<Item>> GetRow(int row) const;
    BothSides<int> CountItems(int key) const;

private:
    friend class CTradeReport;

    // The row as it is afterwards.
    std::optional<ReportRow<Item>> Add(int row, Side side, std::span<const Item> items,
                                       const char* operation);
    bool List(Side side, const Item& item);
    void TakeFrom(const ReportTable& old, std::span<const int> places);

    mutable std::mutex lock_;
    std::array<ReportRow<Item>, kReportRows> rows_;
    // By key: every cancellation, and of the other items the latest.
    std::unordered_map<int, BothSides<std::vector<Item>>> lists_;
};

class CTradeReport {
public:
    CTradeReport(Level2Pushes& pushes, int market) : pushes_(pushes), market_(market) {}
    // That of securities which have other places now: for each old one the new one, or kNoPlace.
    CTradeReport(const CTradeReport& old, std::span<const int> places);

    // Each replaces one side of a row and, in Shanghai, pushes the row. A row that there isn't is ignored,
    // and so are items that don't fit.
    void AddTradeData(int row, Side side, std::span<const RankingItem> items);
    void AddCancelTradeData(int row, Side side, std::span<const CancelItem> items);
    void AddCancelSumTradeData(int row, Side side, std::span<const CancelSumItem> items);

    const ReportTable<RankingItem>& Rankings() const { return rankings_; }
    const ReportTable<CancelItem>& Cancels() const { return cancels_; }
    const ReportTable<CancelSumItem>& CancelSums() const { return cancelSums_; }

    // The cancellations that a security had at one moment.
    struct CancelCount {
        int key;
        BothSides<int> sides;

        int Total() const { return sides.buy + sides.sell; }
    };
    CancelCount CountCancels(int key) const { return {key, cancels_.CountItems(key)}; }
    // Of the cancellations counted, buy side first, as many as fit behind the skipped ones; later ones don't
    // shift them. Prices are in the feed's unit, as in the rows. The number copied.
    int GetCancels(const CancelCount& counted, std::span<common::CancelDetailItem> items, int skip) const;

private:
    Level2Pushes& pushes_;
    const int market_;
    ReportTable<RankingItem> rankings_;
    ReportTable<CancelItem> cancels_;
    ReportTable<CancelSumItem> cancelSums_;
};

}  // namespace transcoder
