/*
 * Runs the real clients against a scripted server on two loopback ports, under a clock that the
 * tests move by hand. The server's threads answer each request with a minimal reply and note its
 * number as text, which the tests compare with the order they expect. A fault set for a function
 * replaces one answer and is then used up, so a later attempt goes through. Client, server and
 * test run on different threads, so a test waits with Eventually until the others have caught up.
 * Make has to come before Registers or Start.
 */
#include <gmock/gmock.h>

#include <map>
#include <mutex>

#include "common/wire/frames.h"
#include "common/wire/upstream_records.h"
#include "platform/test_wait.h"
#include "transcoder/base/ini_file.h"
#include "transcoder/base/log.h"
#include "transcoder/market/level2/test_level2.h"
#include "transcoder/net/upstream/upstream_clients.h"

namespace transcoder {
namespace {

using platform::Eventually;
using enum common::UpstreamFunction;

// The status of a reply in one frame.
constexpr int kWholeReply = 100;

// By default a reply that succeeds, without data.
struct UpstreamAnswer {
    int status = kWholeReply;
    std::string data{};
};

// The type record is needed as well: TakeMarket doesn't read a market record with nothing behind
// it. The code count of 1 is also the most that TakeCodes then accepts, and just what OneIndex
// sends.
std::string MarketOf(uint8_t market, uint32_t date = 20240305) {
    const common::UpstreamMarket info{.market = market,
                                      .state = 1,
                                      .codeCount = 1,
                                      .typeCount = 1,
                                      .reserved1 = 0,
                                      .date = date,
                                      .reserved2 = {}};
    std::string data(common::kBeforeUpstreamMarkets, '\0');
    data += common::RecordText(info);
    return data += common::RecordText(common::UpstreamType{.reserved = {}, .priceUnit = 100});
}

// The zeroed record leaves type 0, which MakeQuote turns into category 0; other types become 1.
std::string OneIndex() {
    common::UpstreamCode code{};
    common::SetText(code.code, "000001");
    return std::string(common::kBeforeUpstreamCodes, '\0') += common::RecordText(code);
}

// The start of the next page, and no quotes.
std::string PageUntil(uint16_t next) { return std::string(common::RecordText(next)) + '\0'; }

// Tells of one market with one index on both ports, and of no quotes. A test may have it answer otherwise,
// once.
class ScriptedServer {
public:
    // Binding to port 0 lets the system choose a free port, which is read back for the settings
    // file. Listener and number are complete before the thread starts, so a client can connect as
    // soon as the constructor returns.
    explicit ScriptedServer(uint8_t market) : market_(market) {
        for (Port& port : ports_) {
            platform::SocketAddress address{platform::ParseAddress("127.0.0.1"), 0};
            platform::Bind(port.listener, address, false);
            platform::Listen(port.listener, 1);
            platform::GetLocalAddress(port.listener, address);
            port.number = address.port;
            port.thread.Start("upstream", [&] { Serve(port); });
        }
    }
    // A thread has ended before its listener is closed, since Serve accepts on it. The fixture
    // gets rid of the client before its server, so no link is open by then.
    ~ScriptedServer() {
        for (Port& port : ports_) {
            port.thread.RequestStop();
            port.thread.WaitForEnd(platform::kForever);
            platform::CloseSocket(port.listener);
        }
    }

