// Two transcoders on one data tree through made days, in which their sources and programs come and go as a
// seed draws it, on a local disk and on both kinds of file servers. Whatever happens: nobody writes to a
// market that another one has taken, no two work on it or send it, and behind each quiet spell it is where it
// belongs, and its quotes are sent.
#include <gtest/gtest.h>

#include <random>

#include "common/datatree/market_lock.h"
#include "platform/test_server_locks.h"
#include "transcoder/app/engine/test_partner.h"

namespace transcoder {
namespace {

using platform::TestServerLocks;

// The days begin with `feeds = {}`, which gives kQuotes for each market, so that value has to stay
// the first one. DrawEvent casts 0 to 2 to it.
enum class Feed { kQuotes, kStandsStill, kNone };

// It may refuse to read what is locked, or give up the locks of a machine that it can't reach.
enum class Disk { kLocal, kBindsLocks, kGivesUpLocks };
// Counted in paced time from the first pass that a hanging or stopped machine misses, see
// FallAsleep.
constexpr uint64_t kLeaseMillis = 90'000;

// The calls until its end are those of one machine.
class CallsOf {
public:
    // The number is one static for the whole process. Guards may be nested, as each puts back what
    // it found: a write inside a pass of machine 1 can run passes of machine 2 and then go on as
    // machine 1.
    explicit CallsOf(int machine) : before_(std::exchange(TestServerLocks::machine, machine)) {}
    ~CallsOf() { TestServerLocks::machine = before_; }

private:
    const int before_;
};

// What one instance of the test is played with. Both modes are MDXMODE values, in the order of
// both_.
struct Office {
    // MDXMODE of both.
    int modes[2];
    bool hasHongKong;
    // The test plays kSeeds seeds from here on, so the first seeds of two offices must lie at
    // least that far apart, or they share draws.
    int firstSeed;
};

class Transcoder : public TestPartner {
public:
    // The machine is 1 or 2, as CheckWrite finds a writer at both_[machine - 1]. 0 is left for
    // calls that belong to neither.
    Transcoder(int mode, int machine, TestServerLocks& server)
        : TestPartner(mode), machine_(machine), server_(server) {}
    // The engine has to go while machine_ is still there, so that what it does on its way out
    // counts as this machine's. The base's destructor would be too late for that.
    ~Transcoder() override { Switch(false); }

    // Switching on one that runs doesn't start it anew, it only ends a hang. Switching off throws
    // the engine away, so a later start has nothing left in memory.
    void Switch(bool isOn) {
        const CallsOf calls(machine_);
        if (!isOn) engine_.reset();
        if (isOn && !engine_) Start();
        hangs = false;
    }
    bool IsAlive() const { return engine_ && !hangs; }
    // Of two with mode 0 both are first ones, and the rule in CheckRule is then content with
    // either.
    bool IsFirst() const { return mode_ == 0; }
    bool HasQuotes(int market) const { return IsAlive() && feeds[market] == Feed::kQuotes; }
    // A follower opens nothing before it has heard of a session.
    bool MayOpen() const {
        return IsAlive() && (mode_ != 2 || engine_->state.g_nPartnerState == kPartnerInSession);
    }
    // One that is awake again behind a hang doesn't count until a pass is through. Until then its
    // state may still say that it works, though the other one has rightly taken the market.
    bool HasMarket(int market) {
        return IsAlive() && isAwake_ && engine_->GetMarket(market)->state != MarketState::kStandby;
    }
    int MarketCount() const { return engine_->settings.MarketCount(); }
    // As who took the market last.
    bool IsNoted(const std::string& lockFile) const {
        // Asked in the midst of another's write, so the reading must not count as a call of the
        // machine that writes.
        const CallsOf nobodys(0);
        common::MarketLockRow taker;
        platform::File file;
        file.Open(lockFile, platform::Access::kRead);
        file.ReadAt(common::kMarketLockTaker, common::MutableRecordBytes(taker));
        return taker.runStamp == engine_->broadcast.RunStamp;
    }

