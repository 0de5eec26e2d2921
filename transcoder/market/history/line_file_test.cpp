#include "transcoder/market/history/line_file.h"

#include <gmock/gmock.h>

#include "platform/test_share.h"
#include "transcoder/market/history/test_close.h"

namespace transcoder {
namespace {

using Keys = std::vector<int>;
constexpr const char* kPath = ".\\600000.day";

// An old record shows as its key, a new one as the negative.
Lines MakeRecords(const Keys& keys, bool isNew) {
    Lines records(keys.size());
    for (size_t i = 0; i < keys.size(); ++i) {
        records[i].key = keys[i];
        records[i].volume = isNew ? -keys[i] : keys[i];
    }
    return records;
}

Keys StoredKeys() {
    Keys keys;
    for (const DayLineRecord& record : ReadRecords<DayLineRecord>(kPath)) keys.push_back(record.volume);
    EXPECT_EQ(ReadWhole(kPath).size() % 40, 0u);
    return keys;
}

struct LineFileTest : testing::Test {
    LineFile With(const Keys& keys) {
        WriteRecords(kPath, MakeRecords(keys, false));
        return {market.context.files, kPath, LineFile::Access::kWriteOrCreate};
    }
    TestClose market{kShanghai, {}};
};

TEST_F(LineFileTest, ADayTakesItsPlaceAmongTheOthers) {
    struct Case {
        Keys old, added, expected;
    };
    for (const Case& item : {Case{{}, {5, 6}, {-5, -6}},
                             {{1, 3}, {5, 6}, {1, 3, -5, -6}},
                             {{1, 5, 6, 9}, {5, 6}, {1, -5, -6, 9}},
                             {{1, 3, 7, 9}, {5}, {1, 3, -5, 7, 9}},
                             {{7}, {5}, {-5, 7}},
                             {{1, 5, 9}, {5, 6, 7}, {1, -5, -6, -7, 9}},
                             {{1, 5, 6, 7}, {5, 7}, {1, -5, -7}},
                             {{1, 3, 0, 0}, {5}, {1, 3, -5}},
                             {{0}, {5}, {-5}}}) {
        LineFile file = With(item.old);
        EXPECT_TRUE(file.InsertDayDataRecords(MakeRecords(item.added, true)));
        EXPECT_EQ(StoredKeys(), item.expected);
        EXPECT_EQ(file.Count(), std::ssize(item.expected));
        DayLineRecord found;
        EXPECT_TRUE(file.FindDayRecord(5, found));
        EXPECT_FALSE(file.FindDayRecord(4, found) || file.FindDayRecord(10, found));
    }
    EXPECT_THAT(market.Errors(), testing::HasSubstr("600000.day]末尾有无效记录"));
}

TEST_F(LineFileTest, HalfARecordIsOverwrittenButAHoleIsNotGuessedAt) {
    With({1});
    platform::AppendToFile(kPath, "half");
    EXPECT_TRUE(LineFile(market.context.files, kPath, LineFile::Access::kWriteOrCreate)
                    .InsertDayDataRecords(MakeRecords({5}, true)));
    EXPECT_EQ(StoredKeys(), (Keys{1, -5}));

    EXPECT_FALSE(With({1, 0, 9}).InsertDayDataRecords(MakeRecords({5}, true)));
    EXPECT_EQ(StoredKeys(), (Keys{1, 0, 9}));
}

TEST_F(LineFileTest, AFullDiskCostsNoOtherDay) {
    for (const int key : {2, 9}) {
        LineFile file = With({1, 3, 5});
        const FileSizeLimit limit(130);
        EXPECT_FALSE(file.InsertDayDataRecords(MakeRecords({key}, true)));
        EXPECT_EQ(StoredKeys(), (Keys{1, 3, 5}));
    }
    EXPECT_EQ(market.host.state.g_TrafficStats.fileWriteErrors, 2);
}

TEST_F(LineFileTest, ADayBehindALaterOneComesIntoAFileOnAShare) {
    const platform::TestShare share;
    EXPECT_TRUE(With({1, 9}).InsertDayDataRecords(MakeRecords({5}, true)));
    EXPECT_EQ(StoredKeys(), (Keys{1, -5, 9}));
}

TEST_F(LineFileTest, AFileOfUnknownLengthLosesNoDay) {
    platform::TestShare share;
    int failures = 0;
    for (const int question : {1, 2, 3}) {
        share.failingQuestion = question;
        const bool isIn = With({1, 3}).InsertDayDataRecords(MakeRecords({5}, true));
        EXPECT_EQ(StoredKeys(), isIn ? (Keys{1, 3, -5}) : (Keys{1, 3}));
        failures += !isIn;
    }
    EXPECT_GT(failures, 0);
}

TEST_F(LineFileTest, IsCutOnlyWhenWhatItKeepsWasWritten) {
    LineFile file = With({1, 2, 3, 4, 5});
    {
        const FileSizeLimit limit(0);
        EXPECT_TRUE(file.Keep(5, 105));
        EXPECT_FALSE(file.Keep(3, 105));
    }
    EXPECT_EQ(StoredKeys(), (Keys{1, 2, 3, 4, 5}));
    EXPECT_TRUE(file.Keep(3, 105));
    EXPECT_EQ(StoredKeys(), (Keys{3, 4, 5}));
}

}  // namespace
}  // namespace transcoder
