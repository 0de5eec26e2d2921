/*
 * Plays written-out days with two transcoders on one data tree and checks at the end of each phase
 * which of them works on Shanghai. For each phase the fixture first puts both into their
 * conditions and then runs the made clock up to its end, with a pass of each at every step. The
 * two are each other's listeners, and their conditions decide whether one listens and is heard.
 * Clock, tree and engines carry over from phase to phase, so the phases must stand in order of
 * time. Last, the day lines of one share are counted, which shows whether a day was closed once,
 * twice or not at all.
 */
#include <gmock/gmock.h>

#include "common/datatree/history_files.h"
#include "transcoder/app/engine/test_partner.h"

namespace transcoder {
namespace {

enum Condition {
    kLives,
    // Without its source.
    kWaits,
    // Works, and nobody hears it. Its source's time stands still, as over noon.
    kIsUnheard,
    // Stands still, with all that it holds.
    kHangs,
    // Its engine is gone, so it comes back with nothing but what the tree holds, other than behind
    // a hang.
    kIsOff,
};

class Partner : public TestPartner {
public:
    using TestPartner::TestPartner;
    // The engine must go while the overrides below still answer; in the base's destructor they
    // would no longer be called.
    ~Partner() override { engine_.reset(); }

    // The condition is set first, so that Listens and IsHeard already give the new answers while
    // an engine starts or stops. An engine that exists is kept, which lets a hung one wake up with
    // its old state.
    void Become(Condition condition) {
        condition_ = condition;
        if (condition == kIsOff) return engine_.reset();
        if (!engine_) Start();
        auto& source = dynamic_cast<MadeSource&>(*engine_->drivers.Get(Source::kMktdt));
        source.hasFeed = condition != kWaits;
        source.marketTime_ = condition == kIsUnheard ? 91600 : 0;
        // Nobody sends it.
        if (engine_->settings.EnableHk)
            dynamic_cast<MadeSource&>(*engine_->drivers.Get(Source::kHkClient)).hasFeed = false;
        source.Trade("600000", 10500);
    }

    void Pass() {
        // One that hangs keeps its engine but gets no pass, so it neither reads its source nor
        // notices that time goes by.
        if (!Listens()) return;
        watch_->CheckIdle(platform::WallTime());
        for (int market = 0; market < engine_->settings.MarketCount(); ++market)
            engine_->GetDataProc(market)->Pass();
    }

    // One that hangs counts as having nothing, whatever its state says. That is why the phase
    // until 9:18 in the night of the hung partner has owner 0: the spare is still waiting.
    bool HasShanghai() { return Listens() && engine_->GetMarket(kShanghai)->state != MarketState::kStandby; }

private:
    bool Listens() const override { return condition_ != kIsOff && condition_ != kHangs; }
    bool IsHeard() const override { return condition_ != kIsUnheard; }