    // One round of the main loop. Each source gets its feed and its quote before the market's own
    // pass, so that the pass sees the state of this very second.
    void Pass() {
        if (!IsAlive()) return FallAsleep();
        const CallsOf calls(machine_);
        sleepsSince_.reset();
        // A write in this pass may hang, and then CheckWrite moves the clock on while this call is
        // still under way. The time at the end shows it.
        const uint64_t begin = platform::PacedMillis();
        constexpr std::pair<Source, const char*> kSources[] = {
            {Source::kMktdt, "600000"}, {Source::kSjs, "000001"}, {Source::kHkClient, "00001"}};
        watch_->CheckIdle(platform::WallTime());
        for (int market = 0; market < MarketCount(); ++market) {
            auto& source = dynamic_cast<MadeSource&>(*engine_->drivers.Get(kSources[market].first));
            source.hasFeed = feeds[market] != Feed::kNone;
            // A source is ready only if the engine has started the market's drivers and the feed
            // is there; either one alone isn't enough.
            source.SetReady(engine_->drivers.AreStarted(market) && source.hasFeed);
            source.standsAt = feeds[market] == Feed::kStandsStill ? 930 : 0;
            // The exchange tells both the same, each day from nothing.
            if (feeds[market] == Feed::kQuotes) toldUntil[market] = platform::WallTime().SecondOfDay();
            // Price and volume follow from the second alone, so both transcoders get equal quotes
            // whoever asks first. At 9:30:00 that is second 34200: the price is 10000 + 200 and
            // the volume 3420000. Without new quotes toldUntil stays, and so do both values.
            source.Quote(kSources[market].second, [&](QuoteRecord& quote) {
                quote.last = 10000 + toldUntil[market] % 500;
                quote.volume = toldUntil[market] * 100.0;
            });
            engine_->GetDataProc(market)->Pass();
        }
        // A pass that took a minute or longer has hung. Its view is old, so it counts as asleep
        // until the next pass. A hang of 45 seconds is short enough to stay awake.
        isAwake_ = platform::PacedMillis() - begin < common::kMinuteMillis;
    }

    // Until its first pass behind a hang it can't know what has changed.
    void FallAsleep() {
        // Called at each step while it's off or hangs, but only the first call notes the time.
        // Pass forgets it again, so each sleep has its own lease.
        isAwake_ = false;
        if (!sleepsSince_) sleepsSince_ = platform::PacedMillis();
        if (losesLocks && platform::PacedMillis() - *sleepsSince_ >= kLeaseMillis)
            server_.GiveUpLocksOf(machine_);
    }

    std::array<Feed, kMarketCount> feeds{};
    // The second of the day.
    std::array<int, kMarketCount> toldUntil{};
    // Set by a drawn event until it's switched, or by CheckWrite for the time of one write.
    bool hangs = false;
    bool isUnheard = false;
    // While it hangs.
    bool losesLocks = false;
    // Its next write hangs for so long.
    int silentSeconds = 0;
    // Of each market, since the test emptied it.
    std::array<int, kMarketCount> sentQuotes{};

private:
    bool Listens() const override { return IsAlive(); }
    bool IsHeard() const override { return !isUnheard; }

    // Runs at the moment of sending, on the sender. A datagram can hold several records, and kinds
    // that belong to no market are passed over. The listener must not have the market right now; a
    // check at the end of the step would miss a change within it.
    void NoteSent(common::Bytes datagram) override {
        common::ByteReader reader(datagram);
        while (reader.Left() >= sizeof(common::LanBroadcastRecord)) {
            const int market = common::MarketOfKind(reader.Read<common::LanBroadcastRecord>().type);
            if (market < 0 || market >= kMarketCount) continue;
            ++sentQuotes[market];
            EXPECT_FALSE(dynamic_cast<Transcoder&>(*listener_).HasMarket(market)) << market;
        }
    }

