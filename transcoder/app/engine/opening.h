// A market's way from standby to its session: it starts the sources, waits for them attempt by attempt, and
// has the day's files made or reloaded. For the market's thread.
#pragma once

#include <cstdint>
#include <optional>
#include <set>
#include <string>

#include "platform/clock.h"
#include "transcoder/app/engine/market_run.h"

namespace transcoder {

class Opening {
public:
    static constexpr int kAttemptMillis = 20000;
    // From this attempt on the market opens with what it has.
    static constexpr int kLastAttempt = 20;

    explicit Opening(const MarketRun& run) : run_(run) {}

    // From standby, and while the market is initialising. When true it is ready for its session; else the
    // market's state tells which of them comes next.
    bool Attempt();
    bool Initialise();
    // Also when the source that was waited for is ready.
    bool IsDue() const;
    // Between the attempts, while the market waits for its sources. A partner must hear of it.
    bool IsWaiting() const;
    // The next attempt is the first, and due.
    void Reset();
    // The next attempt comes after this pause.
    void PutOff(int millis = kAttemptMillis);

    // Without them nothing can be done for the market. A failure is told.
    bool LoadCategories();
    // While another transcoder has the market: as far as the start of the sources. False when it is to be
    // tried later.
    bool StartListening();
    // While it listens: a source that hasn't today's securities is to be started once more.
    bool IsSourceLate() const { return platform::PacedMillis() >= dueAt_ && !HasCodeTable(); }
    // On the morning before the opening: the source alone.
    bool ListenEarly();

    // Hong Kong: terminals that have its files of the day before begin anew. On a usual morning they have
    // done so for Shanghai and Shenzhen, which get some time for it.
    void TellOwedNotice(const common::CalendarTime& now);

    bool HasCodeTable() const;

private:
    bool MustEnd() const { return run_.data.GetPacing().MustEnd(); }
    // The file server can't tell what the next step follows from: that is to be asked again after a pause.
    // Always false.
    bool AwaitServer();
    bool AskAgain();
    std::optional<bool> IsClosedByOther() const;
    bool AllocSpace();
    bool StartDrivers();
    // False when the attempt ends here.
    bool AwaitDrivers();
    bool Complain(const std::string& failure, const std::string& details = "");
    void TellOnce(const std::string& failure, const std::string& details = "", int type = kLogSystem);
    void TakeFlofCodes();
    bool BeginAfresh();
    bool BuildCodeTable();
    void TellNewTable();
    void TellTerminals(uint8_t what);
    void BackToStandby();

    const MarketRun& run_;
    int attempt_ = 0;
    // Paced ticks.
    uint64_t dueAt_ = 0;
    uint64_t isWaitingUntil_ = 0;
    bool keepsBaseDriver_ = false;
    bool hasListened_ = false;
    // The day, YYYYMMDD, on which the sources were started without having the code table yet.
    int awaitedDate_ = 0;
    // What the log has of this opening.
    std::set<std::string> toldFailures_;
    // The next files are made for a code table that no terminal has yet.
    bool hasNewTable_ = false;
    // The date on which an initialisation last failed.
    int failedDate_ = 0;
};

}  // namespace transcoder
