#include "transcoder/app/engine/day_plan.h"

namespace transcoder {

namespace {

bool IsRestDay(const DayFacts& facts) { return facts.isHoliday && facts.checkedDate == facts.date; }

DayAction StandBy(const DayFacts& facts) {
    const bool isOver = facts.time >= facts.endTime;
    if (facts.areDriversStarted) return isOver ? DayAction::kStopListening : DayAction::kListen;
    return !isOver && facts.time >= facts.startTime && facts.isAttemptDue ? DayAction::kStartListening
                                                                          : DayAction::kRest;
}

DayAction WhileListening(const DayFacts& facts) {
    if (facts.state != MarketState::kStandby) return DayAction::kStandDown;
    if (facts.time >= facts.startTime && facts.checkedDate != facts.date) return DayAction::kCheckHoliday;
    return IsRestDay(facts) ? DayAction::kRest : StandBy(facts);
}

// In the morning the first transcoder may still wait for its source.
constexpr int kPatienceMinutes = 4;

bool MayOpen(const DayFacts& facts) {
    const bool isEarly =
        common::HhmmToMinutes(facts.time) < common::HhmmToMinutes(facts.startTime) + kPatienceMinutes;
    if (!facts.mayTake || (facts.mode != WorkMode::kSingle && facts.isFirstThere && isEarly)) return false;
    return facts.mode != WorkMode::kFollower || facts.isPartnerInSession;
}

// A day work without its pauses is over by the opening.
constexpr int kHurryMinutes = 30;

bool IsOpeningNear(const DayFacts& facts) {
    return facts.date > facts.owedDate && !IsRestDay(facts) &&
           common::HhmmToMinutes(facts.time) + kHurryMinutes >= common::HhmmToMinutes(facts.startTime);
}

// An end by a clock that was ahead doesn't count once it is set right.
bool IsOver(const DayFacts& facts) {
    return facts.date == facts.openedDate && !(facts.isClosedByClock && facts.time < facts.endTime);
}

// Enough to hear all securities. At night a feed may still repeat the figures of the day before.
constexpr int kListenMinutes = 15;

DayAction BeforeOpening(const DayFacts& facts) {
    const bool isNear =
        common::HhmmToMinutes(facts.time) + kListenMinutes >= common::HhmmToMinutes(facts.startTime);
    const bool isDue = !facts.areDriversStarted && facts.owedDate == 0 && facts.isAttemptDue;
    return facts.learnsByListening && isNear && isDue ? DayAction::kListenEarly : DayAction::kRest;
}

DayAction TowardsOpening(const DayFacts& facts) {
    // A spare leaves the close to the partner that had the day.
    if (facts.mode == WorkMode::kHotStandby && facts.time > facts.endTime)
        return facts.areDriversStarted ? DayAction::kStopListening : DayAction::kRest;
    if (facts.date < facts.openedDate || IsOver(facts)) return DayAction::kRest;
    if (facts.time < facts.startTime) return BeforeOpening(facts);
    if (facts.checkedDate != facts.date) return DayAction::kCheckHoliday;
    if (facts.isHoliday) return DayAction::kRest;
    if (!MayOpen(facts)) return StandBy(facts);
    return facts.isAttemptDue ? DayAction::kOpen : DayAction::kRest;
}

DayAction InStandby(const DayFacts& facts) {
    const DayAction next = TowardsOpening(facts);
    if (next == DayAction::kOpen && !facts.isOwedDayKnown) return DayAction::kRest;
    if (facts.owedDate == 0 || next == DayAction::kCheckHoliday) return next;
    // A day that goes on needs no place.
    if (next == DayAction::kOpen)
        return facts.owedDate == facts.date ? DayAction::kOpen : DayAction::kSettleOwedDay;
    if (!facts.isWorkDue) return next;
    return IsOpeningNear(facts) ? DayAction::kHurryOwedDay : DayAction::kWorkOwedDay;
}

}  // namespace

bool IsWithinHours(const DayFacts& facts) {
    return facts.time >= facts.startTime && facts.time < facts.endTime && facts.checkedDate == facts.date &&
           !facts.isHoliday;
}

DayAction NextAction(const DayFacts& facts) {
    if (facts.isTakenOver || facts.isLockLost) return DayAction::kStandDown;
    if (facts.isListening) return WhileListening(facts);
    // The close waits for last quotes in its own way.
    const bool isAtWork = facts.state == MarketState::kInitialising || facts.state == MarketState::kTrading;
    if (facts.mustLeave && isAtWork && IsWithinHours(facts)) return DayAction::kStandDown;

    const bool isPastMidnight = facts.date > facts.dataDate;
    switch (facts.state) {
        case MarketState::kStandby:
            return InStandby(facts);
        case MarketState::kInitialising:
            if (isPastMidnight) return DayAction::kStandDown;
            return facts.isAttemptDue ? DayAction::kInitialise : DayAction::kRest;
        case MarketState::kTrading:
            return isPastMidnight || (facts.time >= facts.endTime && facts.mayClose) ? DayAction::kClose
                                                                                     : DayAction::kTrade;
        case MarketState::kForcedClose:
            // Since a later attempt, sources and clock are no longer those of the day in memory.
            return facts.openedDate != 0 && facts.openedDate == facts.dataDate
                       ? DayAction::kForceClose
                       : DayAction::kIgnoreForcedClose;
        case MarketState::kClosing:
            break;
    }
    return DayAction::kRest;
}

}  // namespace transcoder