    const int machine_;
    TestServerLocks& server_;
    // False before the first pass too, so one just started has no market yet.
    bool isAwake_ = false;
    std::optional<uint64_t> sleepsSince_;
};

// Draws events, steps the clock and checks after each step and behind each quiet spell. The tree
// and both transcoders live through all seeds of an office, so a day meets what the days before
// have left behind.
class DrawnDays : public ::testing::TestWithParam<Office> {
protected:
    static constexpr int kSeeds = 6;
    static constexpr int kDays = 3;
    static constexpr int kStepMillis = 2000;

    DrawnDays() {
        PutFile("cfg\\subnets.ini", "[SUBNETS]\n127.0.0.1\n");
        // Each is the other's listener, which NoteSent relies on when it asks for the other one's
        // markets.
        for (int i : {0, 1}) both_[i].ListenTo(both_[1 - i]);
        server_.onWrite = [this](const std::string& path) { CheckWrite(path); };
    }
    // The transcoders are destroyed after this body and may still write then. The hook would reach
    // into quotes_, story_ and others that are gone before them.
    ~DrawnDays() override { server_.onWrite = {}; }

    // From 0 to count - 1. The sequence repeats for a seed only with the same standard library, as
    // the distribution isn't laid down by the standard.
    int Draw(int count) { return std::uniform_int_distribution(0, count - 1)(random_); }

    // One of those that an office may see.
    void DrawEvent() {
        // Market and feed are drawn for each event, needed or not, and the story shows them in
        // both cases.
        Transcoder& one = both_[Draw(2)];
        const int market = Draw(kMarketCount);
        const auto feed = static_cast<Feed>(Draw(3));
        constexpr const char* kEvents[] = {"market", "markets", "deaf", "hangs", "on", "off", "silent"};
        const int event = Draw(std::size(kEvents));
        if (event == 0)
            one.feeds[market] = feed;
        else if (event == 1)
            one.feeds.fill(feed);
        else if (event == 2)
            one.isUnheard = !one.isUnheard;
        else if (event == 3)
            one.hangs = one.IsAlive();
        else if (event == 6)
            one.silentSeconds = 30 + Draw(270);
        else
            one.Switch(event == 4);
        // The upper limit for hand-overs. Not being heard may move no market and counts nowhere, a
        // feed of one market counts for that one, and the rest count for each. So "market" with
        // market 1 adds one to events_[1] only.
        for (int i = 0; i < kMarketCount; ++i) events_[i] += event != 2 && (event != 0 || i == market);
        // Time, index in both_, event, market and feed; printed with a failure, so that the day
        // can be followed.
        story_ += common::Format(" %06d %d %s %d %d", platform::WallTime().Time6(), &one != both_.data(),
                                 kEvents[event], market, static_cast<int>(feed));
    }

    // Also called by CheckWrite from inside a pass of an outer call. The one whose write hangs is
    // then passed as asleep, while the clock and the other one go on. Nothing happens if the end
    // is already behind.
    void RunUntil(int64_t end) {
        while (platform::WallSeconds() < end) {
            // Neither may count on being the first in a step, so the order is drawn anew each
            // time.
            const int first = Draw(2);
            for (Transcoder& one : both_) one.sentQuotes = {};
            both_[first].Pass();
            both_[1 - first].Pass();
            for (int market = 0; market < kMarketCount; ++market) CheckStep(market);
            // This leaves only the innermost RunUntil. The callers have to ask HasFailure
            // themselves before they go on.
            ASSERT_FALSE(HasFailure()) << story_;
            clock_.Advance(kStepMillis);
        }
    }

    static std::string FolderOf(int market) {
        return std::string("sysdata/realtime/") + NamesOf(market).folder + '/';
    }

