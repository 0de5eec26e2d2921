// Quote files that somebody writes over while they are read.
#include <random>

#include "platform/test_disk.h"
#include "transcoder/readers/dbf_reader.h"
#include "transcoder/readers/mktdt_reader.h"
#include "transcoder/sources/test_exchange.h"
#include "transcoder/sources/watched_file.h"

namespace transcoder {
namespace {

constexpr int kSecurities = 40;
// Written at each read.
constexpr int kBusiest = 7;

// Of one security. A whole record has the same version at its begin and at its end.
struct WrittenVersion {
    int security;
    int begin;
    int end;
};

struct MktdtInPlace {
    using Reader = CMktdtReader;

    static std::string Content(int date, const std::vector<int>& versions) {
        std::vector<MktdtRecord> records;
        for (int i = 0; i < kSecurities; ++i) {
            records.push_back(MakeMktdt(kMktdtShare, std::to_string(600000 + i), "股票", 1, 1, versions[i]));
            records.back().asks[4].volume = versions[i];
        }
        std::string file = MakeMktdtOf(date, 93000, records);
        return file.replace(file.find(":00.") + 4, 3, common::Format("%03d", versions[0] % 1000));
    }
    static std::vector<WrittenVersion> Versions(const Reader& reader) {
        std::vector<WrittenVersion> versions;
        for (const MktdtRecord& record : reader.GetRecords())
            versions.push_back({common::ParseInt({record.code, 6}) - 600000, static_cast<int>(record.volume),
                                static_cast<int>(record.asks[4].volume)});
        return versions;
    }
};

struct SjshqInPlace {
    using Reader = CDbfFile;

    static std::string Content(int date, const std::vector<int>& versions) {
        std::vector<std::string> rows = {common::Format("000000|%d", date)};
        for (int i = 0; i < kSecurities; ++i)
            rows.push_back(common::Format("%06d|%d|||%d", i + 1, versions[i], versions[i]));
        return MakeTableOf("HQZQDM|HQZQJC|HQZRSP|HQZJCJ|HQCJSL", rows) + common::kDbfFileEnd;
    }
    static std::vector<WrittenVersion> Versions(const Reader& reader) {
        std::vector<WrittenVersion> versions;
        ForEachRow(reader, 1, [&](const TableRow& row) {
            if (row.Int(0) > 0) versions.push_back({row.Int(0) - 1, row.Int(1), row.Int(4)});
        });
        return versions;
    }
};

// Goes on at each read of the file, and is often in the middle of a record then. The next read finds that one
// whole, or written again.
template <class Format>
class WriterInPlace : public platform::TestDisk {
public:
    explicit WriterInPlace(int seed) : random_(seed) {
        PutFile("quotes", Format::Content(kTestDate, versions));
        file_.Open("quotes", platform::Access::kWrite);
    }

    void Begin() { isWriting_ = true; }
    void End() {
        GoOn();
        isWriting_ = false;
        Write(versions);
    }

    std::vector<int> versions = std::vector<int>(kSecurities, 1);

private:
    bool Fails(const platform::FileCall& call) override {
        if (isWriting_ && call.use == platform::kReads && call.size > 0) GoOn();
        return false;
    }

    void GoOn() {
        Write(versions);
        for (int left = static_cast<int>(random_() % 4); left > 0; --left) Renew(next_++ % kSecurities);
        Renew(kBusiest);
        Write(versions);
        std::vector<int> later = versions;
        const int more = 1 + static_cast<int>(random_() % 1000);
        for (int& version : later) version += more;
        const std::string half = Format::Content(kTestDate, later);
        const size_t at = random_() % half.size();
        const size_t size = std::min<size_t>(random_() % 100, half.size() - at);
        file_.WriteAt(static_cast<int64_t>(at), common::BytesOf(std::string_view(half).substr(at, size)));
    }
    void Renew(int security) { versions[security] += 1 + static_cast<int>(random_() % 1000); }
    void Write(const std::vector<int>& all) {
        file_.WriteAt(0, common::BytesOf(Format::Content(kTestDate, all)));
    }

