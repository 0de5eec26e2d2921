#include "sample/play/day_run.h"

#include <algorithm>
#include <optional>

#include "common/datatree/file_names.h"
#include "common/datatree/history_files.h"
#include "common/text.h"
#include "platform/end_signals.h"
#include "sample/data_root/data_root.h"
#include "sample/data_root/exchange_files.h"
#include "sample/data_root/info_services/news_files.h"
#include "sample/day/failure.h"
#include "sample/gateway/played_gateway.h"
#include "sample/play/hk_feed_sender.h"
#include "sample/play/programs.h"
#include "sample/play/progress_line.h"
#include "sample/relay/relay_access.h"
#include "sample/upstream/upstream_access.h"

namespace sample {
namespace {

using common::Format;

// Real time, whatever the speed.
constexpr int kSecondsBeforeOpen = 15;
constexpr int kSecondsBeforeCall = 3;
constexpr int kSecondsOfPatience = 60;
constexpr int kRestMillis = 10;
constexpr int kLongestRestMillis = 100;

// The sample's settings close Hong Kong last, at 16:15.
constexpr int kLatestClose = SecondOfDay(16, 25);

// Where the clocks begin: shortly before the open, and at high speeds early enough for the transcoder to be
// running at the opening call.
int StartSecond(int speed) {
    return std::max(kOpenSecond - kSecondsBeforeOpen * speed, kCallSecond - kSecondsBeforeCall * speed);
}

std::string DateText(const common::CalendarTime& time) {
    constexpr const char* kDays[] = {"Sunday",   "Monday", "Tuesday", "Wednesday",
                                     "Thursday", "Friday", "Saturday"};
    const int weekDay = common::WeekDay(common::DayNumber(time.year, time.month, time.day));
    return Format("%s, %04d-%02d-%02d", kDays[weekDay], time.year, time.month, time.day);
}

bool HasLastPrice(const MadeDay& day, size_t place) {
    const Security& security = day.GetListing()[place];
    platform::File line;
    common::DayLineRecord last{};
    line.Open(common::SecurityFilePath(common::kDayLineFiles, security.market, security.code),
              platform::Access::kRead);
    line.ReadAt(line.GetLength() - int64_t{sizeof(last)}, common::MutableRecordBytes(last));
    return static_cast<int>(last.close) == day.GetQuotes()[place].last;
}

// The transcoder leaves its mark only behind a close in which nothing failed. The index and the repos tell
// whether that was with the last quotes, which on a machine too slow for the speed come late.
bool IsInHistory(const MadeDay& day, int market) {
    std::string mark;
    platform::ReadFile(common::MarketFilePath(common::kHistoryTree, market, "daywork"), mark);
    if (common::ParseInt(mark) != day.GetDate()) return false;
    for (size_t i = 0; i < day.GetListing().size(); ++i) {
        const Security& security = day.GetListing()[i];
        const bool isAsked = security.kind == Kind::kRepo || i == MainIndexOf(day.GetListing(), market);
        if (security.market == market && isAsked && !HasLastPrice(day, i)) return false;
    }
    return true;
}

class DayRun {
public:
    DayRun(const RunOptions& options, MadeDay day, const platform::EndSignals& signals)
        : options_(options), signals_(signals), day_(std::move(day)) {}

    int Run();

private:
    void Play();
    // False when the run was ended meanwhile.
    bool StartRelay();
    void CheckRelay();
    // At this time of the day. False when the run is over.
    bool Pass(int64_t millis);
    void AwaitSession(int second);
    void AwaitClose(int second);
    bool IsOverdue(int second, int due) const { return second > due + kSecondsOfPatience * options_.speed; }
    [[noreturn]] void BlameTranscoder(const std::string& text) const;
    void End(Program& program);
    void Fail(const std::string& text);

