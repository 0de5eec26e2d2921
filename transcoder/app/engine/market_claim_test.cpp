/*
 * Tests the two halves of the claim rule separately: how a history of reports becomes a Supply,
 * and how two claims decide who leaves and who may take the market. Both tests run through tables,
 * with times made up by the test, so no real clock is involved.
 */
#include "transcoder/app/engine/market_claim.h"

#include <gtest/gtest.h>

#include <string_view>
#include <vector>

namespace transcoder {
namespace {

using enum Supply;

TEST(MarketClaim, ASupplyThatComesAndGoesIsUnsteady) {
    // A letter for each half minute: quotes or none. Then what the next one finds.
    const std::pair<std::string_view, Supply> cases[] = {
        {"--", kUnsteady},  {"Q", kUnsteady},       {"QQQ", kSteady},       {"QQQ-", kUnsteady},
        {"QQQ----", kNone}, {"QQQ---Q", kUnsteady}, {"QQQ---QQQ", kSteady}, {"Q-Q-Q-Q-", kUnsteady},
    };
    for (const auto& [past, expected] : cases) {
        SupplyWatch watch;
        uint64_t now = 1'000'000;
        // Time moves on before each report, and the question is put at the moment of the last one.
        // "QQQ" spans 60 seconds from first to last, just enough for steady. In "QQQ----" the last
        // quotes are 120 seconds old, just enough for none.
        for (const char quotes : past) watch.Tell(quotes == 'Q', now += 30'000);
        EXPECT_EQ(watch.At(now), expected) << past;
    }
}

// Holders and those who ask are named F for a first one and S for a spare.
TEST(MarketClaim, TheMarketGoesToWhoHasQuotesAndToTheFirstOneAmongEquals) {
    const struct {
        char who;
        Supply supply;
        char other;
        Supply others;
        bool mustLeave;
        bool mayTake;
    } cases[] = {
        {'F', kSteady, 'S', kSteady, false, true},    {'F', kUnsteady, 'S', kSteady, false, true},
        {'F', kNone, 'S', kSteady, true, false},      {'F', kNone, 'S', kUnsteady, false, true},
        {'F', kNone, 'S', kNone, false, true},        {'S', kSteady, 'F', kSteady, true, false},
        {'S', kSteady, 'F', kUnsteady, false, false}, {'S', kSteady, 'F', kNone, false, true},
        {'S', kUnsteady, 'F', kSteady, true, false},  {'S', kUnsteady, 'F', kUnsteady, false, false},
        {'S', kUnsteady, 'F', kNone, false, false},   {'S', kNone, 'F', kNone, true, false},
        {'F', kNone, 'F', kSteady, true, false},      {'F', kUnsteady, 'F', kSteady, false, true},
        {'S', kNone, 'S', kSteady, true, false},      {'S', kNone, 'S', kUnsteady, false, true},
    };
    for (const auto& c : cases) {
        const MarketClaim claim{c.who == 'S', c.supply};
        const std::vector<MarketClaim> others{{c.other == 'S', c.others}};
        const std::string name = {c.who, char('0' + int(c.supply)), c.other, char('0' + int(c.others))};
        // A failure shows a name such as "F0S2": a first one without supply against a steady
        // spare.
        EXPECT_EQ(MustLeave(claim, others), c.mustLeave) << name;
        EXPECT_EQ(MayTake(claim, others), c.mayTake) << name;
        // Were both true, a transcoder would take the market only to give it up at once, over and
        // over.
        EXPECT_FALSE(MayTake(claim, others) && MustLeave(claim, others)) << name;
    }
}

}  // namespace
}  // namespace transcoder