    // Before each write, which may take its time then.
    void CheckWrite(const std::string& path) {
        // Depends on the writer's guard being in force: without it the number would be 0 and the
        // index below -1.
        const int machine = TestServerLocks::machine;
        for (int market = 0; market < kMarketCount; ++market) {
            // With a slash on both sides it matches a whole folder name and not a part of one.
            const std::string folder = '/' + std::string(NamesOf(market).folder) + '/';
            if (path.find(folder) == path.npos) continue;
            Transcoder& writer = both_[machine - 1];
            // Seven of eight lock writes are passed over, so a drawn silence mostly falls on a
            // write of data, the harder case.
            const bool isLock = path.find("l2mdx.lock") != path.npos;
            // Else it would nearly always be the lock's that hangs.
            if (isLock && Draw(8) > 0) continue;
            // Taking a market is itself a write to the lock file, so that one can't ask for a
            // taker. For other files of the market the last noted taker must be the writer.
            EXPECT_TRUE(isLock || writer.IsNoted(FolderOf(market) + "l2mdx.lock")) << machine << " " << path;
            // Taken out before the nested run, so that one silence stops one write and the writes
            // made meanwhile don't hang in turn.
            const int seconds = std::exchange(writer.silentSeconds, 0);
            if (seconds == 0 || !writer.IsAlive()) continue;
            // Covers the nested run; at its end the writer's number is back, and its write goes on
            // under it.
            const CallsOf others(0);
            // From here on the nested steps let it sleep, which also starts its lease on a server
            // that gives up locks. The silence may reach two minutes into the quiet spell at the
            // most, which leaves four for the markets to settle.
            writer.hangs = true;
            // Long enough for the other one to get past it.
            RunUntil(std::min(platform::WallSeconds() + seconds, quietFrom_ + 120));
            writer.hangs = false;
        }
    }

    // Follows each step of both. A time without an owner is no hand-over: if the same one takes
    // the market again, owner_ hasn't changed.
    void CheckStep(int market) {
        quotes_[market] += both_[0].sentQuotes[market] + both_[1].sentQuotes[market];
        if (!InUse(market)) return;
        const bool has[] = {both_[0].HasMarket(market), both_[1].HasMarket(market)};
        EXPECT_FALSE(has[0] && has[1]) << market;
        if (!has[0] && !has[1]) return;
        // The index of the owner is 1 if the second has it and otherwise 0. owner_ isn't emptied
        // at the start of a day, so a change over night shows up in the next day's count.
        if (const int owner = has[1]; std::exchange(owner_[market], owner) != owner) ++handOvers_[market];
    }

    bool InUse(int market) const { return market != kHongKong || GetParam().hasHongKong; }

    // Behind a quiet spell.
    void CheckRule(int market) {
        // Where a market has to be once nothing has happened for a while. The three findings below
        // look at both transcoders, the loop then at whoever has the market.
        const auto find = [&](auto isRight) { return std::ranges::any_of(both_, isRight); };
        // Before the first trades nobody knows whether a file stands still.
        if (platform::WallTime().Hhmm() < 936 &&
            find([&](auto& one) { return one.feeds[market] == Feed::kStandsStill; }))
            return;
        const bool hasFirst = find([&](auto& one) { return one.IsFirst() && one.HasQuotes(market); });
        // A follower that has heard of no session can't be blamed for a market that lies idle, so
        // its quotes don't count here.
        const bool hasAny = find([&](auto& one) { return one.HasQuotes(market) && one.MayOpen(); });
        const bool isFirstThere = find([](auto& one) { return one.IsFirst() && one.IsAlive(); });
        bool isOwned = false;
        for (Transcoder& one : both_) {
            if (!one.HasMarket(market)) continue;
            isOwned = true;
            // A first one is due the market if one has quotes, or if nobody has and one is alive.
            // With modes 0 and 1, where only the spare has quotes, neither holds, and the next
            // check asks for the spare.
            if (hasFirst || (!hasAny && isFirstThere)) {
                EXPECT_TRUE(one.IsFirst()) << market;
            }
            if (hasAny) {
                EXPECT_TRUE(one.HasQuotes(market)) << market;
            }
        }
        // Without quotes anywhere it's no fault if nobody has the market, and there is nothing to
        // send.
        if (!hasAny) return;
        EXPECT_TRUE(isOwned) << market;
        EXPECT_GT(quotes_[market], 0) << market;
    }

