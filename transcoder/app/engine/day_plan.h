// The rules of a market's day, without any effect: what its thread does next follows from the time, the
// settings and how far the market has come.
#pragma once

#include "transcoder/market/market_data.h"
#include "transcoder/net/broadcast/broadcast_settings.h"

namespace transcoder {

// Dates are YYYYMMDD and 0 for never, times HHMM.
struct DayFacts {
    int date = 0;
    int time = 0;
    int startTime = 0;
    int endTime = 0;

    WorkMode mode = WorkMode::kSingle;
    // Hot standby: the partner has the markets; it has had them since this market last looked.
    bool isListening = false;
    bool isTakenOver = false;
    bool isPartnerInSession = false;
    // Another transcoder has got past the market's lock.
    bool isLockLost = false;
    // By the rule of market_claim.h, with the transcoders that are there: this one has the market and leaves
    // it; it may take it, which nobody has. One that isn't a spare is there.
    bool mustLeave = false;
    bool mayTake = true;
    bool isFirstThere = false;

    MarketState state = MarketState::kStandby;
    // The days, YYYYMMDD, of the latest attempt to open, of the session in memory, and of isHoliday.
    int dataDate = 0;
    int openedDate = 0;
    int checkedDate = 0;
    bool isHoliday = false;
    // The latest session ended with the market's hours, and not at the operator's request.
    bool isClosedByClock = false;
    // The market's source has no list of the securities: it learns them from the quotes that it hears.
    bool learnsByListening = false;
    bool areDriversStarted = false;
    // The pause behind a failed attempt is over.
    bool isAttemptDue = true;
    // Its session has what can be had of the day's last quotes for now.
    bool mayClose = false;

    // A past day, or today's after its close, whose files would be lost with the next opening; 0 when none is
    // owed. Its work can be done, and wasn't tried in the last minutes.
    int owedDate = 0;
    bool isOwedDayKnown = true;
    bool isWorkDue = false;
};

enum class DayAction {
    kRest,
    kCheckHoliday,
    // One attempt, as far as the session if all goes well.
    kOpen,
    // Another initialisation, after one has failed.
    kInitialise,
    kTrade,
    kClose,
    kForceClose,
    kIgnoreForcedClose,
    // One try at the owed day's work: with its pauses, and without when the next opening is near.
    kWorkOwedDay,
    kHurryOwedDay,
    // The last try at the owed day's work; then its files make room.
    kSettleOwedDay,
    // Back to standby without a close; the market may open again today.
    kStandDown,
    // The source runs from before the opening, so that it has its securities by then.
    kListenEarly,
    // While another transcoder has the market, the sources run within its hours.
    kStartListening,
    kListen,
    kStopListening,
};

// On a trading day; a living partner is heard then.
bool IsWithinHours(const DayFacts& facts);

DayAction NextAction(const DayFacts& facts);

}  // namespace transcoder
