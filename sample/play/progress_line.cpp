#include "sample/play/progress_line.h"

#include <utility>

#include "common/text.h"
#include "platform/console.h"

namespace sample {
namespace {

constexpr const char* kPhaseNames[] = {"before the call", "opening call", "before the open", "trading",
                                       "lunch break",     "closing call", "closed"};
constexpr char kClearLine[] = "\r\x1B[K";

std::string IndexText(const MadeDay& day, int market) {
    const size_t index = MainIndexOf(day.GetListing(), market);
    const double before = day.GetListing()[index].prevClose;
    const int last = day.GetQuotes()[index].last;
    const double points = last != 0 ? last : before;
    return common::Format("%.2f %+.2f%%", points / kYuan, (points / before - 1) * 100);
}

}  // namespace

void ProgressLine::Say(const std::string& text) {
    platform::Print((platform::IsConsoleTerminal() ? kClearLine : "") + text + '\n');
}

void ProgressLine::Show(const MadeDay& day, int second) {
    const bool isInPlace = platform::IsConsoleTerminal();
    const Phase phase = PhaseAt(second);
    const std::pair occasion(isInPlace ? second : second / SecondOfDay(0, 30), phase);
    if (std::exchange(shown_, occasion) == occasion) return;
    const common::CalendarTime time = day.TimeAt(second);
    const std::string text =
        common::Format("%02d:%02d:%02d  %-15s  Shanghai %s  Shenzhen %s", time.hour, time.minute, time.second,
                       kPhaseNames[static_cast<int>(phase)], IndexText(day, kShanghai).c_str(),
                       IndexText(day, kShenzhen).c_str());
    platform::Print(isInPlace ? kClearLine + text : text + '\n');
}

}  // namespace sample
