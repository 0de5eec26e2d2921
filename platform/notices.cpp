#include "platform/notices.h"

#include <atomic>
#include <string>

#include "platform/report.h"

namespace platform {
namespace {

std::atomic<Notices*> window = nullptr;

}  // namespace

void SetNotices(Notices* notices) { window = notices; }

void Beep(int frequency, int millis) {
    if (Notices* const notices = window) notices->Beep(frequency, millis);
}

void ShowMessage(std::string_view title, std::string_view text) {
    if (Notices* const notices = window) return notices->ShowMessage(title, text);
    Report(Severity::kError, std::string(title) + ": " + std::string(text));
}

}  // namespace platform