    void PlayDay(const common::CalendarTime& day) {
        // Minutes are counted from 9:00: at(13) is 9:13, two minutes before the markets start, and
        // at(75) is 10:15, ten minutes after their end.
        const auto at = [&](int minute) { return common::SecondsOf(day) + (9 * 60 + minute) * 60; };
        handOvers_ = events_ = {};
        story_ = common::Format("%d:", day.Date8());
        clock_.SetTime(common::TimeOfSeconds(at(13)));
        // The spells end at 9:22, 9:29 and so on.
        for (int end = 22; end <= 64; end += 7) {
            // Six minutes of quiet before each check. For the first one, events may fall between
            // 9:13 and 9:16, later into the single minute after the check before.
            quietFrom_ = at(end - 6);
            // One to three events, each followed by up to 39 seconds. Three of them may want more
            // than the minute there is, hence the limit; those left over then happen at once, one
            // on the other.
            for (int i = Draw(3); i >= 0 && !HasFailure(); --i) {
                DrawEvent();
                RunUntil(std::min(platform::WallSeconds() + Draw(40), quietFrom_));
            }
            // The quotes of the last 20 seconds alone have to show that the market is sent. Older
            // ones could come from an owner that has since stopped.
            RunUntil(at(end) - 20);
            quotes_ = {};
            RunUntil(at(end));
            for (int market = 0; market < kMarketCount; ++market)
                if (InUse(market)) CheckRule(market);
            ASSERT_FALSE(HasFailure()) << story_;
        }
        // One may come from the day before.
        for (int market = 0; market < kMarketCount; ++market)
            EXPECT_LE(handOvers_[market], events_[market] + 1) << market << " " << story_;
        RunUntil(at(75));
    }

    static std::string Settings() {
        std::string settings = common::Format("USE_IPX=0\nEnableHk=%d", GetParam().hasHongKong);
        for (const int market : {kShanghai, kShenzhen, kHongKong})
            settings += common::Format("\n[MARKET%d]\nSTARTTIME=915\nENDTIME=1005", market);
        return settings;
    }

