// Each built driver between the relay server with a made day and a host made for the test. The day goes on
// while the driver fetches its tables, so that every change has to reach it in one way or the other.
#include "sample/relay/relay_server.h"

#include <gtest/gtest.h>

#include "Korvel/Base/RealTime/test_driver.h"
#include "PublicLibrary/DriverData/test_host.h"
#include "PublicLibrary/EngineLib/UnitCode/packet_codec.h"
#include "common/environment.h"
#include "platform/clock.h"
#include "platform/test_folder.h"
#include "platform/test_wait.h"
#include "sample/relay/made_market.h"
#include "sample/relay/made_records.h"

namespace sample {
namespace {

using platform::Eventually;

// The same day as the made clock gets in the constructor of RelayRoad. Change both together.
constexpr int kTestDate = 20240305;

// The bodies of pushes behind their kinds, in order.
class PushLog {
public:
    void Add(uint8_t dataKind, common::Bytes body) {
        const std::scoped_lock hold(mutex_);
        // The kind is put in front as one character, so comparing two strings compares kind and
        // body at once.
        pushes_.push_back(static_cast<char>(dataKind) + std::string(common::TextOf(body)));
    }
    std::vector<std::string> Take() {
        const std::scoped_lock hold(mutex_);
        return std::exchange(pushes_, {});
    }
    bool EndsWith(const std::vector<std::string>& last) {
        const std::scoped_lock hold(mutex_);
        // Compares from the back, so earlier pushes do not matter. The size is checked first, as
        // std::equal would otherwise read past the start of a shorter log.
        return pushes_.size() >= last.size() && std::equal(last.rbegin(), last.rend(), pushes_.rbegin());
    }

private:
    std::mutex mutex_;
    std::vector<std::string> pushes_;
};
// Global because the receive functions below capture nothing. They outlive a single test, so they
// may still hold pushes of an earlier one.
PushLog sentPushes, receivedPushes;

common::DriverHostBlock MarketsHost() {
    common::DriverHostBlock block = RelayServer::HostBlock();
    block.receive = [](uint8_t frameClass, uint8_t dataKind, const void* data, uint16_t length,
                       uint8_t market, uint16_t word, uint8_t isCompressed) {
        // Logged before it is passed on, so a push is in sentPushes before a driver can receive
        // it.
        sentPushes.Add(dataKind, common::BytesOf(data, length));
        RelayServer::HostBlock().receive(frameClass, dataKind, data, length, market, word, isCompressed);
    };
    return block;
}

common::DriverHostBlock DriversHost(const driverdata::TestHost& host) {
    common::DriverHostBlock block = host.Block();
    block.bufferSize = 1 << 20;
    block.receive = [](uint8_t, uint8_t dataKind, const void* data, uint16_t length, uint8_t, uint16_t,
                       uint8_t isCompressed) {
        common::Bytes body = common::BytesOf(data, length);
        std::array<uint8_t, common::kFrameBufferSize> room;
        // A compressed push is unpacked and its frame header cut off, so that it compares equal to
        // the plain body that was sent. One that cannot be decoded is not logged, and the
        // comparison then misses it.
        if (isCompressed) {
            if (common::DecodeFrame(common::BytesOf(data, length), body, room) <= 0) return;
            body = body.subspan(sizeof(common::PackedFrame));
        }
        receivedPushes.Add(dataKind, body);
    };
    return block;
}

template <class Record>
void AddRecord(driverdata::MRecordTable<Record>& table, std::string_view code) {
    Record record;
    // No byte is left at zero, so a field that got lost on the way would show in the comparison of
    // tables.
    std::ranges::fill(common::MutableRecordBytes(record), '\x11');
    common::SetText(record.code, code);
    table.Append(record);
}

// What the typed tests need to know of a level: the market to make, the driver to load, and the
// number and kind under which the server has to know them.
struct Level1 {
    using Market = MadeLevel1;
    static constexpr const char* kDriver = "korvelin";
    static constexpr uint8_t kNumber = common::kShenzhenL1Market;
    static constexpr uint16_t kKind = common::kLevel1RelayDriver;
};
struct Level2 {
    using Market = MadeLevel2;
    static constexpr const char* kDriver = "korvelax";
    static constexpr uint8_t kNumber = common::kShenzhenL2Market;
    static constexpr uint16_t kKind = common::kLevel2RelayDriver;
};

// Sets up the whole road from a made day through market and server to a loaded driver. The
// constructor starts the server; a test starts the driver itself, as it chooses the settings.
template <class Level>
class RelayRoad : public testing::Test {
protected:
    RelayRoad() {
        const std::string clock = platform::MadeClock::From({2024, 3, 5, 9, 31, 0}, 20).Setting();
        // Setting gives a name and a value joined by an equals sign, and setenv wants the value
        // alone.
        setenv(common::kClockVariable, clock.substr(clock.find('=') + 1).c_str(), true);
        // The day is played to the minute at which the made clock starts, so that both agree.
        day.PlayUntil(SecondOfDay(9, 31));
        // The market is made before the server and already holds its block, so it must not push
        // until the server exists.
        market.emplace(MarketsHost(), day, ReadKindFile(SAMPLE_ROOT "/"));
        FillSideTables();
        server.emplace(RelayAccess{"office", "s3cret", "\x01\x23\x45\x67\x89\xAB\xCD\xEF"});
        server->Add(Level::kNumber, Level::kKind, *market);
        port = server->Start();
    }
    ~RelayRoad() override {
        // The driver ends first, while the server, the host and the clock variable it works with
        // are still there.
        driver.reset();
        unsetenv(common::kClockVariable);
    }

