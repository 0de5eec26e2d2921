// The end of a market's session: the sources' last word, the day work, and back to standby. For the market's
// thread; the market has been opened.
#pragma once

#include "transcoder/app/engine/session.h"

namespace transcoder {

// At the end time, when the market's sources lack its last quotes: the day joins the history as it is, which
// the operator is told, and the session goes on until they have them. False when the market is to be closed
// all the same.
bool CloseForNow(const MarketRun& run, const Session& session);

// Both of these give false when the day's history lacks something, which the operator is told.

// At its end time. With "REDAYWORK" 0 a day whose history is written isn't worked again.
bool CloseMarket(const MarketRun& run);
// On the operator's request, also in test mode and after the close.
bool ForceClose(const MarketRun& run);

// In the log and on the window. The day is named when it is a past one.
void TellUnfinished(const MarketRun& run, const std::string& day, const std::string& failures);

}  // namespace transcoder