    Condition condition_ = kIsOff;
};

// Until a time of a day in March the two are so; then Shanghai is the first one's, the second one's or
// nobody's.
struct Phase {
    int day;
    // As hours and minutes, 935 for 9:35. The pass at that minute itself belongs to the next
    // phase.
    int until;
    Condition first;
    Condition second;
    // 1, 2 or 0, looked at only when the phase ends; what happens in between is free, apart from
    // both having the market.
    int owner;
};

struct Night {
    const char* name;
    // MDXMODE of both.
    int modes[2];
    std::vector<Phase> phases;
    // Day lines of a share in the end.
    size_t days;
    // Without them a folder stands in the place of each lock file.
    bool hasLocks = true;
    // In hours and minutes, for all three markets.
    int endTime = 925;
    bool hasHongKong = false;
};

// Markets trade from 915 on. The 8th is a Friday.
const Night kNights[] = {
    {"ALivingPartnerKeepsItsDays",
     {0, 1},
     {{7, 916, kLives, kLives, 1},
      {7, 935, kLives, kLives, 0},
      {8, 916, kLives, kLives, 1},
      {8, 935, kLives, kLives, 0},
      {9, 935, kLives, kLives, 0},
      {11, 916, kLives, kLives, 1}},
     2},
    {"AlsoWithoutLocks",
     {0, 1},
     {{5, 916, kLives, kLives, 1}, {5, 935, kLives, kLives, 0}, {6, 916, kLives, kLives, 1}},
     1,
     false},
    {"TheSpareOpensWhenThePartnerIsOff",
     {0, 1},
     {{5, 915, kLives, kLives, 0}, {5, 916, kIsOff, kLives, 2}, {5, 935, kIsOff, kLives, 0}},
     1},
    {"TheSpareLeavesAnUnheardPartnerAlone",
     {0, 1},
     {{5, 916, kLives, kLives, 1}, {5, 924, kIsUnheard, kLives, 1}, {5, 935, kIsUnheard, kLives, 0}},
     1},
    {"AHungPartnerLosesItsMarketAfterTwoMinutes",
     {0, 1},
     {{5, 917, kLives, kLives, 1},
      {5, 918, kHangs, kLives, 0},
      {5, 920, kHangs, kLives, 2},
      {5, 924, kLives, kLives, 1},
      {5, 945, kLives, kLives, 0}},
     1},
    {"APartnerThatWaitsForItsSourceIsHeard",
     {0, 1},
     {{5, 918, kWaits, kLives, 0}, {5, 919, kLives, kLives, 1}},
     0},
    {"ASpareWithoutItsSourceMakesWay", {0, 1}, {{5, 917, kIsOff, kWaits, 0}, {5, 918, kLives, kWaits, 1}}, 0},
    {"AReturningPartnerGetsItsMarketBack",
     {0, 1},
     {{5, 916, kIsOff, kLives, 2},
      {5, 918, kLives, kLives, 1},
      {5, 926, kLives, kLives, 0},
      {6, 916, kLives, kLives, 1}},
     1},
    {"WithoutLocksTheSpareStepsBack",
     {0, 1},
     {{5, 916, kIsOff, kLives, 2}, {5, 924, kLives, kLives, 1}, {5, 935, kLives, kLives, 0}},
     1,
     false},
    {"OneOfTwoSparesOpens",
     {1, 1},
     {{5, 916, kLives, kLives, 1}, {5, 917, kIsOff, kLives, 2}, {5, 924, kLives, kLives, 2}},
     0},
    {"ASecondOneStartedByMistakeWaits",
     {0, 0},
     {{5, 916, kLives, kIsOff, 1}, {5, 918, kLives, kLives, 1}, {5, 920, kLives, kIsOff, 1}},
     0},
    {"ASpareThatOpenedWithoutItsSourceGivesTheMarketBack",
     {0, 1},
     {{5, 916, kLives, kWaits, 1},
      {5, 924, kIsOff, kWaits, 2},
      {5, 927, kLives, kWaits, 1},
      {5, 950, kLives, kWaits, 0}},
     1,
     true,
     940},
    {"ASpareKeepsItsMarketFromAPartnerWithoutASource",
     {0, 1},
     {{5, 916, kLives, kLives, 1},
      {5, 917, kIsOff, kLives, 2},
      {5, 930, kWaits, kLives, 2},
      {5, 939, kLives, kLives, 1},
      {5, 950, kLives, kLives, 0}},
     1,
     true,
     940,
     true},
    {"APartnerThatHasLostItsSourceLeavesTheMarketToTheSpare",
     {0, 1},
     {{5, 916, kLives, kLives, 1}, {5, 925, kWaits, kLives, 2}, {5, 950, kLives, kLives, 0}},
     1,
     true,
     940,
     true},
    {"APartnerThatNeverGetsItsSourceLeavesTheMarketToTheSpare",
     {0, 1},
     {{5, 919, kWaits, kLives, 0}, {5, 922, kWaits, kLives, 2}, {5, 950, kWaits, kLives, 0}},
     1,
     true,
     940,
     true},
    {"ASessionOutlivesAMomentWithoutItsSourceAndAShareThatBothHaveLost",
     {0, 1},
     {{5, 916, kLives, kLives, 1},
      {5, 917, kWaits, kLives, 1},
      {5, 920, kLives, kLives, 1},
      {5, 930, kWaits, kWaits, 1},
      {5, 939, kLives, kLives, 1},
      {5, 950, kLives, kLives, 0}},
     1,
     true,
     940},
    {"TheFirstOneHasTheMarketWhenBothHaveLostTheirShare",
     {0, 1},
     {{5, 917, kIsOff, kLives, 2},
      {5, 930, kWaits, kWaits, 1},
      {5, 939, kLives, kLives, 1},
      {5, 950, kLives, kLives, 0}},
     1,
     true,
     940,
     true},
    {"OfTwoThatWorkAloneTheOneWithASourceHasTheMarket",
     {0, 0},
     {{5, 916, kLives, kLives, 1}, {5, 922, kWaits, kLives, 2}, {5, 939, kLives, kLives, 2}},
     0,
     true,
     940},
};

class TwoTranscoders : public ::testing::TestWithParam<Night> {
protected:
    TwoTranscoders() {
        PutFile("cfg\\subnets.ini", "[SUBNETS]\n127.0.0.1\n");
        // Has to be done before the first Become, which starts the engines. A folder can't be
        // opened as a file, so neither can lock there.
        if (!GetParam().hasLocks)
            for (const char* folder : {"Shase", "Sznse", "Hkse"})
                platform::CreateFolders(common::Format("sysdata\\realtime\\%s\\l2mdx.lock", folder));
        first_.ListenTo(second_);
        second_.ListenTo(first_);
    }

