// The table of the events that changed a security's shares or its price.
#pragma once

#include <vector>

#include "terminal/core/tables/ex_rights.h"
#include "terminal/info/security/table_page.h"

namespace terminal {

class ShareChanges : public TablePage {
public:
    explicit ShareChanges(Terminal& terminal) : TablePage(terminal, 1, kRowsOfBlock - 1) {}

private:
    TableLayout Layout() const override;
    int Load() override;
    void DrawRow(int row, Point at) const override;
    void DrawNotes() const override;
    bool Knows(PageCommand command) const override;

    std::vector<ExRightsEvent> events_;
};

}  // namespace terminal
