#include <gmock/gmock.h>

#include <climits>
#include <random>

#include "platform/test_file_server.h"
#include "transcoder/app/engine/test_engine.h"

namespace transcoder {
namespace {

namespace fs = std::filesystem;
using platform::TestFileServer;

// Of the files below the folder.
std::map<std::string, std::string> ReadTree(const fs::path& folder) {
    std::map<std::string, std::string> files;
    if (!fs::exists(folder)) return files;
    for (const auto& entry : fs::recursive_directory_iterator(folder))
        if (entry.is_regular_file()) files[entry.path()] = ReadWhole(entry.path());
    return files;
}

void Trade(TestEngine& test, uint32_t more) {
    test.Made(Source::kMktdt).Trade("000001", 3000000 + more);
    test.Made(Source::kMktdt).Trade("600000", 10000 + more);
    test.Made(Source::kSjs).Trade("399001", 9000000 + more);
    test.Made(Source::kSjs).Trade("000002", 20000 - more);
}

// From before the opening on.
void PlayDay(TestEngine& test, int day, std::initializer_list<int> times) {
    test.JumpTo(day, 910);
    for (const int until : times) {
        Trade(test, until);
        test.RunUntil(until, 60);
    }
}

// What the program finds when it starts on Wednesday.
struct Morning {
    const char* name;
    void (*prepare)(TestEngine&);
    int start;
};

const Morning kMornings[] = {
    {"yesterday is closed",
     [](TestEngine& test) {
         PlayDay(test, 5, {916, 931, 1000, 1500, 1503, 1520});
     },
     914},
    {"yesterday ended without its close",
     [](TestEngine& test) {
         PlayDay(test, 5, {916, 931, 1000, 1500, 1503});
     },
     914},
    {"today is in session",
     [](TestEngine& test) {
         PlayDay(test, 5, {916, 931, 1503, 1520});
         PlayDay(test, 6, {916, 931, 1000});
     },
     1001},
};

// The history of all days up to yesterday, and what today's session has recorded. Not when it went on, nor
// what was only set aside.
std::map<std::string, std::string> Records(int start) {
    std::map<std::string, std::string> records = ReadTree("sysdata/history");
    if (start > 930)
        for (const char* file : {"Shase/ruktran.sha", "Shase/rukhisn3.sha", "Sznse/ruktran.szn"})
            records[file] = ReadWhole(std::string("sysdata/realtime/") + file);
    return records;
}

bool IsOpen(TestEngine& test) {
    bool areOpen = true;
    for (const int market : {kShanghai, kShenzhen}) {
        const CMarketData& data = test.Market(market);
        if (data.state == MarketState::kTrading) {
            EXPECT_EQ(data.Clock().Date(), 20240306) << NamesOf(market).folder;
        } else {
            areOpen = false;
        }
    }
    return areOpen;
}

// A start on that morning, at a server of which so many calls fail, from one of them on, and perhaps again
// after a period. Gives the number of calls until both markets are in session.
int Open(TestEngine& test, const Morning& morning, int firstFailure = INT_MAX, int failures = 0,
         int times = 1, int period = INT_MAX) {
    test.engine.reset();
    fs::remove_all("sysdata");
    fs::copy("before", "sysdata", fs::copy_options::recursive);
    test.JumpTo(6, morning.start);
    const TestFileServer server("sys", TestFileServer::Mood::kFailsCalls, firstFailure, failures, times,
                                period);
    test.Restart();
    while (!IsOpen(test) && platform::WallTime().Hhmm() < morning.start + 5) {
        test.PassAll();
        test.clock.Advance(1000);
    }
    const int calls = server.CountCalls();
    test.RunUntil(morning.start + 5, 10);
    return calls;
}

void ExpectToday(TestEngine& test) {
    EXPECT_TRUE(IsOpen(test));
    for (const int market : {kShanghai, kShenzhen})
        EXPECT_EQ(ReadDateOfFiles(test.engine->settings, market), 20240306) << NamesOf(market).folder;
}

TEST(Opening, OpensTodayAndLosesNothingWhenItsServerStumbles) {
    constexpr unsigned kDraws = 24;
    for (const Morning& morning : kMornings) {
        SCOPED_TRACE(morning.name);
        TestEngine test("[MARKET0]\nHGDELAYDATE=-1\n[MARKET1]\nHGDELAYDATE=-1");
        morning.prepare(test);
        test.engine.reset();
        fs::copy("sysdata", "before", fs::copy_options::recursive);
        const int calls = Open(test, morning);
        ExpectToday(test);
        const auto expected = Records(morning.start);
        for (unsigned seed = 1; seed <= kDraws; ++seed) {
            std::mt19937 random(seed);
            const int first = 1 + static_cast<int>(random() % calls);
            const int failures = 1 << random() % 9;
            SCOPED_TRACE(common::Format("%u: %d from %d of %d", seed, failures, first, calls));
            Open(test, morning, first, failures);
            ExpectToday(test);
            const auto records = Records(morning.start);
            for (const auto& [path, content] : expected)
                EXPECT_TRUE(records.contains(path) && records.at(path) == content) << path;
        }
    }
}

TEST(Opening, KeepsTodayWhenItsServerStumblesAgainAndAgain) {
    TestEngine test("[MARKET0]\nHGDELAYDATE=-1\n[MARKET1]\nHGDELAYDATE=-1");
    const Morning& morning = kMornings[2];
    morning.prepare(test);
    test.engine.reset();
    fs::copy("sysdata", "before", fs::copy_options::recursive);
    const int calls = Open(test, morning);
    const auto expected = Records(morning.start);
    struct Case {
        const char* name;
        // Before the end of a healthy opening.
        int firstFailure;
        int failures;
        int times;
        int period;
    };
    for (const Case& stumbles : {Case{"while Shenzhen's files are loaded", 180, 4, 4, 77},
                                 Case{"when it is asked for them", 167, 2, 2, 4}}) {
        for (int later = 0; later < 10; later += 3) {
            const int first = calls - stumbles.firstFailure + later;
            Open(test, morning, first, stumbles.failures, stumbles.times, stumbles.period);
            ExpectToday(test);
            EXPECT_TRUE(Records(morning.start) == expected) << stumbles.name << later;
        }
    }
}

}  // namespace
}  // namespace transcoder