    const RunOptions& options_;
    const platform::EndSignals& signals_;
    MadeDay day_;
    std::optional<PlayedQuotes> quotes_;
    PlayedGateway gateway_;
    HkFeedSender hongKong_{day_.GetDate()};
    const int startSecond_ = StartSecond(options_.speed);
    const platform::MadeClock clock_ = platform::MadeClock::From(day_.TimeAt(startSecond_), options_.speed);
    Program relay_ = Program::Relay(clock_);
    Program transcoder_ = Program::Transcoder(clock_, options_.hasWindows);
    Program terminal_ = Program::Terminal(clock_, options_.hasWindows);
    ProgressLine progress_;
    bool isClosed_ = false;
    bool hasFailed_ = false;
};

int DayRun::Run() {
    progress_.Say(Format("Playing %s at speed %d in %s. Ctrl-C ends it.", DateText(day_.TimeAt(0)).c_str(),
                         options_.speed, platform::CurrentFolder().c_str()));
    try {
        Play();
    } catch (const std::exception& failure) {
        Fail(failure.what());
    }
    End(terminal_);
    End(transcoder_);
    End(relay_);
    if (hasFailed_) return EXIT_FAILURE;
    return isClosed_ || options_.hasWindows ? EXIT_SUCCESS : kExitInterrupted;
}

void DayRun::Play() {
    day_.PlayUntil(startSecond_);
    WriteMorningFiles(day_);
    DropAnnouncements(day_.GetDate());
    quotes_.emplace(day_);
    gateway_.Begin(day_);
    if (!StartRelay()) return;
    progress_.Say("Starting L2MDX.");
    transcoder_.Start();
    const int restMillis = std::max(kLongestRestMillis / options_.speed, kRestMillis);
    while (!signals_.HasCome(restMillis) && Pass(startSecond_ * int64_t{1000} + clock_.PassedMillis()))
        continue;
}

bool DayRun::StartRelay() {
    progress_.Say("Starting relay_server.");
    platform::DeleteFile(kRelayFolder + std::string(kRelayPortFile));
    MakeRelayAccess();
    relay_.Start();
    uint16_t port = 0;
    for (int i = 0; port == 0 && i < kSecondsOfPatience * 1000 / kRestMillis; ++i) {
        if (signals_.HasCome(kRestMillis)) return false;
        CheckRelay();
        port = ReadRelayPort();
    }
    if (port == 0) throw std::runtime_error("relay_server doesn't listen");
    ConnectDrivers(port);
    ConnectUpstreamClients();
    return true;
}

void DayRun::CheckRelay() {
    if (relay_.HasEnded()) throw std::runtime_error("relay_server has ended before the close.");
}

bool DayRun::Pass(int64_t millis) {
    const int second = static_cast<int>(millis / 1000);
    if (isClosed_ && second >= common::kDaySeconds) {
        // In the morning it would take the terminal's files away, for a day that nobody plays.
        End(transcoder_);
        End(relay_);
        return !terminal_.HasEnded();
    }
    CheckRelay();
    day_.PlayUntil(second);
    quotes_->Follow(day_, millis);
    gateway_.Follow(day_, second);
    hongKong_.Follow(second);
    if (!isClosed_) progress_.Show(day_, second);

    for (Program* program : {&transcoder_, &terminal_}) {
        if (!program->HasEnded()) continue;
        // With a window, that is its user's right.
        if (!options_.hasWindows) Fail(program->GetName() + " has ended before the close.");
        return false;
    }
    if (!terminal_.WasStarted())
        AwaitSession(second);
    else if (!isClosed_ && second > kCloseSecond)
        AwaitClose(second);
    return !isClosed_ || options_.hasWindows;
}

void DayRun::AwaitSession(int second) {
    if (AreMarketsInSession(day_.GetDate())) {
        // Another source takes over.
        if (!AreDriversLoaded(day_.GetDate())) BlameTranscoder("L2MDX can't load a feed driver");
        progress_.Say("All markets are in session. Starting RUKD.");
        terminal_.Start();
    } else if (IsOverdue(second, kOpenSecond)) {
        BlameTranscoder("L2MDX hasn't opened all markets");
    }
}

void DayRun::AwaitClose(int second) {
    if (AreMarketsClosed(day_.GetDate())) {
        // With a window, its user may have closed a market before its last quotes.
        if (!options_.hasWindows && (!IsInHistory(day_, kShanghai) || !IsInHistory(day_, kShenzhen)))
            BlameTranscoder("L2MDX hasn't written the day's whole history");
        progress_.Say("All markets are closed, and the day is in the history.");
        const std::string picture = kTerminalFolder + std::string(kQuotePagePicture);
        if (platform::Exists(picture))
            progress_.Say("A picture of the terminal: " + platform::CurrentFolder() + picture);
        isClosed_ = true;
    } else if (IsOverdue(second, kLatestClose)) {
        BlameTranscoder("L2MDX hasn't closed all markets");
    }
}

void DayRun::BlameTranscoder(const std::string& text) const {
    throw std::runtime_error(text + "; see " + platform::CurrentFolder() + kTranscoderFolder + "log/");
}

void DayRun::End(Program& program) {
    if (program.WasStarted() && !program.HasEnded()) progress_.Say("Ending " + program.GetName() + '.');
    if (const std::string failure = program.End(); !failure.empty()) Fail(failure);
}

void DayRun::Fail(const std::string& text) {
    progress_.Say("Failed: " + text);
    hasFailed_ = true;
}

}  // namespace

int RunDay(const RunOptions& options) {
    const platform::EndSignals signals;
    Listing listing = MakeListing();
    DataRoot root(options.root, listing);
    TakeLastPrices(listing);
    return DayRun(options, MadeDay(std::move(listing), root.TakeNextDate()), signals).Run();
}

}  // namespace sample
