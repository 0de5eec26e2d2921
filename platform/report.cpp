#include "platform/report.h"

#include <atomic>
#include <cstdio>

#include "common/text.h"

namespace platform {
namespace {

std::atomic<ReportHook> reportHook = nullptr;

}  // namespace

void SetReportHook(ReportHook hook) { reportHook = hook; }

void Report(Severity severity, std::string_view text) {
    if (const ReportHook hook = reportHook) return hook(severity, text);
    std::fputs((common::ToUtf8(text) + '\n').c_str(), stderr);
}

}  // namespace platform
