#include "transcoder/net/broadcast/partner_watch.h"

#include <gtest/gtest.h>

#include <vector>

#include "transcoder/net/broadcast/test_network.h"

namespace transcoder {
namespace {

using common::LanBroadcastRecord;
using Records = std::vector<LanBroadcastRecord>;

constexpr uint32_t kOurCustomer = 7, kOurStamp = 324000;

LanBroadcastRecord OfType(uint8_t type, uint32_t sequence = 0) {
    LanBroadcastRecord record{};
    record.sequence = sequence;
    record.type = type;
    record.SetBody(uint64_t{0x0123456789ABCDEF});
    return record;
}

LanBroadcastRecord Status(uint32_t customer = kOurCustomer, uint32_t stamp = kOurStamp + 1) {
    common::LanStatus status{};
    status.customerNumber = customer;
    status.runStamp = stamp;
    LanBroadcastRecord record = OfType(common::kLanStatus);
    record.SetBody(status);
    return record;
}

LanBroadcastRecord StatusWith(size_t offset, uint8_t value) {
    LanBroadcastRecord record = Status();
    common::MutableRecordBytes(record)[offset] = value;
    return record;
}

// Times are seconds since 2024-03-10 09:30:00. The next day is one that uses the key.
class Spare {
public:
    static constexpr int kMidnight = 14 * 3600 + 30 * 60;

    explicit Spare(WorkMode mode, int checkTimeout = 10)
        : settings_{mode, checkTimeout, {1, 2, 3, 4, 5, 6, 7, 8}, kOurCustomer, kOurStamp} {
        watch.CheckIdle(TimeOf(0));
    }

    // So many bytes of the records arrive; one of them may be damaged on the way.
    void Hear(int second, Records records, size_t bytes = SIZE_MAX, bool damaged = false) {
        const common::LanScrambler scrambler(settings_.BroadcastKey, TimeOf(second));
        for (LanBroadcastRecord& record : records) scrambler.ScrambleRecord(record);
        records[0].sum += damaged;
        const common::Bytes datagram = common::ArrayBytes(records);
        watch.Hear(datagram.first(std::min(bytes, datagram.size())), TimeOf(second));
    }

    bool SendsAt(int second) {
        watch.CheckIdle(TimeOf(second));
        return state.g_bBroadcastOn;
    }

private:
    static common::CalendarTime TimeOf(int second) {
        return common::TimeOfSeconds(common::SecondsOf({2024, 3, 10, 9, 30, second}));
    }

