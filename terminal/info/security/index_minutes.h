// The table of an index's day, by one minute or by five. Its last row is the latest quote.
#pragma once

#include "terminal/core/terminal.h"
#include "terminal/info/security/table_page.h"

namespace terminal {

class IndexMinutes : public TablePage {
public:
    explicit IndexMinutes(Terminal& terminal) : TablePage(terminal, 1) {}

private:
    int MinutesOfRow() const;
    TableLayout Layout() const override;
    int Load() override;
    void DrawRow(int row, Point at) const override;
    void DrawNotes() const override;

    struct Row {
        int32_t value = 0;
        double lots = 0;
        // In hundreds of yuan.
        double amount = 0;
        int rising = 0;
        int falling = 0;
    };
    std::vector<Row> rows_;
};

}  // namespace terminal