    std::mt19937 random_;
    platform::File file_;
    bool isWriting_ = false;
    unsigned next_ = 0;
};

template <class Format>
class WrittenInPlace : public testing::Test {};
using Formats = testing::Types<MktdtInPlace, SjshqInPlace>;
TYPED_TEST_SUITE(WrittenInPlace, Formats);

TYPED_TEST(WrittenInPlace, GivesOnlyWholeRecordsNoOldOnesAndAllInTheEnd) {
    constexpr int kLooks = 12;
    // One that is found half written again and again waits for the next look.
    constexpr size_t kMostLooksForOne = 4;
    for (int seed = 1; seed <= 3; ++seed) {
        SCOPED_TRACE(seed);
        const platform::TestFolder folder;
        const TestLogs logs;
        WriterInPlace<TypeParam> writer(seed);
        WatchedFile<typename TypeParam::Reader> file("%s: %d", "quotes");
        std::vector<int> taken(kSecurities);
        std::vector<std::vector<int>> written;
        const auto look = [&] {
            written.push_back(writer.versions);
            if (!file.Load()) return;
            for (const auto& [security, begin, end] : TypeParam::Versions(file.reader)) {
                EXPECT_EQ(begin, end);
                EXPECT_GE(begin, taken.at(security));
                taken[security] = begin;
            }
        };
        look();
        EXPECT_EQ(taken, writer.versions);
        writer.Begin();
        for (int i = 0; i < kLooks; ++i) {
            look();
            if (written.size() < kMostLooksForOne) continue;
            const std::vector<int>& old = written[written.size() - kMostLooksForOne];
            for (int security = 0; security < kSecurities; ++security)
                EXPECT_GE(taken[security], security == kBusiest ? 1 : old[security]);
        }
        EXPECT_EQ(taken[kBusiest], 1);
        writer.End();
        look();
        EXPECT_EQ(taken, writer.versions);
        EXPECT_EQ(logs.Errors(), "");
    }
}

// All records change while nobody reads for ten milliseconds, as in a small file that is written as fast as a
// large one. How long a slow machine takes to write them doesn't count.
template <class Format>
class FastWriter : public platform::TestDisk {
public:
    FastWriter() {
        Write();
        file_.Open("quotes", platform::Access::kWrite);
    }
    int Version() const { return version_; }

private:
    bool Fails(const platform::FileCall& call) override {
        if (call.use != platform::kReads || call.size == 0) return false;
        if (platform::TickMillis() >= readAt_ + 10) Write();
        readAt_ = platform::TickMillis();
        return false;
    }
    void Write() {
        const std::string content = Format::Content(kTestDate, std::vector<int>(kSecurities, ++version_));
        if (file_.IsOpen())
            file_.WriteAt(0, common::BytesOf(content));
        else
            PutFile("quotes", content);
    }