    const BroadcastSettings settings_;
    TestStation station_{settings_};

public:
    EngineState& state = station_.state;
    bool sharesTree = false;
    PartnerWatch watch{settings_, state, [this](const common::LanStatus&) { return sharesTree; }};
};

TEST(HotStandby, TakesOverAfterTheConfiguredSilence) {
    const std::pair<int, int> cases[] = {{1, 1}, {29, 29}, {0, 10}, {-3, 10}, {30, 10}};
    for (const auto& [setting, seconds] : cases) {
        Spare spare(WorkMode::kHotStandby, setting);
        EXPECT_FALSE(spare.SendsAt(seconds - 1)) << setting;
        EXPECT_TRUE(spare.SendsAt(seconds)) << setting;
        EXPECT_EQ(spare.state.g_nStandbyState, kStandbyTakeOver);
    }
}

TEST(HotStandby, APartnerIsHeardAsLongAsItsStatusComes) {
    Spare spare(WorkMode::kHotStandby);
    spare.Hear(5, {Status()});
    for (const int second : {5, 14, 15}) {
        spare.SendsAt(second);
        EXPECT_EQ(spare.state.isPartnerHeard, second < 15) << second;
    }
}

TEST(HotStandby, WhatCountsAsASignOfThePartner) {
    const LanBroadcastRecord other = OfType(common::kLanControl), quote = OfType(16);
    const struct {
        const char* what;
        Records records;
        bool counts;
        size_t bytes = SIZE_MAX;
        bool damaged = false;
    } cases[] = {
        {"another run", {Status()}, true},
        {"another customer", {Status(kOurCustomer + 1, kOurStamp)}, true},
        {"our echo", {Status(kOurCustomer, kOurStamp)}, false},
        {"last type of Shenzhen", {OfType(47)}, true},
        {"other types", {OfType(15), OfType(48), other}, false},
        {"invalid", {OfType(16, 0xFFFFFFFF)}, false},
        {"damaged", {quote}, false, SIZE_MAX, true},
        {"behind a damaged one", {other, quote}, true, SIZE_MAX, true},
        {"fourth record", {other, other, other, quote}, true},
        {"fifth record", {other, other, other, other, quote}, false},
        {"before a part", {quote, other}, true, 200},
        {"part", {other, quote}, false, 255},
    };
    for (const auto& c : cases) {
        Spare spare(WorkMode::kHotStandby);
        spare.Hear(5, c.records, c.bytes, c.damaged);
        EXPECT_EQ(spare.SendsAt(14), !c.counts) << c.what;
    }
}

TEST(HotStandby, WhatEachSignOfThePartnerEnds) {
    const LanBroadcastRecord echo = Status(kOurCustomer, kOurStamp), quote = OfType(17);
    const struct {
        int before;
        LanBroadcastRecord record;
        int after;
    } cases[] = {
        {kStandbyTakeOver, Status(), kStandbyListening}, {kStandbyTakeOver, quote, kStandbyListening},
        {kStandbyTakeOver, echo, kStandbyTakeOver},      {kStandbyRunning, Status(), kStandbyListening},
        {kStandbyRunning, quote, kStandbyRunning},       {kStandbyRunning, echo, kStandbyRunning},
    };
    for (const auto& [before, record, after] : cases) {
        Spare spare(WorkMode::kHotStandby);
        ASSERT_TRUE(spare.SendsAt(10));
        spare.state.g_nStandbyState = before;
        spare.Hear(11, {record});
        EXPECT_EQ(spare.state.g_nStandbyState, after) << before << " " << int{record.type};
        EXPECT_EQ(spare.SendsAt(20), after != kStandbyListening);
        EXPECT_TRUE(spare.SendsAt(21));
    }
}

TEST(HotStandby, APartnerOnOurTreeCountsAsSilent) {
    Spare spare(WorkMode::kHotStandby);
    spare.sharesTree = true;
    for (int second = 1; second <= 10; ++second) spare.Hear(second, {Status(), OfType(17)});
    EXPECT_TRUE(spare.state.isPartnerHeard);
    EXPECT_TRUE(spare.SendsAt(10));
    spare.state.g_nStandbyState = kStandbyRunning;
    spare.Hear(11, {Status()});
    EXPECT_EQ(spare.state.g_nStandbyState, kStandbyRunning);
    // Another run may have a tree of its own.
    spare.sharesTree = false;
    spare.Hear(12, {Status(kOurCustomer, kOurStamp + 2)});
    EXPECT_EQ(spare.state.g_nStandbyState, kStandbyListening);
}

TEST(HotStandby, SilenceCountsWithinTheHoursOfAMarketOnly) {
    Spare spare(WorkMode::kHotStandby);
    spare.state.isWithinHours[kShenzhen] = false;
    for (const int second : {5, 100, Spare::kMidnight, Spare::kMidnight + 100})
        EXPECT_FALSE(spare.SendsAt(second));
    spare.state.isWithinHours[kShanghai] = true;
    EXPECT_FALSE(spare.SendsAt(Spare::kMidnight + 109));
    EXPECT_TRUE(spare.SendsAt(Spare::kMidnight + 110));
}

TEST(Follower, LearnsWhetherThePartnerIsInSession) {
    const struct {
        size_t offset;
        uint8_t value;
        int partnerState;
    } cases[] = {{103, 2, 2}, {103, 1, 0}, {110, 2, 2}, {111, 2, 0},
                 {13, 2, 2},  {104, 4, 0}, {13, 3, 2},  {13, 4, 0}};
    Spare spare(WorkMode::kFollower);
    for (const auto& c : cases) {
        // The first status of a datagram decides.
        spare.Hear(0, {StatusWith(c.offset, c.value), Status()});
        EXPECT_EQ(spare.state.g_nPartnerState, c.partnerState) << c.offset << " " << int{c.value};
    }
}

TEST(Follower, SendsWhileAPartnerOfTodayIsSilent) {
    Spare spare(WorkMode::kFollower);
    spare.Hear(1, {OfType(17)});
    EXPECT_FALSE(spare.SendsAt(100));

    spare.Hear(100, {Status()});
    EXPECT_EQ(spare.watch.GetPartnerDate(), 20240310);
    EXPECT_FALSE(spare.SendsAt(109));
    EXPECT_TRUE(spare.SendsAt(110));
    spare.Hear(Spare::kMidnight - 1, {Status()});
    EXPECT_FALSE(spare.SendsAt(Spare::kMidnight));
    EXPECT_FALSE(spare.SendsAt(Spare::kMidnight + 100));

    spare.Hear(Spare::kMidnight + 100, {Status()});
    EXPECT_EQ(spare.watch.GetPartnerDate(), 20240311);
    EXPECT_TRUE(spare.SendsAt(Spare::kMidnight + 110));
    EXPECT_EQ(spare.state.g_nStandbyState, kStandbyListening);
}

TEST(Follower, SendsWhatItsPartnerOnTheSameTreeHasLeft) {
    Spare spare(WorkMode::kFollower);
    spare.sharesTree = true;
    spare.Hear(1, {StatusWith(103, 2)});
    for (int second = 2; second < 12; ++second) {
        spare.Hear(second, {Status()});
        EXPECT_FALSE(spare.SendsAt(second));
    }
    EXPECT_TRUE(spare.SendsAt(12));
    EXPECT_EQ(spare.state.g_nPartnerState, kPartnerInSession);
    spare.SendsAt(Spare::kMidnight);
    EXPECT_EQ(spare.state.g_nPartnerState, 0);
}

}  // namespace
}  // namespace transcoder