    // Without an answer it stays silent.
    void Misbehave(common::UpstreamFunction function, std::optional<UpstreamAnswer> answer) {
        const std::scoped_lock hold(lock_);
        faults_[function] = std::move(answer);
    }
    // True once the faults are used up. Take removes a fault in the same hold of the lock in which
    // it notes the request, so Requests() then includes the faulty ones. It is also true as long
    // as none is set.
    bool HasMisbehaved() const {
        const std::scoped_lock hold(lock_);
        return faults_.empty();
    }
    // Their numbers, and "beat " for a heartbeat.
    std::string Requests() const {
        const std::scoped_lock hold(lock_);
        return requests_;
    }
    bool HasRequestLink() const {
        const std::scoped_lock hold(lock_);
        return ports_[0].client != platform::kNoSocket;
    }
    int RequestPort() const { return ports_[0].number; }
    int PushPort() const { return ports_[1].number; }
    // Needs a client on the push link, so a test first waits until the registration was asked for
    // or answered.
    void Push(common::UpstreamFunction function, std::string_view data) {
        const std::scoped_lock hold(lock_);
        Send(ports_[1].client, {common::kFirstUpstreamPush, common::kUpstreamFamily, function, kWholeReply},
             data);
    }

private:
    struct Port {
        const platform::SocketHandle listener = platform::CreateSocket(platform::SocketKind::kStream);
        platform::SocketHandle client = platform::kNoSocket;
        int number = 0;
        platform::Thread thread;
    };

    // Serves one connection at a time: a client that comes back is accepted once its old link has
    // ended. A failed Accept ends the thread.
    void Serve(Port& port) {
        platform::SocketAddress peer;
        while (!platform::StopRequested()) {
            const platform::Result client = platform::Accept(port.listener, peer);
            if (platform::Failed(client)) return;
            std::string received;
            {
                const std::scoped_lock hold(lock_);
                port.client = client;
            }
            char bytes[1000];
            // A stream keeps no frame borders: one read may bring half a frame or several. Whole
            // frames are cut off the front, and the rest waits for the next read.
            for (int size; (size = platform::Receive(client, common::MutableRecordBytes(bytes))) > 0;) {
                received.append(bytes, size);
                common::ShortFrame head;
                common::Bytes body;
                for (int taken; (taken = common::CutShortFrame(common::BytesOf(received), head, body)) > 0;) {
                    Take(client, body);
                    // Only after Take, because body is a view into received.
                    received.erase(0, taken);
                }
            }
            // Under the lock, so that Push can't send on a handle that was just closed.
            const std::scoped_lock hold(lock_);
            port.client = platform::kNoSocket;
            platform::CloseSocket(client);
        }
    }
    void Take(platform::SocketHandle client, common::Bytes body) {
        common::ByteReader reader(body);
        const auto head = reader.Read<common::UpstreamRequestHead>();
        const std::scoped_lock hold(lock_);
        if (head.family == 0) {
            requests_ += "beat ";
            return;
        }
        requests_ += std::to_string(static_cast<int>(head.function)) + " ";
        // The ordinary answer is made first, and a fault then overrides it, possibly with nothing,
        // which is silence.
        std::optional<UpstreamAnswer> answer = AnswerTo(head.function, reader);
        if (const auto fault = faults_.find(head.function); fault != faults_.end()) {
            answer = fault->second;
            faults_.erase(fault);
        }
        if (!answer) return;
        const auto status = static_cast<int16_t>(answer->status);
        Send(client, {head.sequence, head.family, head.function, status}, answer->data);
    }
    // Functions that aren't named here, such as the registration and the snapshots, get an empty
    // reply that succeeds.
    UpstreamAnswer AnswerTo(common::UpstreamFunction function, common::ByteReader& parameters) const {
        if (function == kLogin) return {.data = std::string(sizeof(common::UpstreamLoginReply), 'b')};
        if (function == kMarketInfo) return {.data = MarketOf(market_)};
        if (function == kCodesL2 || function == kShanghaiCodesL1 || function == kShenzhenCodesL1)
            return {.data = OneIndex()};
        if (function == kPrefixes) return {.data = PageUntil(0)};
        if (function != kStocksL1 && function != kStocksL2) return {};
        // Start 0 gets a page that names 1 as the next start, and start 1 is told that there is no
        // such page, which ends the table. So a full fetch asks for stocks twice.
        const bool isFirst = parameters.Read<common::UpstreamPage>().start == 0;
        return isFirst ? UpstreamAnswer{.data = PageUntil(1)} : UpstreamAnswer{.status = common::kNoSuchPage};
    }
    static void Send(platform::SocketHandle client, const common::UpstreamReplyHead& head,
                     std::string_view data) {
        const std::string body = std::string(common::RecordText(head)).append(data);
        const common::ShortFrame frame = common::HeadForBody(common::BytesOf(body));
        platform::Send(client, common::BytesOf(std::string(common::RecordText(frame)) + body));
    }