    platform::File file_;
    int version_ = 0;
    uint64_t readAt_ = 0;
};

TYPED_TEST(WrittenInPlace, KeepsUpWithRecordsThatNeverRest) {
    const platform::TestFolder folder;
    const FastWriter<TypeParam> writer;
    WatchedFile<typename TypeParam::Reader> file("%s: %d", "quotes");
    for (int look = 0; look < 3; ++look) {
        // Until the next read finds a later version than the look before.
        platform::Event().Wait(10);
        const int before = writer.Version();
        ASSERT_TRUE(file.Load());
        const std::vector<WrittenVersion> versions = TypeParam::Versions(file.reader);
        ASSERT_EQ(versions.size(), kSecurities);
        for (const auto& [security, begin, end] : versions) {
            EXPECT_EQ(begin, end);
            EXPECT_GT(begin, before);
        }
    }
}

TYPED_TEST(WrittenInPlace, IsNoNewsWhileAllStaysAsItWas) {
    const platform::TestFolder folder;
    std::vector<int> versions(kSecurities, 1);
    WatchedFile<typename TypeParam::Reader> file("%s: %d", "quotes");
    for (const bool isNew : {true, false, true, false}) {
        if (isNew) ++versions.back();
        PutFile("quotes", TypeParam::Content(kTestDate, versions));
        EXPECT_EQ(file.Load(), isNew);
        EXPECT_EQ(TypeParam::Versions(file.reader).back().begin, versions.back());
    }
}

// Its head comes first, and for a while the prices below it are still yesterday's.
TYPED_TEST(WrittenInPlace, ANewDayCountsWhenAllOfItIsWritten) {
    const platform::TestFolder folder;
    platform::ManualClock clock({2024, 3, 5, 9, 0, 0});
    const std::vector<int> versions(kSecurities, 1);
    const std::string today = TypeParam::Content(kTestDate, versions);
    PutFile("quotes", TypeParam::Content(kTestDate - 1, versions));
    WatchedQuotes<typename TypeParam::Reader> file("%s: %d", "quotes");
    ASSERT_TRUE(file.Load());
    // Who starts anew meanwhile knows the old day all the same.
    for (int second = 0; second < 10; ++second) {
        platform::File writer;
        writer.Open("quotes", platform::Access::kWrite);
        writer.WriteAt(0, common::BytesOf(today.substr(0, today.size() * (second + 1) / 10)));
        if (second % 3 == 1) file.Watch("quotes");
        EXPECT_FALSE(file.Load());
        EXPECT_FALSE(file.HasFailed() || file.IsLost());
        clock.Advance(1000);
    }
    EXPECT_TRUE(file.Load());
    EXPECT_EQ(file.reader.GetDate(), kTestDate);

    // One that takes the old one's place is whole.
    PutFile("quotes", TypeParam::Content(kTestDate + 1, versions));
    EXPECT_TRUE(file.Load());
}

// The file turns a while before the first look of the morning, in it, or behind it.
TYPED_TEST(WrittenInPlace, BehindANightNoOldRowCountsAndNoOneWaitsForAnother) {
    constexpr int kRound = 3000, kStep = 200, kPatience = 2000;
    for (unsigned seed = 0; seed < 40; ++seed) {
        SCOPED_TRACE(seed);
        std::mt19937 random(seed);
        const int turnsAt = static_cast<int>(random() % 100) * kStep - 10'000;
        const platform::TestFolder folder;
        platform::ManualClock clock({2024, 3, 4, 15, 30, 0});
        PutFile("quotes", TypeParam::Content(kTestDate - 1, std::vector<int>(kSecurities, 1)));
        const std::string today = TypeParam::Content(kTestDate, std::vector<int>(kSecurities, 0));
        platform::File writer;
        writer.Open("quotes", platform::Access::kWrite);
        std::optional<WatchedQuotes<typename TypeParam::Reader>> file;
        file.emplace("%s: %d", "quotes");
        ASSERT_TRUE(file->Load());
        // Or the program is started anew.
        if (random() % 2 == 0) file.emplace("%s: %d", "quotes");
        clock.Advance(common::kDaySeconds * 1000 - common::kMinuteMillis * (6 * 60 + 15));
        int readyAt = -1;
        for (int at = std::min(turnsAt, 0); at < 15'000 && readyAt < 0; at += kStep) {
            const size_t written = today.size() * std::clamp(at - turnsAt, 0, kRound) / kRound;
            writer.WriteAt(0, common::BytesOf(std::string_view(today).substr(0, written)));
            if (at < 0) continue;
            clock.Advance(kStep);
            if (at % 1000 != 0 || !file->Load() || file->reader.GetDate() != kTestDate) continue;
            readyAt = at;
            for (const WrittenVersion& row : TypeParam::Versions(file->reader)) EXPECT_EQ(row.begin, 0);
        }
        EXPECT_GE(readyAt, 0);
        EXPECT_LE(readyAt, std::max(turnsAt + kRound, 0) + kPatience);
    }
}

}  // namespace
}  // namespace transcoder
