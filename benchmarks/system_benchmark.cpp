// The built L2MDX between the sample's player and a terminal: how long a change takes, how many quotes pass
// in a second, and the memory of both programs. Takes seven minutes, and 1 GB in the folder for temporary
// files.
#include <benchmark/benchmark.h>

#include <fstream>
#include <numeric>
#include <random>

#include "common/text.h"
#include "platform/screen/test_screen.h"
#include "platform/test_folder.h"
#include "platform/test_program.h"
#include "sample/data_root/data_root.h"
#include "sample/data_root/exchange_files.h"
#include "sample/play/programs.h"
#include "terminal/core/key_loop.h"
#include "terminal/core/start_up.h"
#include "terminal/info/login/log_in.h"
#include "terminal/info/viewer/article_pager.h"
#include "terminal/screens.h"

namespace sample {
namespace {

namespace fs = std::filesystem;
using platform::MadeClock;

constexpr int kDate = 20240305;
constexpr int kMost = 30'000;
constexpr int kDefaultRecordsOnce = 40;

MadeClock ClockFromOpen(int speed) { return MadeClock::From({2024, 3, 5, 9, 30}, speed); }

// The sample's, and more of its first share until there are so many.
Listing ListingOf(int count) {
    constexpr std::tuple<int, int, int> kFreeCodes[] = {{kShenzhen, 2100, 2900},
                                                        {kShenzhen, 300100, 9900},
                                                        {kShanghai, 601000, 9000},
                                                        {kShanghai, 680000, 8000}};
    Listing listing = MakeListing();
    Security share = *std::ranges::find(listing, Kind::kAShare, &Security::kind);
    for (const auto& [market, first, free] : kFreeCodes) {
        for (int code = first; code < first + free && std::ssize(listing) < count; ++code) {
            share.market = market;
            share.code = common::Format("%06d", code);
            listing.push_back(share);
        }
    }
    return listing;
}

// In session from the open on.
struct System {
    System(int securities, int recordsOnce, int speed)
        : day(ListingOf(securities), kDate), clock(ClockFromOpen(speed)) {
        SetTranscoderSetting("RecordsOnce", recordsOnce);
        // Nobody sends its feed.
        SetTranscoderSetting("EnableHk", 0);
        day.PlayUntil(kOpenSecond);
        WriteMorningFiles(day);
        WriteQuoteFiles(day);
        transcoder.Start();
        if (!platform::Await([] { return AreMarketsInSession(kDate); }))
            throw std::runtime_error("no session");
    }

    MadeDay day;
    const platform::TestFolder folder;
    // Only the sample's own securities get a past: that of 30,000 would fill a disk.
    const DataRoot root{".", MakeListing()};
    const MadeClock clock;
    Program transcoder = Program::Transcoder(clock, false);
};

// RUKD's own start and loop, on its quote page, but in this process: so its table can be looked into.
class OpenTerminal {
public:
    OpenTerminal() {
        const fs::path root = fs::current_path();
        fs::create_directories(kTerminalFolder);
        fs::current_path(kTerminalFolder);
        setenv("XDG_STATE_HOME", root.c_str(), 1);
        terminal_.dispatcher.SetScreens(terminal::ListScreens(terminal_));
        terminal_.session.user.mode = terminal::LoginMode::kAnonymous;
        if (InitTerminal(terminal_, terminal::Start::kFirst, terminal::ReadSwitches({"/GUEST"}),
                         terminal::LogIn, MakeArticleViewer(terminal_)) != terminal::StartError::kNone)
            throw std::runtime_error("no terminal");
        loop_.emplace(terminal_);
        fs::current_path(root);
    }