    // The folder, the clock and the server come before the transcoders, which use them, and so
    // outlive them.
    const EngineFolder folder_{Settings()};
    platform::ManualClock clock_{{2024, 3, 4, 9, 0, 0}};
    std::mt19937 random_;
    TestServerLocks server_;
    // Both are built in place, so the references that they hold of each other since the
    // constructor stay good.
    std::array<Transcoder, 2> both_{Transcoder(GetParam().modes[0], 1, server_),
                                    Transcoder(GetParam().modes[1], 2, server_)};
    std::array<int, kMarketCount> quotes_{};
    std::array<int, kMarketCount> owner_{};
    // What could move each market today, and how often it went to the other one.
    std::array<int, kMarketCount> events_{};
    std::array<int, kMarketCount> handOvers_{};
    // CheckWrite uses it too, so it must be set before the events of a spell are drawn.
    int64_t quietFrom_ = 0;
    std::string story_;
};

TEST_P(DrawnDays, LeaveEachMarketWhereItBelongs) {
    int day = common::DayNumber(2024, 3, 4);
    for (int seed = GetParam().firstSeed; seed < GetParam().firstSeed + kSeeds; ++seed) {
        SCOPED_TRACE(seed);
        random_.seed(seed);
        // Six seeds in a row meet each disk twice: 100 binds locks, 101 gives them up, 102 is
        // local, and so on.
        const Disk disk{seed % 3};
        server_.bindsLocks = disk == Disk::kBindsLocks;
        for (Transcoder& one : both_) one.losesLocks = disk == Disk::kGivesUpLocks;
        for (int i = 0; i < kDays; ++i) {
            // Each day begins with both on, heard and with quotes. A silence that hasn't met a
            // write yet is carried over.
            for (Transcoder& one : both_) {
                one.Switch(true);
                one.feeds = {};
                one.toldUntil = {};
                one.isUnheard = false;
            }
            // The day counts on through all seeds, as the clock must not go back on the same tree.
            // It is raised first, so the earliest day played is the 5th of March.
            do ++day;
            while (common::WeekDay(day) % 6 == 0);
            PlayDay(common::DateOfDayNumber(day));
            if (HasFailure()) return;
        }
    }
}

INSTANTIATE_TEST_SUITE_P(, DrawnDays,
                         ::testing::Values(Office{{0, 1}, false, 100}, Office{{0, 1}, true, 200},
                                           Office{{0, 2}, true, 300}, Office{{0, 0}, true, 400}));

// Who has the market keeps it, and a spare doesn't take it.
TEST(UnreadableLockFile, TellsNothingOfAPartner) {
    TestServerLocks server;
    TestEngine test("MDXMODE=1");
    const auto countLines = [&] { return std::ranges::count(test.Log('e'), '\n'); };
    const auto before = countLines();
    // Both belong to one engine, so only the machine number of the calls tells them apart.
    MarketLock holder(*test.engine, kShanghai), other(*test.engine, kShanghai);
    const auto as = [](int machine, auto ask) {
        const CallsOf calls(machine);
        return ask();
    };
    ASSERT_TRUE(as(1, [&] { return holder.Take(); }));
    server.bindsLocks = true;
    platform::File stranger;
    // With binding locks, a stranger's lock on the first byte of the taker's row keeps the others
    // from reading it. The holder took the market before that.
    as(3, [&] {
        stranger.Open("sysdata\\realtime\\Shase\\l2mdx.lock", platform::Access::kReadWrite);
        return stranger.LockRange(common::kMarketLockTaker, 1);
    });
    // Five minutes go by before each look, so it can't be mere waiting that keeps the spare away.
    const auto look = [&] {
        test.clock.Advance(5 * common::kMinuteMillis);
        as(1, [&] { holder.Look(true); });
        as(2, [&] { other.Look(true); });
    };
    const auto takes = [&] { return as(2, [&] { return other.MayTake() && other.Take(); }); };
    for (int i = 0; i < 2; ++i) {
        look();
        EXPECT_TRUE(as(1, [&] { return holder.MayWork(); }));
        EXPECT_FALSE(holder.MustLeave() || takes());
    }
    // Even with the holder gone the spare has to stay out, since it can't read who took the market
    // last.
    as(1, [&] { holder.Release(); });
    look();
    EXPECT_FALSE(takes());
    as(3, [&] { stranger.Close(); });
    look();
    look();
    EXPECT_TRUE(takes());
    // Each of them says it once.
    EXPECT_EQ(countLines() - before, 2) << test.Log('e');
    as(2, [&] { other.Leave(); });
}

// As without rights for a while, or unmounted, or exported for reading only.
TEST(TreeThatIsAwayForOneMachine, LeavesTheMarketToWhoHasIt) {
    for (const char* mode : {"MDXMODE=0", "MDXMODE=1"}) {
        TestServerLocks server;
        TestEngine test(mode);
        MarketLock holder(*test.engine, kShanghai), other(*test.engine, kShanghai);
        // True only if the holder could work in each of the seconds and the other one neither
        // might take the market nor got it. Take is tried just when MayTake says no, so it has to
        // refuse by itself.
        const auto look = [&](int seconds) {
            bool isLeft = true;
            for (int i = 0; i < seconds; ++i) {
                test.clock.Advance(1000);
                {
                    const CallsOf calls(1);
                    holder.Look(true);
                    isLeft &= holder.MayWork();
                }
                const CallsOf calls(2);
                other.Look(true);
                isLeft &= !other.MayTake() && !other.Take();
            }
            return isLeft;
        };
        {
            const CallsOf calls(1);
            ASSERT_TRUE(holder.Take());
        }
        EXPECT_TRUE(look(5));
        // Each error meets each machine for a minute, with 20 seconds in between in which the tree
        // is back for both.
        for (const int error : {ENOENT, EACCES, EROFS}) {
            for (const int machine : {1, 2}) {
                server.awayError = error;
                server.awayMachine = machine;
                EXPECT_TRUE(look(60)) << mode << " " << error << " " << machine;
                server.awayMachine = 0;
                EXPECT_TRUE(look(20)) << mode << " " << error << " " << machine;
            }
        }
        // A first one goes on without the tree's locks, unless another one had the market.
        {
            const CallsOf calls(1);
            holder.Release();
        }
        // One look at the released market while the tree is there, then one without it: a first
        // one may now take it, a spare may not.
        look(1);
        server.awayMachine = 2;
        look(1);
        EXPECT_EQ(other.MayTake(), std::string_view(mode) == "MDXMODE=0");
    }
}

// A first one has died, and starts anew without its source while the spare looks at the rows.
TEST(MarketLock, BelievesNoRowOfADeadTranscoder) {
    TestServerLocks server;
    TestEngine test;
    auto first = std::make_unique<MarketLock>(*test.engine, kShanghai);
    ASSERT_TRUE(first->Take());
    const auto start = [&](const char* mode) {
        EngineFolder::Set(mode);
        test.clock.Advance(1000);
        return std::make_unique<CDataEngine>(test.window, StartOptions{}, MadeFactories());
    };
    const auto spareEngine = start("MDXMODE=1"), nextEngine = start("MDXMODE=0");
    MarketLock spare(*spareEngine, kShanghai), next(*nextEngine, kShanghai);
    // The first one writes its row for 80 seconds and is gone for the last 20, which must be
    // enough for the spare to take over.
    for (int i = 0; i < 100; ++i) {
        // Its row says to the last that it has quotes.
        if (i < 80)
            first->Look(true);
        else
            first.reset();
        spare.Look(true);
        test.clock.Advance(1000);
    }
    ASSERT_TRUE(spare.MayTake() && spare.Take());
    spare.Look(true);

    test.clock.Advance(1000);
    server.onWrite = [&](const std::string&) {
        server.onWrite = {};
        const CallsOf calls(0);
        next.Look(false);
    };
    {
        const CallsOf calls(1);
        spare.Look(true);
    }
    // The new first one is seen, but it looked without a source. If the dead one's row still
    // counted, the spare would have to leave a market that nobody else can serve.
    EXPECT_TRUE(spare.IsFirstThere());
    EXPECT_FALSE(spare.MustLeave());
}

TEST(MarketLock, SparesABusyServerUntilItHasMetAPartner) {
    TestServerLocks server;
    TestEngine test;
    MarketLock holder(*test.engine, kShanghai), partner(*test.engine, kShanghai);
    ASSERT_TRUE(holder.Take());
    // Counts the writes of ten minutes, each of which takes two seconds of the clock, as on a busy
    // server.
    const auto countSigns = [&](bool hasPartner) {
        int signs = 0;
        server.onWrite = [&](const std::string&) {
            ++signs;
            test.clock.Advance(2000);
        };
        const uint64_t start = platform::PacedMillis();
        while (platform::PacedMillis() - start < 10 * common::kMinuteMillis) {
            test.clock.Advance(1000);
            if (hasPartner) partner.Look(true);
            const CallsOf calls(1);
            holder.Look(true);
        }
        server.onWrite = {};
        return signs;
    };
    // Alone that is less than one write in 20 seconds, and with a partner more than one in ten.
    EXPECT_LT(countSigns(false), 30);
    EXPECT_GT(countSigns(true), 60);
    // It may only seem to be away.
    EXPECT_GT(countSigns(false), 60);
}

// What happens to the file server of one that has a market, and what follows: some seconds later, and later
// than a partner may wait.
struct LockCase {
    enum Event { kNothing, kForgetsHandles, kIsAway, kHasLostTheFile, kHasNoLocks, kHasGivenItToAnother };

