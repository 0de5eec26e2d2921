// Each of the transcoder's upstream clients against the upstream server with a made day. The tests drive the
// clock.
#include <gtest/gtest.h>

#include <numeric>
#include <thread>

#include "platform/clock.h"
#include "platform/test_wait.h"
#include "sample/relay/made_records.h"
#include "sample/upstream/upstream_server.h"
#include "transcoder/base/ini_file.h"
#include "transcoder/base/log.h"
#include "transcoder/market/level2/test_level2.h"
#include "transcoder/market/source/merge_steps.h"
#include "transcoder/market/source/price_units.h"
#include "transcoder/net/upstream/upstream_clients.h"

namespace sample {
namespace {

using common::Format;
using platform::Eventually;
using transcoder::QuoteRecord;

constexpr int kTestDate = 20240305;

// A client under test: the market it is served by, and the section of the settings where it finds
// ports and login.
struct ServedClient {
    uint8_t market;
    const char* section;
    // The number of its request for the code table.
    const char* codes;
};
// The Level-2 client has to stay first: the test of the days takes clients[0] for it.
constexpr ServedClient kServedClients[] = {{common::kUpstreamShanghaiL2, "SHL2", "2"},
                                           {common::kUpstreamShanghaiL1, "SHDRV", "40"},
                                           {common::kUpstreamShenzhenL1, "SZDRV", "45"}};

// The first figure that the client has otherwise than the server.
class Comparison {
public:
    // Both quotes have to be in thousandths, so FindDifference rescales the client's before it
    // comes here.
    Comparison(const UpstreamSecurity& security, const QuoteRecord& quote, bool isLevel2)
        : code_(quote.Code()) {
        const common::StockSnapshotL2Record& served = security.quote;
        Expect("close", served.prevClose, quote.prevClose);
        Expect("open", served.open, quote.open);
        Expect("high", served.high, quote.high);
        Expect("low", served.low, quote.low);
        Expect("last", served.last, quote.last);
        // The server counts the totals of a board as it counts an index.
        const bool isTotal = transcoder::IsBoardTotal(quote.market, code_);
        Expect("volume", served.volume * (isTotal ? 100 : 1), quote.volume);
        // Hundreds below 13 million, and then a float.
        if (std::abs(served.amount - quote.amount) >= 100 + served.amount / 1e7)
            Expect("amount", served.amount, quote.amount);
        // These are the marks that UpstreamMarket gives out: a blank in Shanghai and a dot in
        // Shenzhen.
        Expect("mark", quote.market == kShanghai ? ' ' : '.', quote.status[0]);
        if (security.isIndex) return;
        Expect("trades", served.tradeCount, quote.tradeCount);
        // The client holds a hundredth of the served value, rounded to the nearest: 12355 gives
        // 1235, then 1240 and at last 124, while 12345 gives 123.
        Expect("value", (served.refValue / 10 + 5) / 10, quote.refValue);
        for (int i = 0; i < (isLevel2 ? 10 : 5); ++i) {
            Expect("bid", served.bids[i], quote.bids[i]);
            Expect("ask", served.asks[i], quote.asks[i]);
        }
        // The totals of all orders are compared for Level 2 alone, and the price limits for Level
        // 1 alone.
        if (isLevel2) {
            Expect("bids", served.allBids, {quote.avgBidPrice, quote.totalBidVolume});
            Expect("asks", served.allAsks, {quote.avgAskPrice, quote.totalAskVolume});
        } else {
            Expect("up", served.limitUp, quote.limitUp);
            Expect("down", served.limitDown, quote.limitDown);
        }
    }
    const std::string& Difference() const { return difference_; }

private:
    // Both figures are compared as doubles, since the two sides may hold them in different types.
    // Once a difference is set, later calls change nothing.
    void Expect(const char* figure, auto served, auto had) {
        if (difference_.empty() && static_cast<double>(served) != static_cast<double>(had))
            difference_ = Format("%s %s %.0f, not %.0f", code_.c_str(), figure, static_cast<double>(had),
                                 static_cast<double>(served));
    }
    void Expect(const char* figure, common::DriverLevel served, transcoder::PriceLevel had) {
        Expect(figure, served.price, had.price);
        Expect(figure, served.volume, had.volume);
    }

