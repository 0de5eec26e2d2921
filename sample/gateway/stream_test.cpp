// A stretch of the made day as both streams of the gateway bring it, without a network: the source driver
// must make the same of them, and find back to it from whatever has become of a stream.
#include <gtest/gtest.h>

#include "PublicLibrary/DriverData/test_host.h"
#include "platform/clock.h"
#include "platform/test_folder.h"
#include "sample/gateway/announcements.h"
#include "sample/gateway/parameter_files.h"
#include "sample/gateway/source_folder.h"
#include "sample/gateway/step_session.h"
#include "sample/relay/made_records.h"
#include "v5source/link/step_parser.h"
#include "v5source/link/stream_parser.h"
#include "v5source/parameters/day_loader.h"

namespace sample {
namespace {

// Two indexes, one of which gets its volume from the totals, and a security of each kind.
const Listing kFewSecurities = {{kShenzhen, Kind::kIndex, "399001", "深证成指", 9'000'000, 0, 0, {3, 4}},
                                {kShenzhen, Kind::kIndex, "399106", "深证综指", 1'800'000, 0, 0, {3, 4}},
                                {kShenzhen, Kind::kTotals, "395099", "总成交", 0, 0, 0, {3, 4}},
                                {kShenzhen, Kind::kAShare, "000002", "白鹭银行", 10'000, 1e9},
                                {kShenzhen, Kind::kAShare, "300001", "碧潭电器", 25'000, 1e9},
                                {kShenzhen, Kind::kFund, "159001", "深样ETF1", 1500, 1e9},
                                {kShenzhen, Kind::kBond, "101901", "深样债01", 100'000, 1e8},
                                {kShenzhen, Kind::kRepo, "131810", "深回购1", 2000, 1e10}};

// As a client gets it.
GatewayBytes StateOf(const MadeDay& day) {
    GatewayBytes state = MakeTimeMessage(day, day.GetSecond());
    for (size_t i = 0; i < day.GetListing().size(); ++i) {
        const GatewayBytes snapshot = MakeSnapshot(day, i, day.GetSecond());
        state.insert(state.end(), snapshot.begin(), snapshot.end());
    }
    return state;
}

// The driver without its threads, with the day loaded.
class Receiver {
public:
    explicit Receiver(bool isStep) {
        options_.isStep = isStep;
        EXPECT_EQ(templates_.Load(options_, host_), engine::kSuccess);
        store_.PutDay(v5::DayLoader(options_, holidays_, host_).Load(nullptr));
        if (isStep)
            parser_ = std::make_unique<v5::StepParser>(host_, store_, announcements_, templates_);
        else
            parser_ = std::make_unique<v5::StreamParser>(host_, store_, announcements_);
        parser_->SetLoaded(true);
    }

    // The stream of a new connection.
    void Feed(common::Bytes bytes) {
        parser_->Reset();
        parser_->Feed(bytes);
    }
    std::string TakePushes() { return listener_.TakePushes(); }
    // The texts of the announcements in these messages.
    std::string WriteAnnouncements(common::Bytes messages) {
        EXPECT_EQ(announcements_.Start(), engine::kSuccess);
        Feed(messages);
        announcements_.Stop();
        std::string texts;
        platform::ReadFile("service/szmsg1.txt", texts);
        platform::EmptyFolder("service");
        return texts;
    }
    std::string GetTables() const {
        std::string tables;
        for (int kind = 0; kind <= UINT8_MAX; ++kind) {
            const driverdata::FrameSource* const table = store_.GetDay()->Find(static_cast<uint8_t>(kind));
            if (!table) continue;
            std::string records(table->GetCount() * table->RecordSize(), '\0');
            table->CopyRecords(0, common::MutableArrayBytes(records));
            tables += records;
        }
        return tables;
    }

private:
    driverdata::TestHost listener_;
    const driverdata::DriverHost host_{common::kShenzhenL1Market, listener_.Block()};
    v5::MOptionIO options_ = v5::MOptionIO::Read("./sendarix.ini", host_);
    const v5::MHolidayList holidays_{options_, host_};
    v5::MProcessIO store_{options_, host_};
    v5::MAnnouncementIO announcements_{options_, host_};
    v5::TemplateReader templates_;
    std::unique_ptr<v5::GatewayParser> parser_;
};

class GatewayStreams : public testing::Test {
protected:
    GatewayStreams() {
        platform::CreateFolders(kParameterFolder);
        WriteParameterFiles(day, kParameterFolder);
        ConnectSource("./", {0, access, "./"}, ReadKindFile(SAMPLE_ROOT "/"));
    }

    GatewayBytes InProtocol(bool isStep, const GatewayBytes& messages) const {
        if (!isStep) return messages;
        GatewayBytes stream;
        StepSession(access).Tell(messages, stream);
        return stream;
    }
    GatewayBytes Play(int second) {
        day.PlayUntil(second);
        return StateOf(day);
    }

    const platform::TestFolder folder;
    const platform::ManualClock clock{{2024, 3, 5, 10, 0, 0}};
    const GatewayAccess access = MakeGatewayAccess("");
    MadeDay day{kFewSecurities, 20240305};
};

TEST_F(GatewayStreams, AreTakenAlike) {
    constexpr int kSteps = 100;
    std::vector<GatewayBytes> stretch;
    for (int i = 0; i < kSteps; ++i) {
        stretch.push_back(Play(kOpenSecond + i * kStepSeconds));
        // Nothing in them is for the tables.
        for (const uint32_t type : {common::kGatewayLogon, common::kGatewayHeartbeat}) {
            const GatewayBytes empty = common::BinaryMessageWriter(type).Finish();
            stretch.back().insert(stretch.back().begin(), empty.begin(), empty.end());
        }
    }
    std::string told[2];
    for (const bool isStep : {false, true}) {
        Receiver receiver(isStep);
        told[isStep] = receiver.WriteAnnouncements(InProtocol(isStep, MakeAnnouncements(day, kOpenSecond)));
        EXPECT_NE(told[isStep].find("本公司(000004)"), std::string::npos);
        for (const GatewayBytes& messages : stretch) {
            receiver.Feed(InProtocol(isStep, messages));
            told[isStep] += receiver.TakePushes() + receiver.GetTables();
        }
    }
    EXPECT_TRUE(told[0] == told[1]);
}

TEST_F(GatewayStreams, AreRightAgainAfterAnyCutOrDamage) {
    const GatewayBytes before = Play(kOpenSecond + 100 * kStepSeconds);
    GatewayBytes now = Play(kOpenSecond + 200 * kStepSeconds);
    const GatewayBytes announcements = MakeAnnouncements(day, day.GetSecond());
    now.insert(now.begin(), announcements.begin(), announcements.end());
    for (const bool isStep : {false, true}) {
        Receiver receiver(isStep);
        receiver.Feed(InProtocol(isStep, before));
        const GatewayBytes stream = InProtocol(isStep, now);
        receiver.Feed(stream);
        const std::string right = receiver.GetTables();
        for (size_t i = 0; i < stream.size(); ++i) {
            receiver.Feed(common::Bytes(stream).first(i));
            for (const uint8_t damage : {0x01, 0x80, 0xFF}) {
                GatewayBytes damaged = stream;
                damaged[i] ^= damage;
                receiver.Feed(damaged);
                receiver.Feed(stream);
                ASSERT_TRUE(receiver.GetTables() == right) << isStep << " " << i << " " << int{damage};
            }
            receiver.TakePushes();
        }
    }
}

}  // namespace
}  // namespace sample
