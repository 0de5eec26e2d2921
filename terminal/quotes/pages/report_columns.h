// The columns of a report table: where they stand, what their cells show, and what the rows can be sorted by.
#pragma once

#include "terminal/core/config/reports.h"
#include "terminal/core/draw/painter.h"

namespace terminal {

struct Terminal;

// Gives the left edge of each column. What doesn't fit into the screen beside those before it is taken out.
std::vector<int> LayoutReportColumns(std::vector<ReportColumn>& columns);

// Numbers, and the live quotes that have an order.
bool IsReportColumnSortable(const ReportColumn& column);
// NAN for a row without a security, in a column of live quotes.
double ReportSortKey(Terminal& terminal, const ReportColumn& column, const ReportRow& row, int place);

// Shows its text, or the quote as it is now.
void DrawReportCell(Terminal& terminal, const ReportColumn& column, const ReportRow& row, int place,
                    Point at);

}  // namespace terminal