    const std::string code_;
    std::string difference_;
};

class UpstreamRoad : public testing::Test {
protected:
    UpstreamRoad() { transcoder::CreateLogDirectory(); }

    // The clients read the ports at each connect.
    void Serve(int date, int hour, int minute) {
        clock.SetTime(common::CalendarTimeOf(date, hour * 10000 + minute * 100));
        server.reset();
        day.emplace(MakeListing(), date);
        // The day is played first, for each market takes its quotes from it as it stands when the
        // market is made.
        day->PlayUntil(SecondOfDay(hour, minute));
        server.emplace(RelayAccess{"office", "s3cret", ""});
        for (const ServedClient& client : kServedClients)
            server->Add({client.market, *day, ReadKindFile(SAMPLE_ROOT "/")});
        const UpstreamPorts ports = server->Start();
        transcoder::MIniFile ini;
        ini.SetFileName(transcoder::kSettingsFile);
        for (const ServedClient& client : kServedClients) {
            ini.WriteInteger(client.section, "SERVERPORT", ports.requests);
            ini.WriteInteger(client.section, "PUSHPORT", ports.pushes);
            ini.WriteString(client.section, "User", "office");
            ini.WriteString(client.section, "Psw", "s3cret");
        }
        ini.Close();
    }
    std::unique_ptr<transcoder::UpstreamClient> Connect(const ServedClient& served) {
        std::unique_ptr<transcoder::UpstreamClient> client;
        if (served.market == common::kUpstreamShanghaiL2)
            client = std::make_unique<transcoder::CShL2Client>(host, pushes, nullptr);
        else
            client = std::make_unique<transcoder::CL1StreamClient>(
                host, served.market == common::kUpstreamShenzhenL1 ? kShenzhen : kShanghai, nullptr);
        EXPECT_TRUE(client->Start());
        return client;
    }
    void Follow() {
        // The second comes from the clock, so JumpTo has to set that first.
        const int second = platform::WallTime().SecondOfDay();
        day->PlayUntil(second);
        server->Follow(*day, second);
    }
    // Only the market's day jumps, so that no answer is overdue.
    void JumpTo(int second) {
        clock.SetTime(day->TimeAt(second));
        Follow();
    }

    std::string FindDifference(const transcoder::UpstreamClient& client, uint8_t market) const {
        if (!client.IsWorking() || !client.IsQuoteReady(platform::WallTime().Date8())) return "not ready";
        const std::vector<UpstreamSecurity>& securities = server->GetMarket(market).GetSecurities();
        // The equal count makes sure that the places of all the server's securities exist at the
        // client.
        if (client.GetStockCount() != std::ssize(securities)) return "other codes";
        for (const UpstreamSecurity& security : securities) {
            QuoteRecord quote;
            client.GetStockByIndex(security.place, quote);
            transcoder::RescaleQuotePrices(transcoder::kMilliUnit, quote);
            const Comparison comparison(security, quote, market == common::kUpstreamShanghaiL2);
            if (!comparison.Difference().empty()) return comparison.Difference();
        }
        return "";
    }
    std::string AwaitSame(const transcoder::UpstreamClient& client, uint8_t market) const {
        std::string difference;
        Eventually([&] { return (difference = FindDifference(client, market)).empty(); });
        return difference;
    }