    Event event;
    bool hasPartner;
    // After three looks, one each second.
    bool worksAtFirst;
    // After 20 more.
    bool worksOn;
    bool isLost;
};

// Only two things end the work: another taker in the file, at once and for good, and a server out
// of reach for longer than a partner waits. Whoever is alone works on through the latter.
constexpr LockCase kLockCases[] = {
    {LockCase::kNothing, true, true, true, false},
    {LockCase::kForgetsHandles, false, true, true, false},
    {LockCase::kForgetsHandles, true, true, true, false},
    {LockCase::kIsAway, false, true, true, false},
    {LockCase::kIsAway, true, true, false, false},
    {LockCase::kHasLostTheFile, true, true, true, false},
    {LockCase::kHasNoLocks, false, true, true, false},
    {LockCase::kHasNoLocks, true, true, true, false},
    {LockCase::kHasGivenItToAnother, false, false, false, true},
    {LockCase::kHasGivenItToAnother, true, false, false, true},
};

class LockOnAServer : public ::testing::TestWithParam<LockCase> {
protected:
    void Happen() {
        switch (GetParam().event) {
            case LockCase::kNothing:
                break;
            case LockCase::kForgetsHandles:
                return server_.GiveUpLocksOf(1);
            case LockCase::kIsAway:
                server_.awayMachine = 1;
                break;
            case LockCase::kHasLostTheFile:
                platform::DeleteFile(kFile);
                break;
            case LockCase::kHasNoLocks:
                platform::DeleteFile(kFile);
                // A folder of the same name can't be opened as a file, so there is nothing to
                // lock.
                platform::CreateFolder(kFile);
                break;
            case LockCase::kHasGivenItToAnother:
                server_.GiveUpLocksOf(1);
                // The locks are given up first, or the row couldn't be written where they bind.
                // Its run stamp is made up, so it names a taker other than the holder.
                const common::MarketLockRow other{.customerNumber = 1, .runStamp = 2};
                platform::File file;
                file.Open(kFile, platform::Access::kReadWrite);
                ASSERT_EQ(file.WriteAt(common::kMarketLockTaker, common::RecordBytes(other)),
                          platform::kSuccess);
        }
    }
    void Look(int seconds) {
        for (int i = 0; i < seconds; ++i) {
            test_.clock.Advance(1000);
            {
                const CallsOf calls(1);
                holder_.Look(true);
            }
            const CallsOf calls(2);
            if (GetParam().hasPartner) partner_.Look(true);
        }
    }
    bool Works() {
        const CallsOf calls(1);
        return holder_.MayWork();
    }

