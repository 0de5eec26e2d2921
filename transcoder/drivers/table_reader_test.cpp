#include "transcoder/drivers/table_reader.h"

#include <gtest/gtest.h>

#include "common/wire/driver_records.h"

namespace transcoder {
namespace {

using common::FundNavRecord;

// How a driver in the test's own process answers.
struct FakeDriver {
    // For each round of counting: the frames of it, or a refusal.
    std::vector<int> rounds;
    bool isLastAll = true;
    // The size that every frame is said to have.
    int32_t size = sizeof(common::DriverFrame) + 2 * sizeof(FundNavRecord);
    int counted = 0;
    std::vector<int> starts{};
};
FakeDriver fake;

int32_t CountFrames(const common::DriverFrameRequest* request, common::DriverFrameResult* result) {
    fake.starts.push_back(request->start->position);
    const int round = std::min<int>(fake.counted++, static_cast<int>(fake.rounds.size()) - 1);
    result->hasAll = fake.isLastAll && fake.counted == static_cast<int>(fake.rounds.size());
    return fake.rounds[round];
}

int32_t CopyFrame(const common::DriverFrameRequest* request, common::DriverFrameResult* result) {
    const auto first = static_cast<uint32_t>(request->start->position + 2 * request->frameIndex);
    const FundNavRecord records[2] = {{{}, first}, {{}, first + 1}};
    std::memcpy(result->output + sizeof(common::DriverFrame), records, sizeof(records));
    return fake.size;
}

TEST(TableReader, FetchesATableInAllItsRounds) {
    struct Case {
        FakeDriver driver;
        size_t records;
        std::vector<int> starts{};
    };
    const Case cases[] = {
        {{.rounds = {2, 1}}, 6, {0, 4}},
        {{.rounds = {1, -3}}, 0, {0, 2}},
        // A driver that never says that this was all.
        {{.rounds = {1, 0}, .isLastAll = false}, 2, {0, 2}},
        {{.rounds = {1}, .isLastAll = false}, 65536, {}},
        // Frames without a record, and one that can't be.
        {{.rounds = {3}, .size = 2}, 0, {0}},
        {{.rounds = {3}, .size = 9000}, 0, {0}},
        {{.rounds = {1}, .size = 2 + 15}, 1, {0}},
    };
    common::DriverFunctions functions{};
    functions.GetDataFrameCount = CountFrames;
    functions.GetOneDataFrame = CopyFrame;
    const TableReader reader(functions, common::kShenzhenL1Market);
    for (const Case& test : cases) {
        fake = test.driver;
        const std::vector<FundNavRecord> records = reader.FetchTable<FundNavRecord>(common::kFundNavData);
        EXPECT_EQ(records.size(), test.records);
        EXPECT_TRUE(test.starts.empty() || fake.starts == test.starts);
        for (size_t i = 0; i < records.size(); ++i) ASSERT_EQ(+records[i].netValue, i);
    }
}

}  // namespace
}  // namespace transcoder