    // Declared first, so that it is made before the other members and removed after them.
    const platform::TestFolder folder;
    platform::ManualClock clock{{2024, 3, 5, 9, 10, 0}};
    std::optional<MadeDay> day;
    std::optional<UpstreamServer> server;
    transcoder::TestHost host;
    transcoder::TestPushes pushes;
};

// The code of the first security whose trades or orders the client has otherwise than the market. Of the
// trades it needs all since the opening call.
std::string FindOtherDetails(const transcoder::Level2Set& had, const UpstreamMarket& market) {
    for (const UpstreamSecurity& security : market.GetSecurities()) {
        if (security.isIndex) continue;
        // The slot is used unchecked, so the client needs the same codes already; the test calls
        // this after expectSame.
        const transcoder::Level2Slot& slot = *had.Slot(security.place);
        const transcoder::HeldTicks held = slot.ticks.Held();
        std::vector<common::TickItem> ticks(held.GetCount());
        held.GetTicks(ticks, 0);
        // The ticks have to add up to the quote's whole volume, so a single lost one shows.
        int64_t traded = 0;
        for (const common::TickItem& tick : ticks) traded += tick.volume;
        const transcoder::QueueSide bids = slot.queue.Held().buy;
        const double queued = std::accumulate(bids.volumes.begin(), bids.volumes.end(), 0.0);
        const common::DriverLevel best = security.quote.bids[0];
        // The orders in the queue have to make up the volume at the best bid. The price is
        // compared just where there is a queue.
        if (traded != security.quote.volume || static_cast<double>(best.volume) != queued ||
            (queued > 0 && bids.price != static_cast<int32_t>(best.price)))
            return std::string(slot.Code());
    }
    return "";
}

// The volume of all orders to buy the security that has most of them.
double MostOrdered(const UpstreamMarket& market) {
    int64_t most = 0;
    // The plus makes a value of the field, so std::max refers to that and not to the record's
    // member.
    for (const UpstreamSecurity& security : market.GetSecurities())
        most = std::max(most, +security.quote.allBids.volume);
    return static_cast<double>(most);
}

TEST_F(UpstreamRoad, BringsEachClientThroughItsDays) {
    Serve(kTestDate, 9, 10);
    std::vector<std::unique_ptr<transcoder::UpstreamClient>> clients;
    for (const ServedClient& served : kServedClients) clients.push_back(Connect(served));
    const auto expectSame = [&] {
        for (size_t i = 0; i < clients.size(); ++i)
            ASSERT_EQ(AwaitSame(*clients[i], kServedClients[i].market), "") << platform::WallTime().Time6();
    };
    const auto playUntil = [&](int hour, int minute) {
        // The day moves in steps of a minute: ten from 9:10 to 9:20. It stops at its close, so
        // without the second condition the loop to 15:01 wouldn't end.
        while (day->GetSecond() < SecondOfDay(hour, minute) && day->GetSecond() < kCloseSecond)
            JumpTo(day->GetSecond() + 60);
        expectSame();
    };
    expectSame();
    // In the trading hours of these exchanges 9:20 lies in the opening call, 9:26 behind it and
    // 11:31 in the lunch break.
    for (const auto& [hour, minute] : {std::pair(9, 20), {9, 26}, {9, 45}, {11, 31}}) playUntil(hour, minute);
    // Nothing is pushed over lunch. The clients need real time to see it; platform's sleeps only move the
    // clock.
    clock.SetTime(day->TimeAt(SecondOfDay(12, 59)));
    // The two steps take the clock from 12:59:00 to 13:00:05 without a call of Follow. In this
    // silence the clients have to keep working.
    for (const int millis : {50'000, 15'000}) {
        clock.Advance(millis);
        std::this_thread::sleep_for(std::chrono::seconds(1));
    }
    for (const auto& client : clients) EXPECT_TRUE(client->IsWorking());
    for (const auto& [hour, minute] : {std::pair(13, 10), {14, 58}, {15, 1}}) playUntil(hour, minute);
    const auto level2 = dynamic_cast<transcoder::CShL2Client&>(*clients[0]).GetLevel2();
    const UpstreamMarket& market = server->GetMarket(common::kUpstreamShanghaiL2);
    // Trades and orders come as pushes of their own, so they may arrive later than the quotes that
    // expectSame has waited for.
    EXPECT_TRUE(Eventually([&] { return FindOtherDetails(*level2, market).empty(); }))
        << FindOtherDetails(*level2, market);
    const auto ranking = level2->Report().Rankings().GetRow(0);
    // AddRanking puts the largest into the first item of row 0, so that has to be the most ordered
    // security.
    EXPECT_EQ(ranking->sides.buy.items[0].figures[0], MostOrdered(market));
    // A tenth item with a volume means that sell orders of at least ten securities were cancelled.
    EXPECT_GT(level2->Report().CancelSums().GetRow(0)->sides.sell.items[9].volume, 0);

    // The clients are suspended before Serve takes their server away, and activated once the next
    // day's server has its ports in the settings.
    for (const auto& client : clients) client->Suspend();
    // A client that has lost its server in the afternoon may not connect again before.
    clock.Advance(30'000);
    Serve(kTestDate + 1, 9, 10);
    for (const auto& client : clients) client->Activate();
    expectSame();
    playUntil(9, 32);
}

// A line for the server's script, and how many logins it has to cost the client until it is
// healed.
struct Fault {
    std::string line;
    // At the least.
    int logins;
};

std::vector<Fault> FaultsAtLogin(bool isLevel2, const std::string& codes) {
    const std::string stocks = isLevel2 ? "33" : "32";
    // Refusals and silences are tried for three requests below, so with these seven there are
    // thirteen faults.
    std::vector<Fault> faults = {{"refuse 1", 1}, {std::string(kNoPages), 1}};
    for (const std::string_view line :
         {std::string_view("refuse 0"), kShortLogin, kOldDate, kWrongCount, kRepeatPage})
        faults.push_back({std::string(line), 2});
    for (const std::string& request : {codes, stocks, std::string("7")})
        for (const char* fault : {"refuse ", "ignore "}) faults.push_back({fault + request, 2});
    return faults;
}

TEST_F(UpstreamRoad, HealsWhateverTheServerDoes) {
    Serve(kTestDate, 9, 31);
    const auto countLogins = [] {
        const std::string log = transcoder::ReadWhole("log/s240305.log");
        int count = 0;
        // A login is counted by its line in the log; ++at steps past the hit, or find would return
        // it again.
        for (size_t at = 0; (at = log.find("]开始登录", at)) != log.npos; ++at) ++count;
        return count;
    };
    for (const ServedClient& served : kServedClients) {
        const auto client = Connect(served);
        ASSERT_EQ(AwaitSame(*client, served.market), "") << served.section;
        const auto expectHealed = [&](const std::string& script, int logins) {
            // Only the link of the client's pushes is left: a dead one might take the fault.
            ASSERT_TRUE(Eventually([&] { return server->CountLinks() == 1; })) << served.section;
            // Counted before the script is set, so that the logins which the fault brings are all
            // in the difference.
            const int before = countLogins();
            std::string difference;
            server->Misbehave(script);
            // Equal quotes alone prove nothing, for they may still be those from before the fault.
            // So the server must have misbehaved and the client logged in often enough as well.
            const bool isHealed = Eventually([&] {
                clock.Advance(10'000);
                Follow();
                // Up to 20 looks with 2 ms after each failed one give the client about 40 ms for a
                // step of ten seconds.
                for (int i = 0; i < 20; ++i) {
                    difference = FindDifference(*client, served.market);
                    if (difference.empty()) break;
                    // Real time for the client; platform's sleeps only move the clock.
                    std::this_thread::sleep_for(std::chrono::milliseconds(2));
                }
                return difference.empty() && server->HasMisbehaved() && countLogins() >= before + logins;
            });
            ASSERT_TRUE(isHealed) << served.section << ' ' << script << ": " << difference
                                  << transcoder::ReadWhole("log/s240305.log");
        };
        // These hit a running client, so one new login is enough. The macro ends the test when an
        // ASSERT inside the lambda fails, which by itself would leave just the lambda.
        for (const std::string_view push : {kChangeDate, kWrongPlace, kBreakFrame, kHangUp, kFallSilent})
            ASSERT_NO_FATAL_FAILURE(expectHealed(std::string(push), 1));
        // The link is hung up first to bring about a login, and the second line is the fault that
        // meets it.
        for (const Fault& fault : FaultsAtLogin(served.market == common::kUpstreamShanghaiL2, served.codes))
            ASSERT_NO_FATAL_FAILURE(expectHealed(std::string(kHangUp) + '\n' + fault.line, fault.logins));
    }
}

}  // namespace
}  // namespace sample