    const uint8_t market_;
    // Guards the faults, the noted requests and the client handles of both ports.
    mutable std::mutex lock_;
    std::map<common::UpstreamFunction, std::optional<UpstreamAnswer>> faults_;
    std::string requests_;
    // Last, so that it is built after the members that its threads use. Index 0 is the request
    // port, 1 the push port.
    std::array<Port, 2> ports_;
};

class UpstreamClientTest : public testing::Test {
protected:
    // An index into the lists in Make, whose order has to match.
    enum Kind { kL2, kShanghai1, kShenzhen1 };

    void SetUp() override { CreateLogDirectory(); }

    // The client isn't started yet.
    void Make(Kind kind) {
        // Stops the old client while its server still exists; tests with loops call Make
        // repeatedly.
        client.reset();
        const uint8_t markets[] = {common::kUpstreamShanghaiL2, common::kUpstreamShanghaiL1,
                                   common::kUpstreamShenzhenL1};
        server = std::make_unique<ScriptedServer>(markets[kind]);
        const char* const sections[] = {"SHL2", "SHDRV", "SZDRV"};
        MIniFile ini;
        ini.SetFileName(kSettingsFile);
        ini.WriteInteger(sections[kind], "SERVERPORT", server->RequestPort());
        ini.WriteInteger(sections[kind], "PUSHPORT", server->PushPort());
        ini.Close();
        if (kind == kL2)
            client = std::make_unique<CShL2Client>(host, pushes, nullptr);
        else
            client =
                std::make_unique<CL1StreamClient>(host, kind == kShanghai1 ? kShanghai : kShenzhen, nullptr);
    }
    // Start may meet a client that already runs, and has to return true then too.
    bool Registers() {
        return client->Start() && Eventually([&] { return client->IsWorking(); });
    }
    // Fits only the Level-1 client of Shanghai, as FindMarketTime skips other markets.
    void PushTime(uint32_t date, uint8_t state) {
        common::FieldWriter block(100);
        block.Write(common::UpstreamMarketTime{common::kUpstreamShanghaiL1, state, date, 93001});
        server->Push(kMarketTimePush, common::TextOf(block.GetBlock()));
    }