    // What the made day has none of.
    void FillSideTables() {
        // One record in each of these tables, so that FindOtherTables does not merely compare
        // empty with empty.
        auto& tables = market->Tables();
        AddRecord(tables.extCodes, "000002");
        AddRecord(tables.warrants, "030001");
        AddRecord(tables.cdrs, "300001");
        const common::TradingPeriodRecord periods{};
        tables.typePeriods.Append({&periods, 1});
    }
    void StartDriver(const std::string& settings) {
        driver.emplace(Level::kDriver, settings);
        const common::DriverHostBlock block = DriversHost(host);
        // A failed ASSERT leaves only this function; the test itself goes on.
        ASSERT_EQ(driver->BeginDriverWork(&block, nullptr), 1);
    }
    void Step() {
        day.PlayUntil(day.GetSecond() + kStepSeconds);
        market->Follow(day, day.TimeAt(day.GetSecond()).Time6());
    }
    bool StepsUntilServed() {
        return Eventually([&] {
            // Each poll moves the day on, so tables change while the driver is still loading them.
            Step();
            return driver->IsDriverWorking() != 0;
        });
    }
    std::string TableOf(uint8_t kind) {
        // The kind must be one the market has, as the result of Find is not checked here.
        const driverdata::FrameSource& source = *market->Tables().Find(kind);
        std::vector<uint8_t> records(source.GetCount() * source.RecordSize());
        source.CopyRecords(0, records);
        return std::string(common::TextOf(records));
    }
    // The kinds of those tables that differ still when the last pushes must have come.
    std::string FindOtherTables() {
        std::string others;
        Eventually([&] {
            // Emptied at each poll, so the result tells of the last one only. If kinds 4 and 17
            // still differ then, it is "4 17 ".
            others.clear();
            // The bound must stay below UINT8_MAX: a uint8_t is never above it, so with <= the
            // loop would not end.
            for (uint8_t kind = 0; kind < UINT8_MAX; ++kind)
                if (market->Tables().Find(kind) && driver->FetchTable(kind) != TableOf(kind))
                    others += std::to_string(kind) + ' ';
            return others.empty();
        });
        return others;
    }
    std::string Log() { return common::ToUtf8(host.TakeLog()); }