    static constexpr const char* kFile = "sysdata\\realtime\\Shase\\l2mdx.lock";

    TestServerLocks server_;
    TestEngine test_;
    MarketLock holder_{*test_.engine, kShanghai}, partner_{*test_.engine, kShanghai};
};

TEST_P(LockOnAServer, IsLostOnlyToAnotherTranscoder) {
    // The same two locks are used in both rounds, so the end of a round has to undo the event and
    // leave the market.
    for (const bool binds : {false, true}) {
        SCOPED_TRACE(binds);
        server_.bindsLocks = binds;
        {
            const CallsOf calls(1);
            ASSERT_TRUE(holder_.Take());
        }
        Look(5);
        ASSERT_TRUE(Works());
        Happen();
        Look(3);
        EXPECT_EQ(Works(), GetParam().worksAtFirst);
        Look(20);
        EXPECT_EQ(Works(), GetParam().worksOn);
        EXPECT_EQ(holder_.IsLost(), GetParam().isLost);
        // Who is alone gets the market back at once.
        server_.awayMachine = 0;
        platform::RemoveFolder(kFile);
        Look(2);
        const CallsOf calls(1);
        // A lost lock has to be released before it can be taken again. In the other cases Take is
        // asked of one that may still have the market and must say yes too.
        if (holder_.IsLost()) holder_.Release();
        EXPECT_TRUE(holder_.Take() && holder_.MayWork());
        holder_.Leave();
        partner_.Leave();
    }
}

INSTANTIATE_TEST_SUITE_P(, LockOnAServer, ::testing::ValuesIn(kLockCases));

}  // namespace
}  // namespace transcoder
