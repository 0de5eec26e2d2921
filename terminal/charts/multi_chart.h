// Four small pictures side by side: neighbours of a list, each as its trend or as bars. With a code of its
// own they show one security, as its trend and as bars of three periods; that is entered directly.
#pragma once

#include "terminal/charts/chart/chart.h"
#include "terminal/quotes/trend/trend_picture.h"

namespace terminal {

class MultiChart : public Page {
public:
    explicit MultiChart(Terminal& terminal);

    void Enter(Entry entry) override;
    void HandleKey(Key key, std::string_view typed) override;
    void TurnPage() override { Turn(Step::kForward); }
    void Draw(Due due) override;

private:
    struct Cell {
        Cell(Terminal& terminal, int place);

        TrendPicture trend;
        Chart chart;
    };
    static constexpr int kCells = 4;

    void HandleCommand(std::string_view typed);
    void Turn(Step step);
    void MoveSelection(int cells);
    void ShowPeriod(BarPeriod period);
    void OpenSelected();

    bool ShowsOneStock() const;
    bool HasBars(int cell) const { return ShowsOneStock() ? cell > 0 : showsBars_; }
    // Nothing behind the end of the list.
    std::optional<StockRef> StockIn(int cell) const;
    void DrawTitle(int cell, StockRef stock);

    Terminal& terminal_;
    ScreenContext& context_;

    std::vector<StockRef> list_;
    // The first cell's place in the list.
    int first_ = 0;
    int selected_ = 0;
    bool isSelectionMoved_ = false;
    bool showsBars_ = false;
    BarPeriod period_ = BarPeriod::kDay;

    std::array<Cell, kCells> cells_;
};

}  // namespace terminal