    const platform::TestFolder folder;
    // Members are destroyed in reverse order, so the server goes before the market it points to,
    // and the market before the day.
    MadeDay day{MakeListing(), kTestDate};
    std::optional<typename Level::Market> market;
    std::optional<RelayServer> server;
    uint16_t port = 0;
    driverdata::TestHost host;
    std::optional<relay::TestDriver> driver;
};

// Makes the test names end in the driver's name instead of the index of its type.
struct LevelNames {
    template <class Level>
    static std::string GetName(int) {
        return Level::kDriver;
    }
};
using Levels = testing::Types<Level1, Level2>;
TYPED_TEST_SUITE(RelayRoad, Levels, LevelNames);

TYPED_TEST(RelayRoad, BringsTablesAndPushes) {
    this->StartDriver(relay::TestSettings({this->port}));
    ASSERT_TRUE(this->StepsUntilServed()) << this->Log();
    EXPECT_EQ(this->FindOtherTables(), "") << this->Log();

    // Drops what was logged so far, so that sent holds only the pushes from here on.
    sentPushes.Take();
    // The driver is registered by now, so these steps test the pushes, while those of
    // StepsUntilServed test the loading.
    for (int i = 0; i < 20; ++i) this->Step();
    const std::string repo = std::string("\x01\x02\x03\x04\x08") + std::string(40, 'r');
    // Sent through MarketsHost rather than the server's own block, so that these 45 bytes are
    // logged as sent too.
    for (const uint8_t kind : {common::kStatusPush, common::kRepoPush})
        MarketsHost().receive(common::kMarketDataClass, kind, repo.data(), repo.size(), TypeParam::kNumber, 0,
                              0);
    const std::vector<std::string> sent = sentPushes.Take();
    // Some that were sent before these may have come in the meantime too.
    EXPECT_TRUE(Eventually([&] { return receivedPushes.EndsWith(sent); }));
    // The day stands still by now, so the pushes must have brought the driver's tables to the same
    // state.
    EXPECT_EQ(this->FindOtherTables(), "");
}

TYPED_TEST(RelayRoad, HealsWhateverTheServerDoes) {
    // A silent server leaves the link open, so missing pushes are the only sign of it; the setting
    // bounds the wait for them.
    this->StartDriver(relay::TestSettings({this->port}, "PushDataTimeOut=3\r\n"));
    const std::string stocks =
        "refuse " + std::to_string(driverdata::MarketTables<typename TypeParam::Market::Record>::kStockData);
    for (const std::string_view fault :
         {std::string_view("refuse 0"), std::string_view("refuse 2"), std::string_view(stocks), kWrongCount,
          kSkipBlock, kChangeDate, kFallSilent}) {
        ASSERT_TRUE(this->StepsUntilServed()) << fault << this->Log();
        // Forgets earlier resets, so that the wait below ends only with one that comes after this
        // point.
        this->host.TakeResets();
        // The fault is set before the clients are dropped, or the driver could have loaded
        // everything anew without meeting it.
        this->server->Misbehave(fault);
        // These need a link that gets pushes.
        if (fault != kChangeDate && fault != kFallSilent)
            RelayServer::HostBlock().reset(TypeParam::kNumber, 0);
        ASSERT_TRUE(Eventually([&] {
            // The steps go on because PassOn takes its faults only when a push arrives.
            this->Step();
            return this->host.TakeResets() > 0;
        })) << fault;
        ASSERT_TRUE(this->StepsUntilServed()) << fault << this->Log();
        // A reset alone proves little where the test dropped the link itself; this shows that the
        // fault was really played.
        EXPECT_TRUE(this->server->HasMisbehaved()) << fault;
        EXPECT_EQ(this->FindOtherTables(), "") << fault << this->Log();
    }
}

TYPED_TEST(RelayRoad, IsClosedWithoutTheRightLogin) {
    std::string settings = relay::TestSettings({this->port});
    // Only the password is changed, so the refusal can have no other cause than the login.
    settings.replace(settings.find("s3cret"), 6, "secret");
    this->StartDriver(settings);
    std::string log;
    EXPECT_TRUE(
        Eventually([&] { return (log += this->host.TakeLog()).find("用户名或密码错误") != log.npos; }));
    EXPECT_FALSE(this->driver->IsDriverWorking());

    // A bare link that never logs in. The market number in its request is right, so only the
    // missing login can lead to the refusal.
    engine::SocketHandle socket;
    engine::MSocket::Create(socket, engine::SocketKind::kStream);
    engine::MSocket::Connect(socket, "127.0.0.1", this->port);
    std::array<uint8_t, common::kFrameBufferSize> answer;
    const common::RelayTableRequest request{TypeParam::kNumber, 0};
    // One kind has a case of its own in Answer and the other would go to AnswerTable; both must be
    // stopped before that.
    for (const uint8_t kind : {uint8_t{common::kRelayMarketInfo}, uint8_t{common::kNameCodeData}}) {
        engine::SendPacket(socket, common::kMarketDataClass, kind, 1, common::RecordBytes(request), '#');
        ASSERT_GT(engine::ReceivePacket(socket, answer, '#'), 0);
        const auto head = common::ByteReader(answer).Read<common::PackedFrame>();
        EXPECT_TRUE(common::IsRelayRefusal(head.result));
    }
    engine::MSocket::Close(socket);
}

TEST(FaultScript, TakesItsLinesOneAfterTheOther) {
    FaultScript script;
    script.Play("skip block\nrefuse 12\n");
    // The line for 12 is not first yet, so it does not count.
    EXPECT_FALSE(script.TakesRefusal(12));
    EXPECT_TRUE(script.Takes(kSkipBlock));
    // A refusal of another kind leaves the line in place, and the next call still finds it.
    EXPECT_FALSE(script.TakesRefusal(1));
    EXPECT_TRUE(script.TakesRefusal(12));
    EXPECT_TRUE(script.IsOver());
    EXPECT_ANY_THROW(script.Play("refuse all"));
    script.Play("ignore 7");
    // Being asked for a refusal must not use up a line that asks for silence.
    EXPECT_FALSE(script.TakesRefusal(7));
    EXPECT_TRUE(script.TakesSilence(7));
}

}  // namespace
}  // namespace sample
