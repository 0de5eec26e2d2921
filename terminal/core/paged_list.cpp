#include "terminal/core/paged_list.h"

#include "platform/clock.h"

namespace terminal {
namespace {

int PageAfter(PageCommand command, int page, int pageCount) {
    switch (command) {
        case PageCommand::kNone:
            break;
        case PageCommand::kPrevious:
            return Stepped(page, Step::kBack, pageCount);
        case PageCommand::kNext:
            return Stepped(page, Step::kForward, pageCount);
        case PageCommand::kFirst:
            return 0;
        case PageCommand::kLast:
            return std::max(pageCount - 1, 0);
    }
    return page;
}

}  // namespace

PageCommand PageCommandOf(platform::Key key) {
    constexpr std::pair<platform::Key, PageCommand> kCommands[] = {
        {platform::kPageUp, PageCommand::kPrevious},
        {platform::kPageDown, PageCommand::kNext},
        {platform::kHome, PageCommand::kFirst},
        {platform::kEndKey, PageCommand::kLast}};
    for (const auto& [itsKey, command] : kCommands)
        if (itsKey == key) return command;
    return PageCommand::kNone;
}

void PagedList::SetCount(int count) {
    count_ = count;
    MoveTo(position_);
}

void PagedList::MoveTo(int position) { position_ = std::max(std::min(position, count_ - 1), 0); }

bool PagedList::TurnPage(PageCommand command) {
    const int page = PageAfter(command, Page(), PageCount());
    if (page == Page()) return false;
    position_ = page * rowsPerPage_;
    return true;
}

void IntervalTimer::Restart() { startMillis_ = platform::PacedMillis(); }

bool IntervalTimer::TakeDue(int seconds) {
    const bool isDue = startMillis_ && platform::PacedMillis() - *startMillis_ >= seconds * uint64_t{1000};
    if (isDue || !startMillis_) Restart();
    return isDue;
}

bool IntervalTimer::TakeDueWhile(bool isOn, int seconds) {
    if (!isOn) Stop();
    return isOn && TakeDue(seconds);
}

}  // namespace terminal
