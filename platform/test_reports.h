// For tests: while one lives, all that is reported is kept, one line each.
#pragma once

#include <string>
#include <utility>

#include "platform/report.h"

namespace platform {

class TestReports {
public:
    TestReports() {
        text_.clear();
        SetReportHook([](Severity, std::string_view text) { text_.append(text) += '\n'; });
    }
    ~TestReports() { SetReportHook(nullptr); }

    // What came since the last call.
    std::string Take() { return std::exchange(text_, {}); }

private:
    static inline std::string text_;
};

}  // namespace platform