    void RunUntil(int day, int hhmm) {
        const int64_t end = common::SecondsOf({2024, 3, day, hhmm / 100, hhmm % 100, 0});
        while (platform::WallSeconds() < end) {
            first_.Pass();
            second_.Pass();
            // Without locks the two know of each other only by what they hear, and may overlap for
            // a while. So this is asked only where locks exist.
            if (GetParam().hasLocks) {
                ASSERT_FALSE(first_.HasShanghai() && second_.HasShanghai()) << platform::WallTime().Time6();
            }
            const int now = platform::WallTime().Hhmm();
            // Steps of a second from 9:14 until ten minutes after the end, and of half a minute
            // for the rest, which keeps whole nights short. The sum is made on hours and minutes
            // as one number, 925 + 10 = 935, so the end's minutes must stay below 50.
            clock_.Advance(now >= 914 && now < GetParam().endTime + 10 ? 1000 : 30000);
        }
    }

    static std::string Settings() {
        std::string settings = common::Format("USE_IPX=0\nEnableHk=%d", GetParam().hasHongKong);
        for (const int market : {kShanghai, kShenzhen, kHongKong})
            settings += common::Format("\n[MARKET%d]\nENDTIME=%d", market, GetParam().endTime);
        return settings;
    }

    const EngineFolder folder_{Settings()};
    // Starts at 9:10 on the day of the first phase, five minutes before trading.
    platform::ManualClock clock_{{2024, 3, GetParam().phases[0].day, 9, 10, 0}};
    Partner first_{GetParam().modes[0]}, second_{GetParam().modes[1]};
};

TEST_P(TwoTranscoders, ShareATree) {
    for (const Phase& phase : GetParam().phases) {
        // Also called if the condition stays the same, and then gives the source another trade.
        first_.Become(phase.first);
        second_.Become(phase.second);
        RunUntil(phase.day, phase.until);
        EXPECT_EQ(first_.HasShanghai()    ? 1
                  : second_.HasShanghai() ? 2
                                          : 0,
                  phase.owner)
            << phase.day << " " << phase.until;
    }
    // Both write to the same file, so a day closed by each would show as one line too many. In the
    // first night the 7th and 8th are closed, the 9th has no trading and the 11th ends at 9:16,
    // which makes two.
    EXPECT_EQ(ReadWhole("sysdata\\history\\Shase\\day\\600000.day").size(),
              GetParam().days * sizeof(common::DayLineRecord));
}

// The names become part of the test names, so they must be unique and made of letters and digits.
INSTANTIATE_TEST_SUITE_P(, TwoTranscoders, ::testing::ValuesIn(kNights),
                         [](const auto& night) { return night.param.name; });
// Found by googletest through the namespace of Night; without it a failure would show the bytes of
// the struct.
void PrintTo(const Night& night, std::ostream* out) { *out << night.name; }

}  // namespace
}  // namespace transcoder