    // How many trades have come to its table.
    int64_t Pass() {
        const int64_t before = terminal_.recent.trades.Added();
        platform::SleepReal(terminal::KeyLoop::kRestMillis);
        loop_->Pass(platform::kNoKey);
        return terminal_.recent.trades.Added() - before;
    }

private:
    platform::TestScreen screen_;
    terminal::Terminal terminal_{screen_};
    std::optional<terminal::KeyLoop> loop_;
};

// Writes the next step's files aside, in "next". Gives the number of securities that trade in those which
// replace the exchanges' own: B-to-H shares have another one.
int64_t PrepareStep(MadeDay& day) {
    const std::vector<Quote> before = day.GetQuotes();
    day.PlayUntil(day.GetSecond() + kStepSeconds);
    fs::create_directory("next");
    fs::current_path("next");
    WriteQuoteFiles(day);
    fs::current_path("..");
    int64_t trades = 0;
    for (size_t i = 0; i < before.size(); ++i) {
        const Kind kind = day.GetListing()[i].kind;
        const bool isInFiles = kind != Kind::kIndex && kind != Kind::kBToHShare;
        trades += isInFiles && day.GetQuotes()[i].volume > before[i].volume;
    }
    return trades;
}

double Seconds() { return static_cast<double>(platform::TickMicros()) / 1e6; }

// Seconds from now until each of so many trades has come, in their order; without those that are lost.
std::vector<double> AwaitTrades(OpenTerminal& terminal, int64_t trades) {
    // The last three may wait for the transcoder's next status record, which fills their datagram.
    constexpr double kSecondsUntilLost = 7;
    const double start = Seconds();
    std::vector<double> times;
    while (std::ssize(times) < trades &&
           Seconds() - start < (times.empty() ? 0 : times.back()) + kSecondsUntilLost) {
        const int64_t come = terminal.Pass();
        times.insert(times.end(), come, Seconds() - start);
    }
    return times;
}

// Both exchanges replace their files, at any moment of the transcoder's second; seven in ten securities have
// traded. The time is the mean of a trade's way to the table. The rate is that from a change's first trade
// until 99 in 100 have come.
void FileToTerminal(benchmark::State& state) {
    System system(state.range(0), state.range(1), 1);
    OpenTerminal terminal;
    std::mt19937 random;
    std::vector<double> all;
    double passing = 0;
    double lost = 0;
    for (auto _ : state) {
        const int64_t trades = PrepareStep(system.day);
        for (const double until = Seconds() + 1 + random() % 1000 / 1000.0; Seconds() < until;)
            terminal.Pass();
        for (const char* path : {kShanghaiQuotes, kShanghaiBondQuotes, kShenzhenQuotes})
            fs::rename(fs::path("next") / path, path);
        const std::vector<double> times = AwaitTrades(terminal, trades);
        if (times.empty()) return state.SkipWithError("nothing has come");
        state.SetIterationTime(std::reduce(times.begin(), times.end()) / times.size());
        // The first trade may have come at the start of the terminal's rest.
        passing += times[times.size() * 99 / 100] - times.front() + terminal::KeyLoop::kRestMillis / 1000.0;
        lost += trades - std::ssize(times);
        all.insert(all.end(), times.begin(), times.end());
    }
    std::ranges::sort(all);
    state.counters = {{"99%_s", all[all.size() * 99 / 100]}, {"longest_s", all.back()}, {"lost", lost}};
    if (state.range(0) == kMost) state.counters["quotes_per_s"] = 0.99 * all.size() / passing;
}
BENCHMARK(FileToTerminal)
    ->ArgNames({"securities", "RecordsOnce"})
    ->Args({335, kDefaultRecordsOnce})
    ->Args({kMost, kMost})
    ->Iterations(30)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK(FileToTerminal)
    ->ArgNames({"securities", "RecordsOnce"})
    ->Args({kMost, kDefaultRecordsOnce})
    ->Iterations(3)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

// The most that it has had in memory, with its libraries.
double PeakMegabytes(const Program& program) {
    constexpr std::string_view kKey = "VmHWM:";
    std::ifstream file(common::Format("/proc/%d/status", program.GetId()));
    const std::string status(std::istreambuf_iterator<char>(file), {});
    return common::ParseInt(status.substr(status.find(kKey) + kKey.size())) / 1024.0;
}

// With the close, as the tables are filled only in the course of the day.
void MemoryOfADay(benchmark::State& state) {
    System system(kMost, kMost, 200);
    Program terminal = Program::Terminal(system.clock, false);
    terminal.Start();
    for (auto _ : state) {
        while (!AreMarketsClosed(kDate) && !system.transcoder.HasEnded()) {
            if (system.day.PlayUntil(kOpenSecond + system.clock.PassedMillis() / 1000))
                WriteQuoteFiles(system.day);
            platform::SleepReal(50);
        }
    }
    if (system.transcoder.HasEnded() || terminal.HasEnded())
        return state.SkipWithError("a program has ended");
    state.counters = {{"L2MDX_MB", PeakMegabytes(system.transcoder)}, {"RUKD_MB", PeakMegabytes(terminal)}};
}
BENCHMARK(MemoryOfADay)->Iterations(1)->Unit(benchmark::kSecond);

// The terminal in this process descrambles the broadcast by its date.
std::string ownClock = ClockFromOpen(1).Setting();
[[maybe_unused]] const int kHasOwnClock = putenv(ownClock.data());

}  // namespace
}  // namespace sample
