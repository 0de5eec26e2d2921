// For tests: a Level-2 adapter, whose market may trade.
#pragma once

#include "transcoder/drivers/test_adapter.h"
#include "transcoder/market/level2/test_level2.h"
#include "transcoder/sources/test_exchange.h"

namespace transcoder {

// A base and not a member, because bases are built in the order they are listed: the pushes must
// exist before TestAdapter's constructor hands them to the new adapter, and they outlive it at the
// end.
struct Level2PushesOfTest {
    // For the test while nothing is pushed.
    TestPushes pushes;
};

template <class Adapter>
struct TestLevel2Adapter : Level2PushesOfTest, TestAdapter<Adapter> {
    TestLevel2Adapter(const DriverRole& driverRole, const std::string& library, const char* section,
                      const EngineSettings& settings = {})
        : TestAdapter<Adapter>(driverRole, library, section, settings, pushes) {}

    // With the securities of the adapter, which is logged in.
    void OpenMarket() {
        CMarketData& market = *this->data;
        market.GetPacing().SkipPauses();
        const int number = this->role.isShanghai ? kShanghai : kShenzhen;
        platform::CreateFolders(common::MarketFolder(common::kHistoryTree, number));
        // Each step runs only if the one before succeeded, so the order is fixed and the first
        // failure skips the rest.
        EXPECT_TRUE(market.CheckFullInit().value() && market.AllocSpace() && market.InitCodeTable() &&
                    market.WriteNameTable() && market.InitMarket());
        market.state = MarketState::kTrading;
        // Forgets what opening the market has pushed, so a test sees only what comes after.
        this->host.pushed.clear();
    }
    std::shared_ptr<const Level2Slot> Slot(std::string_view code) const {
        const std::shared_ptr<const Level2Set> set = this->adapter->GetLevel2();
        // Shares ownership of the whole set but points at one slot, so the slot stays valid even
        // if the adapter takes up another set meanwhile.
        return {set, set->Slot(this->adapter->FindCodeIndex(code))};
    }
    // "time price volume, " of each.
    std::string Ticks(std::string_view code) const {
        const HeldTicks held = Slot(code)->ticks.Held();
        std::vector<common::TickItem> items(held.GetCount());
        held.GetTicks(items, 0);
        std::string text;
        for (const common::TickItem& tick : items)
            text += common::Format("%d %d %u, ", tick.seconds, tick.price, tick.volume);
        return text;
    }
    // The size counts from the start of the body, with the four bytes of the time. Without one the
    // whole body goes out.
    void PushItems(const std::vector<std::string>& items, size_t size = std::string::npos) {
        std::string body(common::RecordText(uint32_t{93501}));
        for (const std::string& item : items) body += item;
        this->driver->Push(this->role.pushKind, body.substr(0, size), false);
        this->Settle();
    }
    // Every beginning of a push, whose items all tell one number. Those that had arrived whole are seen.
    template <class Make, class See>
    void CutEverywhere(Make makeItems, See seeNumbers) {
        // Measured with number 0, so makeItems must give items of the same sizes for any number.
        size_t size = sizeof(uint32_t);
        for (const std::string& item : makeItems(0)) size += item.size();
        // No volume of the played market.
        constexpr size_t kFirstNumber = 2000;
        // Both ends are tried: nothing at all and the whole push. With items of 10 and 20 bytes
        // the size is 34; a cut at 14 shows the first item, and only 34 shows the second.
        for (size_t cut = 0; cut <= size; ++cut) {
            // A new number for each cut, so a value left from the cut before can't pass for one
            // that has just arrived.
            const auto number = static_cast<int>(kFirstNumber + cut);
            const std::vector<std::string> items = makeItems(number);
            PushItems(items, cut);
            const std::vector<double> seen = seeNumbers();
            ASSERT_EQ(seen.size(), items.size());
            size_t end = sizeof(uint32_t);
            for (size_t i = 0; i < items.size(); ++i) {
                end += items[i].size();
                ASSERT_EQ(seen[i] == number, cut >= end) << cut << " " << i;
            }
        }
    }
};

// Builds the same bytes as PlayedPush::Add, but as a string of its own that can be measured and
// cut. The rest is for items of changing length.
template <class Kind, class Record>
std::string MakePushItem(Kind kind, const Record& record, std::string_view rest = {}) {
    return static_cast<char>(kind) + std::string(common::RecordText(record)) + std::string(rest);
}

// So many numbers of 64 bits.
inline std::string MakeQueueVolumes(int count, int64_t volume) {
    // Eight bytes for each number, so a count of 3 gives 24 bytes and 0 an empty string.
    std::string volumes;
    for (int i = 0; i < count; ++i) volumes += common::RecordText(volume);
    return volumes;
}

}  // namespace transcoder
