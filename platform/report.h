// How platform and common tell the program what an operator should read. The program sets one hook before it
// starts threads; without one the texts go to the standard error output.
#pragma once

#include <string_view>

namespace platform {

enum class Severity { kInformation, kWarning, kError };

using ReportHook = void (*)(Severity severity, std::string_view text);

void SetReportHook(ReportHook hook);
void Report(Severity severity, std::string_view text);

}  // namespace platform
