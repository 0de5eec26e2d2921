// A table of "股市风云榜": what an information service tells of some securities, beside their live quotes.
#pragma once

#include "terminal/core/config/reports.h"
#include "terminal/quotes/pages/live_list.h"

namespace terminal {

class ReportTable : public LiveList {
public:
    explicit ReportTable(Terminal& terminal);

    void Enter(Entry entry) override;
    void ReadAgain() override;
    // "-" has no effect here.
    void TurnPage() override {}

private:
    void Act(const ListKeyActions& actions) override;
    void DrawHead() override;
    void DrawRow(int position, int y) override;
    std::optional<StockRef> StockOf(int position) const override { return rows_[position].stock; }

    void ReadRows();
    bool CanSortBy(size_t column) const;
    void Sort();
    void SortByNextColumn();
    // The first and the last row lead on to the next page.
    void StepRow(Step step);
    void OpenExplanation();

    ReportEntry report_;
    std::vector<ReportColumn> columns_;
    // Of the columns.
    std::vector<int> lefts_;
    std::vector<ReportRow> rows_;
    // From 1; 0 keeps the order of the table. It is kept for the next report, if that can be sorted by it.
    size_t sortColumn_ = 0;
};

}  // namespace terminal
