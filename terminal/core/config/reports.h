// The report tables that an outside provider drops into the data tree.
#pragma once

#include <optional>
#include <string>
#include <vector>

namespace terminal {

struct ReportEntry {
    std::string name;
    std::string description;
    int number = 0;
};

std::vector<ReportEntry> LoadReportMenu();

class ReportDate {
public:
    // Whether the tables are at most 14 days older than the clock's day. Their date is read once.
    bool IsReportDateCurrent();
};

}  // namespace terminal