    const platform::TestFolder folder;
    // The same day as MarketOf's default date, so the tables count as today's unless a test says
    // otherwise.
    platform::ManualClock clock{{2024, 3, 5, 10, 0, 0}};
    TestHost host;
    TestPushes pushes;
    std::unique_ptr<ScriptedServer> server;
    // Last, so that it is destroyed first: it uses the server, the pushes and the host.
    std::unique_ptr<UpstreamClient> client;
};

// In each text, login and market come first and the registration, 7, last. The codes have another
// number for each kind, and the stocks appear twice, for the page and for the refusal that ends
// the table.
TEST_F(UpstreamClientTest, FetchesTheTablesThenRegistersForThePushes) {
    for (const auto& [kind, requests] : {std::pair(kL2, "0 1 2 20 5 33 33 7 "),
                                         {kShanghai1, "0 1 40 41 32 32 7 "},
                                         {kShenzhen1, "0 1 45 41 32 32 7 "}}) {
        Make(kind);
        ASSERT_TRUE(Registers()) << requests;
        EXPECT_TRUE(client->IsCodeTableReady(kTestDate) && client->IsQuoteReady(kTestDate));
        EXPECT_EQ(client->GetStockCount(), 1);
        // Only the start is compared, because heartbeats may follow already.
        EXPECT_TRUE(server->Requests().starts_with(requests)) << server->Requests();
    }
}

// A refusal of the very first page, unlike that of a later one, sends the client on to the
// snapshots. Their silence holds it there: 33 appears once, 6 is last, and the code table alone
// doesn't make the quotes ready.
TEST_F(UpstreamClientTest, WithoutPagesItAsksForSnapshotsAndHasNoQuotesUntilThen) {
    Make(kL2);
    server->Misbehave(kStocksL2, {{.status = common::kNoSuchPage}});
    server->Misbehave(kSnapshotsL2, {});
    client->Start();
    ASSERT_TRUE(Eventually([&] { return server->HasMisbehaved(); }));
    EXPECT_EQ(server->Requests(), "0 1 2 20 5 33 6 ");
    EXPECT_FALSE(client->IsQuoteReady(kTestDate));
}

// Each case breaks one step by a refusal, silence or unusable data. Among the last are yesterday's
// date, another market, two bytes that hold no code record, and a page whose next start of 0 leads
// back to the beginning.
TEST_F(UpstreamClientTest, BeginsAnewWithAServerThatDoesntGoAlong) {
    const std::pair<common::UpstreamFunction, std::optional<UpstreamAnswer>> faults[] = {
        {kLogin, {{.status = -5}}},
        {kLogin, {{.data = std::string(200, 'b')}}},
        {kLogin, {}},
        {kMarketInfo, {{.data = MarketOf(common::kUpstreamShanghaiL1, 20240304)}}},
        {kMarketInfo, {{.data = MarketOf(common::kUpstreamShenzhenL1)}}},
        {kMarketInfo, {{.status = -5}}},
        {kShanghaiCodesL1, {{.status = -5}}},
        {kShanghaiCodesL1, {{.data = "--"}}},
        {kStocksL1, {{.data = PageUntil(0)}}},
        {kStocksL1, {}},
        {kRegister, {{.status = -5}}},
        {kRegister, {}},
    };
    for (const auto& [function, answer] : faults) {
        Make(kShanghai1);
        server->Misbehave(function, answer);
        client->Start();
        ASSERT_TRUE(Eventually([&] { return server->HasMisbehaved(); }));
        // Enough after a refusal and a silence alike, as the waits for a new connection and for an
        // answer both last half a minute.
        clock.Advance(30'000);
        EXPECT_TRUE(Registers()) << server->Requests();
    }
}

// The unanswered registration keeps the client in the state in which it can still reload. In the
// final text, "0 1 1" is the login, the refused market and its repetition, and "41 42" is the
// reload with indexes and snapshots. No second 0 follows, although the request link was connected
// again.
TEST_F(UpstreamClientTest, ReloadsQuotesButDoesntLogInAgainWhileItRegisters) {
    Make(kShanghai1);
    // The refusal delays the registration, so that a lost request link is connected again before that is
    // overdue.
    server->Misbehave(kMarketInfo, {{.status = -5}});
    server->Misbehave(kRegister, {});
    client->Start();
    ASSERT_TRUE(Eventually([&] { return server->HasMisbehaved(); }));
    // The refusal ends the request link.
    server->Misbehave(kSnapshotsL1, {{.status = -5}});
    client->ReloadIndexAndStocks();
    ASSERT_TRUE(Eventually([&] { return !client->IsQuoteReady(kTestDate) && !server->HasRequestLink(); }));
    // Reaches half a minute since the request link was connected, but not since the later request
    // for registration.
    clock.Advance(29'000);
    ASSERT_TRUE(Eventually([&] { return server->HasRequestLink(); }));
    // The late answer to the registration, which arrives on the push link.
    server->Push(kRegister, "");
    EXPECT_TRUE(Eventually([&] { return server->Requests() == "0 1 1 40 41 32 32 7 41 42 beat "; }))
        << server->Requests();
}

// After either loss the login fetches the tables again, yet the quotes stay unready until a push
// comes, even one that holds no quotes. The state has to be told as 0 first, because only the
// change from 0 counts as a new beginning.
TEST_F(UpstreamClientTest, APushMakesTheQuotesReadyAgainAfterALostConnection) {
    Make(kShanghai1);
    ASSERT_TRUE(Registers());
    // Another date, and a server that has begun anew.
    const std::vector<std::pair<int, uint8_t>> told[] = {{{20240306, 1}}, {{20240305, 0}, {20240305, 1}}};
    for (const auto& times : told) {
        for (const auto& [date, state] : times) PushTime(date, state);
        ASSERT_TRUE(Eventually([&] { return !client->IsWorking() && !client->IsQuoteReady(kTestDate); }));
        clock.Advance(30'000);
        ASSERT_TRUE(Registers());
        EXPECT_FALSE(client->IsQuoteReady(kTestDate));
        server->Push(kSnapshotPushL1, std::string(1, '\0'));
        EXPECT_TRUE(Eventually([&] { return client->IsQuoteReady(kTestDate); }));
    }
}

// Eight looks, 20 seconds apart, cover 12:57:59 to 13:00:19, where only 19 seconds of silence
// count. The last advance leads to 13:00:39, which is over half a minute. If silence counted from
// the registration, the look at 13:00:19 would already end the link. Level 2 runs likewise around
// 9:15.
TEST_F(UpstreamClientTest, SilenceCountsFromTheBeginningOfAPeriod) {
    // Pushes are due from 13:00 or 9:15 on.
    for (const auto& [kind, registered] :
         {std::pair(kShanghai1, common::CalendarTime{2024, 3, 5, 12, 57, 59}),
          {kL2, {2024, 3, 5, 9, 12, 59}}}) {
        clock.SetTime(registered);
        Make(kind);
        ASSERT_TRUE(Registers());
        std::string beats;
        const auto hasBeat = [&] { return server->Requests().ends_with(beats); };
        // A heartbeat follows each look for pushes.
        for (int seconds = 0; seconds <= 140; seconds += 20) {
            beats += "beat ";
            ASSERT_TRUE(Eventually(hasBeat)) << seconds;
            EXPECT_TRUE(client->IsWorking());
            clock.Advance(20'000);
        }
        // The server begins anew.
        beats += "0 ";
        // The login needs no further advance, since the last attempt to connect is long past.
        EXPECT_TRUE(Eventually([&] { return server->Requests().find(beats) != std::string::npos; }));
    }
}

// The looks are at 14:59:50, 15:00:10 and from 15:00:30 on. With quotes that came after 15:00, the
// client may stay silent for over a minute and still works; without them the silence from before
// the close goes on counting.
TEST_F(UpstreamClientTest, SilenceCountsUntilTheClosingCallsQuotesAreIn) {
    for (const bool hasLastQuotes : {false, true}) {
        clock.SetTime({2024, 3, 5, 14, 59, 50});
        Make(kShanghai1);
        ASSERT_TRUE(Registers());
        // Counting the letter b counts heartbeats, because other requests are noted as digits.
        const auto afterBeats = [&](int count) {
            return Eventually([&] {
                const std::string requests = server->Requests();
                return std::ranges::count(requests, 'b') >= count;
            });
        };
        ASSERT_TRUE(afterBeats(1));
        clock.Advance(20'000);
        ASSERT_TRUE(afterBeats(2));
        if (hasLastQuotes) {
            server->Push(kSnapshotPushL1, std::string(1, '\0'));
            // Sent after the quotes on the same link, so once its effect shows, the quotes were
            // taken too. The expected 150010 is the clock's time, not the 93001 in the push.
            PushTime(kTestDate, 1);
            ASSERT_TRUE(Eventually([&] { return client->MarketTime() == 150010; }));
        }
        clock.Advance(20'000);
        if (hasLastQuotes) {
            for (int beats = 3; beats < 6; ++beats) {
                ASSERT_TRUE(afterBeats(beats));
                clock.Advance(20'000);
            }
            EXPECT_TRUE(client->IsWorking() && client->IsQuoteReady(kTestDate));
        } else {
            // Another source takes over. The last push of the login may have come only now.
            EXPECT_TRUE(Eventually([&] {
                clock.Advance(1000);
                return !client->IsQuoteReady(kTestDate);
            }));
        }
    }
}

}  // namespace
}  // namespace transcoder
